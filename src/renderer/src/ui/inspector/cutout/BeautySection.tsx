/** Smoother and brighter skin for the people of a video or picture. */

import { Smile, Trash2 } from 'lucide-react';
import { useState } from 'react';
import type { Clip } from '#shared/project.ts';
import { PERSON_USE } from '#shared/tracking/mattes.ts';
import { type TextKey, useT } from '#window/i18n/index.ts';
import { type Beauty, beautyLayer, setBeauty } from '#window/state/store.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { Slider } from '../../parts/controls/Scrub.tsx';
import { Alert } from '../../parts/panels/Alert.tsx';
import { MatteStatus } from '../../parts/panels/JobStatus.tsx';
import { Note, Row, Section } from '../../parts/panels/Section.tsx';

const PROBLEMS: Partial<Record<string, TextKey>> = { 'no-face': 'beautyNoFace', 'no-helper': 'beautyNoHelper' };

export function BeautySection({ clip }: { clip: Clip }) {
  const t = useT();
  const beauty = beautyLayer(clip)?.beauty;
  return (
    <Section title={t('beautyTitle')}>
      {beauty ? <Amounts clip={clip} beauty={beauty} /> : <Start key={clip.id} clipId={clip.id} />}
    </Section>
  );
}

function Start({ clipId }: { clipId: string }) {
  const t = useT();
  const [isBusy, setBusy] = useState(false);
  const [problem, setProblem] = useState<TextKey | null>(null);
  const start = async () => {
    setBusy(true);
    setProblem(null);
    const code = await setBeauty(clipId, {});
    setBusy(false);
    setProblem(code === null ? null : (PROBLEMS[code] ?? 'beautyFailed'));
  };
  return (
    <>
      <Note>{t('beautyHint')}</Note>
      <Button icon={Smile} disabled={isBusy} onClick={start}>
        {t(isBusy ? 'beautyFinding' : 'beautyStart')}
      </Button>
      {problem && <Alert>{t(problem)}</Alert>}
    </>
  );
}

const AMOUNTS: readonly { key: keyof Beauty; label: TextKey }[] = [
  { key: 'smooth', label: 'beautySmooth' },
  { key: 'bright', label: 'beautyBright' },
];

function Amounts({ clip, beauty }: { clip: Clip; beauty: Beauty }) {
  const t = useT();
  return (
    <>
      <MatteStatus clip={clip} use={PERSON_USE} />
      {AMOUNTS.map(({ key, label }) => (
        <Row key={key}>
          <Slider
            label={t(label)}
            min={0}
            max={100}
            step={5}
            unit="%"
            value={Math.round(beauty[key] * 100)}
            onChange={(v) => setBeauty(clip.id, { [key]: v / 100 }, false)}
          />
        </Row>
      ))}
      <Button look="quiet" icon={Trash2} onClick={() => setBeauty(clip.id, null)}>
        {t('beautyOff')}
      </Button>
    </>
  );
}
