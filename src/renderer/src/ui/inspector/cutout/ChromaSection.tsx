/** The chroma key: makes a coloured screen transparent. */

import { Pipette } from 'lucide-react';
import { CHROMA_BLUE, CHROMA_GREEN } from '#shared/color/chroma.ts';
import type { Clip } from '#shared/project.ts';
import { useT } from '#window/i18n/index.ts';
import { get, set, setChroma, useStore } from '#window/state/store.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { Check } from '../../parts/controls/Check.tsx';
import { PropSlider } from '../../parts/controls/PropSlider.tsx';
import { Note, Section } from '../../parts/panels/Section.tsx';
import css from './Cutout.module.css';

/**
 * An empty element with nothing but a background, so its size and shape have to come from the
 * stylesheet, and `color` can be any string that CSS takes as a background.
 */
function Swatch({ color }: { color: string }) {
  return <i className={css.swatch} style={{ background: color }} />;
}

/** The next press on the viewer picks the colour, which works only while nothing plays. */
function pickOnViewer(): void {
  // All three flags change in one update, so no render sees picking and the key view on together.
  // The check box in `KeySettings` does the reverse and clears `pickingChroma`.
  set({ pickingChroma: true, chromaView: false, playing: false });
}

/**
 * Which half is shown follows from `clip.chroma` alone. Without a key there are three ways to
 * begin one, and with a key `KeySettings` takes over. Nothing is kept here, as each button writes
 * to the store through `setChroma`.
 */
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
                // No colour is passed, since none is known before the press on the viewer. The key
                // is set first all the same, because the pressed state and the text for picking
                // are in `KeySettings`, which needs `clip.chroma`.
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

/**
 * Mounted only while the clip has a key. Removing it with `null` brings the three starting buttons
 * back. The sliders get the whole clip and the name of a property, while the colour arrives as a
 * plain string for the swatch.
 */
function KeySettings({ clip, color }: { clip: Clip; color: string }) {
  const t = useT();
  // This value is for drawing the button. Its click handler asks `get()` again, so it toggles what
  // the store holds at the moment of the click.
  const picking = useStore((state) => state.pickingChroma);
  // Like `pickingChroma`, this flag carries no clip id and so belongs to the window, not to one
  // clip. Both ticking and unticking the box also end the picking.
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
      <PropSlider clip={clip} prop="chroma.strength" />
      <PropSlider clip={clip} prop="chroma.soft" />
      <PropSlider clip={clip} prop="chroma.spill" />
      <Button onClick={() => setChroma(clip.id, null)}>{t('chromaOff')}</Button>
    </>
  );
}
