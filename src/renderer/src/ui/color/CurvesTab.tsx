/** The tone curves: one for all channels together, and one for each. */

import { RotateCcw } from 'lucide-react';
import { useState } from 'react';
import { type CurveKey, identityCurve } from '#shared/color/grade.ts';
import { useT } from '#window/i18n/index.ts';
import { IconButton } from '../parts/controls/Button.tsx';
import { Note } from '../parts/panels/Section.tsx';
import { CHANNEL_COLOR, CurveGraph } from './CurveGraph.tsx';
import css from './CurvesTab.module.css';
import { type TabProps, useEdit } from './edit.ts';

const CHANNELS: readonly CurveKey[] = ['master', 'r', 'g', 'b'];

export function CurvesTab({ grade }: TabProps) {
  const t = useT();
  const { edit } = useEdit();
  const [channel, setChannel] = useState<CurveKey>('master');
  return (
    <div className={css.tab}>
      <div className={css.channels} role="radiogroup" aria-label={t('curves')}>
        {CHANNELS.map((key) => (
          // biome-ignore lint/a11y/useSemanticElements: a channel is pressed like a button, also when it is already chosen
          <button
            key={key}
            type="button"
            role="radio"
            aria-checked={key === channel}
            style={key === channel ? { color: CHANNEL_COLOR[key] } : undefined}
            onClick={() => setChannel(key)}
          >
            {key === 'master' ? t('master') : key.toUpperCase()}
          </button>
        ))}
        <IconButton
          small
          icon={RotateCcw}
          label={t('reset')}
          onClick={() =>
            edit(({ curves }) => {
              curves[channel] = identityCurve();
            })
          }
        />
      </div>
      <CurveGraph curves={grade.curves} channel={channel} />
      <Note>{t('curveHint')}</Note>
    </div>
  );
}
