/**
 * The user's own text templates, and which templates are favourites or were used lately. `jobs/text/templates.ts` puts
 * them on texts.
 */

import { create } from 'zustand';
import { layerKind } from '#shared/layers/kind.ts';
import type { Clip } from '#shared/project.ts';
import { idOrName, list, text, uniqueList } from '#shared/shape.ts';
import { startOfText } from '#shared/text/letters.ts';
import { TEMPLATE_SHAPE } from '#shared/text/records.ts';
import type { TextStyle } from '#shared/text/style.ts';
import { type TextTemplate, templateFromClip, textTemplate } from '#shared/text/templates.ts';
import type { Lang } from '#shared/ui.ts';
import { get } from '../core.ts';
import { type Stored, storedJson, storedWork } from '../storage.ts';

type Templates = {
  /** Ids of favourites, in the order in which they were marked. */
  favs: string[];
  /** Ids, the last used one first. */
  recent: string[];
  /** The newest first. */
  mine: TextTemplate[];
  /** The words that templates are shown with. */
  words: string;
};

const KEPT: { [K in keyof Templates]: Stored<Templates[K]> } = {
  favs: storedJson('zaverel.textTplFavs', list(idOrName)),
  recent: storedJson('zaverel.textTplRecent', list(idOrName)),
  mine: storedWork('zaverel.textTplMine', uniqueList(TEMPLATE_SHAPE)),
  words: storedJson('zaverel.textTplWords', text),
};

export const useTpl = create<Templates>()(() => ({ favs: [], recent: [], mine: [], words: '' }));

/** Loads what was stored, and stores every change from now on. */
export function keepTemplates(): void {
  const keep = <K extends keyof Templates>(field: K) => {
    const kept = KEPT[field].read();
    if (kept !== undefined) useTpl.setState({ [field]: kept });
    useTpl.subscribe((now, before) => {
      if (now[field] !== before[field]) KEPT[field].write(now[field]);
    });
  };
  keep('favs');
  keep('recent');
  keep('mine');
  keep('words');
}

export function findTemplate(id: string): TextTemplate | undefined {
  return textTemplate(id, useTpl.getState().mine);
}

/** The words that a template is shown with: the typed ones, else its own. */
export function wordsFor({ sample, name }: TextTemplate, lang: Lang, typed = useTpl.getState().words): string {
  return typed.trim() || sample || name[lang];
}

export function isPlainText(clip: Clip | undefined): clip is Clip & { text: TextStyle } {
  return !!clip?.text && layerKind(clip) === 'text';
}

export function toggleTplFav(id: string): void {
  const { favs } = useTpl.getState();
  useTpl.setState({ favs: favs.includes(id) ? favs.filter((fav) => fav !== id) : [...favs, id] });
}

export function setTplWords(words: string): void {
  useTpl.setState({ words });
}

const MAX_RECENT = 12;

export function used(id: string): void {
  const others = useTpl.getState().recent.filter((other) => other !== id);
  useTpl.setState({ recent: [id, ...others].slice(0, MAX_RECENT) });
}

/** How many characters of a text are used to name its template, at most. */
export const NAME_LENGTH = 24;

/** Saves a text's look and motion as a template; returns the template's id, or null when the clip is no plain text. */
export function saveTemplateFrom(clipId: string, name: string): string | null {
  const { project } = get();
  const clip = project.clips[clipId];
  if (!isPlainText(clip)) return null;
  const template = templateFromClip(name.trim() || startOfText(clip.text.content, NAME_LENGTH), clip, project.height);
  useTpl.setState(({ mine }) => ({ mine: [template, ...mine] }));
  return template.id;
}

export function removeMyTemplate(id: string): void {
  useTpl.setState(({ mine, favs, recent }) => ({
    mine: mine.filter((template) => template.id !== id),
    favs: favs.filter((fav) => fav !== id),
    recent: recent.filter((one) => one !== id),
  }));
}
