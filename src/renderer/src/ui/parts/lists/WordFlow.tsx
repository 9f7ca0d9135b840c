/**
 * The words of a text, each as `children` draws it: as a button, for example. Out of view they are plain text, since a
 * talk has thousands.
 */

import { Fragment, type ReactNode, useRef } from 'react';
import { splitInBlocks, useNear } from './near.ts';
import css from './WordFlow.module.css';

/** How many words change together. */
const GROUP = 50;

type WordFlowProps<Word> = {
  words: readonly Word[];
  dir?: 'auto' | 'rtl' | 'ltr';
  /** Draws a word by its place. */
  children: (word: Word, place: number) => ReactNode;
};

export function WordFlow<Word extends { text: string }>({ words, dir = 'auto', children }: WordFlowProps<Word>) {
  return (
    <div className={css.words} dir={dir}>
      {splitInBlocks(words, GROUP).map((group, i) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a group is a place in the text, whatever is there
        <Group key={i} words={group} from={i * GROUP}>
          {children}
        </Group>
      ))}
    </div>
  );
}

function Group<Word extends { text: string }>({ words, from, children }: WordFlowProps<Word> & { from: number }) {
  const group = useRef<HTMLParagraphElement>(null);
  const isNear = useNear(group, undefined, from === 0);
  return (
    <p ref={group}>
      {isNear
        ? // biome-ignore lint/suspicious/noArrayIndexKey: a word is known by its place
          words.map((word, i) => <Fragment key={i}>{children(word, from + i)}</Fragment>)
        : words.map(({ text }) => text).join(' ')}
    </p>
  );
}
