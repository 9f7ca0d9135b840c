/** Words to press. Out of view they are plain text: a long talk has thousands. */

import { useEffect, useRef, useState } from 'react';
import type { ClipWord } from '#window/jobs/wordZoom.ts';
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
  const [isNear, setNear] = useState(false);
  useEffect(() => {
    const element = box.current!;
    const options = { root: element.parentElement, rootMargin: '50% 0px' };
    const watcher = new IntersectionObserver(([seen]) => setNear(!!seen?.isIntersecting), options);
    watcher.observe(element);
    return () => watcher.disconnect();
  }, []);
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
