/** Which sound of a file with several is heard: the one that the window's players take, so that a film has it too. */

/** What the players decode; of PCM they know these kinds. */
const PLAYED = /^(aac|mp3|opus|vorbis|flac|pcm_(u8|mulaw|alaw|s16le|s16be|s24le|s24be|s32le|f32le))$/;

/** What ffprobe tells of a sound. */
type Sound = { codec_name?: unknown; disposition?: unknown };

/** Its place among the file's sounds. Where the players know none, their copy has the file's own choice. */
export function heardSound(formatName: unknown, sounds: Sound[]): number {
  const isChosen = ({ disposition }: Sound) => Boolean((disposition as Record<string, unknown> | undefined)?.default);
  const isPlayed = ({ codec_name }: Sound) => PLAYED.test(String(codec_name));
  // Only in these files can a sound be switched off.
  const isMovie = String(formatName).startsWith('mov');
  const played = sounds.findIndex((sound) => isPlayed(sound) && (!isMovie || isChosen(sound)));
  return Math.max(0, played >= 0 ? played : sounds.findIndex(isChosen));
}
