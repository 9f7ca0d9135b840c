/** What would be cut, twice: struck out in the text of the talk, and as a list to go through. */

import { Play, Square } from 'lucide-react';
import { memo, useMemo } from 'react';
import type { Asset } from '#shared/project.ts';
import type { CleanOptions, Decisions, HeardTalk, ProposedCut } from '#shared/speech/cleanCut.ts';
import { useT } from '#window/i18n/index.ts';
import { Button } from '../../parts/controls/Button.tsx';
import css from './CleanCut.module.css';
import { CutList } from './CutList.tsx';
import { useListening } from './listening.ts';
import { cutsByWord, switchCut, toggleWord } from './review.ts';
import { TalkTranscript } from './TalkTranscript.tsx';

type ReviewProps = {
  /** The file that is talked in. */
  asset: Asset;
  talk: HeardTalk;
  cuts: readonly ProposedCut[];
  options: CleanOptions;
  decisions: Decisions;
  onDecide: (decisions: Decisions) => void;
};

export const Review = memo(function Review({ asset, talk, cuts, options, decisions, onDecide }: ReviewProps) {
  const t = useT();
  const live = useMemo(() => cuts.filter(({ on }) => on), [cuts]);
  const { heard, hear } = useListening(asset, talk.parts, live);
  const byWord = useMemo(() => cutsByWord(cuts), [cuts]);
  const turn = (cut: ProposedCut, on: boolean) => onDecide(switchCut(decisions, cut, on));
  const isHeard = heard === 'all';
  return (
    <div className={css.review}>
      {talk.words.length > 0 && (
        <section>
          <header>
            <h3>{t('cleanTranscript')}</h3>
          </header>
          <TalkTranscript
            talk={talk}
            cuts={cuts}
            byWord={byWord}
            onWord={(word) => onDecide(toggleWord(decisions, word, byWord.get(word), talk, options))}
            onCut={(cut) => turn(cut, !cut.on)}
          />
        </section>
      )}
      <section>
        <header>
          <h3>{t('cleanReview')}</h3>
          <Button look="quiet" icon={isHeard ? Square : Play} disabled={!live.length} onClick={() => hear('all')}>
            {t(isHeard ? 'cleanStop' : 'cleanPlayAll')}
          </Button>
        </header>
        <CutList talk={talk} cuts={cuts} byWord={byWord} heard={heard} onHear={hear} onSwitch={turn} />
      </section>
    </div>
  );
});
