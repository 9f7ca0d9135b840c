/** The window's entry: shows the editor, starts what runs by itself, and then brings what isn't seen at first. */

import { createRoot } from 'react-dom/client';
import './ui/filmFonts.css';
import './ui/typeface.css';
import './ui/tokens.css';
import './ui/base.css';
import { startJobs, startMeasuring } from './jobs/start.ts';
import { loadWork } from './state/storage.ts';
import { api, boot, get, lastProject, set } from './state/store.ts';
import { App } from './ui/App.tsx';
import { useLazyParts } from './ui/parts/panels/lazyPart.tsx';

/** The longest wait for the first paint, in milliseconds: a hidden window is never painted. */
const LONGEST_WAIT = 2000;

function firstPaint(): Promise<void> {
  return new Promise((resolve) => {
    const watch = new PerformanceObserver((list, self) => {
      if (list.getEntriesByName('first-contentful-paint').length === 0) return;
      self.disconnect();
      resolve();
    });
    watch.observe({ type: 'paint', buffered: true });
    setTimeout(resolve, LONGEST_WAIT);
  });
}

/** Not at the module's top level: parts that are loaded later import this script, and would wait for its end. */
async function start(): Promise<void> {
  const root = createRoot(document.getElementById('root')!);
  if (import.meta.env.DEV && location.hash === '#parts') {
    const { Gallery } = await import('./ui/gallery/Gallery.tsx');
    root.render(<Gallery />);
    return;
  }
  // Asked first: the host answers while the rest is loaded.
  const last = lastProject();
  const fonts = [...document.fonts];
  const letters = fonts.filter(({ family }) => family === 'Qirvane UI');
  await Promise.allSettled([loadWork(), ...letters.map((font) => font.load())]);
  // Nothing is opened before the jobs run.
  startJobs();
  await boot(last);
  const opened = get();
  root.render(<App />);
  await firstPaint();
  // Text on a canvas doesn't wait for its font, and its measures are kept: so the fonts are loaded first.
  await Promise.allSettled(fonts.map((font) => font.load()));
  // The parts that edit texts come only once texts can be measured.
  const [parts] = await Promise.all([import('./ui/lazyParts.ts'), startMeasuring(opened)]);
  useLazyParts.setState({ parts });
  if (!api.isTest) return;
  set({ inspectorAll: true });
  globalThis.__zaverel = await import('./testHook.ts');
}

start();
