/** The window's entry: starts what runs by itself and mounts the interface. */

import { createRoot } from 'react-dom/client';
import './ui/filmFonts.css';
import './ui/typeface.css';
import './ui/tokens.css';
import './ui/base.css';
import { startJobs } from './jobs/start.ts';
import { loadWork } from './state/storage.ts';
import { api } from './state/store.ts';
import { App } from './ui/App.tsx';

// Words on a canvas don't wait for their font, and what is asked about it is remembered.
await Promise.allSettled([loadWork(), ...[...document.fonts].map((font) => font.load())]);

const root = createRoot(document.getElementById('root')!);
if (import.meta.env.DEV && location.hash === '#parts') {
  const { Gallery } = await import('./ui/gallery/Gallery.tsx');
  root.render(<Gallery />);
} else {
  startJobs();
  if (api.isTest) await import('./testHook.ts');
  root.render(<App />);
}
