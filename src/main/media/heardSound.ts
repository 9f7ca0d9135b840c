/** Chooses the sound of a file that has several: the one that the window plays, so that exports have the same. */

/** The codecs that the window's players decode. */
const PLAYED = /^(aac|mp3|opus|vorbis|flac|pcm_(u8|mulaw|alaw|s16le|s16be|s24le|s24be|s32le|f32le))$/;

/** ffprobe's record of a sound. */
type Sound = { codec_name?: unknown; disposition?: unknown };

/** Returns its index among the file's sounds. If the players can't play any, it is the file's default sound. */
export function heardSound(formatName: unknown, sounds: Sound[]): number {
  const isChosen = ({ disposition }: Sound) => Boolean((disposition as Record<string, unknown> | undefined)?.default);
  const isPlayed = ({ codec_name }: Sound) => PLAYED.test(String(codec_name));
  // Only in these files a sound can be switched off.
  const isMovie = String(formatName).startsWith('mov');
  const played = sounds.findIndex((sound) => isPlayed(sound) && (!isMovie || isChosen(sound)));
  return Math.max(0, played >= 0 ? played : sounds.findIndex(isChosen));
}
