/** Shows the wheels and the selection of a colour node alone in the page, and clicks on them. */

import '#window/state/testing.ts';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { defaultGrade, newColorLayer } from '#shared/color/grade.ts';
import { get, set, updateColorLayer, useStore } from '#window/state/store.ts';
import { asset, host, projectWith } from '#window/state/testing.ts';
import { EditContext } from '#window/ui/color/edit.ts';
import { SelectTab } from '#window/ui/color/select/SelectTab.tsx';
import { WheelsTab } from '#window/ui/color/wheels/WheelsTab.tsx';

export { get, host };

const ID = 'clip';

export function node() {
  return get().project.clips[ID]!.color!.layers![0]!;
}

function Tabs() {
  const clip = useStore((state) => state.project.clips[ID]!);
  const layer = clip.color!.layers![0]!;
  return (
    <EditContext
      value={{
        layer,
        edit: (change, history) => updateColorLayer(ID, layer.id, ({ grade }) => change(grade), history),
      }}
    >
      <WheelsTab clip={clip} grade={layer.grade} />
      <SelectTab clip={clip} grade={layer.grade} />
    </EditContext>
  );
}

export function mount(): void {
  const color = { ...defaultGrade(), layers: [newColorLayer('node', '')] };
  const project = projectWith([{ id: ID, start: 0, duration: 4, assetId: 'film', color }]);
  project.assets.film = asset({ id: 'film' });
  set({ project, past: [], lang: 'en' });
  const page = document.createElement('div');
  document.body.append(page);
  flushSync(() => createRoot(page).render(<Tabs />));
}

/** Sends an event to the disc of the first wheel, so many pixels right of its middle. */
export function onWheel(type: string, right = 0, shiftKey = false): void {
  const disc = document.querySelector('[aria-label="Lift"]')!;
  const { left, top, width, height } = disc.getBoundingClientRect();
  const at = { clientX: left + width / 2 + right, clientY: top + height / 2 };
  flushSync(() => disc.dispatchEvent(new PointerEvent(type, { bubbles: true, pointerId: 1, shiftKey, ...at })));
}

export async function pick(words: string): Promise<void> {
  const chip = [...document.querySelectorAll('[role="radio"]')].find(({ textContent }) => textContent === words)!;
  flushSync(() => chip.dispatchEvent(new MouseEvent('click', { bubbles: true })));
  // What is measured for it comes a moment later.
  await new Promise((resolve) => setTimeout(resolve));
}
