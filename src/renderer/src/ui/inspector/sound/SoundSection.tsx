/** How loud a clip is, and how its sound comes and goes. */

import type { Clip } from '#shared/project.ts';
import { useT } from '#window/i18n/index.ts';
import { fadedPart, setMuted, toggleDetachAudio, updateClip, useStore } from '#window/state/store.ts';
import { shortcutFor } from '../../commands.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { Check } from '../../parts/controls/Check.tsx';
import { PropSlider } from '../../parts/controls/PropSlider.tsx';
import { Slider } from '../../parts/controls/Scrub.tsx';
import { Row, Section } from '../../parts/panels/Section.tsx';
import css from './Sound.module.css';

/** Seconds. */
const LONGEST_FADE = 5;

export function SoundSection({ clip }: { clip: Clip }) {
  const t = useT();
  const { id, kind, nest, muted } = clip;
  const fadeIn = useStore(({ project }) => fadedPart(project, clip, 'fadeIn'));
  const fadeOut = useStore(({ project }) => fadedPart(project, clip, 'fadeOut'));
  return (
    <Section>
      <PropSlider clip={clip} prop="volume" />
      {(
        [
          ['fadeIn', fadeIn],
          ['fadeOut', fadeOut],
        ] as const
      ).map(([side, part]) => (
        <Row key={side}>
          <Slider
            label={t(side)}
            min={0}
            max={Math.min(LONGEST_FADE, part.duration / 2)}
            step={0.01}
            value={part[side]}
            unit="s"
            onChange={(seconds) => updateClip(part.id, { [side]: seconds }, false)}
          />
        </Row>
      ))}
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
