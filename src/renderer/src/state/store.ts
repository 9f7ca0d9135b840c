/** The central store and every action on it, under one name. */

export * from '#shared/mediaUrl.ts';
export * from './api.ts';
export * from './clips.ts';
export * from './core.ts';
export * from './keys.ts';
export * from './lifecycle.ts';
export * from './media.ts';
export * from './motion.ts';
export * from './ranges.ts';
export * from './sequences.ts';
export * from './texts.ts';
export * from './tracks.ts';
export * from './transitions.ts';
