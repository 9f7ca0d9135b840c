/** The window that makes the picked clips start one after another. */

import { ListEnd } from 'lucide-react';
import { useState } from 'react';
import { fill, type TextKey, useT } from '#window/i18n/index.ts';
import { get, STAGGER_ORDERS, type StaggerOptions, staggerClips, useStore } from '#window/state/store.ts';
import { Button } from '../parts/controls/Button.tsx';
import { Check } from '../parts/controls/Check.tsx';
import { Chips } from '../parts/controls/Chips.tsx';
import { NumberBox } from '../parts/controls/Scrub.tsx';
import { Alert } from '../parts/panels/Alert.tsx';
import { Dialog } from '../parts/panels/Dialog.tsx';
import css from './Stagger.module.css';

type Choice = Pick<StaggerOptions, 'order' | 'what'> & {
  amount: number;
  unit: 'frames' | 'seconds';
  copyFirst: boolean;
};

const FIRST: Choice = { amount: 4, unit: 'frames', order: 'top', what: 'clips', copyFirst: true };

export function StaggerDialog({ onClose }: { onClose: () => void }) {
  const t = useT();
  const count = useStore(({ selection }) => selection.length);
  const [{ amount, unit, order, what, copyFirst }, setChoice] = useState<Choice>(FIRST);
  const [problem, setProblem] = useState<TextKey | null>(null);
  const change = (patch: Partial<Choice>) => {
    setChoice((choice) => ({ ...choice, ...patch }));
    setProblem(null);
  };

  const stagger = () => {
    const { selection, project } = get();
    const step = unit === 'frames' ? amount / project.fps : amount;
    const result = staggerClips(selection, { step, order, what, copyFirst, seed: Date.now() });
    if (result.ok) onClose();
    else setProblem(`staggerNo_${result.reason}`);
  };
  return (
    <Dialog
      icon={ListEnd}
      tint="#ffb53d"
      title={t('stagger')}
      line={t('mhStagger')}
      onClose={onClose}
      footer={
        <>
          <Button onClick={onClose}>{t('cancel')}</Button>
          <Button look="primary" disabled={count < 2} onClick={stagger}>
            {t('staggerGo')}
          </Button>
        </>
      }
    >
      <p className={css.hint}>{fill(t('staggerHint'), count)}</p>
      <div className={css.choice}>
        <h3>{t('staggerDelay')}</h3>
        <div className={css.delay}>
          <NumberBox
            label={t('staggerDelay')}
            value={amount}
            step={unit === 'frames' ? 1 : 0.05}
            onChange={(value) => change({ amount: Math.max(0, value) })}
          />
          <Chips
            joined
            label={t('staggerDelay')}
            chips={[
              { value: 'frames', label: t('staggerFrames') },
              { value: 'seconds', label: t('staggerSeconds') },
            ]}
            value={unit}
            onChange={(value) => change({ unit: value })}
          />
        </div>
      </div>
      <div className={css.choice}>
        <h3>{t('staggerOrder')}</h3>
        <Chips
          label={t('staggerOrder')}
          chips={STAGGER_ORDERS.map((value) => ({ value, label: t(`staggerOrder_${value}`) }))}
          value={order}
          onChange={(value) => change({ order: value })}
        />
      </div>
      <div className={css.choice}>
        <h3>{t('staggerWhat')}</h3>
        <Chips
          label={t('staggerWhat')}
          chips={[
            { value: 'clips', label: t('staggerClips') },
            { value: 'keys', label: t('staggerKeys') },
          ]}
          value={what}
          onChange={(value) => change({ what: value })}
        />
        {what === 'keys' && (
          <Check label={t('staggerCopy')} checked={copyFirst} onChange={(on) => change({ copyFirst: on })} />
        )}
      </div>
      {problem && <Alert>{t(problem)}</Alert>}
    </Dialog>
  );
}
