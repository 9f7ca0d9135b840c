import { expect, test } from 'vitest';
import { findRepeats } from './repeats.ts';
import { plainWithDoubles } from './words.ts';

/**
 * The text without the signs, and with those that belong there: "[we went] we went" goes, "{…}" is offered. "|" is a pause.
 */
function marked(text: string, seconds = 1): string {
  const shown = text.replace(/[[\]{}]/g, '').split(' ');
  const at = [...shown.keys()].filter((i) => shown[i] !== '|');
  const said = at.map((i) => {
    const heard = shown[i]!;
    return { text: heard, word: plainWithDoubles(heard), start: i * seconds, end: (i + 1) * seconds };
  });
  for (const { from, again, isDoubtful } of findRepeats(said)) {
    shown[at[from]!] = (isDoubtful ? '{' : '[') + shown[at[from]!];
    shown[at[again - 1]!] += isDoubtful ? '}' : ']';
  }
  return shown.join(' ');
}

test.each([
  // False starts.
  '[we went] [we went to] we went to school',
  '[انا] انا رحت',
  '[احنا هنبدأ] احنا هنبدأ بالإضاءة',
  'بعد كده [هنظبط الصوت] هنظبط الصوت والصورة',
  'لازم نحط الكاميرا [على،] على مستوى العين',
  'حط المايك [في ال] في الكاميرا',
  '[we went to the sch-] we went to the school',
  'so [the...] the lens is dirty',
  'we need the [camera...] camera settings',
  '[Hello and welcome to the channel.] Hello and welcome to the channel, today we cook',
  '[Hello and welcome to the channel. Hello and] Hello and welcome to the channel',
  '{You need [a good,] a good camera,} you need a good microphone',
  '[I want to] I want to show you',
  '[النهارده هنتكلم] النهارده هنتكلم عن الصوت',
  '[welcome back] welcome back to the channel',
  'we sold the car | [the next day] the next day we took the train',
  'وقفنا التصوير | [الصوت بقى] الصوت بقى محتاج شغل',
  // Numbers.
  'zero one zero one two two five five',
  'رقمي صفر واحد صفر واحد اتنين اتنين خمسة خمسة',
  '٠ ١ ٠ ١ ٢ ٢ ٥ ٥',
  '010 010 twenty-five twenty-five',
  'it grew from 10 to 100 to 1000',
  '{We sold 300} we sold 300 cars',
  '{بخمسة جنيه} بخمسة جنيه بس',
  // Questions and answers.
  'What is {the exposure triangle?} The exposure triangle is simple',
  'يعني ايه {فتحة العدسة؟} فتحة العدسة هي اللي بتدخل الضوء',
  '{جاهزين؟} جاهزين',
  'Today we talk about {the lens.} The lens is an eye',
  'I talk about {AI.} AI is new',
  'We live in {New York,} New York is big',
  'we talked to {the manager} the manager said no',
  'احنا ساكنين في {مصر الجديدة} مصر الجديدة زحمة',
  // What is not said again.
  '{You need a good camera,} you need a good microphone',
  'I drink water {that is not boiling.} That is the whole secret',
  '{اضغط على الزرار اليمين} اضغط على الزرار الشمال',
  'I cover {a lot on my channel but it focuses} a lot on AI',
  // What would take a "no" or a step away.
  '{Money. No} money, no food.',
  '{صبر. مفيش} صبر، مفيش صورة',
  '{ولا ده} ولا ده | لسه بدري',
  '[without light] without light there is no picture',
  '[we have no] we have no time',
  '[انا مش] انا مش عارف',
  '{يمين، وبعدين} يمين، وبعدين شمال',
  '{press save,} press save again and close',
  '[and then] and then we went home',
  '[وبعدين رحنا] وبعدين رحنا البيت',
  // Said twice to make more of it.
  'اعملها {خطوة} خطوة',
  'جدا جدا really really و و',
  'no no no no لا لا لا لا',
  '{Thank you,} thank you. Now we begin',
  'هتتحسن {يوم ورا} يوم ورا يوم',
  '{Thank you,} {thank you,} thank you so much',
  '{إن شاء الله} إن شاء الله بكرة',
  '{الله أكبر الله أكبر} {الله أكبر} الله أكبر أشهد أن لا إله إلا الله',
  'look {left, right,} left, right',
  'it gets {better and} better and better',
  '{Breathe in, breathe out,} breathe in, breathe out, and relax',
  '{دوس التالي،} دوس التالي، دوس إنهاء',
  '{left right} left right keep going',
  '{يمين شمال} يمين شمال وبعدين لف',
  '{kick snare} kick snare and that is the beat',
  '{breathe in breathe out} breathe in breathe out and relax',
  '[I want,] [I want,] I want to show you this',
  '[So, the first,] so, the first step is light',
  '{I like it.} I like it too',
  '{Open it. Close it.} Open it. Close it. Again',
  '[Hello everyone, welcome back.] Hello everyone, welcome back.',
  'take that off of the table',
])('%s', (text) => {
  expect(marked(text)).toBe(text);
});

test('what comes back late is no restart', () => {
  expect(marked('we went we went to school', 40)).toBe('we went we went to school');
  const long = 'we went x1 to x2 the x3 old x4 school we went';
  expect(marked(long)).toBe(long);
});
