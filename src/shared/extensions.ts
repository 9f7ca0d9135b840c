/** The endings of the files that can be imported, without their dot. */

export const VIDEOS = 'mp4 mov m4v mkv webm avi mxf mts m2ts ts mpg vob dv 3gp wmv flv'.split(' ');
export const SOUNDS = ['mp3', 'wav', 'm4a', 'aac', 'flac', 'ogg', 'opus', 'aif', 'aiff', 'wma'];
export const PICTURES = ['png', 'jpg', 'jpeg', 'webp', 'gif', 'heic', 'avif', 'bmp', 'tif', 'tiff'];

const MEDIA = new Set([...VIDEOS, ...SOUNDS, ...PICTURES]);

export function isMediaFile(path: string): boolean {
  return MEDIA.has(/\.([^./\\]+)$/.exec(path)?.[1]?.toLowerCase() ?? '');
}
