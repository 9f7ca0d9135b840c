/** The two ways to say what is to be tracked: the nearest face, or a box drawn on the viewer. */

import { ScanFace, SquareDashed } from 'lucide-react';
import { useState } from 'react';
import { type TextKey, useT } from '#window/i18n/index.ts';
import { set, useStore } from '#window/state/store.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { Alert } from '../../parts/panels/Alert.tsx';
import { trackProblem } from '../../parts/panels/JobStatus.tsx';
import { Note } from '../../parts/panels/Section.tsx';
import css from './Track.module.css';

type PickSubjectProps = {
  faceLabel: TextKey;
  /** Returns why there is none to be tracked. */
  onFace: () => string | null;
  /** What the store's `drawingBox` is while a box is drawn. */
  box: string;
  /** Shown until something else has to be said. */
  hint?: TextKey;
};

export function PickSubject({ faceLabel, onFace, box, hint }: PickSubjectProps) {
  const t = useT();
  const isDrawing = useStore((state) => state.drawingBox === box);
  const [problem, setProblem] = useState<string | null>(null);
  return (
    <>
      <div className={css.choices}>
        <Button icon={ScanFace} onClick={() => setProblem(onFace())}>
          {t(faceLabel)}
        </Button>
        <Button
          icon={SquareDashed}
          aria-pressed={isDrawing}
          onClick={() => set({ drawingBox: isDrawing ? null : box, playing: false })}
        >
          {t('trackObject')}
        </Button>
      </div>
      {isDrawing && <Note>{t('trackDrawHint')}</Note>}
      {!isDrawing && problem && <Alert>{trackProblem(problem, t)}</Alert>}
      {!isDrawing && !problem && hint && <Note>{t(hint)}</Note>}
    </>
  );
}
