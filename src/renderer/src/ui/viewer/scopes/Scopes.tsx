/** The panel that measures the picture the viewer shows. */

import { useEffect, useRef, useState } from 'react';
import { preview } from '#window/engine/preview.ts';
import { useT } from '#window/i18n/index.ts';
import { useStore } from '#window/state/store.ts';
import { Chips } from '../../parts/controls/Chips.tsx';
import { keepFromStage } from '../shapes/Cover.tsx';
import { drawScope, H, MODES, type ScopeMode, W } from './drawScope.ts';
import css from './Scopes.module.css';

/**
 * The panel is mounted only while open, so closing it runs the cleanup that takes its function
 * away from the preview.
 */
export function Scopes() {
  const open = useStore((state) => state.scopesOpen);
  return open && <Panel />;
}

function Panel() {
  const t = useT();
  const [mode, setMode] = useState<ScopeMode>('waveform');
  const canvas = useRef<HTMLCanvasElement>(null);
  // The latest picture, for drawing it again in another mode. It is a ref because a new picture
  // goes straight to the canvas and needs no render.
  const last = useRef<{ pixels: Uint8Array; width: number } | null>(null);

  useEffect(() => {
    const context = canvas.current?.getContext('2d');
    if (!context) return;
    const show = (pixels: Uint8Array, width: number) => {
      last.current = { pixels, width };
      drawScope(mode, pixels, width, context);
    };
    // After a change of mode the kept picture is drawn at once. On first opening there is none
    // yet, so the preview is asked for one.
    if (last.current) show(last.current.pixels, last.current.width);
    else preview.invalidate();
    // `show` holds the mode it was made with. The effect therefore runs again for each mode: the
    // cleanup clears the old function, then the new one takes its place.
    preview.scopeSink = show;
    return () => {
      preview.scopeSink = null;
    };
  }, [mode]);

  return (
    <section
      className={css.scopes}
      aria-label={t('scopes')}
      onPointerDown={keepFromStage}
      onDoubleClick={keepFromStage}
      onContextMenu={keepFromStage}
    >
      <Chips
        joined
        label={t('scopes')}
        chips={MODES.map((value) => ({ value, label: t(value) }))}
        value={mode}
        onChange={setMode}
      />
      <canvas ref={canvas} width={W} height={H} role="img" aria-label={t(mode)} />
    </section>
  );
}
