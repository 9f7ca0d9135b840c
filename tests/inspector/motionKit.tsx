/** Shows a clip's ready movements alone in the page, points at them and picks them. */

import '#window/state/testing.ts';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { newClip } from '#shared/project.ts';
import { DEFAULT_TEXT } from '#shared/text/style.ts';
import { get, set, useStore } from '#window/state/store.ts';
import { projectWith } from '#window/state/testing.ts';
import { AnimSection } from '#window/ui/inspector/motion/AnimSection.tsx';
import { MotionPresetSection } from '#window/ui/inspector/motion/MotionPresetSection.tsx';

export { get };

const ID = 'text';

function Sections() {
  const clip = useStore((state) => state.project.clips[ID]!);
  return (
    <>
      <MotionPresetSection clip={clip} />
      <AnimSection clip={clip} />
    </>
  );
}

export function mount(): void {
  const project = projectWith([]);
  const trackId = project.tracks[0]!.id;
  const text = { ...DEFAULT_TEXT, content: 'Three short words' };
  project.clips[ID] = { ...newClip({ kind: 'text', name: '', trackId, start: 0, duration: 4, text }), id: ID };
  set({ project, past: [], lang: 'en' });
  const page = document.createElement('div');
  document.body.append(page);
  flushSync(() => createRoot(page).render(<Sections />));
}

export function clip() {
  return get().project.clips[ID]!;
}

/** The last chip or stage with these words; ready motions stand before the animations. */
function named(words: string): Element {
  const found = [...document.querySelectorAll('[role="radio"], figure')].filter((one) => one.textContent === words);
  return found.at(-1)!;
}

let over: Element = document.documentElement;

/** Moves the pointer there, and returns how many elements move on the stages then. */
export async function pointAt(words?: string): Promise<number> {
  const left = over;
  over = words === undefined ? document.documentElement : named(words);
  left.dispatchEvent(new PointerEvent('pointerout', { bubbles: true, relatedTarget: over }));
  over.dispatchEvent(new PointerEvent('pointerover', { bubbles: true, relatedTarget: left }));
  await new Promise((resolve) => requestIdleCallback(resolve));
  return document.getAnimations().length;
}

export function pick(words: string): void {
  flushSync(() => named(words).dispatchEvent(new MouseEvent('click', { bubbles: true })));
}
