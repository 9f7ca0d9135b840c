/** What the window says when something went wrong, and a few words that belong to no panel. */

import type { Texts } from './types.ts';

export const notices = {
  saveFailed: {
    ar: 'المشروع مش راضي يتحفظ. شغلك لسه هنا وبنجرب تاني',
    en: 'The project cannot be saved. Your work is still here, and saving is tried again',
  },
  saveAgain: { ar: 'احفظ دلوقتي', en: 'Save now' },
  discardTitle: { ar: 'التعديلات الأخيرة ماتحفظتش', en: 'The last changes are not saved' },
  discardText: {
    ar: 'لو كملت، اللي اتعمل بعد آخر حفظ هيضيع.',
    en: 'If you go on, what you did since the last save is lost.',
  },
  discard: { ar: 'كمّل من غير حفظ', en: 'Go on without saving' },
  notTaken: { ar: 'الملفات دي ماتفتحتش:', en: 'These files could not be opened:' },
} as const satisfies Texts;
