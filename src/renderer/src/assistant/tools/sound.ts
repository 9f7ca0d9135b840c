/** Sound effects, what is done to the sound of clips, and the beats of music. */

import { soundOf } from '#shared/motion/clipTime.ts';
import { clamp } from '#shared/numbers.ts';
import { beatsOnTimeline } from '#shared/sound/beats.ts';
import { DEFAULT_DUCK } from '#shared/sound/duck.ts';
import { partsHeardAsOne } from '#shared/sound/heardAsOne.ts';
import { duckNow, prepareDuck, removeDuck } from '#window/jobs/sound/duck.ts';
import { addAssetClip, analyzeBeats, setClean, setSoundTools, setVolume, sfxAsset } from '#window/state/store.ts';
import { clipPlace } from '../placing.ts';
import { SOUNDS } from '../sounds.ts';
import { type Args, asSeconds, asText, clipOf, fail, has, LOUDEST, project, r2, type Tools } from '../tool.ts';

function cleanVoice(id: string, amount: number): string {
  const denoise = clamp(Math.round(amount), 0, 3);
  setClean(id, denoise > 0 ? { mode: 'voice', denoise, hum: true, deess: true, level: true } : null);
  return denoise > 0 ? `voice cleaned (${denoise})` : 'voice clean-up off';
}

function improveVoice(id: string, amount: number): string {
  const enhance = clamp(amount, 0, 1);
  setSoundTools(id, { enhance });
  return `voice improved ${Math.round(enhance * 100)}%`;
}

function duck(id: string, { duck_music, duck_db }: Args): string {
  if (!duck_music) {
    removeDuck(id);
    return 'ducking off';
  }
  const settings = has(duck_db) ? { ...DEFAULT_DUCK, amount: Math.abs(duck_db) } : clipOf(id).duck;
  return `lowered under ${duckNow(id, settings ?? DEFAULT_DUCK)} stretch(es) of talking`;
}

export const SOUND_TOOLS = {
  async add_sound_effect(args, call) {
    const sound =
      SOUNDS.find(({ id }) => id === args.sound) ?? fail(`no sound ${asText(args.sound)}; see list_effects sounds`);
    const time = asSeconds(args.time);
    const { volume } = args;
    const assetId = (await call.wait(sfxAsset(sound.id))) ?? fail('the sound could not be added');
    const id = call.change(() => {
      const made = addAssetClip(assetId, { ...(time !== undefined && { time }) });
      if (made && has(volume)) setVolume(made, clamp(volume, 0, LOUDEST));
      return made;
    });
    const result = clipPlace(id ?? fail('the sound could not be added'));
    return { result, line: `added the "${sound.name}" sound at ${result.start} s` };
  },

  async set_audio(args, call) {
    const { clip_id, clean_voice, enhance, duck_music } = args;
    if (!['video', 'audio'].includes(clipOf(clip_id).kind)) fail('only video and sound clips have sound');
    const isDucking = typeof duck_music === 'boolean';
    if (!has(clean_voice) && !has(enhance) && !isDucking)
      fail('nothing to change: give clean_voice, enhance or duck_music');
    const heard = () => soundOf(clipOf(clip_id), project().clips);
    if (duck_music === true) await call.wait(prepareDuck(heard().id));
    const { id, name } = heard();
    const done = call.change(() => [
      ...(has(clean_voice) ? [cleanVoice(id, clean_voice)] : []),
      ...(has(enhance) ? [improveVoice(id, enhance)] : []),
      ...(isDucking ? [duck(id, args)] : []),
    ]);
    const parts = partsHeardAsOne(project().clips, heard()).length;
    const result = { clip_id: id, done, ...(parts > 1 && { in_all_parts_of_the_recording: parts }) };
    return { result, line: `${name}: ${done.join(', ')}` };
  },

  async get_beats({ clip_id }, call) {
    const { id, beats: known } = clipOf(clip_id);
    // A question makes no undo step.
    if (!known) await call.wait(analyzeBeats(id, false).catch(() => 0));
    const clip = clipOf(id);
    const beats = beatsOnTimeline(clip).map(({ t, strong }) => ({ time: r2(t), strong }));
    if (!beats.length) fail('no beats found in that clip');
    return { result: { bpm: clip.beats?.bpm ?? null, beats }, line: `found ${beats.length} beats` };
  },
} satisfies Tools;
