/** The records of what clips show, as a project file holds them. */

import { KEYFRAMES_SHAPE } from '../motion/records.ts';
import {
  all,
  amount,
  colour,
  flag,
  idOrName,
  list,
  map,
  number,
  numbers,
  oneOf,
  orNull,
  record,
  text,
} from '../shape.ts';
import { MASK_FOLLOW_SHAPE } from '../tracking/records.ts';
import { type Carousel, DEFAULT_CAROUSEL } from './carousel.ts';
import { DEFAULT_BRUSH, DEFAULT_DRAWING, type Drawing, type Stroke, type StrokePoint } from './drawing.ts';
import { DEFAULT_GLASS, DEFAULT_LOGO, type Glass, type GlassLogo } from './glass.ts';
import type { Icon } from './icon.ts';
import { type Mask, newMask } from './mask.ts';
import { DEFAULT_FLASH, DEFAULT_RING, type Flash, type Ring } from './person.ts';
import type { PhotoFrame } from './photoFrame.ts';
import type { UiPiece } from './piece.ts';
import { newRetouch, type Retouch } from './retouch.ts';
import { EMPTY_CELL, newSplit, type SplitCell, type SplitScreen } from './split.ts';
import { DEFAULT_TEXT3D, type Text3D } from './text3d.ts';
import type { TextPath } from './textPath.ts';
import type { Stay } from './whole.ts';

export const MASK_SHAPE = record<Mask>(
  {
    ...all(idOrName, 'id', 'kind', 'op'),
    ...all(flag, 'enabled', 'invert'),
    ...all(number, 'x', 'y', 'w', 'h', 'rotation', 'feather', 'expand', 'round'),
  },
  { points: list(numbers(2)), keys: map(KEYFRAMES_SHAPE, 'keys'), follow: orNull(MASK_FOLLOW_SHAPE) },
  { ...newMask('', 'rect', 1), id: undefined },
);

export const STAY_SHAPE = record<Stay>({ seed: text }, all(oneOf(true), 'anew', 'split', 'talk'));

export const ICON_SHAPE = record<Icon>(
  {
    name: idOrName,
    ...all(colour, 'color', 'accent'),
    useAccent: flag,
    stroke: amount,
    motion: idOrName,
    speed: number,
  },
  all(number, 'glow', 'shine'),
  { name: undefined, color: '#ffffff', accent: '#ffffff', useAccent: false, stroke: 2, motion: 'auto', speed: 1 },
);

export const PIECE_SHAPE = record<UiPiece>(
  { kind: idOrName, ...all(text, 'title', 'text', 'extra'), number, accent: colour, theme: idOrName, speed: number },
  {
    ...all(text, 'items', 'prefix', 'suffix'),
    ...all(idOrName, 'style', 'digits', 'source'),
    accent2: colour,
    hl: list(number),
    loop: number,
  },
  { kind: undefined, title: '', text: '', extra: '', number: 0, accent: '#ffffff', theme: 'dark', speed: 1 },
);

export const TEXT_PATH_SHAPE = record<TextPath>(
  { shape: idOrName, bend: number, motion: idOrName, speed: number, flip: flag },
  {},
  { shape: undefined, bend: 0, motion: 'none', speed: 1, flip: false },
);

export const TEXT_3D_SHAPE = record<Text3D>(
  {
    ...all(idOrName, 'material', 'motion'),
    color: colour,
    ...all(number, 'depth', 'bevel', 'turn', 'tilt', 'perspective', 'lightAngle', 'lightPower', 'shadow', 'speed'),
  },
  {},
  DEFAULT_TEXT3D,
);

const STROKE_SHAPE = record<Stroke>(
  { brush: idOrName, color: colour, ...all(amount, 'size', 'opacity'), points: list(numbers<StrokePoint>(4)) },
  {},
  { ...DEFAULT_BRUSH, points: undefined },
);
export const DRAWING_SHAPE = record<Drawing>(
  { strokes: list(STROKE_SHAPE), speed: number, start: idOrName, end: idOrName },
  { drawnIn: record({ ...all(amount, 'width', 'height', 'kx', 'ky'), ...all(number, 'dx', 'dy') }, {}) },
  DEFAULT_DRAWING,
);

const CELL_SHAPE = record<SplitCell>(
  { asset: orNull(idOrName), ...all(number, 'zoom', 'panX', 'panY', 'from') },
  {},
  EMPTY_CELL,
);
export const SPLIT_SHAPE = record<SplitScreen>(
  {
    layout: idOrName,
    cells: list(CELL_SHAPE),
    lines: list(number),
    ...all(amount, 'gap', 'corner', 'border', 'shadow'),
    borderColor: colour,
    sound: number,
  },
  {},
  newSplit(),
);

export const CAROUSEL_SHAPE = record<Carousel>(
  {
    items: list(idOrName),
    ...all(idOrName, 'layout', 'motion', 'aspect'),
    ...all(number, 'speed', 'hold', 'tiltX', 'tiltY', 'perspective', 'gap', 'dim'),
    ...all(amount, 'size', 'corner', 'border'),
    ...all(flag, 'reverse', 'backs'),
    borderColor: colour,
  },
  { ...all(number, 'turn', 'reflect', 'glow'), glowColor: colour, around: oneOf(true) },
  DEFAULT_CAROUSEL,
);

const LOGO_SHAPE = record<GlassLogo>(
  {
    ...all(orNull<string>(idOrName), 'asset', 'icon'),
    color: colour,
    ...all(number, 'size', 'dx', 'dy'),
    place: idOrName,
    engrave: flag,
  },
  {},
  DEFAULT_LOGO,
);
export const GLASS_SHAPE = record<Glass>(
  {
    shape: idOrName,
    ...all(amount, 'w', 'h', 'radius', 'blur', 'refract', 'tintAmount', 'edge', 'shadow', 'grain', 'pad'),
    light: number,
    tint: colour,
    ...all(flag, 'showText', 'fit'),
  },
  { ...all(number, 'depth', 'tiltX', 'tiltY'), logo: orNull(LOGO_SHAPE) },
  DEFAULT_GLASS,
);

export const PHOTO_FRAME_SHAPE = record<PhotoFrame>(
  { style: idOrName, caption: text, tilt: number, color: colour, enter: idOrName },
  {},
  { style: undefined, caption: '', tilt: 0, color: '#ffffff', enter: 'none' },
);

export const RETOUCH_SHAPE = record<Retouch>(
  { ...all(number, 'eyes', 'eyeLight', 'teeth', 'lips', 'slim', 'nose'), lipColor: colour, track: text },
  {},
  { ...newRetouch(''), track: undefined },
);

export const RING_SHAPE = record<Ring>(
  { ...all(number, 'size', 'tilt', 'speed', 'start'), repeat: flag, back: idOrName },
  {},
  DEFAULT_RING,
);

export const FLASH_SHAPE = record<Flash>(
  { color: colour, times: list(number), frames: amount, style: idOrName, glow: amount },
  {},
  DEFAULT_FLASH,
);
