/** Where the requests of an entry go. */

import type { AiEntry } from '#shared/ai.ts';
import { provider } from '#shared/assistant/providers.ts';
import { isPrivateAddress } from '../links/fetchLink.ts';
import { IS_TEST } from '../testMode.ts';

/** A key leaves this computer and its network only where nobody on the way can read it. */
export async function addressOf(entry: AiEntry, key: string | undefined): Promise<string> {
  const address = (entry.baseUrl || provider(entry.provider).baseUrl).replace(/\/+$/, '');
  if (!address) throw new Error('no address');
  const url = new URL(address);
  // The program's tests have their models on this computer, which then doesn't count as inside.
  const isPrivate = url.protocol === 'https:' || IS_TEST || (await isPrivateAddress(url));
  if (key && !isPrivate) throw new Error('the key is only sent to an address that begins with https');
  return address;
}
