/** The button that times the words of a caption by key presses while it plays. */

import { Hand } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import type { Clip } from '#shared/project.ts';
import { shownWords } from '#shared/text/lines.ts';
import { useT } from '#window/i18n/index.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { Check } from '../../parts/controls/Check.tsx';
import { Note } from '../../parts/panels/Section.tsx';
import css from './Caption.module.css';
import { startTapping, type Tapping } from './tapping.ts';

export function TapTiming({ clip }: { clip: Clip }) {
  const t = useT();
  const [slow, setSlow] = useState(false);
  /** null while it doesn't run. */
  const [taps, setTaps] = useState<number | null>(null);
  const running = useRef<Tapping | null>(null);
  useEffect(() => () => running.current?.finish(), []);

  const count = shownWords(clip).length;
  if (taps === null) {
    const start = () => {
      setTaps(0);
      running.current = startTapping(clip, slow, setTaps, () => setTaps(null));
    };
    return (
      <div className={css.tools}>
        <Button icon={Hand} disabled={count === 0} onClick={start}>
          {t('tapTiming')}
        </Button>
        <Check label={t('tapSlow')} checked={slow} onChange={setSlow} />
      </div>
    );
  }
  return (
    <div className={css.tapping}>
      <Note>{t('tapHint')}</Note>
      <Button look="primary" onPointerDown={() => running.current?.tap()}>
        {`${t('tapNow')} · ${t('tapProgress')} `}
        <bdi className="ltr">{`${Math.min(taps + 1, count)}/${count}`}</bdi>
      </Button>
    </div>
  );
}
