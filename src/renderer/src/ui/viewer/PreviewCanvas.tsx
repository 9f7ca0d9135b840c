/** The canvas that the engine draws the film on. */

import { useCallback, useState } from 'react';
import { preview } from '#window/engine/preview.ts';
import { useT } from '#window/i18n/index.ts';
import css from './Viewer.module.css';

export function PreviewCanvas() {
  const t = useT();
  const [blind, setBlind] = useState(false);
  const show = useCallback((place: HTMLElement | null) => {
    if (!place) return undefined;
    // The engine can't use a canvas a second time, so every mount has a new one.
    const canvas = document.createElement('canvas');
    place.append(canvas);
    // The GPU takes a while to start, and the rest of the window is shown and usable before.
    const starting = requestIdleCallback(() => {
      try {
        preview.attach(canvas);
      } catch {
        setBlind(true);
      }
    });
    return () => {
      cancelIdleCallback(starting);
      preview.detach();
      canvas.remove();
    };
  }, []);
  return (
    <>
      <div ref={show} className={css.picture} />
      {blind && (
        <p className={css.blind} dir="auto">
          {t('noGraphics')}
        </p>
      )}
    </>
  );
}
