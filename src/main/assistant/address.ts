/** The web address for an entry's requests. */

import type { AiEntry } from '#shared/ai.ts';
import { provider } from '#shared/assistant/providers.ts';
import { isPrivateAddress } from '../links/fetchLink.ts';
import { IS_TEST } from '../testMode.ts';

/** Returns the address. Fails when the key would leave the local network without encryption. */
export async function addressOf(entry: AiEntry, key: string | undefined): Promise<string> {
  const address = (entry.baseUrl || provider(entry.provider).baseUrl).replace(/\/+$/, '');
  if (!address) throw new Error('no address');
  const url = new URL(address);
  // Tests run their models on this computer, which then doesn't count as private.
  const isPrivate = url.protocol === 'https:' || IS_TEST || (await isPrivateAddress(url));
  if (key && !isPrivate) throw new Error('the key is only sent to an address that begins with https');
  return address;
}
