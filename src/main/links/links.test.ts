import { existsSync, mkdirSync, readFileSync, statfsSync, writeFileSync } from 'node:fs';
import { basename, dirname } from 'node:path';
import { expect, test, vi } from 'vitest';
import { type CloudAssetInfo, type CloudFile, type CloudProgress, DISK_FULL, LINK_ENDED } from '#shared/media.ts';
import { mediaUrl } from '#shared/mediaUrl.ts';
import { lavfiInput, makeMedia } from '../media/testMedia.ts';
import { saveProject } from '../projects.ts';
import { answerMedia } from '../window/mediaScheme.ts';
import { addFromLink } from './adding.ts';
import { cloudFilePath, partPath, safeCloudName } from './cloudPaths.ts';
import { cloudState, dropDownloads, resumeCloud, startDownload, stopDownloads } from './downloads.ts';
import { fetchLink } from './fetchLink.ts';
import { listLink, readDriveFolder } from './listing.ts';
import { requestLog, SERVER, type SharedFile, sharedFiles } from './testServer.ts';
import { clearUnwantedDownloads, deleteWithDownloads } from './unwanted.ts';

/** How many bytes may still be written; null for the real disk. */
let room: number | null = null;
vi.mock('node:fs/promises', async (original) => ({
  ...(await original<typeof import('node:fs/promises')>()),
  statfs: async (path: string) => (room === null ? statfsSync(path) : { bavail: room + 50_000_000, bsize: 1 }),
}));

const told: CloudProgress[] = [];
const tell = (progress: CloudProgress) => told.push(progress);

const filmOf = (seconds: number) =>
  readFileSync(
    makeMedia(
      'film.mp4',
      ...lavfiInput(`testsrc2=s=320x180:d=${seconds}`),
      ...['-c:v', 'mpeg4', '-b:v', '4M', '-movflags', '+faststart'],
    ),
  );
const [FILM, LONGER_FILM] = [filmOf(3), filmOf(4)];
const BYTES = Uint8Array.from({ length: 900_000 }, (_, i) => i % 251);

let count = 0;
/** Shares a file, and returns its address. */
function share(file: Partial<SharedFile> = {}, name = `${++count}.mp4`): string {
  sharedFiles[`/${name}`] = { bytes: BYTES, ...file };
  return `${SERVER}/${name}`;
}

function cloudFile(url: string): CloudFile {
  return { id: String(++count), provider: 'direct', name: basename(url), kind: 'video', size: BYTES.length, url };
}

function infoOf({ id, provider, url, size }: CloudFile): CloudAssetInfo {
  return { provider, fileId: id, url, total: size, from: 'Shared' };
}

async function download(url: string, begun?: Uint8Array): Promise<string> {
  const path = cloudFilePath(cloudFile(url));
  mkdirSync(dirname(path), { recursive: true });
  if (begun) writeFileSync(partPath(path), begun);
  await startDownload(path, url, BYTES.length, tell);
  return path;
}

function stateOf(path: string): CloudProgress | undefined {
  return cloudState().find((one) => one.path === path);
}

/** Vitest takes seconds to compare so many bytes. */
function isWhole(path: string, bytes: Uint8Array = BYTES): boolean {
  return existsSync(path) && readFileSync(path).equals(bytes);
}

test('a single file is listed by what its server says of it', async () => {
  const named = share({
    bytes: FILM,
    disposition: `attachment; filename="x"; filename*=UTF-8''%D9%81%D9%8A%D9%84%D9%85`,
  });
  const listed = await listLink(` ${named} `);
  expect(listed).toMatchObject({ ok: true, provider: 'direct', title: 'فيلم', skipped: 0 });
  expect(listed).toMatchObject({ files: [{ name: 'فيلم.mp4', kind: 'video', size: FILM.length, url: named }] });

  const page = share({ type: 'text/html; charset=utf-8' });
  const text = share({ type: 'text/plain' }, 'notes');
  expect(await listLink(page)).toEqual({ ok: false, problem: 'failed' });
  expect(await listLink(text)).toEqual({ ok: false, problem: 'empty' });
  expect(await listLink(`${SERVER}/gone.mp4`)).toEqual({ ok: false, problem: 'failed' });
});

test('a folder’s page gives its title and its named entries', () => {
  const entry = (id: string, name: string) =>
    `<div class="flip-entry" id="entry-${id}"><div class="flip-entry-title">${name}</div></div>`;
  const page = `<title>%u0631%D8%AD 100%</title>${entry('a_1', 'one.mp4')}${entry('b', '')}${entry('c-2', 'Tom &amp; Ann&#39;s.txt')}`;
  const entries = [
    { id: 'a_1', name: 'one.mp4' },
    { id: 'c-2', name: "Tom & Ann's.txt" },
  ];
  expect(readDriveFolder(page)).toEqual({ title: 'رح 100%', entries, hasIds: true });
});

test('a folder lists its media with their sizes and pictures, and says when it is private or empty', async () => {
  const entry = (name: string, i: number) => `<p id="entry-file-${i}"><b class="flip-entry-title">${name}</b>`;
  const names = ['1.mp4', 'notes.txt', '2.MOV', '3.wav', '4.png', '5.mp4'];
  const pages: Record<string, string> = {
    full_folder: `<title>Trip</title>${names.map(entry).join('')}`,
    closed_folder: '<a href="https://accounts.google.com/v3/signin">',
    empty_folder: '<title>Nothing</title>',
    other_folder: entry('notes.txt', 1),
  };
  const fetched = vi.spyOn(globalThis, 'fetch').mockImplementation(async (given) => {
    const { pathname, searchParams } = new URL(String(given));
    const id = searchParams.get('id') ?? '';
    if (pathname === '/embeddedfolderview') return new Response(pages[id]);
    if (pathname === '/thumbnail') return new Response('picture', { headers: { 'Content-Type': 'image/jpeg' } });
    const headers = { 'Content-Range': `bytes 0-0/${id.at(-1)}000`, 'Content-Type': 'video/mp4' };
    return new Response('x', { status: 206, headers });
  });
  const list = (id: string) => listLink(`https://drive.google.com/drive/folders/${id}`);
  const listed = await list('full_folder');
  expect(listed).toMatchObject({ ok: true, provider: 'drive', title: 'Trip', skipped: 1 });
  const files = listed.ok ? listed.files : [];
  expect(files.map(({ name, kind, size, thumb }) => [name, kind, size, thumb && readFileSync(thumb, 'utf8')])).toEqual([
    ['1.mp4', 'video', 0, 'picture'],
    ['2.MOV', 'video', 2000, 'picture'],
    ['3.wav', 'audio', 3000, undefined],
    ['4.png', 'image', 4000, 'picture'],
    ['5.mp4', 'video', 5000, 'picture'],
  ]);
  const asked = fetched.mock.calls.length;
  await list('full_folder');
  expect(fetched.mock.calls.length - asked).toBe(asked - 4);
  expect(await list('closed_folder')).toEqual({ ok: false, problem: 'private' });
  expect(await list('empty_folder')).toEqual({ ok: false, problem: 'empty' });
  expect(await list('other_folder')).toEqual({ ok: false, problem: 'empty' });
  fetched.mockRestore();
});

test('a file is a media item before it has come, and the next time it is there at once', async () => {
  const url = share({ bytes: FILM });
  const hidden = share({ bytes: FILM, hidesSize: true });
  const file = { ...cloudFile(url), size: FILM.length };
  const [asset, ...others] = await addFromLink(
    [cloudFile(hidden), file, cloudFile(`${SERVER}/gone.mp4`)],
    'Shared',
    tell,
  );
  expect(others).toEqual([]);
  const cloud = infoOf(file);
  expect(asset).toMatchObject({ name: file.name, kind: 'video', width: 320, cloud: { ...cloud, pending: true } });
  await expect.poll(() => isWhole(asset!.path, FILM)).toBe(true);

  const before = requestLog.length;
  const [again] = await addFromLink([file], 'Shared', tell);
  expect(again).toMatchObject({ path: asset!.path, cloud });
  expect(again!.cloud!.pending).toBeUndefined();
  expect(requestLog.length).toBe(before);

  // Someone corrects the film, and shares it under the same link.
  sharedFiles[new URL(url).pathname] = { bytes: LONGER_FILM };
  const [corrected] = await addFromLink([{ ...file, size: LONGER_FILM.length }], 'Shared', tell);
  await expect.poll(() => isWhole(corrected!.path, LONGER_FILM)).toBe(true);
  expect(isWhole(asset!.path, FILM)).toBe(true);
});

test('so is a photo', async () => {
  const photo = makeMedia('photo.avif', ...lavfiInput('testsrc2=s=64x48:d=0.04'), '-frames:v', '1', '-cpu-used', '8');
  const bytes = readFileSync(photo);
  const file = { ...cloudFile(share({ bytes }, 'photo.avif')), size: bytes.length };
  expect(await addFromLink([file], 'Shared', tell)).toMatchObject([{ kind: 'image', width: 64, height: 48 }]);
});

test('a download goes on where its connection broke', async () => {
  const url = share({ breaks: [300_000, 200_000] });
  const path = await download(url, BYTES.slice(0, 100_000));
  await expect.poll(() => told.at(-1)).toMatchObject({ path, done: true });
  expect(isWhole(path)).toBe(true);
  const asked = requestLog.filter((request) => request.startsWith(new URL(url).pathname));
  const begins = asked.map((request) => Number.parseInt(request.split('=')[1]!, 10));
  // On a busy machine the last bytes before a break can get lost.
  expect(begins).toEqual([100_000, expect.closeTo(400_000, -5.5), expect.closeTo(600_000, -5.5)]);
  expect(begins).toEqual(begins.toSorted((a, b) => a - b));
  expect(existsSync(partPath(path))).toBe(false);
  expect(stateOf(path)).toBeUndefined();
});

test('a link that knows no parts begins anew', async () => {
  const path = await download(share({ knowsNoRanges: true }), new Uint8Array(500));
  await expect.poll(() => isWhole(path)).toBe(true);
});

test.each<[string, Partial<SharedFile>, number]>([
  ['a web page', { type: 'text/html', knowsNoRanges: true }, 500],
  ['a short answer of another kind', { bytes: new Uint8Array(40), knowsNoRanges: true }, 500],
  ['another file', { bytes: new Uint8Array(800_000) }, 0],
  ['more than the file has', { bytes: new Uint8Array(900_001), hidesSize: true, knowsNoRanges: true }, 0],
])('%s never becomes a part of the file', async (_, file, left) => {
  const path = await download(share(file), BYTES.slice(0, 500));
  await expect.poll(() => stateOf(path)?.error).toBeDefined();
  const part = partPath(path);
  expect(existsSync(part) ? readFileSync(part).length : 0).toBe(left);
  expect(existsSync(path)).toBe(false);
  stopDownloads();
});

test('a link that has expired is asked once, and so is one that leads to a sign-in page', async () => {
  const leadsTo = share({ type: 'text/html', knowsNoRanges: true }, 'ServiceLogin');
  for (const url of [`${SERVER}/gone.mp4`, share({ leadsTo })]) {
    const path = await download(url);
    await expect.poll(() => stateOf(path)?.error).toBe(LINK_ENDED);
    expect(requestLog.filter((request) => url.endsWith(request))).toHaveLength(1);
  }
});

test('only two files come at a time, and a stopped one can be taken up again', async () => {
  let release = () => {};
  const held = new Promise<void>((resolve) => {
    release = resolve;
  });
  const urls = [share({ held }), share({ held }), share({ held })];
  const files = urls.map(cloudFile);
  const items = files.map((file) => ({ path: cloudFilePath(file), cloud: infoOf(file) }));
  for (const { path } of items) mkdirSync(dirname(path), { recursive: true });
  const paths = items.map(({ path }) => path);
  expect(await resumeCloud(items, tell)).toEqual(paths);
  const asked = () => requestLog.filter((request) => urls.some((url) => url.endsWith(request)));
  await expect.poll(asked).toHaveLength(2);
  stopDownloads();
  await expect.poll(() => paths.map((path) => stateOf(path)?.error)).toEqual(paths.map(() => 'stopped'));
  expect(await resumeCloud(items, tell)).toEqual(paths);
  release();
  await expect.poll(() => paths.every((path) => isWhole(path))).toBe(true);
  expect(await resumeCloud(items, tell)).toEqual([]);
});

test('downloads take no more than the disk has room for, and go on when there is more', async () => {
  let release = () => {};
  const held = new Promise<void>((resolve) => {
    release = resolve;
  });
  const errorOf = (path: string) => stateOf(path)?.error;
  room = 1_000_000;
  const first = await download(share({ held }));
  await expect.poll(() => requestLog.at(-1)).toContain(basename(first));
  const url = share();
  const second = await download(url);
  await expect.poll(() => errorOf(second)).toBe(DISK_FULL);
  expect(existsSync(partPath(second))).toBe(false);
  expect(requestLog.some((request) => url.endsWith(request))).toBe(false);

  // Something else takes it meanwhile.
  room = 0;
  release();
  await expect.poll(() => errorOf(first)).toBe(DISK_FULL);
  expect(existsSync(first)).toBe(false);

  room = 2_000_000;
  for (const path of [first, second]) await startDownload(path, `${SERVER}/${basename(path)}`, BYTES.length, tell);
  await expect.poll(() => [first, second].every((path) => isWhole(path))).toBe(true);
  room = null;
});

test('nothing stays of a download that nobody waits for', async () => {
  const held = new Promise<void>(() => {});
  const begin = () => download(share({ held }), BYTES.slice(0, 500));
  const isBegun = (path: string) => existsSync(partPath(path));
  const removed = await begin();
  const elsewhere = `${dirname(removed)}/../../film.mp4`;
  writeFileSync(partPath(elsewhere), '');
  await dropDownloads([removed, elsewhere]);
  expect([isBegun(removed), stateOf(removed), isBegun(elsewhere)]).toEqual([false, undefined, true]);

  const [own, common, lost] = [await begin(), await begin(), await begin()];
  const projects = { one: [own, common], two: [common] };
  for (const [id, paths] of Object.entries(projects)) {
    const assets = Object.fromEntries(paths.map((path) => [path, { path }]));
    await saveProject({ id, json: Buffer.from(JSON.stringify({ id, clips: {}, assets })) });
  }
  await clearUnwantedDownloads();
  expect([own, common, lost].map(isBegun)).toEqual([true, true, false]);
  await deleteWithDownloads('one');
  expect([own, common].map(isBegun)).toEqual([false, true]);
  await deleteWithDownloads('two');
  expect(isBegun(common)).toBe(false);
});

test('a project can’t have files written elsewhere, or have the own network called', async () => {
  const file = cloudFile(share());
  const cloud = infoOf(file);
  const path = cloudFilePath(file);
  const before = requestLog.length;
  const items = [
    { path, cloud },
    { path: `${path}/../../../film.mp4`, cloud },
    { path: '/tmp/film.mp4', cloud },
    { path, cloud: { ...cloud, url: 'file:///etc/hosts' } },
  ];
  expect(await resumeCloud(items, tell)).toEqual([]);
  expect(requestLog.length).toBe(before);
});

test('an answer from outside leads to no address of the own network', async () => {
  const target = share();
  const answer = new Response(null, { status: 302, headers: { Location: target } });
  const fetched = vi.spyOn(globalThis, 'fetch').mockResolvedValueOnce(answer);
  await expect(fetchLink('http://203.0.113.7/film.mp4')).rejects.toThrow('network');
  expect(fetched).toHaveBeenCalledOnce();
  fetched.mockRestore();
  expect((await fetchLink(share({ leadsTo: target }))).url).toBe(target);
});

test('nor does one to ffprobe, which would go anywhere', async () => {
  const target = share({ bytes: FILM });
  const found = new Response('x', { status: 206, headers: { 'Content-Range': 'bytes 0-0/1000' } });
  Object.defineProperty(found, 'url', { value: 'http://203.0.113.7/film.mp4' });
  const sentOn = async () => new Response(null, { status: 302, headers: { Location: target } });
  const fetched = vi.spyOn(globalThis, 'fetch').mockImplementation(sentOn).mockResolvedValueOnce(found);
  const before = requestLog.length;
  expect(await addFromLink([cloudFile('http://203.0.113.7/film.mp4')], 'Shared', tell)).toEqual([]);
  expect(fetched.mock.calls.length).toBeGreaterThan(1);
  expect(requestLog.length).toBe(before);
  fetched.mockRestore();
});

test('a file that is coming down is read from the disk and, ahead of that, from the link', async () => {
  let release = () => {};
  const held = new Promise<void>((resolve) => {
    release = resolve;
  });
  const path = await download(share({ held }), BYTES.slice(0, 100_000));
  const read = async (range?: string) => {
    const answer = await answerMedia(new Request(mediaUrl(path), range ? { headers: { Range: range } } : {}));
    return { answer, bytes: async () => Buffer.from(await answer.arrayBuffer()) };
  };
  const head = await read('bytes=10-99');
  expect(head.answer.headers.get('Content-Range')).toBe('bytes 10-99/900000');
  expect((await head.bytes()).equals(BYTES.subarray(10, 100))).toBe(true);
  expect((await read('bytes=900000-')).answer.status).toBe(416);
  const whole = await read();
  expect(whole.answer.status).toBe(206);
  const ahead = await read('bytes=700000-');
  expect((await ahead.bytes()).equals(BYTES.subarray(700_000))).toBe(true);
  release();
  expect((await whole.bytes()).equals(BYTES)).toBe(true);
});

test('names fit every file system and keep their ending', () => {
  expect(['a/b:c?.mp4', ' .. ', 'cloud-thumb.jpg', ''].map(safeCloudName)).toEqual([
    'a_b_c_.mp4',
    'file',
    '_cloud-thumb.jpg',
    'file',
  ]);
  const long = safeCloudName(`${'👨‍👩‍👧'.repeat(60)}.mp4`);
  expect(Buffer.byteLength(long)).toBeLessThan(250);
  expect(long).toMatch(/^(👨‍👩‍👧)+\.mp4$/u);
});
