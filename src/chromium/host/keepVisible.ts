/**
 * The page always counts as seen, as in Electron. That of a minimised window would draw nothing and load no video, and
 * films and imports would stand still.
 */

import type { Browser } from './browser.ts';
import type { WebContents } from './webContents.ts';

type Shown = { browser: Browser; sessionId: string; targetId: string };

export async function keepVisible(page: WebContents, { browser, sessionId, targetId }: Shown): Promise<void> {
  // A page that is made to believe in its focus is kept seen too.
  browser.send('Emulation.setFocusEmulationEnabled', { enabled: true }, sessionId);
  const { sessionId: second } = await browser.send('Target.attachToTarget', { targetId, flatten: true });
  // Taken back by another session, the belief ends, and the page is still seen. It comes again with each loading.
  const endBelief = () => browser.send('Emulation.setFocusEmulationEnabled', { enabled: false }, second);
  endBelief();
  page.on('did-finish-load', endBelief);
  // Of a minimised window the browser has a picture drawn each second, unless somebody wants copies of them.
  const smallest = { format: 'jpeg', quality: 1, maxWidth: 1, maxHeight: 1 };
  page.on('blur', () => browser.send('Page.startScreencast', smallest, sessionId));
  page.on('focus', () => browser.send('Page.stopScreencast', {}, sessionId));
}
