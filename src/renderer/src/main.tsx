/** The window's entry: mounts the interface. */

import { createRoot } from 'react-dom/client';
import './ui/tokens.css';
import './ui/base.css';
import { App } from './ui/App.tsx';

const root = createRoot(document.getElementById('root')!);
if (import.meta.env.DEV && location.hash === '#parts') {
  const { Gallery } = await import('./ui/gallery/Gallery.tsx');
  root.render(<Gallery />);
} else root.render(<App />);
