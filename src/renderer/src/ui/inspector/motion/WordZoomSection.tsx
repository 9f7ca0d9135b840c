/** A zoom onto the speaker's face at the words that are chosen. */

import { AudioLines, LoaderCircle, Wand2, ZoomIn } from 'lucide-react';
import { useEffect, useMemo, useState } from 'react';
import { voiceAsset } from '#shared/motion/clipTime.ts';
import { keyTime } from '#shared/motion/keyframes.ts';
import { WORD_ZOOM_STYLES, type WordZoom } from '#shared/motion/wordZoom.ts';
import type { Clip } from '#shared/project.ts';
import { fill, useT } from '#window/i18n/index.ts';
import {
  applyWordZoom,
  autoZoomWords,
  type ClipWord,
  clipWords,
  loadClipWords,
  removeWordZoom,
  useWordZoom,
  type WordsProblem,
  zoomSettings,
} from '#window/jobs/speech/wordZoom.ts';
import { readCleanOptions, useCleanCut, useHeardFiles, useSpeechModel, useStore } from '#window/state/store.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { Check } from '../../parts/controls/Check.tsx';
import { Chips } from '../../parts/controls/Chips.tsx';
import { Slider } from '../../parts/controls/Scrub.tsx';
import { WordFlow } from '../../parts/lists/WordFlow.tsx';
import { Alert } from '../../parts/panels/Alert.tsx';
import { Progress } from '../../parts/panels/JobStatus.tsx';
import { Note, Row, Section } from '../../parts/panels/Section.tsx';
import { SpeechModelNote } from '../../speech/SpeechModelNote.tsx';
import { useSettledProject } from '../../speech/useHeardWords.ts';
import css from './WordZoom.module.css';

/** Two times this close, in seconds, are the same word. */
const SAME = 0.02;

/** A word with its time on the clip's own clock, by which it stays chosen wherever the clip goes. */
type Word = ClipWord & { t: number };

/** The words that begin at one of these times. */
function wordsAt(words: readonly Word[], times: readonly number[]): Word[] {
  const sorted = [...times.toSorted((a, b) => a - b), Number.POSITIVE_INFINITY];
  let next = 0;
  return words.filter(({ t }) => {
    while (sorted[next]! < t - SAME) next++;
    return sorted[next]! <= t + SAME;
  });
}

/** The words of a clip at their present times; null until its speech has been recognised. */
function useWords(clipId: string): Word[] | null {
  const project = useSettledProject();
  const files = useHeardFiles();
  const { lang } = readCleanOptions();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the words come from the files that have been heard
  return useMemo(() => {
    const clip = project.clips[clipId];
    const words = clip && clipWords(project, clipId, lang);
    return words ? words.map((word) => ({ ...word, t: keyTime(clip, word.start) })) : null;
  }, [project, clipId, files, lang]);
}

export function WordZoomSection({ clip }: { clip: Clip }) {
  const t = useT();
  const { id, wordZoom } = clip;
  const words = useWords(id);
  const busy = useWordZoom((state) => state.busy[id]);
  const [settings, setSettings] = useState(() => zoomSettings(clip));
  const [picked, setPicked] = useState<number[]>([]);
  const [problem, setProblem] = useState<WordsProblem>(null);
  const [done, setDone] = useState('');
  useEffect(() => setPicked(wordZoom?.words.map((word) => word.t) ?? []), [wordZoom]);

  const chosen = useMemo(() => new Set(wordsAt(words ?? [], picked)), [words, picked]);
  const toggle = (word: Word) =>
    setPicked(chosen.has(word) ? picked.filter((t) => Math.abs(t - word.t) > SAME) : [...picked, word.t]);
  const change = (patch: Partial<WordZoom>) => setSettings({ ...settings, ...patch });

  const listen = async () => {
    if (busy) return;
    setProblem(null);
    setProblem((await loadClipWords(id)).problem);
  };
  const arrived = useSpeechModel((state) => state.arrived);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once it is possible to hear speech, the clip is listened to
  useEffect(() => {
    if (problem === 'missing') listen();
  }, [arrived]);
  const apply = async () => {
    if (busy) return;
    const zoomWords = [...chosen].map(({ start, text }) => ({ t: start, text }));
    const { spans, face } = await applyWordZoom(id, zoomWords, settings);
    setDone(spans ? fill(t(face ? 'wzDoneFace' : 'wzDoneMiddle'), spans) : '');
  };

  return (
    <Section title={t('wzTitle')}>
      <Note>{t('wzHint')}</Note>
      {words ? (
        <>
          <WordFlow words={words}>
            {(word) => (
              <button
                type="button"
                aria-pressed={chosen.has(word)}
                data-tip={`${word.start.toFixed(2)}s`}
                onClick={() => toggle(word)}
              >
                {word.text}
              </button>
            )}
          </WordFlow>
          <div className={css.tools}>
            <Button
              icon={Wand2}
              disabled={!words.length}
              onClick={() => setPicked(autoZoomWords(words).map((word) => word.t))}
            >
              {t('wzAuto')}
            </Button>
            <Button disabled={!chosen.size} onClick={() => setPicked([])}>
              {t('wzNone')}
            </Button>
          </div>
        </>
      ) : busy === 'words' ? (
        <Listening clip={clip} />
      ) : (
        <Button look="primary" icon={AudioLines} onClick={listen}>
          {t('wzListen')}
        </Button>
      )}
      <Problem problem={words?.length === 0 ? 'noWords' : problem} />
      <span className={css.label}>{t('wzStyle')}</span>
      <Chips
        label={t('wzStyle')}
        chips={WORD_ZOOM_STYLES.map((value) => ({ value, label: t(`wz_${value}`) }))}
        value={settings.style}
        onChange={(style) => change({ style })}
      />
      <Row>
        <Slider
          label={t('wzAmount')}
          min={5}
          max={60}
          unit="%"
          value={settings.amount}
          onChange={(amount) => change({ amount })}
        />
      </Row>
      <Check label={t('wzSound')} checked={settings.sound} onChange={(sound) => change({ sound })} />
      <div className={css.tools}>
        <Button
          look="primary"
          icon={busy === 'face' ? LoaderCircle : ZoomIn}
          aria-busy={busy === 'face'}
          disabled={!words || (!chosen.size && !wordZoom)}
          onClick={apply}
        >
          {busy === 'face' ? t('wzFace') : fill(t('wzApply'), chosen.size)}
        </Button>
        {wordZoom && <Button onClick={() => removeWordZoom(id)}>{t('wzRemove')}</Button>}
      </div>
      <div role="status">{done && wordZoom && <Note>{done}</Note>}</div>
    </Section>
  );
}

function Listening({ clip }: { clip: Clip }) {
  const t = useT();
  const assetId = useStore(({ project }) => voiceAsset(project, clip)?.id ?? '');
  const progress = useCleanCut((state) => state.progress[assetId] ?? 0);
  return <Progress label={t('wzListening')} progress={progress} />;
}

const PROBLEMS = { noSound: 'wzNoSound', noWords: 'wzNoWords', failed: 'cleanNoSpeech' } as const;

function Problem({ problem }: { problem: WordsProblem }) {
  const t = useT();
  if (!problem) return null;
  if (problem === 'missing') return <SpeechModelNote />;
  return <Alert>{t(PROBLEMS[problem])}</Alert>;
}
