/** How large the frame is shown on the stage. */

import { useCallback, useState } from 'react';
import type { Size } from '#shared/geometry.ts';
import { useStore } from '#window/state/store.ts';
import { type FrameView, fitFrame } from './geometry.ts';

/** The reference is the stage's. */
export function useFrame(): [stage: (element: HTMLElement | null) => (() => void) | undefined, frame: FrameView] {
  const [room, setRoom] = useState<Size>({ width: 0, height: 0 });
  const stage = useCallback((element: HTMLElement | null) => {
    if (!element) return undefined;
    const measure = () => setRoom({ width: element.clientWidth, height: element.clientHeight });
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  const width = useStore((state) => state.project.width);
  const height = useStore((state) => state.project.height);
  return [stage, fitFrame({ width, height }, room)];
}
