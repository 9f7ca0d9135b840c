/** How loud a clip is, and how its sound comes and goes. */

import type { Clip } from '#shared/project.ts';
import { useT } from '#window/i18n/index.ts';
import { fadedPart, longestFade, setMuted, toggleDetachAudio, updateClip, useStore } from '#window/state/store.ts';
import { shortcutFor } from '../../commands.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { Check } from '../../parts/controls/Check.tsx';
import { PropSlider } from '../../parts/controls/PropSlider.tsx';
import { Slider } from '../../parts/controls/Scrub.tsx';
import { Row, Section } from '../../parts/panels/Section.tsx';
import css from './Sound.module.css';

/** Seconds. */
const LONGEST_FADE = 5;

function FadeRow({ clip, side }: { clip: Clip; side: 'fadeIn' | 'fadeOut' }) {
  const t = useT();
  const part = useStore(({ project }) => fadedPart(project, clip, side));
  const longest = useStore(({ project }) => longestFade(project, part));
  return (
    <Row>
      <Slider
        label={t(side)}
        min={0}
        max={Math.min(LONGEST_FADE, longest)}
        step={0.01}
        value={part[side]}
        unit="s"
        onChange={(seconds) => updateClip(part.id, { [side]: seconds }, false)}
      />
    </Row>
  );
}

export function SoundSection({ clip }: { clip: Clip }) {
  const t = useT();
  const { id, kind, nest, muted } = clip;
  return (
    <Section>
      <PropSlider clip={clip} prop="volume" />
      <FadeRow clip={clip} side="fadeIn" />
      <FadeRow clip={clip} side="fadeOut" />
      <div className={css.last}>
        <Check label={t('mute')} checked={muted} onChange={(on) => setMuted(id, on)} />
        {kind === 'video' && !nest && (
          <Button hint={t('extractAudio')} shortcut={shortcutFor('extractAudio')} onClick={toggleDetachAudio}>
            {t('extractAudio')}
          </Button>
        )}
      </div>
    </Section>
  );
}
