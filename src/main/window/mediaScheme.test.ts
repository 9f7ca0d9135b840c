import { execFileSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { mediaUrl } from '#shared/mediaUrl.ts';
import { setFolders } from '../folders.ts';
import { answerMedia } from './mediaScheme.ts';

const folder = mkdtempSync(join(tmpdir(), 'qirvane-'));
setFolders({ data: join(folder, 'data'), resources: join(folder, 'resources') });
afterAll(() => rmSync(folder, { recursive: true, force: true }));

const bytes = Uint8Array.from({ length: 1000 }, (_, i) => i % 251);
const film = join(folder, 'صور #1 100%?', 'film.MP4');
mkdirSync(join(film, '..'));
writeFileSync(film, bytes);

function ask(path: string, range?: string): Promise<Response> {
  return answerMedia(new Request(mediaUrl(path), range ? { headers: { Range: range } } : {}));
}

test.each([
  ['bytes=0-', 206, 0, 999],
  ['bytes=-100', 206, 900, 999],
  ['bytes=-5000', 206, 0, 999],
  ['bytes=0-99999', 206, 0, 999],
  ['bytes=10-19, 40-49', 206, 10, 19],
  ['bytes=-0', 416],
  ['bytes=2000-', 416],
  ['seconds=1-2', 200, 0, 999],
  [undefined, 200, 0, 999],
])('the range %s of 1000 bytes', async (range, status, start = 0, end = -1) => {
  const answer = await ask(film, range);
  expect(answer.status).toBe(status);
  expect(answer.headers.get('Content-Type')).toBe('video/mp4');
  expect(new Uint8Array(await answer.arrayBuffer())).toEqual(bytes.slice(start, end + 1));
  const part = status === 206 ? `bytes ${start}-${end}/1000` : status === 416 ? 'bytes */1000' : null;
  expect(answer.headers.get('Content-Range')).toBe(part);
  expect(answer.headers.get('Content-Length')).toBe(status === 416 ? null : String(end - start + 1));
});

test('a file longer than one reading comes whole', async () => {
  const long = join(folder, 'long.bin');
  writeFileSync(long, new Uint8Array(3_000_001).fill(7));
  const body = new Uint8Array(await (await ask(long, 'bytes=1-')).arrayBuffer());
  expect(body.length).toBe(3_000_000);
  expect(body.every((byte) => byte === 7)).toBe(true);
});

test('an empty file is whole whatever the range', async () => {
  const empty = join(folder, 'empty.wav');
  writeFileSync(empty, '');
  const answer = await ask(empty, 'bytes=0-');
  expect([answer.status, answer.headers.get('Content-Length'), await answer.text()]).toEqual([200, '0', '']);
});

test('what isn’t a readable file is not found, and a broken address is refused', async () => {
  const pipe = join(folder, 'pipe.mp4');
  execFileSync('mkfifo', [pipe]);
  for (const path of [join(folder, 'gone.mp4'), folder, pipe, `${film}\0`]) {
    const answer = await ask(path);
    expect([answer.status, await answer.text()]).toEqual([404, 'not found']);
  }
  expect((await answerMedia(new Request('media://local/%E0%A4%A'))).status).toBe(400);
});
