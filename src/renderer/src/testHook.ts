/** Puts the window's functions on `__zaverel`, so that scripted runs can drive the editor. Only in test mode. */

import { keyedTransform } from '#shared/motion/keyframes.ts';
import * as chat from './assistant/chat.ts';
import * as models from './assistant/models.ts';
import { runTool } from './assistant/runTool.ts';
import * as luts from './engine/loaded/luts.ts';
import * as waves from './engine/loaded/waves.ts';
import { viewerSound } from './engine/preview/SoundBus.ts';
import { preview } from './engine/preview.ts';
import * as captions from './jobs/captions.ts';
import { runExport } from './jobs/export.ts';
import * as recording from './jobs/recording.ts';
import * as subtitles from './jobs/subtitles.ts';
import * as templates from './jobs/templates.ts';
import * as store from './state/store.ts';

const hook = {
  ...store,
  ...captions,
  ...templates,
  ...subtitles,
  ...recording,
  ...chat,
  ...models,
  luts,
  waves,
  preview,
  viewerSound,
  runExport,
  runTool,
  keyedTransform,
};

export type TestHook = typeof hook;

declare global {
  /** There in test mode only. */
  var __zaverel: TestHook;
}

globalThis.__zaverel = hook;
store.set({ inspectorAll: true });
