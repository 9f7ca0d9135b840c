/** Puts the window's functions on `__zaverel`, so that scripted runs can drive the editor. Only in test mode. */

import { keyedTransform } from '#shared/motion/keyframes.ts';
import { runExport } from './engine/exporter.ts';
import * as luts from './engine/luts.ts';
import { preview } from './engine/preview.ts';
import * as store from './state/store.ts';

const hook = { ...store, luts, preview, runExport, keyedTransform };

export type TestHook = typeof hook;

declare global {
  /** There in test mode only. */
  var __zaverel: TestHook;
}

globalThis.__zaverel = hook;
