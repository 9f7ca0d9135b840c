/** The window's entry: keeps the project's LUTs at hand and mounts the interface. */

import { createRoot } from 'react-dom/client';
import './ui/tokens.css';
import './ui/base.css';
import { setLutPins } from './engine/luts.ts';
import { keepLutCopies, projectLutIds } from './engine/projectLuts.ts';
import { api } from './state/store.ts';
import { App } from './ui/App.tsx';

if (api.isTest) await import('./testHook.ts');
setLutPins(projectLutIds);
keepLutCopies();

const root = createRoot(document.getElementById('root')!);
if (import.meta.env.DEV && location.hash === '#parts') {
  const { Gallery } = await import('./ui/gallery/Gallery.tsx');
  root.render(<Gallery />);
} else root.render(<App />);
