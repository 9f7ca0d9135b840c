/** Takes the presses on the whole stage, so that none reaches the clips while a tool is in use. */

import type { PointerEvent, SyntheticEvent } from 'react';
import { get } from '#window/state/store.ts';
import css from './Shapes.module.css';

/** Keeps an event from the stage. */
export function keepFromStage(event: SyntheticEvent): void {
  event.stopPropagation();
}

type CoverProps = {
  /** What a press does; without it, presses do nothing. */
  onPress?: (event: PointerEvent) => void;
};

export function Cover({ onPress }: CoverProps) {
  return (
    <div
      className={css.cover}
      data-aimed={!!onPress}
      onDoubleClick={keepFromStage}
      onPointerDown={(event) => {
        event.stopPropagation();
        if (event.button !== 0 || get().playing) return;
        onPress?.(event);
      }}
    />
  );
}
