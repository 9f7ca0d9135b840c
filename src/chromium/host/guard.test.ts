import type { IncomingHttpHeaders } from 'node:http';
import { expect, it } from 'vitest';
import { isOwnPage, plainPath } from './guard.ts';

it('lets in only the page that has the key', () => {
  const own = { host: 'qirvane.localhost', cookie: 'theme=dark; key=s3cret' };
  const media = { host: 'media.localhost' };
  const isLetIn = (headers: IncomingHttpHeaders, url = '/local/a.mp4') => isOwnPage({ headers, url }, 's3cret');
  expect(isLetIn(own)).toBe(true);
  expect(isLetIn({ ...own, origin: 'http://qirvane.localhost' })).toBe(true);
  expect(isLetIn(media, '/s3cret/local/a.mp4')).toBe(true);

  const strangers = [
    { ...own, cookie: undefined },
    { ...own, cookie: 'key=s3cre' },
    { ...own, cookie: 'key=s3creT' },
    { ...own, cookie: 'monkey=s3cret' },
    { ...own, host: '127.0.0.1:8000' },
    { ...own, origin: 'http://example.com' },
    { ...own, origin: 'null' },
    { ...own, ...media },
  ];
  for (const headers of strangers) expect(isLetIn(headers)).toBe(false);
  expect(isLetIn({ ...media, origin: 'http://example.com' }, '/s3cret/local/a.mp4')).toBe(false);
  expect(isLetIn({ host: own.host }, '/s3cret/local/a.mp4')).toBe(false);
});

it('reads a path only when it stays in its folder', () => {
  expect(plainPath('/assets/%D9%85.js?v=1#x')).toBe('/assets/م.js');
  expect(plainPath('/a..b/...')).toBe('/a..b/...');
  for (const path of ['/../x', '/a/%2e%2E/x', '/a/..%2fx', '/..\\x', '/%00', '/%', 'http://other/', '*']) {
    expect(plainPath(path)).toBeNull();
  }
});
