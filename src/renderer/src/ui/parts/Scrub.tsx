/** Numbers to drag or type, alone and beside a slider. One drag or one typed value is one undo step. */

import { type PointerEvent as ReactPointerEvent, useId, useRef, useState } from 'react';
import { useT } from '#window/i18n/index.ts';
import { beginGesture, endGesture } from '#window/state/store.ts';
import { usePress } from './gestures.ts';
import { digitsOf, readNumber, tidy } from './numbers.ts';
import css from './Scrub.module.css';
import { tip } from './Tooltip.tsx';

/** A press becomes a drag after this many pixels. */
const DRAG = 3;

type ScrubProps = {
  value: number;
  onChange: (value: number) => void;
  /** Change per pixel of drag. */
  step?: number;
  min?: number;
  max?: number;
  digits?: number;
  unit?: string;
  /** Replaces the shown text. */
  display?: (value: number) => string;
  name?: string;
};

export function Scrub({
  value,
  onChange,
  step = 1,
  min = Number.NEGATIVE_INFINITY,
  max = Number.POSITIVE_INFINITY,
  digits = 1,
  unit = '',
  display,
  name,
}: ScrubProps) {
  const t = useT();
  const press = usePress();
  const [typing, setTyping] = useState(false);
  const shown = tidy(value, min, max, digits);

  const drag = (event: ReactPointerEvent) => {
    if (event.button !== 0) return;
    event.stopPropagation();
    event.preventDefault();
    let running = value;
    let last = event.clientX;
    let moved = false;
    press(event, {
      onMove: (move) => {
        const dx = move.clientX - last;
        if (!moved && Math.abs(dx) < DRAG) return;
        moved = true;
        last = move.clientX;
        const pace = move.shiftKey ? 10 : move.metaKey || move.ctrlKey ? 0.1 : 1;
        running = Math.min(max, Math.max(min, running + dx * step * pace));
        onChange(tidy(running, min, max, digits));
      },
      onEnd: (cancelled) => {
        if (!moved && !cancelled) setTyping(true);
      },
    });
  };

  const commit = (text: string) => {
    setTyping(false);
    const read = readNumber(text);
    if (read === null) return;
    const next = tidy(read, min, max, digits);
    if (next === shown) return;
    beginGesture();
    onChange(next);
    endGesture();
  };

  if (typing) return <TypedNumber text={String(shown)} name={name} onDone={commit} onCancel={() => setTyping(false)} />;
  return (
    <button
      type="button"
      className={`${css.scrub} ltr`}
      name={name}
      {...tip(t('scrubHint'))}
      aria-label={undefined}
      onPointerDown={drag}
      onClick={(event) => {
        event.preventDefault();
        // A click by keyboard has no press before it.
        if (event.detail === 0) setTyping(true);
      }}
    >
      {display ? display(value) : `${value.toFixed(digits)}${unit}`}
    </button>
  );
}

type TypedProps = { text: string; name?: string; onDone: (text: string) => void; onCancel: () => void };

function TypedNumber({ text, name, onDone, onCancel }: TypedProps) {
  const cancelled = useRef(false);
  return (
    <input
      type="text"
      inputMode="decimal"
      className={`${css.typed} ltr`}
      name={name}
      defaultValue={text}
      // biome-ignore lint/a11y/noAutofocus: the box takes the place of the number that was clicked to type in
      autoFocus
      onFocus={(event) => event.currentTarget.select()}
      onBlur={(event) => (cancelled.current ? onCancel() : onDone(event.currentTarget.value))}
      onKeyDown={(event) => {
        event.stopPropagation();
        if (event.key !== 'Enter' && event.key !== 'Escape') return;
        cancelled.current = event.key === 'Escape';
        event.currentTarget.blur();
      }}
    />
  );
}

type SliderProps = {
  label: string;
  value: number;
  min: number;
  max: number;
  step?: number;
  unit?: string;
  display?: (value: number) => string;
  onChange: (value: number) => void;
  /** A higher limit for the number only. */
  hardMax?: number;
};

export function Slider({ label, value, min, max, step = 1, unit = '', display, onChange, hardMax }: SliderProps) {
  const press = usePress();
  const id = useId();
  const share = Math.min(1, Math.max(0, (value - min) / (max - min)));
  return (
    <div className={css.slider}>
      <label htmlFor={id}>{label}</label>
      <input
        id={id}
        type="range"
        min={min}
        max={max}
        step={step}
        value={value}
        style={{ '--share': share }}
        onPointerDown={(event) => press(event, { onMove: () => {} })}
        onChange={(event) => onChange(event.currentTarget.valueAsNumber)}
      />
      <Scrub
        value={value}
        onChange={onChange}
        step={step}
        min={min}
        max={hardMax ?? max}
        digits={digitsOf(step)}
        display={display ?? ((shown) => `${Math.round(shown * 100) / 100}${unit}`)}
      />
    </div>
  );
}

type NumberBoxProps = { label: string; value: number; onChange: (value: number) => void; step?: number };

/** A plain number field; each readable text is passed on at once. It keeps its own text while it has the focus. */
export function NumberBox({ label, value, onChange, step = 1 }: NumberBoxProps) {
  const [text, setText] = useState<string | null>(null);
  return (
    <input
      type="text"
      inputMode="decimal"
      className={`${css.box} ltr`}
      aria-label={label}
      value={text ?? String(Math.round(value * 100) / 100)}
      onFocus={(event) => setText(event.currentTarget.value)}
      onBlur={() => setText(null)}
      onChange={(event) => {
        setText(event.currentTarget.value);
        const read = readNumber(event.currentTarget.value);
        if (read !== null) onChange(read);
      }}
      onKeyDown={(event) => {
        if (event.key !== 'ArrowUp' && event.key !== 'ArrowDown') return;
        event.preventDefault();
        const next = value + (event.key === 'ArrowUp' ? step : -step);
        setText(String(Math.round(next * 100) / 100));
        onChange(next);
      }}
    />
  );
}
