/** Timed lines of text, of which only those in view are drawn: a long film has thousands. */

import { useState } from 'react';
import type { SubtitleLine } from '#shared/speech/srt.ts';
import { useT } from '#window/i18n/index.ts';
import css from './AutoCaption.module.css';
import { stamp } from './stamp.ts';

/** Pixels. */
const ROW = 28;
const SHOWN = 8;

export function LineList({ lines }: { lines: readonly SubtitleLine[] }) {
  const t = useT();
  const [top, setTop] = useState(0);
  const first = Math.max(0, Math.floor(top / ROW) - SHOWN);
  return (
    <div
      className={css.lines}
      style={{ maxHeight: ROW * SHOWN }}
      onScroll={(event) => setTop(event.currentTarget.scrollTop)}
    >
      <ol style={{ height: lines.length * ROW, paddingBlockStart: first * ROW }}>
        {lines.slice(first, first + 3 * SHOWN).map(({ start, end, text }) => (
          <li key={`${start} ${text}`} style={{ height: ROW }}>
            <span className="ltr">{stamp(start)}</span>
            <bdi>{text}</bdi>
            <span>
              <bdi className="ltr">{(end - start).toFixed(1)}</bdi> {t('txSeconds')}
            </span>
          </li>
        ))}
      </ol>
    </div>
  );
}
