/**
 * The families of the system's own typeface. Linux has none, and gives whatever is set up: there it is that of the
 * interface, and emoji come before fonts that have them in black and white.
 */
export const SYSTEM_FACE = /Linux/.test(globalThis.navigator?.userAgent)
  ? '"Qirvane UI", "Noto Color Emoji", system-ui'
  : 'system-ui';
