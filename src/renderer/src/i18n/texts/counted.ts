/** Numbers before what they count. Texts have each noun as it follows 11; here it takes the form for any number. */

/** One of them. */
const ENGLISH: Partial<Record<string, string>> = {
  beats: '1 beat',
  clips: '1 clip',
  corrections: '1 correction',
  cuts: '1 cut',
  files: '1 file',
  flashes: '1 flash',
  lines: '1 line',
  parts: '1 part',
  pauses: '1 pause',
  phrases: '1 phrase',
  strokes: '1 stroke',
  times: 'once',
  words: '1 word',
  zooms: '1 zoom',
};

/** What 3 to 10 of them are called. */
const ARABIC: Partial<Record<string, string>> = {
  تصليح: 'تصليحات',
  ثانية: 'ثواني',
  جزء: 'أجزاء',
  جملة: 'جمل',
  حاجة: 'حاجات',
  حتة: 'حتت',
  خط: 'خطوط',
  دقّة: 'دقّات',
  زووم: 'زوومات',
  سطر: 'سطور',
  سكتة: 'سكتات',
  فلاش: 'فلاشات',
  كليب: 'كليبات',
  كلمة: 'كلمات',
  مرة: 'مرات',
  ملف: 'ملفات',
};

const arabicRules = new Intl.PluralRules('ar');

/** "1 line", "سطرين": a number and the noun that a text has after it. */
export function counted(count: number, noun: string): string {
  const many = `${count} ${noun}`;
  if (count === 1 && ENGLISH[noun]) return ENGLISH[noun];
  const few = ARABIC[noun];
  if (!few) return many;
  const isFeminine = noun.endsWith('ة');
  switch (arabicRules.select(count)) {
    case 'one':
      return `${noun} ${isFeminine ? 'واحدة' : 'واحد'}`;
    case 'two':
      return isFeminine ? `${noun.slice(0, -1)}تين` : `${noun}ين`;
    case 'few':
      return `${count} ${few}`;
    default:
      return many;
  }
}
