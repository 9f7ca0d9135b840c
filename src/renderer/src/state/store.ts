/** The central store and every action on it, under one name. */

export * from '#shared/mediaUrl.ts';
export * from './api.ts';
export * from './core.ts';
export * from './fields/index.ts';
export * from './lifecycle.ts';
export * from './media/media.ts';
export * from './sound/volumeLine.ts';
export * from './speech/autozoom.ts';
export * from './text/texts.ts';
export * from './timeline/clips.ts';
export * from './timeline/keyMoves.ts';
export * from './timeline/keys.ts';
export * from './timeline/motion.ts';
export * from './timeline/picking.ts';
export * from './timeline/ranges.ts';
export * from './timeline/sequences.ts';
export * from './timeline/tracks.ts';
export * from './timeline/transitions.ts';
export * from './timeline/values.ts';
