/** Cuts the pauses out of a clip by how loud it is, without hearing any words. */

import { Scissors } from 'lucide-react';
import { useMemo, useState } from 'react';
import { soundOf } from '#shared/motion/clipTime.ts';
import type { Asset, Clip } from '#shared/project.ts';
import { all, number, record, seconds } from '#shared/shape.ts';
import { withOthers } from '#shared/speech/crosstalk.ts';
import { DEFAULT_SILENCE, findSilences, type SilenceSettings } from '#shared/speech/silence.ts';
import { firstThreshold } from '#shared/speech/silenceLevel.ts';
import { mergeSpans } from '#shared/timeline/cutting.ts';
import { counted, fill, type TextKey, useT } from '#window/i18n/index.ts';
import { cutUnderMusic } from '#window/jobs/sound/duck.ts';
import { storedJson } from '#window/state/storage.ts';
import {
  clipsOfTalk,
  cutFromTalk,
  playedSpans,
  timelineRanges,
  useStore,
  whyNotCuttable,
} from '#window/state/store.ts';
import { Button } from '../parts/controls/Button.tsx';
import { Dialog } from '../parts/panels/Dialog.tsx';
import css from './AutoCutDialog.module.css';
import { CutFigures, CutLimits, CutSlider, SoftCut } from './CutSettings.tsx';
import { LevelGraph } from './LevelGraph.tsx';
import { useLevels } from './useLevels.ts';
import { useSoundsBeside } from './useSoundsBeside.ts';

const keptSilence = storedJson(
  'zaverel.silence',
  record<SilenceSettings>({ threshold: number, ...all(seconds, 'minSilence', 'padding', 'soft') }, {}, DEFAULT_SILENCE),
);

export function AutoCutDialog({ onClose }: { onClose: () => void }) {
  const clip = useStore(({ project, autoCut }) => project.clips[autoCut ?? '']);
  const sound = useStore(({ project }) => clip && soundOf(clip, project.clips));
  return clip && sound && <SilenceCut clip={clip} sound={sound} onClose={onClose} />;
}

type SilenceCutProps = { clip: Clip; sound: Clip; onClose: () => void };

function SilenceCut({ clip, sound, onClose }: SilenceCutProps) {
  const t = useT();
  const project = useStore((state) => state.project);
  const asset = project.assets[sound.assetId ?? ''];
  const measured = useLevels(asset);
  const [settings, setSettings] = useState(() => keptSilence.read() ?? DEFAULT_SILENCE);
  const { minSilence, padding, soft } = settings;
  /** Until the user sets the level for this recording, it is worked out from the sound. */
  const [isLevelSet, setLevelSet] = useState(false);
  const change = (patch: Partial<SilenceSettings>) => {
    const next = { ...settings, ...patch };
    if (patch.threshold !== undefined) setLevelSet(true);
    setSettings(next);
    keptSilence.write(next);
  };

  const parts = useMemo(() => clipsOfTalk(project, clip), [project, clip]);
  const beside = useSoundsBeside(parts, measured);
  const levels = measured && !beside ? undefined : measured;
  const played = useMemo(() => mergeSpans(playedSpans(parts)), [parts]);
  const from = played[0]!.start;
  const to = played.at(-1)!.end;
  const threshold = useMemo(
    () => (levels && !isLevelSet ? firstThreshold(levels, from, to, settings.threshold) : settings.threshold),
    [levels, isLevelSet, from, to, settings.threshold],
  );
  const heard = useMemo(() => levels && beside && withOthers(levels, beside.others), [levels, beside]);
  const silences = useMemo(() => {
    const settings = { threshold, minSilence, padding };
    return heard ? played.flatMap(({ start, end }) => findSilences(heard, start, end, settings)) : [];
  }, [heard, played, threshold, minSilence, padding]);
  const ranges = timelineRanges(project, parts, silences);
  const refusal = whyNotCuttable(project, clip, ranges);
  const cut = () => {
    cutUnderMusic(() => cutFromTalk(clip.id, silences, soft));
    onClose();
  };
  return (
    <Dialog
      icon={Scissors}
      tint="#f0616a"
      title={asset ? `${t('autoCut')} — \u2068${asset.name}\u2069` : t('autoCut')}
      line={t('mhAutoCut')}
      width={560}
      onClose={onClose}
      footer={
        levels && (
          <>
            <CutFigures ranges={ranges} />
            <Button onClick={onClose}>{t('cancel')}</Button>
            <Button look="primary" icon={Scissors} disabled={!ranges.length || refusal !== null} onClick={cut}>
              {t('cutNow')} {counted(ranges.length, t('silencesWord'))}
            </Button>
          </>
        )
      }
    >
      <p className={css.hint}>{t('autoCutHint')}</p>
      {levels ? (
        <>
          <LevelGraph levels={levels} parts={played} silences={silences} threshold={threshold} />
          <div className={css.settings}>
            {(['threshold', 'minSilence', 'padding'] as const).map((field) => (
              <CutSlider
                key={field}
                field={field}
                value={{ threshold, minSilence, padding }[field]}
                onChange={(value) => change({ [field]: value })}
              />
            ))}
            <SoftCut value={soft} onChange={(value) => change({ soft: value })} />
          </div>
          <CutLimits refusal={refusal} talk={sound} ranges={ranges} inStep={beside?.inStep} />
        </>
      ) : (
        <p role="status">{fill(t(whyQuiet(asset, levels)), 1)}</p>
      )}
    </Dialog>
  );
}

/** The text for when a file's loudness isn't known. */
function whyQuiet(asset: Asset | undefined, levels: null | undefined): TextKey {
  if (asset?.missing) return 'missing';
  if (asset?.cloud?.pending) return 'linkComing';
  return asset?.hasAudio && levels === undefined ? 'autoCutAnalyzing' : 'autoCutNoSound';
}
