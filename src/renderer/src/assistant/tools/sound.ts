/** Sound effects, what is done to the sound of clips, and the beats of music. */

import { soundOf } from '#shared/motion/clipTime.ts';
import type { Clip } from '#shared/project.ts';
import { beatsOnTimeline } from '#shared/sound/beats.ts';
import { DEFAULT_DUCK } from '#shared/sound/duck.ts';
import { partsOfRecording } from '#shared/sound/heardAsOne.ts';
import { SFX_KINDS } from '#shared/sound/sfx.ts';
import { isVoice } from '#shared/speech/crosstalk.ts';
import { loadLevels } from '#window/engine/loaded/levels.ts';
import { duckNow, prepareDuck, removeDuck, talkers } from '#window/jobs/sound/duck.ts';
import { addAssetClip, analyzeBeats, setClean, setSoundTools, setVolume, sfxAsset } from '#window/state/store.ts';
import { clipPlace } from '../placing.ts';
import { SOUNDS } from '../sounds.ts';
import { type Args, asSeconds, asText, type Call, clipOf, fail, has, project, r2, type Tools } from '../tool.ts';

function cleanVoice(id: string, amount: number): string {
  const denoise = Math.round(amount);
  setClean(id, denoise > 0 ? { mode: 'voice', denoise, hum: true, deess: true, level: true } : null);
  return denoise > 0 ? `voice cleaned (${denoise})` : 'voice clean-up off';
}

function improveVoice(id: string, enhance: number): string {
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

/** Fails for a talk with no other talk beside it: it would get quieter under the music. */
async function expectMusic(id: string, call: Call): Promise<void> {
  const film = project();
  const talksIn = async ({ assetId = '' }: Clip) => {
    const levels = film.assets[assetId] && (await loadLevels(film.assets[assetId]));
    return !!levels && isVoice(levels);
  };
  const beside = talkers(film, id);
  const [isTalk, ...others] = await call.wait(Promise.all([clipOf(id), ...beside].map(talksIn)));
  if (!isTalk || others.includes(true)) return;
  const names = [...new Set(beside.map((clip) => `${clip.name} (${clip.id})`))];
  const music = names.length ? `which may be ${names.join(', ')}` : 'and none is heard with it';
  fail(`that clip is the talk itself: duck_music is for the music, ${music}`);
}

/** The first sound that has this id, or else that is of this kind or has this name. */
function soundNamed(asked: unknown): (typeof SOUNDS)[number] {
  const wanted = asText(asked).trim().toLowerCase();
  const ways = (['id', 'kind', 'name', 'arabic'] as const).map((way) =>
    SOUNDS.find((sound) => sound[way].toLowerCase() === wanted),
  );
  const kinds = SFX_KINDS.join(', ');
  return ways.find(Boolean) ?? fail(`no sound ${asText(asked)}; see list_effects sounds, or give one of ${kinds}`);
}

export const SOUND_TOOLS = {
  async add_sound_effect(args, call) {
    const sound = soundNamed(args.sound);
    const time = asSeconds(args.time);
    const { volume } = args;
    const assetId = (await call.wait(sfxAsset(sound.id))) ?? fail('the sound could not be added');
    const id = call.change(() => {
      const made = addAssetClip(assetId, { ...(time !== undefined && { time }) });
      if (made && has(volume)) setVolume(made, volume);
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
    if (duck_music === true) {
      await expectMusic(heard().id, call);
      await call.wait(prepareDuck(heard().id));
    }
    const { id, name } = heard();
    const done = call.change(() => [
      ...(has(clean_voice) ? [cleanVoice(id, clean_voice)] : []),
      ...(has(enhance) ? [improveVoice(id, enhance)] : []),
      ...(isDucking ? [duck(id, args)] : []),
    ]);
    const parts = partsOfRecording(project(), id).length;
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
