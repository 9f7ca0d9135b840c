/** Every proposed cut with the words around it. Only the rows in view are drawn. */

import { Play, Square } from 'lucide-react';
import { useMemo, useState } from 'react';
import type { HeardTalk, ProposedCut } from '#shared/speech/cleanCut.ts';
import { useT } from '#window/i18n/index.ts';
import { IconButton } from '../../parts/controls/Button.tsx';
import { stamp } from '../stamp.ts';
import css from './CleanCut.module.css';
import { CUT_KIND_LOOKS } from './kinds.ts';
import { mainKind, stayingWords, textOf, wordsBesideCut } from './review.ts';

/** Pixels. */
const ROW = 52;
/** More rows than are ever in view. */
const DRAWN = 20;

type CutListProps = {
  talk: HeardTalk;
  cuts: readonly ProposedCut[];
  byWord: ReadonlyMap<number, ProposedCut>;
  /** The id of the cut that is being listened to. */
  heard: string | null;
  onHear: (cut: ProposedCut) => void;
  onSwitch: (cut: ProposedCut, on: boolean) => void;
};

export function CutList({ talk, cuts, byWord, heard, onHear, onSwitch }: CutListProps) {
  const t = useT();
  const [scrolled, setScrolled] = useState(0);
  const staying = useMemo(() => stayingWords(talk, byWord), [talk, byWord]);
  if (!cuts.length) return <p className={css.nothing}>{t('cleanNothing')}</p>;
  // A list that has become short is scrolled back by the browser.
  const first = Math.max(0, Math.min(scrolled, cuts.length - DRAWN));
  return (
    <div
      className={css.list}
      onScroll={({ currentTarget }) => setScrolled(Math.floor(currentTarget.scrollTop / ROW) - 2)}
    >
      <ul style={{ height: cuts.length * ROW, paddingBlockStart: first * ROW }}>
        {cuts.slice(first, first + DRAWN).map((cut) => (
          <Row
            key={cut.id}
            cut={cut}
            text={cut.words.length ? textOf(talk.words, cut.words) : null}
            {...wordsBesideCut(talk, staying, cut)}
            isHeard={heard === cut.id}
            onHear={() => onHear(cut)}
            onSwitch={(on) => onSwitch(cut, on)}
          />
        ))}
      </ul>
    </div>
  );
}

type RowProps = {
  cut: ProposedCut;
  /** Null for a cut without words. */
  text: string | null;
  before: string;
  after: string;
  isHeard: boolean;
  onHear: () => void;
  onSwitch: (on: boolean) => void;
};

function Row({ cut, text, before, after, isHeard, onHear, onSwitch }: RowProps) {
  const t = useT();
  const { start, end, kinds, on, isDoubtful } = cut;
  const names = kinds.map((kind) => t(CUT_KIND_LOOKS[kind].label)).join(' + ');
  return (
    <li data-off={!on} style={{ height: ROW, '--tint': CUT_KIND_LOOKS[mainKind(cut)].tint }}>
      <input
        type="checkbox"
        aria-label={`${stamp(start)} ${names}`}
        checked={on}
        onChange={({ currentTarget }) => onSwitch(currentTarget.checked)}
      />
      <IconButton small icon={isHeard ? Square : Play} label={t('cleanPlayOne')} onClick={onHear} />
      <div>
        <small>
          <span className="ltr">{stamp(start)}</span>
          <b>
            {names}
            {isDoubtful && ` · ${t('cleanDoubtful')}`}
          </b>
          <span className="ltr">{(end - start).toFixed(1)} s</span>
        </small>
        <p dir={text || before || after ? 'auto' : undefined}>
          {before} <del>{text ?? <bdi>{t(kinds[0] === 'noise' ? 'cleanNoiseWord' : 'cleanPauseWord')}</bdi>}</del>{' '}
          {after}
        </p>
      </div>
    </li>
  );
}
