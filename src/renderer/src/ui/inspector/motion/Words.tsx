/** Words to press. Out of view they are plain text: a long talk has thousands. */

import { useRef } from 'react';
import type { ClipWord } from '#window/jobs/wordZoom.ts';
import { useNear } from '../../parts/near.ts';
import css from './WordZoom.module.css';

const GROUP = 50;

type WordsProps<T> = { words: readonly T[]; chosen: ReadonlySet<T>; onPress: (word: T) => void };

export function Words<T extends ClipWord>({ words, chosen, onPress }: WordsProps<T>) {
  const groups = Array.from({ length: Math.ceil(words.length / GROUP) }, (_, i) => i * GROUP);
  return (
    <div className={css.words} dir="auto">
      {groups.map((from) => (
        <Group key={from} words={words.slice(from, from + GROUP)} chosen={chosen} onPress={onPress} />
      ))}
    </div>
  );
}

function Group<T extends ClipWord>({ words, chosen, onPress }: WordsProps<T>) {
  const box = useRef<HTMLParagraphElement>(null);
  const isNear = useNear(box);
  return (
    <p ref={box}>
      {isNear
        ? words.map((word) => (
            <button
              key={word.start}
              type="button"
              aria-pressed={chosen.has(word)}
              data-tip={`${word.start.toFixed(2)}s`}
              onClick={() => onPress(word)}
            >
              {word.text}
            </button>
          ))
        : words.map(({ text }) => text).join(' ')}
    </p>
  );
}
