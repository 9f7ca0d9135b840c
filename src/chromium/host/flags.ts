/** The flags with which Chromium behaves like a part of the program. */

import { ORIGIN } from '../wire.ts';

const ALWAYS = [
  // No first-run pages, bubbles or questions for passwords, and no connections to anyone but the host.
  ...['--no-first-run', '--no-default-browser-check', '--hide-crash-restore-bubble', '--password-store=basic'],
  ...['--disable-background-networking', '--disable-component-update', '--disable-sync', '--disable-default-apps'],
  // With BackgroundResourceFetch, Chromium would compile scripts again at each start, though it has their compiled
  // code.
  '--disable-features=OptimizationHints,MediaRouter,NetworkTimeServiceQuerying,BackgroundResourceFetch',
  // No bar that warns about these flags.
  '--test-type',
  // A hidden window continues to work, and sounds play before the first click.
  ...['--disable-background-timer-throttling', '--disable-renderer-backgrounding'],
  ...['--disable-backgrounding-occluded-windows', '--autoplay-policy=no-user-gesture-required'],
  // The browser stays open without a window until the page's last messages have arrived. Then the host ends it.
  '--keep-alive-for-test',
];

type Options = { name: string; profile: string; port: number; width: number; height: number };

export const isHeadless = process.platform === 'linux' && !process.env.DISPLAY && !process.env.WAYLAND_DISPLAY;

export function browserFlags({ name, profile, port, width, height }: Options): string[] {
  const flags = [
    ...ALWAYS,
    `--class=${name}`,
    `--user-data-dir=${profile}`,
    `--window-size=${width},${height}`,
    // Finds the page and the media files, and nobody else except 127.0.0.1, from where Vite reloads the page.
    `--host-resolver-rules=MAP *.localhost 127.0.0.1:${port}, MAP * ~NOTFOUND, EXCLUDE 127.0.0.1`,
    `--app=${ORIGIN}/`,
  ];
  if (isHeadless) flags.push('--headless');
  // Chromium refuses to run as root with its sandbox.
  if (process.getuid?.() === 0) flags.push('--no-sandbox');
  if (process.env.ZAVEREL_TEST === '1') flags.push('--remote-debugging-port=0');
  return flags;
}
