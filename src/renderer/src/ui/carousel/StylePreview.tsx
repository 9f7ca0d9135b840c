/** The drawing of a carousel's ready style; it turns while the pointer is on it. */

import { useEffect, useMemo, useState } from 'react';
import { type CarouselCard, carouselCards, carouselExtent, DEFAULT_CAROUSEL } from '#shared/layers/carousel.ts';
import type { CarouselPreset } from '#shared/layers/carouselPresets.ts';
import css from './Carousel.module.css';

/** The frame of a short upright video, and seven pictures like it. */
const [WIDTH, HEIGHT] = [540, 960];
const COLOURS = ['#5b8cff', '#a07bff', '#ff6fa8', '#ffb53d', '#2fc4b2', '#4ccf7a', '#ff7a3d'];
const BACK = '#2a2f3a';
const PICTURES = COLOURS.map(() => ({ width: 1080, height: 1920 }));

/** The seconds since `on` became true; 0 while it is false. */
function useRunning(on: boolean): number {
  const [time, setTime] = useState(0);
  useEffect(() => {
    if (!on) return undefined;
    const began = performance.now();
    let frame = requestAnimationFrame(function tick(now) {
      setTime(Math.max(0, now - began) / 1000);
      frame = requestAnimationFrame(tick);
    });
    return () => {
      cancelAnimationFrame(frame);
      setTime(0);
    };
  }, [on]);
  return time;
}

export function StylePreview({ preset, live }: { preset: CarouselPreset; live: boolean }) {
  const time = useRunning(live);
  const { carousel, width, height } = useMemo(() => {
    const drawn = { ...DEFAULT_CAROUSEL, ...preset.data, items: COLOURS };
    const extent = carouselExtent(drawn, PICTURES, WIDTH, HEIGHT);
    const room = preset.rotation ? 1.22 : 1.08;
    return { carousel: drawn, width: extent.width * room, height: extent.height * room };
  }, [preset]);
  return (
    <svg className={css.drawing} viewBox={`${-width / 2} ${-height / 2} ${width} ${height}`} aria-hidden>
      <g transform={`rotate(${preset.rotation ?? 0})`}>
        {carouselCards(carousel, PICTURES, time, WIDTH, HEIGHT).map((card) => (
          <Card key={card.index} card={card} line={Math.max(1, 0.004 * height)} />
        ))}
      </g>
    </svg>
  );
}

function Card({ card: { index, corners, shade, opacity, back }, line }: { card: CarouselCard; line: number }) {
  const [bottomLeft, bottomRight, topLeft, topRight] = corners;
  const wide = Math.hypot(bottomRight[0] - bottomLeft[0], bottomRight[1] - bottomLeft[1]);
  const tall = Math.hypot(topLeft[0] - bottomLeft[0], topLeft[1] - bottomLeft[1]);
  const mean = (axis: 0 | 1) => corners.reduce((sum, corner) => sum + corner[axis], 0) / 4;
  return (
    <g opacity={opacity}>
      <polygon
        points={[bottomLeft, bottomRight, topRight, topLeft].map(([x, y]) => `${x},${y}`).join(' ')}
        fill={back ? BACK : COLOURS[index % COLOURS.length]}
        stroke="#fff"
        strokeOpacity={0.35}
        strokeWidth={line}
        style={{ filter: `brightness(${(0.45 + 0.55 * shade).toFixed(2)})` }}
      />
      {!back && wide > 0.22 * tall && (
        <text
          x={mean(0)}
          y={mean(1)}
          fontSize={0.36 * Math.min(tall, 1.4 * wide)}
          fontWeight={700}
          fill="#fff"
          opacity={0.35 + 0.65 * shade}
          textAnchor="middle"
          dominantBaseline="central"
        >
          {String(index + 1).padStart(2, '0')}
        </text>
      )}
    </g>
  );
}
