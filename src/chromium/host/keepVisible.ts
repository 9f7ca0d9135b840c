/**
 * Keeps the page visible, as in Electron. Otherwise the page of a minimised window would draw nothing and load no
 * video, so that exports and imports would stop.
 */

import type { Browser } from './browser.ts';
import type { WebContents } from './webContents.ts';

type Shown = { browser: Browser; sessionId: string; targetId: string };

export async function keepVisible(page: WebContents, { browser, sessionId, targetId }: Shown): Promise<void> {
  // While the focus of a page is emulated, Chromium also keeps the page visible.
  browser.send('Emulation.setFocusEmulationEnabled', { enabled: true }, sessionId);
  const { sessionId: second } = await browser.send('Target.attachToTarget', { targetId, flatten: true });
  // If another session switches the emulation off, the real focus counts again, but the page stays visible.
  // Each loading switches it on again.
  const stopFocusEmulation = () => browser.send('Emulation.setFocusEmulationEnabled', { enabled: false }, second);
  stopFocusEmulation();
  page.on('did-finish-load', stopFocusEmulation);
  // The browser draws a minimised window only once a second, unless somebody receives its pictures.
  const smallest = { format: 'jpeg', quality: 1, maxWidth: 1, maxHeight: 1 };
  page.on('blur', () => browser.send('Page.startScreencast', smallest, sessionId));
  page.on('focus', () => browser.send('Page.stopScreencast', {}, sessionId));
}
