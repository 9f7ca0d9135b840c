/** Which icons the panel lists: by a part of their name, by Arabic words for them, or by their subject. */

import { plain } from '#shared/speech/words.ts';
import { splitWords } from '#shared/text/letters.ts';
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

/** What people type for an icon, and the words in names that it stands for. However they spell it, one row is enough. */
const ARABIC: Readonly<Record<string, string>> = {
  قلب: 'heart',
  حب: 'heart',
  جرس: 'bell',
  اشعار: 'bell',
  تليفون: 'phone smartphone',
  موبايل: 'smartphone',
  رسالة: 'message mail',
  ايميل: 'mail',
  بريد: 'mail',
  شات: 'message',
  نجمة: 'star',
  نجوم: 'star',
  لمبة: 'lightbulb',
  فكرة: 'lightbulb',
  صاروخ: 'rocket',
  صح: 'check',
  تمام: 'check',
  'واي فاي': 'wifi',
  نار: 'flame',
  لايك: 'thumbs-up heart',
  اعجاب: 'thumbs-up',
  ارسال: 'send',
  هدية: 'gift',
  كاس: 'trophy',
  جايزة: 'trophy award',
  كاميرا: 'camera',
  منبه: 'alarm',
  ساعة: 'clock watch',
  وقت: 'clock timer',
  تنزيل: 'download',
  تحميل: 'download',
  مشاركة: 'share',
  شير: 'share',
  لينك: 'link',
  تحذير: 'alert',
  غلط: 'circle-x square-x',
  ممنوع: 'ban',
  رفع: 'upload',
  اعدادات: 'settings',
  بحث: 'search',
  عربية: 'car shopping-cart',
  سيارة: 'car',
  سلة: 'shopping',
  فلوس: 'dollar coin banknote wallet',
  دولار: 'dollar',
  خصم: 'percent',
  سعر: 'tag',
  محفظة: 'wallet',
  شمس: 'sun',
  قمر: 'moon',
  برق: 'zap',
  كهربا: 'zap',
  مكان: 'map-pin',
  لوكيشن: 'map-pin',
  خريطة: 'map',
  ايد: 'hand pointer',
  عين: 'eye',
  قفل: 'lock',
  مفتاح: 'key',
  صوت: 'volume',
  سماعة: 'headphones speaker',
  مايك: 'mic',
  ميكروفون: 'mic',
  مستخدم: 'user',
  ناس: 'users',
  طفل: 'baby',
  احتفال: 'party',
  تقويم: 'calendar',
  طيارة: 'plane',
  قطر: 'train',
  اتوبيس: 'bus',
  عجلة: 'bike',
  مركب: 'ship',
  شنطة: 'luggage backpack briefcase handbag',
  سحاب: 'cloud',
  مطر: 'cloud-rain umbrella',
  شجرة: 'tree',
  وردة: 'flower rose',
  قطة: 'cat',
  كلب: 'dog',
  تورتة: 'cake',
  قهوة: 'coffee',
  بيتزا: 'pizza',
  برجر: 'hamburger',
  اكل: 'utensils',
  مطعم: 'utensils',
  بيت: 'house',
  باب: 'door',
  مسجد: 'mosque',
  مدرسة: 'school',
  مستشفى: 'hospital',
  كتاب: 'book',
  قلم: 'pen pencil',
  كورة: 'football volleyball',
  سهم: 'arrow',
  ميوزيك: 'music',
  موسيقى: 'music',
  فيديو: 'video film',
  تشغيل: 'play',
  صورة: 'image',
  شراء: 'shopping',
  متجر: 'store',
  بطارية: 'battery',
  كمبيوتر: 'laptop monitor',
  كود: 'code',
  مقص: 'scissors',
  زبالة: 'trash',
};

/** The words of a search without what one leaves out or writes differently: "الساعة" and "ساعه" are one. */
function wordsOf(text: string): string[] {
  return splitWords(text)
    .map((word) => plain(word.replace(/^ال(?=..)/, '')))
    .filter(Boolean);
}

const MEANT = Object.entries(ARABIC).map(([word, parts]) => ({ words: wordsOf(word), parts: parts.split(' ') }));

/** The words in names that a search stands for. Its last word may still be typed. */
function meantBy(query: string): string[] {
  const asked = wordsOf(query);
  const isAsked = (word: string) => asked.includes(word) || word.startsWith(asked.at(-1) ?? word);
  return asked.length > 0 ? MEANT.filter(({ words }) => words.some(isAsked)).flatMap(({ parts }) => parts) : [];
}

/** The icons that a search finds, in the order of the set; all of them when it is empty. */
export function namesFor(query: string): readonly string[] {
  const asked = query.trim().toLowerCase();
  if (!asked) return ICON_NAMES;
  const meant = meantBy(asked);
  // "lock" is no clock.
  const whole = new RegExp(`(^|-)(${meant.join('|')})s?(-|$)`);
  const isFound = (called: string) => called.includes(asked) || (meant.length > 0 && whole.test(called));
  return ICON_NAMES.filter((name) => iconCalled(name).some(isFound));
}

function namesIn(group: IconGroup): readonly string[] {
  if (group === 'all') return ICON_NAMES;
  if (group === 'moving') return ICON_NAMES.filter(hasRecipe);
  const parts = WORDS[group].split(' ');
  return ICON_NAMES.filter((name) => iconCalled(name).some((called) => parts.some((part) => called.includes(part))));
}

/** The icons of a search, or those of the group while nothing is searched for. Those with a motion of their own lead. */
export function listedIcons(group: IconGroup, query: string): string[] {
  const names = query.trim() ? namesFor(query) : namesIn(group);
  return [...names.filter(hasRecipe), ...names.filter((name) => !hasRecipe(name))];
}
