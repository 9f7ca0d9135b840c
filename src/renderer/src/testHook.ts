/** The window's functions for scripted runs, which drive the editor through `__zaverel`. Only in test mode. */

export { keyedTransform } from '#shared/motion/keyframes.ts';
export * from './assistant/chat.ts';
export * from './assistant/models.ts';
export { runTool } from './assistant/runTool.ts';
export * as luts from './engine/loaded/luts.ts';
export * as waves from './engine/loaded/waves.ts';
export { viewerSound } from './engine/preview/SoundBus.ts';
export { preview } from './engine/preview.ts';
export { runExport } from './jobs/export.ts';
export * from './jobs/sound/recording.ts';
export * from './jobs/text/captions.ts';
export * from './jobs/text/newLines.ts';
export * from './jobs/text/subtitles.ts';
export * from './jobs/text/templates.ts';
export * from './state/store.ts';

declare global {
  /** There in test mode only. */
  var __zaverel: typeof import('./testHook.ts');
}
