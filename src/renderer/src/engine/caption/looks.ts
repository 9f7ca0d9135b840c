/** The table of caption looks: how each paints its words. `paint.ts` has the functions that they are made of. */

import { ease, easeOut } from '#shared/motion/easing.ts';
import { jitter } from '#shared/random.ts';
import type { CaptionLook } from '#shared/text/captionTemplates.ts';
import { splitLetters } from '#shared/text/letters.ts';
import { stretchAt } from '#shared/text/stretch.ts';
import { type Area, inkOf } from '../text/paintTogether.ts';
import { cutLine, stretchedLettering } from '../text/stretching.ts';
import type { PageWord } from './layout.ts';
import { blinkAt, typingTime } from './moment.ts';
import {
  type CaptionScene,
  type Letters,
  paintCaptionBox,
  paintInside,
  paintLight,
  paintMoved,
  paintSolid,
  paintUncovered,
  paintWord,
  progress,
} from './paint.ts';

/**
 * `pageParts` calls `behind` once, before the words, and then `word` for each word it doesn't give
 * to `paintAround`, with the spoken word last. `age` is negative for a word that hasn't begun,
 * unless the look's mode is 'reveal'. `captionMoment` stops counting a word's age after the
 * template's `anim` seconds, so a motion that lasts longer goes on while the state text stays the
 * same.
 */
type Look = {
  /** Paints a word `age` seconds after it began. */
  word: (scene: CaptionScene, word: PageWord, age: number) => void;
  /** Paints something behind the spoken word. */
  behind?: (scene: CaptionScene, spoken: PageWord, age: number) => void;
};

/** Looks with a hero word paint only that one here. `paintAround` paints the other words. */
export const CAPTION_LOOK_PAINTERS: Record<CaptionLook, Look> = {
  pop: {
    word: (scene, word, age) => {
      if (word !== scene.spoken) return paintPlain(scene, word);
      // `roomFor` limits the growth of wide words. With size 100 and width 320 it gives 0.5, so
      // the word settles at 1.08 instead of 1.16 once the ease reaches 1.
      const motion = { scale: 1 + 0.16 * ease('overshoot', progress(age, 0.22)) * roomFor(word), down: -0.03 };
      paintMoved(scene, word, motion, () => paintWord(scene, word, { color: scene.accent }));
    },
  },

  box: {
    behind: (scene, word, age) => {
      const { accent, words } = scene;
      // The first word of the page has index 0, so this reads index -1 and gives undefined. The
      // box then grows in place from 70% of its size, as it does when the previous word has
      // another `y` and so is on another line.
      const before = words[words.indexOf(word) - 1];
      const p = easeOut(progress(age, 0.14));
      const box =
        before?.y === word.y
          ? boxBetween(boxOf(scene, before), boxOf(scene, word), p)
          : boxOf(scene, word, 0.7 + 0.3 * p);
      paintCaptionBox(scene, box, 0.2 * word.size, accent);
    },
    word: (scene, word) => {
      if (word === scene.spoken) paintWord(scene, word, { color: scene.accent2, plain: 'flat' });
      else paintPlain(scene, word);
    },
  },

  type: {
    word: (scene, word, age) => {
      const { style, accent, spoken, t } = scene;
      // `captionMoment` takes the same `typingTime` as the word's duration, so its state changes
      // until the last letter is there. A word of 0.3 s is typed in 0.24 s, and one of 1 s in 0.4
      // s.
      const p = progress(age, typingTime(word));
      const color = word === spoken ? accent : style.color;
      const edge = word.rtl ? paintWritten(scene, word, p, color) : paintTyped(scene, word, p, color);
      // The cursor stands beside the spoken word. It stays visible while letters are coming and
      // blinks once `p` is 1, by caption time and not by the word's age, as in the state text.
      if (word !== spoken || (p === 1 && blinkAt(t) === 1)) return;
      const width = 0.07 * word.size;
      // `x` is the left side of the cursor, so for right-to-left text its own width is subtracted
      // as well as the gap.
      const x = word.rtl ? edge - 0.08 * word.size - width : edge + 0.06 * word.size;
      paintCaptionBox(scene, { x, y: word.y - 0.48 * word.size, w: width, h: 0.96 * word.size }, 0, accent);
    },
  },

  blur: {
    word: (scene, word, age) => {
      const { accent, accent2, style } = scene;
      const lit = { color: accent, glow: { color: accent2, size: 0.4 } };
      const colors = word === scene.spoken ? lit : { color: style.color };
      const p = easeOut(progress(age, 0.36));
      // The word is opaque after 0.2 s, but its scale and the last argument of `paintWord` settle
      // until 0.36 s.
      paintMoved(scene, word, { opacity: progress(age, 0.2), scale: 1.08 - 0.08 * p }, () =>
        paintWord(scene, word, colors, undefined, 0.22 * (1 - p)),
      );
    },
  },

  punch: {
    word: (scene, word, age) => {
      const { accent, accent2, style } = scene;
      const lit = { color: accent, foot: accent2, glow: { color: accent2, size: 0.25 } };
      paintLanding(scene, word, age, { seconds: 0.34, scale: 0.6, from: 0.35 }, () =>
        paintWord(scene, word, word === scene.spoken ? lit : { color: style.color }),
      );
    },
  },

  rise: {
    word: (scene, word, age) => {
      const { accent, accent2, style } = scene;
      const lit = word === scene.spoken;
      paintRising(scene, word, progress(age, 0.3), () =>
        paintSolid(scene, word, { color: lit ? accent : style.color }, lit ? accent2 : 'rgba(0,0,0,0.55)', 0.08),
      );
    },
  },

  wipe: {
    word: (scene, word, age) => {
      const { accent, accent2, style } = scene;
      // Three layers overlap in time: the copies are uncovered from 0 to 0.22 s and from 0.04 to
      // 0.28 s, the word from 0.08 to 0.34 s. The copies fade between 0.3 and 0.5 s, when the word
      // covers their place.
      const fading = 1 - progress(age - 0.3, 0.2);
      paintAhead(scene, word, { color: accent, ahead: 0.06, p: progress(age, 0.22), opacity: fading });
      paintAhead(scene, word, { color: accent2, ahead: -0.05, p: progress(age - 0.04, 0.24), opacity: fading });
      const lit = { color: accent2, right: accent, glow: { color: accent, size: 0.35 } };
      paintUncovered(scene, word, progress(age - 0.08, 0.26), () =>
        paintWord(scene, word, word === scene.spoken ? lit : { color: style.color }),
      );
    },
  },

  select: {
    behind: (scene, word, age) => {
      const { accent, accent2 } = scene;
      const { rtl, size } = word;
      const box = boxOf(scene, word);
      const w = box.w * easeOut(progress(age, 0.2));
      // The side where reading begins. It stays fixed while the box grows away from it, which is
      // why the box's `x` moves left by `w` for right-to-left text.
      const edge = rtl ? box.x + box.w : box.x;
      const dot = 0.1 * size;
      const foot = box.y + box.h + 0.06 * size;
      paintCaptionBox(scene, { ...box, x: rtl ? edge - w : edge, w }, 0.06 * size, accent2);
      paintCaptionBox(scene, { ...box, x: edge - 0.02 * size, w: 0.04 * size }, 0, accent);
      // A square with sides of twice its corner radius is a circle. At size 100 it has radius 10
      // and its centre is 6 below the box, so it overlaps the box by 4.
      paintCaptionBox(scene, { x: edge - dot, y: foot - dot, w: 2 * dot, h: 2 * dot }, dot, accent);
    },
    word: (scene, word) => {
      if (word === scene.spoken) paintWord(scene, word, { color: scene.accent, plain: 'flat' });
      else paintPlain(scene, word);
    },
  },

  gold: {
    word: (scene, word, age) => {
      const { accent, accent2 } = scene;
      paintLanding(scene, word, age, { seconds: 0.4, scale: 0.5, from: 0.25 }, () =>
        paintWord(scene, word, { color: accent, foot: accent2, glow: { color: accent2, size: 0.22 } }),
      );
    },
  },

  shine: {
    word: (scene, word, age) => {
      const { accent, accent2 } = scene;
      const motion = { opacity: progress(age, 0.12), scale: 0.93 + 0.07 * easeOut(progress(age, 0.3)) };
      paintMoved(scene, word, motion, () => {
        paintWord(scene, word, { color: accent, foot: accent2, glow: { color: accent2, size: 0.2 } });
        // The light runs from 0.2 to 0.95 s. It comes after the word to lie over it, and within
        // the same `paintMoved` to share its scale and opacity.
        paintLight(scene, word, progress(age - 0.2, 0.75));
      });
    },
  },

  neon: {
    word: (scene, word, age) => {
      const { accent, accent2 } = scene;
      // Takes the first entry that ends after `age`: at 0.08 s that is the one until 0.11, so the
      // opacity is 0.12. From 0.36 s on no entry matches and the tube stays fully lit.
      const opacity = FLICKER.find(([until]) => age < until)?.[1] ?? 1;
      paintMoved(scene, word, { opacity }, () => {
        paintWord(scene, word, { color: accent, glow: { color: accent2, size: 0.55 }, plain: 'edged' });
        paintWord(scene, word, { color: accent, glow: { color: accent, size: 0.2 }, plain: 'bare' });
        paintMoved(scene, word, { opacity: 0.8 }, () => paintWord(scene, word, { color: '#ffffff', plain: 'bare' }));
      });
    },
  },

  stretch: {
    word: (scene, word, age) => {
      const { accent, accent2 } = scene;
      // The copies and the word share these letters, so their shapes agree at each moment of the
      // stretch, which runs from 0.18 to 0.63 s. For a word without growth this is undefined, as
      // in the looks that pass no letters.
      const letters = stretchedLetters(scene, word, easeOut(progress(age - 0.18, 0.45)));
      const fading = 1 - progress(age - 0.4, 0.3);
      paintAhead(scene, word, { color: accent2, ahead: 0.07, p: progress(age, 0.2), opacity: fading }, letters);
      paintAhead(scene, word, { color: accent, ahead: -0.06, p: progress(age - 0.03, 0.2), opacity: fading }, letters);
      paintUncovered(scene, word, progress(age - 0.06, 0.2), () =>
        paintWord(scene, word, { color: accent2, right: accent, glow: { color: accent, size: 0.32 } }, letters),
      );
    },
  },

  mix: {
    word: (scene, word, age) => {
      const { accent, accent2 } = scene;
      paintUncovered(scene, word, progress(age, 0.5), () =>
        paintWord(scene, word, { color: accent, foot: accent2, glow: { color: accent2, size: 0.3 } }),
      );
    },
  },

  duo: {
    word: (scene, word, age) =>
      paintMoved(scene, word, { turn: word.turn }, () =>
        paintUncovered(scene, word, progress(age, 0.5), () => paintWord(scene, word, { color: scene.accent })),
      ),
  },

  modern: {
    word: (scene, word, age) =>
      paintRising(scene, word, progress(age, 0.36), () =>
        paintWord(scene, word, { color: scene.accent, foot: scene.accent2 }),
      ),
  },

  glitch: {
    word: (scene, word, age) => {
      const { style, accent, accent2 } = scene;
      // The strength of the shaking falls from 1 to 0 in 0.45 s, faster at first: halfway it is
      // already about 0.35.
      const amp = (1 - progress(age, 0.45)) ** 1.5;
      // A new position comes 24 times a second. The word's index shifts the sequence, so that
      // words of the same age get different steps: at 0.1 s, word 3 has step 2 + 21 = 23.
      const step = Math.floor(24 * age) + 7 * word.index;
      // The constant 0.03 remains when the shaking ends, so the two coloured copies rest slightly
      // to either side of the text.
      const right = 0.03 + 0.13 * amp * jitter(step);
      const down = 0.05 * amp * jitter(step + 0.5);
      const opacity = progress(age, 0.05);
      // Painted from back to front, with the style's own colour last. Its offset is multiplied by
      // `amp` again, so it shakes less than the copies and ends exactly in place.
      for (const [color, plain, motion] of [
        [accent, 'edged', { right, down }],
        [accent2, 'bare', { right: -right, down: -down }],
        [style.color, 'bare', { right: 0.4 * amp * right }],
      ] as const) {
        paintMoved(scene, word, { ...motion, opacity }, () => paintWord(scene, word, { color, plain }));
      }
    },
  },

  stack: {
    word: (scene, word, age) => {
      const { accent, accent2, words } = scene;
      // Uses the position in the page and not `word.index`, so the first word of a page comes from
      // the left, the second from the right, and so on.
      const side = words.indexOf(word) % 2 === 0 ? -1 : 1;
      const motion = { opacity: progress(age, 0.12), right: 1.4 * side * (1 - easeOut(progress(age, 0.38))) };
      paintMoved(scene, word, motion, () => {
        // `isBesideHero` excludes this look, so the words around the hero are painted here too and
        // not by `paintAround`.
        if (word.hero) paintSolid(scene, word, { color: accent }, accent2, 0.07);
        else paintPlain(scene, word);
      });
    },
  },

  outline: {
    word: (scene, word, age) => {
      const { accent, style, spoken } = scene;
      // Before any word is spoken, the whole page is hollow. Words fill in as they are reached,
      // and those already spoken stay filled.
      const isAhead = !spoken || word.index > spoken.index;
      if (isAhead) return paintWord(scene, word, { color: style.color, hollow: 0.03 });
      if (word !== spoken) return paintPlain(scene, word);
      const motion = { scale: 1 + 0.1 * ease('overshoot', progress(age, 0.18)) * roomFor(word) };
      paintMoved(scene, word, motion, () => paintWord(scene, word, { color: accent }));
    },
  },
};

/** Paints the words around a hero word, which rise a little as they appear. */
export function paintAround(scene: CaptionScene, word: PageWord, age: number): void {
  // The longest part takes 0.3 s, which must agree with `SMALL_IN` in `moment.ts`, the time for
  // which the state follows these words.
  const motion = { opacity: progress(age, 0.18), down: 0.4 * (1 - easeOut(progress(age, 0.3))) };
  paintMoved(scene, word, motion, () => paintPlain(scene, word));
}

function paintPlain(scene: CaptionScene, word: PageWord): void {
  paintWord(scene, word, { color: scene.style.color });
}

/** Returns how much of its growth a word can have without touching its neighbours. */
function roomFor({ w, size }: PageWord): number {
  // Growth is reduced for words wider than 1.6 times their size, so a scale of 1.16 adds at most
  // about 0.26 of the size to the width.
  return Math.min(1, (1.6 * size) / w);
}

/** Returns the box around a word. Capitals are in its middle, and it has room for descenders. */
function boxOf({ context }: CaptionScene, { x, y, w, size, font, text }: PageWord, scale = 1): Area {
  // The context is a ruler shared by all words, so the font must be set before `inkOf` measures.
  context.font = font;
  const capital = inkOf(context, 'H', x, y);
  const ink = inkOf(context, text, x, y);
  const top = capital.y + capital.h / 2 - 0.61 * size;
  const width = w + 0.32 * size;
  // The box is at least 1.22 sizes high, centred on the capital, and extends only downwards for
  // deep letters. At size 100 with the capital's middle at 0, it goes from -61 to 61, or to 65 if
  // the ink ends at 55.
  const height = Math.max(1.22 * size, ink.y + ink.h + 0.1 * size - top);
  return {
    x: x + (w - scale * width) / 2,
    y: top + ((1 - scale) * height) / 2,
    w: scale * width,
    h: scale * height,
  };
}

function boxBetween(a: Area, b: Area, p: number): Area {
  const mix = (from: number, to: number) => from + (to - from) * p;
  return { x: mix(a.x, b.x), y: mix(a.y, b.y), w: mix(a.w, b.w), h: mix(a.h, b.h) };
}

/** Paints the letters of a word that are typed so far. Returns where they end. */
function paintTyped(scene: CaptionScene, word: PageWord, p: number, color: string): number {
  const { context } = scene;
  // Rounds up, so a first letter shows as soon as `p` is above 0: 5 letters at 0.3 give 2.
  let left = Math.ceil(splitLetters(word.text).length * p);
  // Sorted by `start`, so that letters are used up in the order of the text, whatever the order of
  // the runs. `toSorted` leaves the word's own array as it is.
  const runs = word.runs
    .toSorted((a, b) => a.start - b.start)
    .flatMap((run) => {
      const letters = splitLetters(run.text);
      // `left` is negative after a run that isn't complete, and `slice` would count a negative end
      // from the back and show letters too early. With 2 letters left, a run of 3 leaves -1 for
      // the next.
      const text = letters.slice(0, Math.max(0, left)).join('');
      left -= letters.length;
      return text ? { ...run, text } : [];
    });
  const last = runs.at(-1);
  // Nothing is typed yet, so the cursor stands at the start of the word.
  if (!last) return word.x;
  paintWord(scene, { ...word, runs }, { color });
  context.font = word.font;
  return last.x + context.measureText(last.text).width;
}

/** The same for joined letters, which are uncovered continuously. */
function paintWritten(scene: CaptionScene, word: PageWord, p: number, color: string): number {
  const { x, y, w, size, lineH } = word;
  const edge = x + w * (1 - p);
  const paint = () => paintWord(scene, word, { color });
  // A finished word is painted without the clip, so that ink outside the area isn't cut off.
  // Before that the area starts at the moving edge: with width 200 and `p` 0.25, it is 150 from
  // the word's left side.
  if (p === 1) paint();
  else paintInside(scene, { x: edge, y: y - lineH, w: x + w + 0.5 * size - edge, h: 2 * lineH }, paint);
  return edge;
}

/**
 * `scale` is the extra size at the start, so 0.6 begins at 1.6 times the final size. `from` is the
 * starting height above the word's place, as a share of its size.
 */
type Landing = { seconds: number; scale: number; from: number };

/** The word starts larger and higher, and lands on its place. */
function paintLanding(
  scene: CaptionScene,
  word: PageWord,
  age: number,
  { seconds, scale, from }: Landing,
  paint: () => void,
): void {
  const p = progress(age, seconds);
  const motion = {
    opacity: progress(age, 0.06),
    scale: 1 + scale * (1 - ease('overshoot', p)),
    down: -from * (1 - easeOut(p)),
  };
  paintMoved(scene, word, motion, paint);
}

/** The word rises from behind an invisible line under it. */
function paintRising(scene: CaptionScene, word: PageWord, p: number, paint: () => void): void {
  const { x, y, w, size, lineH } = word;
  // `paintMoved` takes distances as shares of the word's size, hence the division. With a line
  // height of 120 and size 100, the word starts 1.26 sizes, or 126, below its place.
  const down = (1.05 * lineH * (1 - easeOut(p))) / size;
  const come = () => paintMoved(scene, word, { down }, paint);
  // The clip is outside the motion, so it stays still while the word moves through it. Its lower
  // side, half a line height plus 0.08 sizes below `y`, is the invisible line. At the end the clip
  // is dropped, so nothing of the word is cut.
  if (p === 1) paint();
  else paintInside(scene, { x: x - size, y: y - 0.62 * lineH, w: w + 2 * size, h: 1.12 * lineH + 0.08 * size }, come);
}

type Ahead = { color: string; ahead: number; p: number; opacity: number };

/** Paints a coloured copy that runs ahead of the word or behind it. */
function paintAhead(scene: CaptionScene, word: PageWord, { color, ahead, p, opacity }: Ahead, letters?: Letters): void {
  // `ahead` is a share of the word's size in the reading direction, so right-to-left text turns
  // its sign. A negative value makes the copy trail.
  const right = word.rtl ? -ahead : ahead;
  paintMoved(scene, word, { opacity, right }, () =>
    paintUncovered(scene, word, p, () => paintWord(scene, word, { color, plain: 'flat' }, letters)),
  );
}

/** The flicker of a neon tube: its opacity up to each second. */
const FLICKER = [
  [0.05, 1],
  [0.11, 0.12],
  [0.18, 1],
  [0.23, 0.25],
  [0.32, 0.85],
  [0.36, 0.45],
] as const;

/** Returns the letters of a stretched word at the progress `p` of its stretch, centred in its final width. */
function stretchedLetters({ context }: CaptionScene, word: PageWord, p: number): Letters | undefined {
  const { text, growth, x, w, y, font } = word;
  if (growth === 0) return undefined;
  // Other words change the font of the shared ruler, so font and direction are set again before
  // each measurement.
  const set = () => {
    context.font = font;
    context.direction = 'rtl';
  };
  set();
  const cut = cutLine(context, text, [{ text, index: 0, at: stretchAt(text), chosen: true, extra: p * growth }]);
  // The line is placed by its right edge. With a final width of 300 and a present width of 240,
  // that is `x` + 270, which leaves 30 free on both sides.
  const letters = stretchedLettering(context, cut, x + w / 2 + cut.width / 2, y);
  return {
    ...letters,
    still: p === 1,
    // This can run after the ruler has been used for another word, so it sets the ruler up again
    // first.
    ink: () => {
      set();
      return letters.ink();
    },
    // The target can be another context than the ruler, so it needs the direction too.
    paint: (target, how) => {
      target.direction = 'rtl';
      letters.paint(target, how);
    },
  };
}
