/** Cutting a line of speech between two words, and joining it with its neighbours. */

import { Scissors } from 'lucide-react';
import { isRtl } from '#shared/text/letters.ts';
import { lineWords } from '#shared/text/lines.ts';
import { useT } from '#window/i18n/index.ts';
import { mergeWithNeighbour, neighbourLine, splitLine, useStore } from '#window/state/store.ts';
import { Button, IconButton } from '../../parts/controls/Button.tsx';
import { afterTyping } from '../../parts/input/afterTyping.tsx';
import { WordFlow } from '../../parts/lists/WordFlow.tsx';
import { Note, Section } from '../../parts/panels/Section.tsx';
import css from './Caption.module.css';

const SIDES = [
  { dir: -1, label: 'lineMergePrev' },
  { dir: 1, label: 'lineMergeNext' },
] as const;

export const LineTools = afterTyping(function LineTools({ clip }) {
  const t = useT();
  const before = useStore(({ project }) => neighbourLine(project, clip.id, -1) !== null);
  const after = useStore(({ project }) => neighbourLine(project, clip.id, 1) !== null);
  const words = lineWords(clip);
  if (words.length < 2 && !before && !after) return null;
  return (
    <Section title={t('lineTools')}>
      {words.length > 1 && (
        <>
          <Note>{t('lineSplitHint')}</Note>
          <WordFlow words={words} dir={isRtl(clip.text?.content ?? '') ? 'rtl' : 'ltr'}>
            {(word, k) => (
              <>
                {k > 0 && (
                  <IconButton small icon={Scissors} label={t('lineSplitHere')} onClick={() => splitLine(clip.id, k)} />
                )}
                <bdi>{word.text}</bdi>
              </>
            )}
          </WordFlow>
        </>
      )}
      <div className={css.tools}>
        {SIDES.map(({ dir, label }) => (
          <Button key={dir} disabled={dir < 0 ? !before : !after} onClick={() => mergeWithNeighbour(clip.id, dir)}>
            {t(label)}
          </Button>
        ))}
      </div>
    </Section>
  );
});
