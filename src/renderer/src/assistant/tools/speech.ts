/** Tools that work from speech: reading its words, captions, the clean cut, and zooms on chosen words. */

import type { HeardWord, SpeechLang } from '#shared/media.ts';
import { listClips, soundOf, voiceAsset } from '#shared/motion/clipTime.ts';
import { WORD_ZOOM_STYLES } from '#shared/motion/wordZoom.ts';
import type { Clip } from '#shared/project.ts';
import type { TimelineWord } from '#shared/speech/captionLines.ts';
import {
  analyse,
  type CleanOptions,
  type CutKind,
  DEFAULT_CLEAN_CUT,
  hearTalk,
  type ProposedCut,
} from '#shared/speech/cleanCut.ts';
import { totalLength } from '#shared/speech/silence.ts';
import { CAPTION_TEMPLATES } from '#shared/text/captionTemplates.ts';
import { normalizedWord } from '#shared/text/extras.ts';
import { partsOnTrack } from '#shared/timeline/clipParts.ts';
import { lockedTracks } from '#shared/timeline/tracks.ts';
import { loadLevels } from '#window/engine/loaded/levels.ts';
import { listenBeside } from '#window/jobs/speech/besideTalk.ts';
import { type HeardResult, heardWords, wordsSoFar } from '#window/jobs/speech/heardWords.ts';
import { keptByHand, makeCaptions, optionsOf } from '#window/jobs/speech/makeCaptions.ts';
import {
  applyWordZoom,
  autoZoomWords,
  type ClipWord,
  clipWords,
  loadClipWords,
  removeWordZoom,
} from '#window/jobs/speech/wordZoom.ts';
import {
  type AutoCaptionOptions,
  api,
  applyCleanCut,
  captionSources,
  clipsOfTalk,
  findTemplate,
  isEffect,
  isMadeOf,
  loadSpeech,
  playedSpans,
  readCleanOptions,
  speechLines,
  whyNotCuttable,
} from '#window/state/store.ts';
import { answerOnce } from '../answerOnce.ts';
import {
  type Args,
  type Call,
  clipOf,
  fail,
  has,
  leftOutOf,
  project,
  r2,
  type ToolOutcome,
  type Tools,
  textOr,
  textsOf,
} from '../tool.ts';

function langOf({ lang }: Args): SpeechLang {
  return lang === 'ar' || lang === 'en' || lang === 'auto' ? lang : readCleanOptions().lang;
}

/** The files that are heard on the timeline, or those of them that were asked for. */
function talkingFiles({ media_ids }: Args): string[] {
  const heard = captionSources(project()).map(({ asset }) => asset);
  const asked = Array.isArray(media_ids) ? heard.filter(({ id }) => media_ids.includes(id)) : heard;
  const others = heard.flatMap((asset) => (isEffect(asset) ? [] : `${asset.name} (${asset.id})`)).join(', ');
  if (!asked.length) fail(`no talking video or sound on the timeline${others && ` has that id; there are ${others}`}`);
  return asked.map(({ id }) => id);
}

/** The captions in whose place new ones of these words come. */
function captionsBefore(words: readonly TimelineWord[]): Clip[] {
  const film = project();
  const locked = lockedTracks(film);
  const earlier = listClips(film.clips).filter(isMadeOf(words, film));
  if (earlier.some(({ trackId }) => locked.has(trackId)))
    fail('the captions made before are on a locked track; replace: false keeps them');
  return earlier;
}

/** What new captions have kept of the person's own changes to the ones before them. */
function toldByHand(made: readonly string[]) {
  const { words, lines, hasPlace } = keptByHand(made);
  return {
    ...(words.length > 0 && { kept_corrections: words }),
    ...(lines.length > 0 && { kept_lines: lines }),
    ...(hasPlace && { kept_place: true }),
  };
}

async function hear(files: string[], args: Args, call: Call): Promise<HeardResult> {
  const { problem } = await call.wait(heardWords(files, langOf(args)));
  // The person may have moved clips meanwhile.
  return { words: wordsSoFar(project(), files, langOf(args)), problem };
}

/** Why nothing can be heard on this computer, and which window helps. */
async function whatIsMissing(window: string, call: Call): Promise<string> {
  const { engine, build } = await call.wait(api.speechModel());
  if (build && 'progress' in build)
    return `Qirvane is still getting ready to hear speech (${Math.round(100 * build.progress)} %), which takes a few minutes after its first start: call again then`;
  return engine
    ? `the speech model is not downloaded yet: the person can get it from the ${window} window in Qirvane`
    : `Qirvane cannot hear speech on this computer yet: its ${window} window says what is missing`;
}

/** What a call asks for; the rest is as in the captions before, if there are any. */
function captionsAsked(args: Args): Partial<AutoCaptionOptions> {
  const look = textOr(args.look, undefined);
  if (look && !CAPTION_TEMPLATES.some(({ id }) => id === look))
    fail(`no caption look ${look}; see list_effects captions`);
  const template = textOr(args.text_template, undefined);
  if (template && !findTemplate(template)) fail(`no text template ${template}`);
  const { words_per_line, punctuation, skip_fillers } = args;
  const words = has(words_per_line) ? Math.round(words_per_line) : undefined;
  const as =
    (['caption', 'text'] as const).find((one) => one === args.as) ?? (look && 'caption') ?? (template && 'text');
  return {
    ...(as && { as }),
    ...(look && { captionTemplate: look }),
    ...(template && { template }),
    ...(words && { wordsCaption: words, wordsText: words }),
    ...(typeof punctuation === 'boolean' && { punctuation }),
    ...(typeof skip_fillers === 'boolean' && { skipFillers: skip_fillers }),
    replace: args.replace !== false,
  };
}

const NOT_CUT: Record<NonNullable<ReturnType<typeof whyNotCuttable>>, string> = {
  autoCutLocked: 'that track is locked',
  autoCutAll: 'nothing would be left of that clip',
  cleanRamp: 'that clip has a speed ramp; the person has to take it off first',
};

function expectCuttable(clip: Clip): void {
  const reason = whyNotCuttable(project(), clip);
  if (reason) fail(NOT_CUT[reason]);
}

function cleaningOf({ min_silence, padding, ...args }: Args): CleanOptions {
  const kinds = (['pauses', 'fillers', 'repeats', 'noises'] as const).filter((kind) => typeof args[kind] === 'boolean');
  return {
    ...DEFAULT_CLEAN_CUT,
    ...Object.fromEntries(kinds.map((kind) => [kind, args[kind]])),
    ...(has(min_silence) && { minSilence: Math.max(0.1, min_silence) }),
    ...(has(padding) && { padding: Math.max(0, padding) }),
  };
}

/** The words that are cut out, one text for each cut. */
function wordsOf(cuts: readonly ProposedCut[], heard: readonly HeardWord[]): string[] {
  return cuts.flatMap(({ words }) => (words.length ? words.map((i) => heard[i]!.text).join(' ') : []));
}

function wordsToZoomOn(heard: ClipWord[], { auto, words }: Args): ClipWord[] {
  const isAuto = auto === true || !Array.isArray(words);
  const wanted = new Set(textsOf(words).map(normalizedWord).filter(Boolean));
  const chosen = isAuto ? autoZoomWords(heard) : heard.filter(({ text }) => wanted.has(normalizedWord(text)));
  if (chosen.length) return chosen;
  const why = isAuto ? 'no word of the clip stands out' : 'none of those words is said in the clip';
  return fail(`${why}; its words: ${heard.map(({ text }) => text).join(' ')}`);
}

/** The other parts of a cut talk in which these words are said and not zoomed on. */
function alsoSaidIn(clip: Clip, chosen: readonly ClipWord[]): string[] {
  const film = project();
  const wanted = new Set(chosen.map(({ text }) => normalizedWord(text)));
  const isSaid = ({ id }: Clip) =>
    clipWords(film, id, readCleanOptions().lang)?.some(({ text }) => wanted.has(normalizedWord(text)));
  const others = partsOnTrack(film.clips, clip).filter((part) => part.id !== clip.id && !part.wordZoom && isSaid(part));
  return others.map(({ id }) => id);
}

async function cleanCut(args: Args, call: Call): Promise<ToolOutcome> {
  const asked = clipOf(args.clip_id);
  const asset = voiceAsset(project(), asked);
  if (!asset?.hasAudio) fail('that clip has no sound to clean');
  expectCuttable(asked);
  const [levels, heard] = await call.wait(Promise.all([loadLevels(asset), loadSpeech(asset, langOf(args))]));
  if (!levels) fail('the sound levels could not be read');
  if (!heard.ok && heard.reason === 'missing') fail(await whatIsMissing('clean cut', call));
  if (!heard.ok) fail(heard.reason === 'noSound' ? 'no sound in it' : 'listening failed');

  const { others } = await call.wait(
    listenBeside(project(), { parts: clipsOfTalk(project(), clipOf(asked.id)), levels }),
  );

  // It may have been cut or locked meanwhile.
  const clip = clipOf(asked.id);
  expectCuttable(clip);
  const options = cleaningOf(args);
  const film = project();
  const sound = soundOf(clip, film.clips);
  const parts = clipsOfTalk(film, clip);
  const { words } = heard.speech;
  const proposed = analyse(hearTalk(levels, playedSpans(parts), words, options.threshold, others), options);
  const cuts = proposed.filter(({ on }) => on);
  const doubtful = proposed.filter(({ on }) => !on);
  const maybe_repeated = doubtful.length ? wordsOf(doubtful, words) : undefined;
  if (!cuts.length) return { result: { cuts: 0, removed_seconds: 0, maybe_repeated }, line: 'nothing to clean' };
  if (!call.change(() => applyCleanCut(clip.id, cuts, options.soft))) fail('the cuts could not be made');
  const removed = r2(totalLength(cuts) / sound.speed);
  const kinds: Partial<Record<CutKind, number>> = {};
  for (const kind of cuts.flatMap((cut) => cut.kinds)) kinds[kind] = (kinds[kind] ?? 0) + 1;
  return {
    result: {
      cuts: cuts.length,
      removed_seconds: removed,
      kinds,
      removed_words: wordsOf(cuts, words),
      maybe_repeated,
    },
    line: `clean cut: ${cuts.length} cut(s), ${removed} s`,
  };
}

export const SPEECH_TOOLS = {
  async get_speech(args, call) {
    const files = talkingFiles(args);
    const { words, problem } = await hear(files, args, call);
    return {
      result: {
        words: words.map(({ text, start, end, joint }) => ({
          text,
          start: r2(start),
          end: r2(end),
          ...(joint && { after_cut: true }),
        })),
        problem,
        ...leftOutOf(args.media_ids, files),
      },
      line: `listened: ${words.length} words`,
    };
  },

  async add_captions(args, call) {
    const files = talkingFiles(args);
    const asked = captionsAsked(args);
    const { words, problem } = await hear(files, args, call);
    if (!words.length) fail(problem === 'missing' ? await whatIsMissing('auto captions', call) : 'no words were heard');
    const before = asked.replace ? captionsBefore(words) : [];
    const options = { ...optionsOf(before, words), ...asked };
    const keepsLook = !asked.captionTemplate && !asked.template;
    const made = call.change(() => makeCaptions(words, options, keepsLook));
    return {
      result: {
        lines: made.length,
        clip_ids: made,
        all_caption_lines: speechLines(project()),
        ...toldByHand(made),
        ...(keepsLook && before.some(({ caption }) => !!caption === (options.as === 'caption')) && { kept_look: true }),
        ...(before.some(({ keys }) => keys) && { note: 'the keyframes of the captions before are gone' }),
        ...leftOutOf(args.media_ids, files),
      },
      line: `made ${made.length} caption line(s)`,
    };
  },

  clean_cut: (args, call) => answerOnce(args, call, () => cleanCut(args, call)),

  async zoom_on_words(args, call) {
    const { id, kind } = clipOf(args.clip_id, 'no clip');
    if (kind !== 'video') fail('a zoom on words needs a video clip with speech');
    if (args.none === true) {
      call.change(() => removeWordZoom(id));
      return { result: { clip_id: id, zooms: 0 }, line: 'took the zoom on words off' };
    }
    const { words: heard, problem } = await call.wait(loadClipWords(id));
    if (problem === 'noSound') fail('this clip has no sound');
    const why = problem === 'missing' ? `: ${await whatIsMissing('auto captions', call)}` : '';
    if (!heard.length) fail(`no words were heard in this clip${why}`);

    const chosen = wordsToZoomOn(heard, args);
    const { amount } = args;
    const said = chosen.map(({ start, text }) => ({ t: start, text }));
    const settings = {
      style: WORD_ZOOM_STYLES.find((style) => style === args.style) ?? 'punch',
      ...(has(amount) && { amount }),
      sound: args.sound === true,
    };
    const { spans, face } = await call.finish(() => applyWordZoom(id, said, settings));
    const also = Array.isArray(args.words) ? alsoSaidIn(clipOf(id), chosen) : [];
    return {
      result: {
        clip_id: id,
        words: chosen.map(({ text }) => text),
        zooms: spans,
        on_face: face,
        // Those of a zoom that was there before may have been others.
        style: settings.style,
        sound: settings.sound,
        ...(also.length > 0 && { also_said_in: also }),
      },
      line: `zoomed on ${chosen.length} word(s)`,
    };
  },
} satisfies Tools;
