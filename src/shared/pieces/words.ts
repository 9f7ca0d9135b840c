/** New pieces: their words and colours, by their kind, their look and the language of the window. */

import type { PieceKind, UiPiece } from '../layers/piece.ts';
import type { Lang } from '../ui.ts';
import { allowedNumber, type BgStyle, type CounterStyle, uiSpec, uiStyle } from './kinds.ts';

type Words = Partial<Pick<UiPiece, 'title' | 'text' | 'extra' | 'number' | 'items'>>;
type InBoth = Record<Lang, Words>;

/** The people are made up. */
const WORDS: Record<PieceKind, InBoth> = {
  notify: {
    ar: { title: 'رسالة جديدة', text: 'شفت الفيديو الجديد؟', extra: 'الآن' },
    en: { title: 'New message', text: 'Did you see the new video?', extra: 'now' },
  },
  follow: { ar: { title: 'متابعة', text: 'تمت المتابعة' }, en: { title: 'Follow', text: 'Following' } },
  like: { ar: { number: 1204 }, en: { number: 1204 } },
  comment: {
    ar: { title: 'كريم', text: 'المونتاج ده جامد جدًا', extra: 'من دقيقة' },
    en: { title: 'Nora', text: 'This edit is so good', extra: '1m' },
  },
  chat: {
    ar: { title: 'عامل إيه؟', text: 'تمام الحمد لله، وإنت؟' },
    en: { title: 'How are you?', text: 'All good, and you?' },
  },
  search: { ar: { title: 'إزاي أعمل مونتاج سريع' }, en: { title: 'how to edit faster' } },
  counter: { ar: { title: 'متابع', number: 10_000 }, en: { title: 'followers', number: 10_000 } },
  progress: { ar: { title: 'جاري التصدير', number: 78 }, en: { title: 'Exporting', number: 78 } },
  poll: {
    ar: { title: 'تحب أنهي أكتر؟', text: 'قهوة|شاي', number: 64 },
    en: { title: 'Which do you like more?', text: 'Coffee|Tea', number: 64 },
  },
  rating: { ar: { title: 'تقييم العملاء', number: 4.5 }, en: { title: 'Customer rating', number: 4.5 } },
  toggle: { ar: { title: 'الوضع الليلي' }, en: { title: 'Dark mode' } },
  price: {
    ar: { title: 'خصم', extra: 'لفترة محدودة', number: 50 },
    en: { title: 'OFF', extra: 'limited time', number: 50 },
  },
  lower: {
    ar: { title: 'كريم عادل', text: 'مخرج ومونتير', extra: 'مباشر' },
    en: { title: 'Nora Bennett', text: 'Director & editor', extra: 'LIVE' },
  },
  chatScreen: {
    ar: {
      title: 'سلمى',
      extra: 'متصلة الآن',
      items: lines(
        'إنت خلصت الفيديو؟',
        '> لسه مخلّصه دلوقتي 😅',
        'بجد؟ في قد إيه؟',
        '> ساعة واحدة بس',
        'مستحيل! ابعته حالًا',
      ),
    },
    en: {
      title: 'Emily',
      extra: 'online',
      items: lines(
        'Did you finish the video?',
        '> Just finished it 😅',
        'Really? How long did it take?',
        '> One hour',
        'No way! Send it now',
      ),
    },
  },
  post: {
    ar: { title: 'قيرفان', text: 'الفيديو ده اتعمل في ساعة واحدة بس 🔥', extra: '@qirvane', number: 12_840 },
    en: { title: 'Qirvane', text: 'This whole video was made in one hour 🔥', extra: '@qirvane', number: 12_840 },
  },
  notifs: {
    ar: {
      extra: 'الآن',
      items: lines(
        'متابع جديد | كريم بدأ يتابعك',
        'إعجاب | سلمى عجبها الفيديو بتاعك',
        'تعليق | ليلى: تحفة 🔥',
        'مشاركة | الفيديو اتشارك ١٠٠ مرة',
      ),
    },
    en: {
      extra: 'now',
      items: lines(
        'New follower | Adam started following you',
        'Like | Emily liked your video',
        'Comment | Nora: amazing 🔥',
        'Share | Your video was shared 100 times',
      ),
    },
  },
  pinned: {
    ar: { title: 'ليلى', text: 'أحسن شرح شفته لحد دلوقتي 👏', extra: 'مثبّت', number: 342 },
    en: { title: 'Emily', text: 'Best explanation I have seen so far 👏', extra: 'Pinned', number: 342 },
  },
  chart: {
    ar: { title: 'المبيعات في السنة', items: lines('يناير: 24', 'فبراير: 38', 'مارس: 31', 'أبريل: 52', 'مايو: 67') },
    en: { title: 'Sales this year', items: lines('Jan: 24', 'Feb: 38', 'Mar: 31', 'Apr: 52', 'May: 67') },
  },
  article: {
    ar: {
      title: 'الذكاء الاصطناعي بيغيّر شكل المونتاج',
      extra: 'جريدة الصباح · ٢٦ نوفمبر',
      items: lines(
        'المونتاج كان بياخد ليالي كاملة قدام الشاشة',
        'دلوقتي أول نسخة بتخلص في دقايق',
        'البرنامج بيلاقي السكتات ويكتب الكلام لوحده',
        'والمونتير هو اللي بيقول الكلمة الأخيرة',
        'وفيه استوديوهات بقت تسلّم ضعف الشغل',
        'والوقت اللي اتوفّر رايح للحكاية نفسها',
      ),
    },
    en: {
      title: 'AI is changing how videos are edited',
      extra: 'The Morning Post · Nov 26',
      items: lines(
        'Cutting a film used to take whole nights.',
        'Now a first cut is ready within minutes.',
        'Software finds the pauses and writes captions,',
        'and the editor keeps the last word.',
        'Studios say that they deliver twice as much,',
        'and spend the time they save on the story.',
      ),
    },
  },
  bg: { ar: { title: 'خلفية' }, en: { title: 'Background' } },
  wave: { ar: { number: 32 }, en: { number: 32 } },
};

function lines(...all: string[]): string {
  return all.join('\n');
}

type Look = Partial<Omit<UiPiece, 'kind' | 'style'>>;

const SECOND_COLOR: Look = { accent2: '#3f8cff' };
const DARK_THEME: Look = { theme: 'dark' };

/** How a kind differs from the white cards that most new pieces are. */
const LOOKS: Partial<Record<PieceKind, Look>> = {
  lower: SECOND_COLOR,
  chatScreen: DARK_THEME,
  post: DARK_THEME,
  notifs: DARK_THEME,
  pinned: DARK_THEME,
  chart: SECOND_COLOR,
  article: { accent2: '#ffe14d', hl: [1, 3] },
  bg: { ...SECOND_COLOR, ...DARK_THEME, loop: 6 },
  wave: { ...SECOND_COLOR, theme: 'glass' },
};

export function defaultUiPiece(kind: PieceKind, lang: Lang): UiPiece {
  return {
    ...{ kind, title: '', text: '', extra: '', number: 0, accent: '#7b5cff', theme: 'light', speed: 1 },
    ...WORDS[kind][lang],
    ...structuredClone(LOOKS[kind]),
  };
}

const COUNTERS: Partial<Record<CounterStyle, Record<Lang, Look>>> = {
  big: counter('مشاهدة', 'views', 1_250_000, DARK_THEME),
  roll: counter('مشترك', 'subscribers', 48_210),
  flip: counter('يوم', 'days', 365),
  ring: counter('خلصنا', 'done', 82),
  bar: counter('الهدف', 'goal', 64),
  money: {
    ar: { title: 'أرباح الشهر', number: 25_000, prefix: '', suffix: ' ج' },
    en: { title: 'this month', number: 25_000, prefix: '$', suffix: '' },
  },
  stat: counter('زيارات الموقع', 'site visits', 98_400, { extra: '+24%' }),
  countdown: counter('باقي', 'left', 10),
  timer: counter('الوقت', 'time', 59),
  slot: counter('الفايز', 'winner', 7429),
  badge: counter('متابع', 'followers', 100_000, DARK_THEME),
  neon: counter('لايك', 'likes', 9999, DARK_THEME),
};

function counter(ar: string, en: string, number: number, look?: Look): Record<Lang, Look> {
  return { ar: { title: ar, number, ...look }, en: { title: en, number, ...look } };
}

const BACKGROUNDS: Record<BgStyle, Pick<UiPiece, 'accent' | 'accent2' | 'theme'>> = {
  flow: { accent: '#7b5cff', accent2: '#3f8cff', theme: 'dark' },
  aurora: { accent: '#23d5ab', accent2: '#7b5cff', theme: 'dark' },
  grid: { accent: '#ff4fd8', accent2: '#3f8cff', theme: 'dark' },
  dots: { accent: '#7b5cff', accent2: '#c06bff', theme: 'dark' },
  waves: { accent: '#3f8cff', accent2: '#23d5ab', theme: 'dark' },
  bokeh: { accent: '#ffb347', accent2: '#ff4f8b', theme: 'dark' },
  stripes: { accent: '#7b5cff', accent2: '#3f8cff', theme: 'light' },
  rays: { accent: '#ff8a1f', accent2: '#ffd400', theme: 'dark' },
};

/** What a look changes of its kind's new pieces. */
function lookOf(kind: PieceKind, style: string, lang: Lang): Look | undefined {
  if (kind === 'counter') return COUNTERS[style as CounterStyle]?.[lang];
  if (kind === 'bg') return BACKGROUNDS[style as BgStyle] ?? BACKGROUNDS.flow;
  if (kind === 'lower' && style === 'news') return { accent: '#e53935' };
  // Their letters stand on the video itself, where white ones can be read.
  if (kind === 'lower' && ['line', 'underline', 'minimal'].includes(style)) return DARK_THEME;
  if (kind === 'wave' && style === 'circle') return { title: lang === 'ar' ? 'بودكاست' : 'Podcast', number: 48 };
  return undefined;
}

/** A new piece in one of its kind's looks, with the words and colours that this look starts with. */
export function styledUiPiece(kind: PieceKind, style: string, lang: Lang): UiPiece {
  const isFirst = style === uiSpec(kind).styles?.[0];
  return { ...defaultUiPiece(kind, lang), ...(!isFirst && { style }), ...lookOf(kind, style, lang) };
}

/**
 * What changes when a piece gets another look of its kind: its number becomes one that this look can show, and it has the
 * look's own theme unless somebody chose another.
 */
export function styleChanges(piece: UiPiece, style: string): Pick<UiPiece, 'style' | 'theme' | 'number'> {
  const { kind, theme } = piece;
  const themeOf = (look = '') => styledUiPiece(kind, look, 'en').theme;
  return {
    style: style === uiSpec(kind).styles?.[0] ? undefined : style,
    theme: theme === themeOf(uiStyle(piece)) ? themeOf(style) : theme,
    number: allowedNumber({ kind, style }, piece.number),
  };
}
