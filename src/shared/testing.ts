/** For tests: a project in which every kind of record occurs. */

import { DEFAULT_CHROMA } from './color/chroma.ts';
import { defaultGrade, newColorLayer } from './color/grade.ts';
import { DEFAULT_CAROUSEL } from './layers/carousel.ts';
import { DEFAULT_BRUSH, DEFAULT_DRAWING } from './layers/drawing.ts';
import { DEFAULT_GLASS, DEFAULT_LOGO } from './layers/glass.ts';
import { newMask } from './layers/mask.ts';
import { DEFAULT_FLASH, DEFAULT_RING } from './layers/person.ts';
import { newSplit } from './layers/split.ts';
import { DEFAULT_TEXT3D } from './layers/text3d.ts';
import type { Keyframe } from './motion/keyframes.ts';
import {
  type Asset,
  type Clip,
  createProject,
  newClip,
  newTrack,
  type Project,
  type SequenceFields,
} from './project.ts';
import { DEFAULT_STRETCH } from './text/stretch.ts';
import { DEFAULT_TEXT } from './text/style.ts';

const KEYS: Keyframe[] = [
  { t: 0, v: 0.5, ease: 'bezier', out: [0.3, 0] },
  { t: 2, v: 1, ease: 'smooth', in: [0.7, 1] },
];

function grade(): Clip['color'] {
  const keyed = newColorLayer('n1', 'Key');
  keyed.mask.key.on = true;
  keyed.group = 'g';
  keyed.grade.exposure = 0.2;
  const taking = newColorLayer('n2', 'Taking');
  taking.mask.from = { node: 'n1', invert: true };
  taking.group = 'g';
  taking.grade.contrast = 0.3;
  const shaped = newColorLayer('n3', 'Shaped');
  shaped.mask.shape = { type: 'ellipse', x: 0, y: 0, w: 0.5, h: 0.5, rotation: 10, feather: 0.2, follow: FOLLOWING };
  shaped.mask.matte = { kind: 'object', point: { x: 0.5, y: 0.5, t: 1 }, shrink: 0, feather: 0 };
  shaped.beauty = { smooth: 0.5, bright: 0.1 };
  shaped.match = { ref: 'r', what: 'all' };
  const curves = {
    ...defaultGrade().curves,
    r: [
      [0, 0],
      [0.5, 0.7],
      [1, 1],
    ] satisfies [number, number][],
  };
  return {
    ...defaultGrade(),
    exposure: 0.1,
    soften: 0.2,
    lut: { id: 'builtin:film', name: 'Film', intensity: 0.8, first: false },
    curves,
    layers: [keyed, taking, shaped],
    groups: { g: { kind: 'layer', blend: 'screen' } },
  };
}

const FOLLOWING = { track: 'face@0.500,0.500,1.00', size: true, ref: 0.3, pending: false };

/** What clips can carry, by the id of the clip that carries it. */
const CARRIED: Record<string, Partial<Clip>> = {
  video: {
    kind: 'video',
    assetId: 'film',
    keys: { x: KEYS, scale: KEYS, volume: KEYS, 'grade.exposure': KEYS, 'later.prop': KEYS },
    color: grade(),
    chroma: DEFAULT_CHROMA,
    cutout: { kind: 'person', shrink: 0.1, feather: 0.1, cleanEdge: true },
    cutFix: [{ mode: 'add', size: 0.1, soft: 0.5, points: [[0.1, 0.2]] }],
    flash: { ...DEFAULT_FLASH, times: [0.5] },
    retouch: { eyes: 1, eyeLight: 0, teeth: 0, lips: 0, slim: 0, nose: 0, lipColor: '#aa3344', track: 'marks@1,1,1' },
    frame: { style: 'polaroid', caption: 'Summer', tilt: 3, color: '#ffffff', enter: 'drop' },
    masks: [
      { ...newMask('m1', 'ellipse', 1.5), keys: { x: KEYS }, follow: FOLLOWING },
      {
        ...newMask('m2', 'path', 1),
        points: [
          [0, 0],
          [1, 0],
          [1, 1],
        ],
      },
    ],
    anim: {
      in: { id: 'pixels', duration: 0.5, cell: 0.1, dir: 'left', soft: 0.2 },
      out: { id: 'zoomOut', duration: 0.4 },
    },
    motion: { loop: 'pingpong', shake: { amount: 3, speed: 2, rotate: 1, zoom: 2 } },
    lock: { mode: 'smooth', smooth: 0.5, fill: true, track: 'camera@0' },
    wordZoom: {
      style: 'punch',
      amount: 10,
      sound: true,
      words: [{ t: 1, text: 'now' }],
      spans: [[1, 2]],
      sfx: ['sound'],
    },
    detached: true,
  },
  ramped: {
    kind: 'video',
    assetId: 'film',
    ramp: [
      { x: 0, v: 2 },
      { x: 1, v: 0.5 },
    ],
    transitionIn: { id: 'glitch', duration: 0.5, soundClip: 'sound' },
  },
  photo: {
    kind: 'image',
    assetId: 'photo',
    transform: { x: 5, y: 5, scale: 2, rotation: 9, opacity: 1, uniform: false, scaleW: 1, ax: 4, ay: 2, flipH: true },
  },
  sound: {
    kind: 'audio',
    assetId: 'song',
    linkedTo: 'video',
    fadeIn: 0.2,
    fadeOut: 0.2,
    keys: { volume: KEYS },
    clean: {
      mode: 'voice',
      denoise: 2,
      hum: true,
      deess: true,
      level: true,
      eq: [0, 1, 2, 3, 4],
      effect: { id: 'hall', amount: 0.5 },
    },
    beats: { bpm: 120, times: [0, 0.5, 1], strong: [0], show: 'all' },
    duck: { amount: -12, down: 0.2, up: 0.5, threshold: -30, pause: 0.4 },
  },
  words: {
    kind: 'text',
    text: {
      ...DEFAULT_TEXT,
      caps: true,
      spacing: 0.1,
      bgColor: '#000000',
      box: 'pill',
      glow: { color: '#ff0000', size: 0.2 },
      outline2: { color: '#00ff00', width: 0.1 },
      drop: { color: '#0000ff', x: 0.1, y: 0.1 },
      fill2: '#ffcc00',
      stretch: { ...DEFAULT_STRETCH, p: 0.5, picks: { 0: 2 } },
      marks: { words: [0], kind: 'marker', color: '#ffff00' },
      deco: { kind: 'stars', color: '#ffff00' },
      karaoke: '#ff00ff',
      echo: { color: '#ffffff', count: 3, x: 0.1, y: 0.1 },
      wave: { height: 0.2, speed: 1 },
      accent: { line: 0, font: 'system-ui', color: '#ffffff' },
    },
    keys: {
      'text.color': KEYS,
      'text.size': [
        { t: 0, v: 40, ease: 'linear' },
        { t: 1, v: 90, ease: 'linear' },
      ],
    },
    behind: { target: 'video' },
    ring: DEFAULT_RING,
    follow: { ...FOLLOWING, clipId: 'video' },
    textSound: { on: true, clips: ['sound'] },
    wordTimes: [{ start: 0, end: 0.5 }],
    stay: { seed: 'title', anew: true, split: true },
    textPath: { shape: 'arc', bend: 0.5, motion: 'in', speed: 1, flip: false },
    anim: { in: { id: 'wordsUp', duration: 0.5 } },
  },
  caption: {
    kind: 'text',
    text: DEFAULT_TEXT,
    caption: {
      template: 'pop',
      words: [{ text: 'one', start: 0, end: 0.5, hero: true }],
      accent: '#ffffff',
      accent2: '#ffcc00',
      maxWords: 3,
      uppercase: false,
      heroScale: 1.3,
      heroFont: '',
      shadowAsSet: true,
    },
    fromSpeech: true,
    heardIn: 'video',
    said: { start: 0, end: 1, words: [{ start: 0, end: 0.5, at: 0.2, row: true }], of: 'caption', file: 'film' },
    heard: {
      ...{ file: 'film', lang: 'auto', language: 'en', bare: true },
      words: [{ index: 3, heard: 'won,', fixed: 'one,' }],
    },
  },
  icon: {
    kind: 'text',
    icon: {
      name: 'star',
      color: '#ffffff',
      accent: '#ffcc00',
      useAccent: true,
      stroke: 2,
      motion: 'auto',
      speed: 1,
      glow: 0.1,
    },
  },
  piece: {
    kind: 'text',
    ui: {
      kind: 'wave',
      title: 'a',
      text: 'b',
      extra: '',
      number: 3,
      accent: '#ffffff',
      theme: 'dark',
      speed: 1,
      hl: [1],
      digits: 'ar',
      source: 'sound',
    },
  },
  title: { kind: 'text', text: DEFAULT_TEXT, text3d: DEFAULT_TEXT3D, keys: { 't3d.turn': KEYS } },
  drawing: {
    kind: 'text',
    drawing: {
      ...DEFAULT_DRAWING,
      strokes: [
        {
          ...DEFAULT_BRUSH,
          points: [
            [0.1, 0.1, 0, 1],
            [0.2, 0.3, 0.1, 1],
          ],
        },
      ],
    },
  },
  split: {
    kind: 'text',
    split: { ...newSplit('grid4'), cells: [{ asset: 'film', zoom: 1, panX: 0, panY: 0, from: 0 }] },
  },
  carousel: {
    kind: 'text',
    carousel: { ...DEFAULT_CAROUSEL, items: ['film', 'photo'], glow: 0.5, around: true },
    behind: { target: 'video' },
  },
  glass: {
    kind: 'text',
    text: DEFAULT_TEXT,
    glass: { ...DEFAULT_GLASS, tiltX: 10, logo: { ...DEFAULT_LOGO, asset: 'photo' } },
    pin: { footage: 'video', track: 'quad@1', fixes: [{ t: 0, d: [0, 0, 0, 0, 0, 0, 0, 0] }] },
  },
  adjust: { kind: 'adjust', color: grade() },
  nest: { kind: 'video', nest: { seqId: 'inner' }, fadeIn: 0.1, keys: { volume: KEYS } },
};

/** Every clip on a track of its own, all at once. */
function everyClip(): SequenceFields {
  const rows = Object.entries(CARRIED).map(([id, carried]) => {
    const track = { ...newTrack(carried.kind === 'audio' ? 'audio' : 'visual'), id: `on-${id}` };
    return {
      track,
      clip: newClip({ id, kind: 'text', name: id, trackId: track.id, start: 0, duration: 4, ...carried }),
    };
  });
  const tracks = rows.map((row) => row.track);
  return {
    width: 320,
    height: 180,
    fps: 30,
    tracks: [...tracks.filter((track) => track.kind === 'visual'), ...tracks.filter((track) => track.kind === 'audio')],
    clips: Object.fromEntries(rows.map(({ clip }) => [clip.id, clip])),
    markers: [1, 2],
    rangeIn: 0.5,
    rangeOut: null,
    grade: grade(),
  };
}

function file(id: string, more: Partial<Asset>): Asset {
  const sound = { kind: 'audio', duration: 10, width: 0, height: 0, fps: 0, hasAudio: true, hasVideo: false } as const;
  return { id, path: `/media/${id}`, name: id, codec: '', size: 1000, ...sound, ...more };
}

export function richProject(): Project {
  const picture = { width: 320, height: 180, hasVideo: true, thumb: '/cache/thumb.webp' };
  const film = file('film', {
    ...picture,
    kind: 'video',
    fps: 30,
    folder: 'f',
    clock: { played: 5, read: 0.01 },
    heard: 1,
    modified: 1.5,
    proxyPath: '/cache/film.mp4',
    strip: { path: '/cache/strip.webp', count: 10, tileW: 96, tileH: 54, interval: 1 },
    peaks: { path: '/cache/peaks', perSecond: 50 },
    mattes: { person2: { path: '/cache/matte', start: 0, end: 4, width: 64, height: 36, background: [0, 1, 0] } },
    tracks: { 'camera@0': { path: '/cache/track', start: 0, end: 4 } },
  });
  const cloud = { provider: 'drive', fileId: '1', url: 'https://example.com', total: 9, from: 'Shared' } as const;
  const inner = { ...everyClip(), id: 'inner', name: 'Inner', view: { playhead: 1, pps: 80 } };
  inner.clips = { ...inner.clips, nest: { ...inner.clips.nest!, nest: { seqId: 'deeper' } } };
  return {
    ...createProject('Everything'),
    ...everyClip(),
    assets: {
      film,
      photo: file('photo', { ...picture, kind: 'image', hasAudio: false }),
      song: file('song', { cloud }),
    },
    seqId: 'open',
    seqOrder: ['open', 'inner', 'deeper'],
    openTabs: ['open', 'inner'],
    sequences: { inner, deeper: { ...everyClip(), id: 'deeper', name: 'Deeper' } },
    mediaFolders: [{ id: 'f', name: 'Folder', closed: true }],
    refs: [{ id: 'r', path: '/refs/still.png', name: 'still' }],
    speechFixes: { 'film|ar': { 3: 'word' } },
    fixedWords: { 'film|ar': { 3: { heard: 'wort', before: 'a', after: 'for' } } },
    awaited: ['/media/late.mp4'],
  };
}
