/** Shows the timeline alone in the page, and presses on it at random while other things happen. */

import '#window/ui/tokens.css';
import '#window/ui/base.css';
import '#window/state/testing.ts';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { faultsIn } from '#shared/testFaults.ts';
import { pick, random, runRandomAction, startRandomRun } from '#window/state/anyAction.ts';
import { get, set } from '#window/state/store.ts';
import { Timeline } from '#window/ui/timeline/Timeline.tsx';

const WIDTH = 1200;
const HEIGHT = 420;

export async function mount(): Promise<void> {
  const styles = document.createElement('style');
  styles.textContent = await fetch('/kit.css').then((file) => file.text());
  document.head.append(styles);
  const page = document.createElement('div');
  page.style.cssText = `position: fixed; inset: 0 auto auto 0; display: grid; grid: 100% / 100%; width: ${WIDTH}px; height: ${HEIGHT}px`;
  document.body.append(page);
  flushSync(() => createRoot(page).render(<Timeline />));
}

type Place = { clientX: number; clientY: number };

function point(type: string, { clientX, clientY }: Place): void {
  const held = { altKey: random() < 0.2, ctrlKey: random() < 0.1, shiftKey: random() < 0.1 };
  const target = document.elementFromPoint(clientX, clientY) ?? document.body;
  target.dispatchEvent(new PointerEvent(type, { bubbles: true, pointerId: 1, clientX, clientY, ...held }));
}

/** Somewhere on the timeline, mostly on a clip and often at its edge. */
function anywhere(): Place {
  const views = [...document.querySelectorAll('[data-clip-id]')];
  if (!views.length || random() < 0.3) return { clientX: random() * WIDTH, clientY: random() * HEIGHT };
  const { left, top, width, height } = pick(views).getBoundingClientRect();
  return { clientX: left + pick([2, width - 2, random() * width]), clientY: top + random() * height };
}

const ENDS: Record<string, () => void> = {
  release: () => point('pointerup', anywhere()),
  cancel: () => point('pointercancel', anywhere()),
  blur: () => dispatchEvent(new Event('blur')),
  escape: () => document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true })),
};

/** One press after another, and what is done before and between. */
function* presses(count: number): Generator<[name: string, work: () => unknown]> {
  for (let n = 0; n < count; n++) {
    yield ['action', runRandomAction];
    yield ['press', () => point('pointerdown', anywhere())];
    yield ['move', () => point('pointermove', anywhere())];
    if (random() < 0.4) yield ['action', runRandomAction];
    yield ['move', () => point('pointermove', anywhere())];
    yield pick(Object.entries(ENDS));
  }
}

/** Presses at random while other things happen. Returns the first faults and what led to them, or null. */
export function pressAnyhow(rounds: number, count: number): { faults: string[]; done: string[] } | null {
  for (let round = 0; round < rounds; round++) {
    startRandomRun(round);
    set({
      pps: 60,
      ripple: random() < 0.3,
      snapping: random() < 0.5,
      keyRows: random() < 0.5,
      keyGraph: random() < 0.3,
    });
    const done: string[] = [];
    for (const [name, work] of presses(count)) {
      done.push(`${name} ${flushSync(work) ?? ''}`);
      const faults = [...faultsIn(get().project), ...(name in ENDS ? leftovers() : [])];
      if (faults.length) return { faults, done: done.slice(-8) };
    }
  }
  return null;
}

/** What only a running press may show. */
function leftovers(): string[] {
  const { gesture, snapLine } = get();
  const { newtrack, copying } = document.body.dataset;
  const left = { gesture, snapLine, newtrack, copying };
  return Object.entries(left).flatMap(([name, value]) => (value == null ? [] : [`${name} is left`]));
}
