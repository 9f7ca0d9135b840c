/** Putting a layer between the person of a video and what is behind them. */

import { useState } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { isFootage } from '#shared/color/occlusion.ts';
import { listClips } from '#shared/motion/clipTime.ts';
import type { Clip } from '#shared/project.ts';
import { PERSON_USE } from '#shared/tracking/mattes.ts';
import { useT } from '#window/i18n/index.ts';
import { setBehind, useStore } from '#window/state/store.ts';
import { Alert } from '../../parts/Alert.tsx';
import { Check } from '../../parts/Check.tsx';
import { MatteStatus } from '../../parts/JobStatus.tsx';
import { Note, Row, Section } from '../Section.tsx';
import css from './Cutout.module.css';

export function BehindSection({ clip }: { clip: Clip }) {
  const t = useT();
  const [foundNone, setFoundNone] = useState(false);
  const { id, behind } = clip;
  return (
    <Section title={t('behindTitle')}>
      <Check
        label={t('behindOn')}
        checked={!!behind}
        onChange={(on) => setFoundNone(setBehind(id, on ? 'auto' : null) === null && on)}
      />
      {foundNone && !behind && <Alert>{t('behindNone')}</Alert>}
      {behind && (
        <>
          <Target clip={clip} target={behind.target} />
          <Note>{t('behindHint')}</Note>
        </>
      )}
    </Section>
  );
}

/** Whose person it is behind. */
function Target({ clip, target }: { clip: Clip; target: string }) {
  const t = useT();
  const footage = useStore(
    useShallow(({ project }) =>
      listClips(project.clips).filter((other) => isFootage(other) && !other.nest && other !== clip),
    ),
  );
  const front = footage.find(({ id }) => id === target);
  return (
    <>
      <Row label={t('behindOf')}>
        <select
          className={css.target}
          aria-label={t('behindOf')}
          value={front ? target : ''}
          onChange={(event) => {
            setBehind(clip.id, event.currentTarget.value);
            // Or Space would open the list again in place of playing.
            event.currentTarget.blur();
          }}
        >
          {!front && <option value="" />}
          {footage.map(({ id, name }) => (
            <option key={id} value={id}>
              {name}
            </option>
          ))}
        </select>
      </Row>
      {!front && <Alert>{t('behindGone')}</Alert>}
      {front && !front.cutout && !front.chroma && <MatteStatus clip={front} use={PERSON_USE} />}
    </>
  );
}
