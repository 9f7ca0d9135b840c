/** Making a coloured screen see-through. */

import { Pipette } from 'lucide-react';
import { CHROMA_BLUE, CHROMA_GREEN } from '#shared/color/chroma.ts';
import type { Clip } from '#shared/project.ts';
import { useT } from '#window/i18n/index.ts';
import { get, set, setChroma, setPropValue, useStore } from '#window/state/store.ts';
import { Button } from '../../parts/Button.tsx';
import { Check } from '../../parts/Check.tsx';
import { KeyButton } from '../../parts/KeyButton.tsx';
import { usePropNow } from '../../parts/now.ts';
import { Slider } from '../../parts/Scrub.tsx';
import { Note, Row, Section } from '../../parts/Section.tsx';
import css from './Cutout.module.css';

function Swatch({ color }: { color: string }) {
  return <i className={css.swatch} style={{ background: color }} />;
}

/** The next press on the viewer takes the colour. While it plays, it would take none. */
function pickOnViewer(): void {
  set({ pickingChroma: true, chromaView: false, playing: false });
}

export function ChromaSection({ clip }: { clip: Clip }) {
  const t = useT();
  const { id, chroma } = clip;
  return (
    <Section title={t('chromaTitle')}>
      {chroma ? (
        <KeySettings clip={clip} color={chroma.color} />
      ) : (
        <>
          <div className={css.buttons}>
            <Button onClick={() => setChroma(id, { color: CHROMA_GREEN })}>
              <Swatch color={CHROMA_GREEN} />
              {t('chromaGreen')}
            </Button>
            <Button onClick={() => setChroma(id, { color: CHROMA_BLUE })}>
              <Swatch color={CHROMA_BLUE} />
              {t('chromaBlue')}
            </Button>
            <Button
              icon={Pipette}
              onClick={() => {
                setChroma(id, {});
                pickOnViewer();
              }}
            >
              {t('chromaPick')}
            </Button>
          </div>
          <Note>{t('chromaHint')}</Note>
        </>
      )}
    </Section>
  );
}

function KeySettings({ clip, color }: { clip: Clip; color: string }) {
  const t = useT();
  const picking = useStore((state) => state.pickingChroma);
  const viewing = useStore((state) => state.chromaView);
  return (
    <>
      <div className={css.buttons}>
        <Swatch color={color} />
        <Button
          icon={Pipette}
          aria-pressed={picking}
          onClick={() => (get().pickingChroma ? set({ pickingChroma: false }) : pickOnViewer())}
        >
          {t(picking ? 'chromaPicking' : 'chromaPick')}
        </Button>
      </div>
      <Check
        label={t('chromaView')}
        checked={viewing}
        onChange={(on) => set({ chromaView: on, pickingChroma: false })}
      />
      {(['strength', 'soft', 'spill'] as const).map((amount) => (
        <Amount key={amount} clip={clip} amount={amount} />
      ))}
      <Button onClick={() => setChroma(clip.id, null)}>{t('chromaOff')}</Button>
    </>
  );
}

function Amount({ clip, amount }: { clip: Clip; amount: 'strength' | 'soft' | 'spill' }) {
  const t = useT();
  const prop = `chroma.${amount}`;
  const now = usePropNow(clip, prop);
  return (
    <Row end={<KeyButton clip={clip} prop={prop} />}>
      <Slider
        label={t(`kfChroma_${amount}`)}
        min={0}
        max={100}
        unit="%"
        value={Math.round(now * 100)}
        onChange={(v) => setPropValue(clip.id, prop, v / 100, false)}
      />
    </Row>
  );
}
