/** The texts in the language that the interface has now. */

import { useStore } from '#window/state/store.ts';
import { type Lookup, texts } from './texts/index.ts';

export { counted } from './texts/counted.ts';
export { fill, isNewText, type Lookup, type TextKey, texts } from './texts/index.ts';

/** The lookup function of the interface language; the component is drawn again when the language changes. */
export function useT(): Lookup {
  return texts(useStore((state) => state.lang));
}

/** The direction in which the interface language reads. */
export function useDir(): 'rtl' | 'ltr' {
  return useStore((state) => (state.lang === 'ar' ? 'rtl' : 'ltr'));
}
