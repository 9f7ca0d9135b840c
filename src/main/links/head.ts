/** Finds out what file lies at an address, without downloading it. */

import { setTimeout as pause } from 'node:timers/promises';
import { fetchSmall, isWebPage, wholeSize } from './fetchLink.ts';

export type LinkHead = {
  /** The last address, after all redirects. */
  url: string;
  /** In bytes; 0 when the server doesn't say. */
  size: number;
  /** The content type; "" when the server doesn't say. */
  type: string;
  /** The file's own name; "" when the server doesn't say. */
  name: string;
};

/** Time until the second try, in milliseconds. */
const SECOND_TRY = 700;

/** Returns null when there is no file, or the server can't be reached. */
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
  // Many servers send the name as UTF-8 without saying so.
  const name = Buffer.from(plain, 'latin1').toString();
  return name.includes('\ufffd') ? plain : name;
}

/** Decodes "%20" and the like. Codes that aren't valid text stay as they are. */
export function decodePercents(text: string): string {
  return text.replace(/(%[\da-f]{2})+/gi, (codes) => {
    try {
      return decodeURIComponent(codes);
    } catch {
      return codes;
    }
  });
}
