/** The gallery of text templates: the user's own looks, shown on any words. */

import { Save } from 'lucide-react';
import { useDeferredValue, useState } from 'react';
import { startOfText } from '#shared/text/letters.ts';
import { TEMPLATE_GROUPS, TEXT_TEMPLATES, type TemplateGroup, type TextTemplate } from '#shared/text/templates.ts';
import { type TextKey, useT } from '#window/i18n/index.ts';
import {
  get,
  isPlainText,
  NAME_LENGTH,
  saveTemplateFrom,
  setTplWords,
  useStore,
  useTpl,
  wordsFor,
} from '#window/state/store.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { type Chip, Chips } from '../../parts/controls/Chips.tsx';
import { Naming } from '../../parts/controls/Naming.tsx';
import { Note } from '../../parts/panels/Section.tsx';
import { TemplateCard } from './TemplateCard.tsx';
import css from './TextTemplates.module.css';

/**
 * The type demands an entry for each group, so a new group without a label doesn't compile.
 */
const GROUP_KEY: Record<TemplateGroup, TextKey> = {
  title: 'tplGroupTitle',
  basic: 'tplGroupBasic',
  bold: 'tplGroupBold',
  box: 'tplGroupBox',
  neon: 'tplGroupNeon',
  gradient: 'tplGroupGradient',
  retro: 'tplGroupRetro',
  elegant: 'tplGroupElegant',
  social: 'tplGroupSocial',
};

/**
 * Four filters of the gallery's own share one type with the groups, so a group mustn't be named
 * like one of them.
 */
type Filter = 'all' | 'mine' | 'favs' | 'recent' | TemplateGroup;

/** The texts for filters that find nothing. */
const NOTHING: { [F in Filter]?: TextKey } = { mine: 'tplNoMine', favs: 'tplNoFavs', recent: 'tplNoRecent' };

/**
 * Decides which chips there are and which filter comes first. Both have to agree, or the gallery
 * would start with a filter that has no chip.
 */
const HAS_READY = TEXT_TEMPLATES.length > 0;

/**
 * The typed words, favourites and own templates come from the template store, the picked text from
 * the main one. The input shows `words` at once, and the cards get the deferred `shownWords`.
 */
export function TextTemplates() {
  const t = useT();
  const lang = useStore((state) => state.lang);
  const { favs, recent, mine, words } = useTpl();
  // Deferred, so that typing stays fast while the cards still show the previous words.
  const shownWords = useDeferredValue(words);
  // An id if exactly one clip is picked and it is plain text, otherwise null. With two picked,
  // `others` has one entry and the answer is null. As the result is a string or null, other
  // changes in the project don't draw the gallery again.
  const selected = useStore(({ selection: [id = '', ...others], project }) =>
    others.length === 0 && isPlainText(project.clips[id]) ? id : null,
  );
  const [filter, setFilter] = useState<Filter>(HAS_READY ? 'all' : 'mine');
  const shown = templatesOf(filter, mine, favs, recent);
  // Undefined for "all" and for the groups, which then stay empty without a note.
  const nothing = NOTHING[filter];
  return (
    <div className={css.gallery}>
      <input
        type="text"
        // While it is empty, its placeholder has the interface's direction.
        dir={words ? 'auto' : undefined}
        aria-label={t('tplWordsHint')}
        placeholder={t('tplWordsHint')}
        value={words}
        onChange={({ currentTarget }) => setTplWords(currentTarget.value)}
      />
      <Filters count={mine.length} filter={filter} onFilter={setFilter} />
      {selected && <SaveText key={selected} clipId={selected} onSaved={() => setFilter('mine')} />}
      {selected && shown.length > 0 && <Note>{t('tplApplyNote')}</Note>}
      {shown.length === 0 && nothing && <Note>{t(nothing)}</Note>}
      <ul className={css.grid}>
        {shown.map((template) => (
          <TemplateCard
            key={template.id}
            template={template}
            words={wordsFor(template, lang, shownWords)}
            isMine={mine.includes(template)}
            isFavourite={favs.includes(template.id)}
            selected={selected}
          />
        ))}
      </ul>
    </div>
  );
}

/**
 * Returns the very objects from the lists and no copies. The gallery relies on this when it asks
 * `mine.includes(template)` to decide whether a card can be deleted.
 */
function templatesOf(filter: Filter, mine: TextTemplate[], favs: string[], recent: string[]): readonly TextTemplate[] {
  // Keeps the order of the ids and skips those whose template no longer exists: a, gone, b gives a
  // and b. The user's templates are searched first, so they win if an id occurs in both lists.
  const named = (ids: string[]) =>
    ids.flatMap((id) => [...mine, ...TEXT_TEMPLATES].find((template) => template.id === id) ?? []);
  if (filter === 'mine') return mine;
  if (filter === 'favs') return named(favs);
  if (filter === 'recent') return named(recent);
  // "All" means the ready templates; the user's own are found under their own filter.
  return TEXT_TEMPLATES.filter(({ group }) => filter === 'all' || group === filter);
}

type FiltersProps = { count: number; filter: Filter; onFilter: (filter: Filter) => void };

function Filters({ count, filter, onFilter }: FiltersProps) {
  const t = useT();
  // The number is added once there is something to count: 3 templates give " (3)", none give the
  // bare label.
  const own: Chip<Filter> = { value: 'mine', label: t('tplMine') + (count > 0 ? ` (${count})` : '') };
  const used: Chip<Filter>[] = [
    { value: 'favs', label: t('favourites') },
    { value: 'recent', label: t('tplRecent') },
  ];
  const groups = TEMPLATE_GROUPS.map((value) => ({ value, label: t(GROUP_KEY[value]) }));
  // Without ready templates, "all" and the groups would find nothing, so they are left out and the
  // user's own come first.
  const chips = HAS_READY ? [{ value: 'all' as const, label: t('sfxAll') }, ...used, own, ...groups] : [own, ...used];
  return <Chips label={t('tplTitle')} chips={chips} value={filter} onChange={onFilter} />;
}

/**
 * First a button, then a field for the name. The gallery gives it the clip's id as its key, so
 * picking another text starts over with the button, and a half-typed name can't be saved for the
 * wrong clip.
 */
function SaveText({ clipId, onSaved }: { clipId: string; onSaved: () => void }) {
  const t = useT();
  /** The proposed name; null until the user wants to save. */
  const [name, setName] = useState<string | null>(null);
  // Compared with null, because a clip without words proposes an empty name, and the field has to
  // appear for that too.
  if (name === null) {
    const propose = () => {
      // Trimmed before it is split, so empty lines at the start don't count: two line breaks
      // followed by "Hello" and a second line propose "Hello". A missing clip or text gives an
      // empty proposal.
      const [line = ''] = (get().project.clips[clipId]?.text?.content ?? '').trim().split('\n');
      // The first line can be long, so the proposal is cut to the length that names may have.
      setName(startOfText(line, NAME_LENGTH));
    };
    return (
      <Button icon={Save} onClick={propose}>
        {t('tplSave')}
      </Button>
    );
  }
  return (
    <Naming
      hasCross
      label={t('tplName')}
      proposed={name}
      onSave={(name) => {
        // Saves first and then tells the gallery, which switches to the user's own templates,
        // where the new one belongs. The `name` here is what was typed and hides the proposed one
        // outside.
        saveTemplateFrom(clipId, name);
        onSaved();
      }}
      onLeave={() => setName(null)}
    />
  );
}
