/** The language of the window. */

import { sequenceName } from '#shared/project.ts';
import { mapValues } from '#shared/shape.ts';
import type { Lang } from '#shared/ui.ts';
import { get, set } from './core.ts';
import { edit } from './history.ts';

/** The name of a sequence in another language, if nobody has renamed it; else the name that it has. */
function nameInLang(name: string, from: Lang, to: Lang): string {
  const n = Number(/\d+$/.exec(name)?.[0]);
  return name === sequenceName(n, from) ? sequenceName(n, to) : name;
}

export function setLang(lang: Lang): void {
  const from = get().lang;
  set({ lang });
  if (lang === from) return;
  edit((draft) => {
    draft.seqName = nameInLang(draft.seqName, from, lang);
    draft.sequences = mapValues(draft.sequences, (one) => {
      const name = nameInLang(one.name, from, lang);
      return name === one.name ? one : { ...one, name };
    });
  }, false);
}
