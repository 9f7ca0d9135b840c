/** Which icons the panel lists: by a part of their name, by Arabic words for them, or by their subject. */

import { hasRecipe } from '#window/engine/icons/recipes.ts';
import { ICON_NAMES, iconCalled } from '#window/engine/icons/shapes.ts';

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
export const GROUPS = ['moving', 'all', ...(Object.keys(WORDS) as (keyof typeof WORDS)[])] satisfies IconGroup[];

/** What people type for an icon, in each of its spellings, and the parts of names that it stands for. */
const ARABIC: readonly (readonly [word: string, parts: string])[] = [
  ['قلب', 'heart'],
  ['حب', 'heart'],
  ['جرس', 'bell'],
  ['اشعار', 'bell'],
  ['إشعار', 'bell'],
  ['تليفون', 'phone'],
  ['موبايل', 'smartphone'],
  ['رسالة', 'message mail'],
  ['ايميل', 'mail'],
  ['بريد', 'mail'],
  ['نجمة', 'star'],
  ['نجوم', 'star'],
  ['لمبة', 'lightbulb'],
  ['فكرة', 'lightbulb'],
  ['صاروخ', 'rocket'],
  ['صح', 'check'],
  ['تمام', 'check'],
  ['واي فاي', 'wifi'],
  ['نار', 'flame'],
  ['لايك', 'thumbs-up heart'],
  ['إعجاب', 'thumbs-up'],
  ['ارسال', 'send'],
  ['إرسال', 'send'],
  ['هدية', 'gift'],
  ['كاس', 'trophy'],
  ['كأس', 'trophy'],
  ['كاميرا', 'camera'],
  ['منبه', 'alarm'],
  ['ساعة', 'clock watch'],
  ['تنزيل', 'download'],
  ['رفع', 'upload'],
  ['اعدادات', 'settings'],
  ['إعدادات', 'settings'],
  ['بحث', 'search'],
  ['عربية', 'shopping-cart car'],
  ['سلة', 'shopping'],
  ['فلوس', 'dollar coin banknote wallet'],
  ['محفظة', 'wallet'],
  ['شمس', 'sun'],
  ['قمر', 'moon'],
  ['برق', 'zap'],
  ['كهربا', 'zap'],
  ['مكان', 'map-pin'],
  ['لوكيشن', 'map-pin'],
  ['ايد', 'hand pointer'],
  ['إيد', 'hand pointer'],
  ['عين', 'eye'],
  ['قفل', 'lock'],
  ['صوت', 'volume'],
  ['مايك', 'mic'],
  ['مستخدم', 'user'],
  ['ناس', 'users'],
  ['احتفال', 'party'],
  ['ميكروفون', 'mic'],
  ['تقويم', 'calendar'],
  ['طيارة', 'plane'],
  ['سحاب', 'cloud'],
  ['مطر', 'cloud-rain umbrella'],
  ['تورتة', 'cake'],
  ['قهوة', 'coffee'],
  ['بيت', 'house'],
  ['سهم', 'arrow'],
  ['ميوزيك', 'music'],
  ['موسيقى', 'music'],
  ['فيديو', 'video film'],
  ['صورة', 'image'],
  ['شراء', 'shopping'],
  ['متجر', 'store'],
  ['بطارية', 'battery'],
  ['كود', 'code'],
];

function containing(parts: readonly string[]): string[] {
  return ICON_NAMES.filter((name) => iconCalled(name).some((called) => parts.some((part) => called.includes(part))));
}

/** The icons that a search finds, in the order of the set; all of them when it is empty. */
export function namesFor(query: string): readonly string[] {
  const asked = query.trim().toLowerCase();
  if (!asked) return ICON_NAMES;
  // A part of a word finds it, and so does a sentence that it stands in.
  const meant = ARABIC.filter(([word]) => word.includes(asked) || asked.includes(word));
  return containing([asked, ...meant.flatMap(([, parts]) => parts.split(' '))]);
}

function namesIn(group: IconGroup): readonly string[] {
  if (group === 'all') return ICON_NAMES;
  return group === 'moving' ? ICON_NAMES.filter(hasRecipe) : containing(WORDS[group].split(' '));
}

/** The icons of a search, or those of the group while nothing is searched for. Those with a motion of their own lead. */
export function listedIcons(group: IconGroup, query: string): string[] {
  const names = query.trim() ? namesFor(query) : namesIn(group);
  return [...names.filter(hasRecipe), ...names.filter((name) => !hasRecipe(name))];
}
