/** What the page may use of the computer. The host's code is asked once, when the browser starts. */

type Details = { isMainFrame: boolean; mediaType?: string };
type Check = (page: object, permission: string, origin: string, details: Details) => boolean;

/** The browser's names for permissions, with Electron's names for them. */
const PERMISSIONS: [name: string, permission: string, mediaType?: string][] = [
  ['audioCapture', 'media', 'audio'],
  ['videoCapture', 'media', 'video'],
  ['localFonts', 'local-fonts'],
  ['clipboardReadWrite', 'clipboard-read'],
  ['clipboardSanitizedWrite', 'clipboard-sanitized-write'],
];

let isAllowed: Check = () => true;

export const session = {
  defaultSession: {
    setPermissionCheckHandler(check: Check): void {
      isAllowed = check;
    },
    /** Not needed: the browser already knows what is allowed. */
    setPermissionRequestHandler(): void {},
  },
};

export function permissionsOf(page: object, origin: string): string[] {
  return PERMISSIONS.filter(([, permission, mediaType]) =>
    isAllowed(page, permission, origin, { isMainFrame: true, mediaType }),
  ).map(([name]) => name);
}
