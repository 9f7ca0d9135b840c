/** The keyframes of the clip: going from one to the next, and how the move after the present one runs. */

import { ChevronLeft, ChevronRight } from 'lucide-react';
import { EASES, ease } from '#shared/motion/easing.ts';
import { KEY_PROPS, type KeyMap, keyIndexAt, keyTime, keyTimes } from '#shared/motion/keyframes.ts';
import type { Clip } from '#shared/project.ts';
import { useT } from '#window/i18n/index.ts';
import { type EditorState, jumpToKey, setKeyEase, useStore } from '#window/state/store.ts';
import { Button, IconButton } from '../../parts/controls/Button.tsx';
import { Note, Row, Section } from '../../parts/panels/Section.tsx';
import { curvePath } from '../../parts/pictures/curvePath.ts';
import { CurveChips } from '../CurveChips.tsx';
import css from './Transform.module.css';

const PATHS = EASES.map((value) => ({ value, path: curvePath((p) => ease(value, p)) }));

export function KeyTools({ clip, keys }: { clip: Clip; keys: KeyMap }) {
  const t = useT();
  const { id } = clip;
  const fps = useStore((state) => state.project.fps);
  const keyHere = (state: EditorState, prop: string) => {
    const list = keys[prop];
    return list?.[keyIndexAt(list, keyTime(clip, state.playhead), fps)];
  };
  const hasKeyHere = useStore((state) => Object.keys(keys).some((prop) => keyHere(state, prop)));
  const curve = useStore((state) => {
    for (const prop of KEY_PROPS) {
      const key = keyHere(state, prop);
      if (key) return key.ease;
    }
    return null;
  });

  const named = curve === 'bezier' ? null : curve;
  return (
    <Section>
      <Row label={t('keyframes')}>
        <div className={`${css.steps} ltr`}>
          <IconButton small icon={ChevronLeft} label={t('keyPrev')} data-repeats onClick={() => jumpToKey(id, -1)} />
          <span>{keyTimes(keys, fps).length}</span>
          <IconButton small icon={ChevronRight} label={t('keyNext')} data-repeats onClick={() => jumpToKey(id, 1)} />
        </div>
      </Row>
      <Note>{t(hasKeyHere ? 'curveHere' : 'keyCurveHint')}</Note>
      {hasKeyHere && (
        <CurveChips
          label={t('curveHere')}
          curves={PATHS.map((row) => ({ ...row, name: t(`ease_${row.value}`) }))}
          value={named}
          onChange={(ease) => setKeyEase(id, ease)}
        />
      )}
      {named && <Button onClick={() => setKeyEase(id, named, true)}>{t('curveAll')}</Button>}
    </Section>
  );
}
