/** A long list of rows of one height, which are mounted only while they are near the view. */

import { type ReactNode, useRef } from 'react';
import css from './LongList.module.css';
import { splitInBlocks, useNear } from './near.ts';

/** How many rows are mounted and unmounted together. */
const BLOCK = 8;

type LongListProps = {
  /** The scrolling element, where that isn't the parent. */
  list?: Element;
  /** The height of a row, in pixels. */
  row: number;
  /** Each of them an `li`. */
  children: ReactNode[];
};

export function LongList({ children, ...place }: LongListProps) {
  return splitInBlocks(children, BLOCK).map((rows, i) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: a block is a place in the list, whatever is there
    <Block key={i} isFirst={i === 0} {...place}>
      {rows}
    </Block>
  ));
}

function Block({ list, row, isFirst, children }: LongListProps & { isFirst: boolean }) {
  const block = useRef<HTMLUListElement>(null);
  const near = useNear(block, list, isFirst);
  return (
    <ul ref={block} className={css.block} style={{ height: children.length * row }}>
      {near && children}
    </ul>
  );
}
