/** What the page may use of the computer. The host's code is asked once, as the browser starts. */

type Details = { isMainFrame: boolean; mediaType?: string };
type Check = (page: object, permission: string, origin: string, details: Details) => boolean;

/** The browser's names, with those that the host's code is asked by. */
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
    /** The browser has its answers already. */
    setPermissionRequestHandler(): void {},
  },
};

export function permissionsOf(page: object, origin: string): string[] {
  return PERMISSIONS.filter(([, permission, mediaType]) =>
    isAllowed(page, permission, origin, { isMainFrame: true, mediaType }),
  ).map(([name]) => name);
}
