/** The small drawing of a split screen's layout. */

import { cellRects, defaultLines, type SplitLayout } from '#shared/layers/split.ts';

const [WIDTH, HEIGHT] = [32, 20];

export function LayoutIcon({ layout }: { layout: SplitLayout }) {
  return (
    <svg width={WIDTH} height={HEIGHT} viewBox={`0 0 ${WIDTH} ${HEIGHT}`} fill="currentColor" aria-hidden>
      {cellRects(layout, defaultLines(layout)).map(([x, y, w, h], i) => (
        <rect
          // biome-ignore lint/suspicious/noArrayIndexKey: cells are known by their places
          key={i}
          x={x * WIDTH + 1}
          y={y * HEIGHT + 1}
          width={w * WIDTH - 2}
          height={h * HEIGHT - 2}
          rx={1.5}
          opacity={0.85}
        />
      ))}
    </svg>
  );
}
