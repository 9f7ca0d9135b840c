import { expect, test } from 'vitest';
import { downloadUrl, mediaKindOf, parseLink, sizeText } from './links.ts';

test.each([
  ['  https://drive.google.com/drive/u/1/folders/1aB_-34567890?usp=sharing ', 'drive', 'folder', '1aB_-34567890'],
  ['https://drive.google.com/file/d/1aB_-34567890/view', 'drive', 'file', '1aB_-34567890'],
  ['https://docs.google.com/uc?id=1aB_-34567890', 'drive', 'file', '1aB_-34567890'],
  ['https://www.dropbox.com/s/abc/film.mp4?dl=0', 'dropbox', 'file', '/s/abc/film.mp4'],
  ['https://team.dropbox.com/scl/fi/abc/film.mp4', 'dropbox', 'file', '/scl/fi/abc/film.mp4'],
  ['https://dl.dropboxusercontent.com/film.mp4', 'dropbox', 'file', '/film.mp4'],
  ['http://Example.com/a b', 'direct', 'file', 'http://example.com/a%20b'],
  ['https://notdropbox.com/sh/x', 'direct', 'file', 'https://notdropbox.com/sh/x'],
])('%s leads to a file or folder', (text, provider, kind, id) => {
  expect(parseLink(text)).toMatchObject({ provider, kind, id });
});

test.each([
  ['my holiday film', 'not-a-link'],
  ['ftp://example.com/film.mp4', 'not-a-link'],
  ['https://drive.google.com/open?id=123456789', 'unsupported'],
  ['https://www.dropbox.com/home', 'unsupported'],
  ['https://www.dropbox.com/scl/fo/abc/x', 'dropbox-folder'],
  ['https://studio.sharepoint.com/film.mp4', 'unsupported'],
  ['https://we.tl/t-abc', 'unsupported'],
])('%s is refused', (text, problem) => {
  expect(parseLink(text)).toEqual({ problem });
});

test('each provider gives a file’s bytes at its own address', () => {
  expect(downloadUrl('dropbox', '', 'https://www.dropbox.com/s/a/b.mp4?dl=0&x=1')).toMatch(/b\.mp4\?dl=1&x=1$/);
  expect(downloadUrl('drive', 'a-b_c', '')).toMatch(/\/download\?id=a-b_c&export=download&confirm=t$/);
});

test('a name tells a file’s kind', () => {
  expect(['A.MOV', ' b.heic ', 'c.d.m4a', 'e.avif', 'f.zip', 'mp4'].map(mediaKindOf)).toEqual([
    ...['video', 'image', 'audio'],
    ...[null, null, null],
  ]);
});

test('sizes are written in short', () => {
  expect([999, 1500, 512_000, 88e6, 1.4e9].map(sizeText)).toEqual(['999 B', '2 KB', '512 KB', '88 MB', '1.4 GB']);
});
