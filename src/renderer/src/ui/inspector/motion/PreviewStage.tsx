/** Shows a ready movement on the clip's own picture or words before it is chosen. */

import { type ReactNode, useEffect, useRef, useState } from 'react';
import { layerKind } from '#shared/layers/kind.ts';
import { mediaUrl } from '#shared/mediaUrl.ts';
import type { Clip } from '#shared/project.ts';
import { useT } from '#window/i18n/index.ts';
import { useStore } from '#window/state/store.ts';
import css from './PreviewStage.module.css';
import type { StageFrames } from './stageFrames.ts';

/** The chip that the pointer or the focus is on, and the function that `Chips` reports it to. */
export function usePointedChip(): [pointed: string | null, onPoint: (id: string, on: boolean) => void] {
  const [pointed, setPointed] = useState<string | null>(null);
  // The pointer may be on another chip by the time that this one loses the focus.
  return [pointed, (id, on) => setPointed((now) => (on ? id : now === id ? null : now))];
}

type StageFrameProps = { caption: string; onPoint: (on: boolean) => void; children: ReactNode };

export function StageFrame({ caption, onPoint, children }: StageFrameProps) {
  return (
    <figure className={css.stage} onPointerEnter={() => onPoint(true)} onPointerLeave={() => onPoint(false)}>
      <div className={css.screen}>{children}</div>
      <figcaption>{caption}</figcaption>
    </figure>
  );
}

const SHOWN_WORDS = 3;

/** The first words of a text, or a greeting. */
function wordsOf(clip: Clip, greeting: string): string {
  const own = layerKind(clip) === 'text' && clip.text?.content.trim();
  return (own || greeting).split(/\s+/, SHOWN_WORDS).join(' ');
}

export type StageProps = {
  clip: Clip;
  /**
   * Whether the pointer is on the chip of what it shows. It moves only then, and while the pointer is on the stage
   * itself.
   */
  pointed: boolean;
  caption: string;
};

type PreviewStageProps = StageProps & {
  /**
   * Returns the keyframes for these words; null leaves them at rest. It has to be a new function whenever they change.
   */
  frames: (words: string) => StageFrames | null;
  /** How long it takes before it begins again, in milliseconds. */
  round: number;
  backwards?: boolean;
};

export function PreviewStage({ clip, pointed, caption, frames, round, backwards }: PreviewStageProps) {
  const t = useT();
  const thumb = useStore((state) => state.project.assets[clip.assetId ?? '']?.thumb);
  const words = wordsOf(clip, t('animSample'));
  const box = useRef<HTMLDivElement>(null);
  const [over, setOver] = useState(false);
  const plays = pointed || over;

  useEffect(() => {
    const lists = plays && frames(words);
    if (!lists || !box.current) return;
    const moved = lists.length > 1 ? [...box.current.children] : [box.current];
    const running = moved.map((element, i) =>
      element.animate(lists[i] ?? null, {
        duration: round,
        iterations: Number.POSITIVE_INFINITY,
        direction: backwards ? 'reverse' : 'normal',
      }),
    );
    return () => {
      for (const animation of running) animation.cancel();
    };
  }, [frames, words, round, backwards, plays]);

  return (
    <StageFrame caption={caption} onPoint={setOver}>
      <div ref={box} className={css.moved} dir="auto">
        {thumb ? (
          <img src={mediaUrl(thumb)} alt="" draggable={false} />
        ) : (
          // biome-ignore lint/suspicious/noArrayIndexKey: the same word can stand there twice
          words.split(' ').map((word, i) => <span key={i}>{word} </span>)
        )}
      </div>
    </StageFrame>
  );
}
