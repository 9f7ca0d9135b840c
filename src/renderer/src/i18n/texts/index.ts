import { colour } from './colour.ts';
import { inspector } from './inspector.ts';
import { layers } from './layers.ts';
import { notices } from './notices.ts';
import { pieces } from './pieces.ts';
import { services } from './services.ts';
import { shell } from './shell.ts';
import { sound } from './sound.ts';
import { speech } from './speech.ts';
import { words } from './words.ts';

export const dict = {
  ...shell,
  ...inspector,
  ...colour,
  ...words,
  ...pieces,
  ...layers,
  ...speech,
  ...sound,
  ...services,
  ...notices,
};
