/** What lies at an address, without reading it. */

import { setTimeout as pause } from 'node:timers/promises';
import { fetchSmall, isWebPage, wholeSize } from './fetchLink.ts';

export type LinkHead = {
  /** Where the address led in the end. */
  url: string;
  /** In bytes, 0 when it isn't told. */
  size: number;
  /** The content type, "" when it isn't told. */
  type: string;
  /** The file's own name, "" when it isn't told. */
  name: string;
};

/** In milliseconds. */
const SECOND_TRY = 700;

/** Null for what is no file, or can't be reached. */
export async function head(url: string): Promise<LinkHead | null> {
  try {
    const answer = await fetchSmall(url, '0-0');
    await answer.body?.cancel();
    if (!answer.ok || isWebPage(answer)) return null;
    const type = answer.headers.get('Content-Type') ?? '';
    return { url: answer.url, size: wholeSize(answer), type, name: givenName(answer) };
  } catch {
    return null;
  }
}

export async function headTwice(url: string): Promise<LinkHead | null> {
  return (await head(url)) ?? pause(SECOND_TRY).then(() => head(url));
}

function givenName(answer: Response): string {
  const told = answer.headers.get('Content-Disposition') ?? '';
  const encoded = /filename\*=UTF-8''([^;]*)/i.exec(told)?.[1];
  if (encoded) return decodePercents(encoded.trim());
  const plain = /filename="?([^";]*)/i.exec(told)?.[1] ?? '';
  // Many servers send the name's bytes as they are.
  const name = Buffer.from(plain, 'latin1').toString();
  return name.includes('\ufffd') ? plain : name;
}

/** What doesn't stand for letters stays as it is. */
export function decodePercents(text: string): string {
  return text.replace(/(%[\da-f]{2})+/gi, (codes) => {
    try {
      return decodeURIComponent(codes);
    } catch {
      return codes;
    }
  });
}
