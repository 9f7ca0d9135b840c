/** What the editor's page may use of the computer. Everything else is refused, and other pages may use nothing. */

import { session, type WebContents } from 'electron';
import { editorWindow } from './window.ts';

/** Besides the microphone: installed fonts, copying text, and drags that go on at the screen's edge. */
const ALLOWED = new Set(['local-fonts', 'clipboard-sanitized-write', 'pointerLock']);

type Details = { isMainFrame: boolean; mediaType?: string; mediaTypes?: string[] };

function isAllowed(page: WebContents | null, permission: string, details: Details): boolean {
  if (!details.isMainFrame || !page || page !== editorWindow()?.webContents) return false;
  if (permission !== 'media') return ALLOWED.has(permission);
  const { mediaType = '', mediaTypes = [mediaType] } = details;
  return mediaTypes.join() === 'audio';
}

export function limitPermissions(): void {
  const { defaultSession } = session;
  defaultSession.setPermissionCheckHandler((page, permission, _, details) => isAllowed(page, permission, details));
  defaultSession.setPermissionRequestHandler((page, permission, answer, details) =>
    answer(isAllowed(page, permission, details)),
  );
}
