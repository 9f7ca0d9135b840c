/** Which icons the panel lists: by a part of their name, by Arabic words for them, or by their subject. */

import { plain } from '#shared/speech/words.ts';
import { splitWords } from '#shared/text/letters.ts';
import { hasRecipe } from '#window/engine/icons/recipes.ts';
import { ICON_NAMES, iconSearchNames } from '#window/engine/icons/shapes.ts';
import { ARABIC_WORDS } from './arabicWords.ts';

/** Parts of the names that belong to a subject. */
const WORDS = {
  arrows: 'arrow chevron move corner undo redo refresh rotate',
  talk: 'message mail phone send at-sign inbox megaphone bell reply contact speech',
  media: 'play pause music video camera film mic volume headphone radio image tv clapperboard disc',
  money:
    'dollar coin wallet credit banknote chart trending briefcase shopping store receipt percent piggy badge tag gem',
  people: 'user heart thumbs smile frown hand party gift trophy award crown baby person laugh angry meh',
  nature:
    'sun moon cloud snow rain wind leaf tree flower sprout mountain waves flame droplet umbrella zap star sparkle ' +
    'rainbow paw bird fish bug',
  tech:
    'wifi battery laptop smartphone monitor cpu database server code terminal bluetooth usb plug keyboard mouse bot ' +
    'qr scan lock key shield settings',
  travel:
    'plane car bus train bike ship map globe compass house home building hotel tent navigation rocket fuel luggage',
  food:
    'coffee pizza cake apple beer wine cup utensils sandwich ice-cream cookie egg salad soup croissant cherry banana ' +
    'carrot beef popcorn milk candy grape',
  time: 'clock alarm calendar hourglass timer watch history',
  shapes: 'circle square triangle hexagon octagon diamond pentagon shapes spline blend',
};

export type IconGroup = 'moving' | 'all' | keyof typeof WORDS;
export const ICON_GROUPS = ['moving', 'all', ...(Object.keys(WORDS) as (keyof typeof WORDS)[])] satisfies IconGroup[];

/** The words of a search, without the article and in one spelling: "الساعة" and "ساعه" are the same. */
function wordsOf(text: string): string[] {
  return splitWords(text)
    .map((word) => plain(word.replace(/^ال(?=..)/, '')))
    .filter(Boolean);
}

const ARABIC_INDEX = ARABIC_WORDS.map(([parts, words]) => ({ words: wordsOf(words), parts: parts.split(' ') }));

/**
 * The parts of icon names that the Arabic words of a search stand for. Where no whole word matches, the last one is
 * taken as still being typed.
 */
function meantBy(query: string): string[] {
  const queryWords = wordsOf(query);
  const last = queryWords.at(-1);
  if (last === undefined) return [];
  const whole = ARABIC_INDEX.filter(({ words }) => words.some((word) => queryWords.includes(word)));
  const found =
    whole.length > 0 ? whole : ARABIC_INDEX.filter(({ words }) => words.some((word) => word.startsWith(last)));
  return found.flatMap(({ parts }) => parts);
}

/** The icons that a search finds, in the order of the set; all of them when it is empty. */
export function namesFor(query: string): readonly string[] {
  const needle = query.trim().toLowerCase();
  if (!needle) return ICON_NAMES;
  const iconParts = meantBy(needle);
  // Only whole parts of a name: "lock" must not find "clock".
  const whole = new RegExp(`(^|-)(${iconParts.join('|')})s?(-|$)`);
  const isFound = (called: string) => called.includes(needle) || (iconParts.length > 0 && whole.test(called));
  return ICON_NAMES.filter((name) => iconSearchNames(name).some(isFound));
}

function namesIn(group: IconGroup): readonly string[] {
  if (group === 'all') return ICON_NAMES;
  if (group === 'moving') return ICON_NAMES.filter(hasRecipe);
  const parts = WORDS[group].split(' ');
  return ICON_NAMES.filter((name) =>
    iconSearchNames(name).some((called) => parts.some((part) => called.includes(part))),
  );
}

/**
 * The icons that a search finds, or those of the group while nothing is searched for. Icons with a motion of their own
 * come first.
 */
export function listedIcons(group: IconGroup, query: string): string[] {
  const names = query.trim() ? namesFor(query) : namesIn(group);
  return [...names.filter(hasRecipe), ...names.filter((name) => !hasRecipe(name))];
}
