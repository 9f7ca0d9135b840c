/**
 * The font families of the system's typeface. Linux has none of its own, so the font of our interface is used there.
 * Emoji come next, before fonts that have them only in black and white.
 */
export const SYSTEM_FACE = /Linux/.test(globalThis.navigator?.userAgent)
  ? '"Qirvane UI", "Noto Color Emoji", system-ui'
  : 'system-ui';
