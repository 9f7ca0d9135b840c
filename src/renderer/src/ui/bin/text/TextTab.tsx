/** What adds words to the film. */

import { Captions, type LucideIcon, PencilLine, Type } from 'lucide-react';
import { useDeferredValue } from 'react';
import { type TextKey, texts, useT } from '#window/i18n/index.ts';
import { addDrawingClip, addTextClip, get, openAutoCaption, set, useStore } from '#window/state/store.ts';
import { startDrawing } from '../../inspector/drawing/DrawSection.tsx';
import { Check } from '../../parts/controls/Check.tsx';
import { typeInto } from '../../viewer/typeInto.ts';
import { BinCard } from './BinCard.tsx';
import { TEXT_CARDS } from './cards.ts';
import css from './TextTab.module.css';

/**
 * The texts are keys and not words, because the list is made once, outside any component, and has
 * to follow the language. `title` is also the React key, so no two tools may share one.
 */
type QuickTool = { icon: LucideIcon; tint: string; title: TextKey; line: TextKey; hint?: TextKey; run: () => void };

const QUICK_TOOLS: readonly QuickTool[] = [
  {
    icon: Type,
    tint: '#e0a437',
    title: 'textAdd',
    line: 'textAddLine',
    hint: 'textAddHint',
    // A hook can't be used here, so the language is read from the store at the press. The new text
    // starts with the sample words in that language.
    run: () => typeInto(addTextClip(texts(get().lang)('typeHere'))),
  },
  {
    icon: Captions,
    tint: '#c06bff',
    title: 'autoCap',
    line: 'autoCapLine',
    hint: 'autoCapTip',
    run: openAutoCaption,
  },
  {
    icon: PencilLine,
    tint: '#ff6fa8',
    title: 'drawAdd',
    line: 'drawLine',
    // Over picked clips, the drawing may begin elsewhere than at the playhead, which has to go there.
    run: () => startDrawing(addDrawingClip()),
  },
];

/**
 * The quick tools are drawn from the list above, and the folding cards from `TEXT_CARDS`, where
 * each entry brings its own body.
 */
export function TextTab() {
  const t = useT();
  const overPicked = useStore((state) => state.textOverPicked);
  // Deferred: the tools are shown at once, and the galleries follow.
  const cards = useDeferredValue(TEXT_CARDS, []);
  // A tool without a hint gets no tip. For the cards, the title and line are translated here, and
  // the other fields are passed on as they are; `BinCard` needs the `id` among them to remember
  // whether the card is folded.
  return (
    <div className={css.tab}>
      <h3>{t('quickTools')}</h3>
      {QUICK_TOOLS.map(({ icon: Icon, tint, title, line, hint, run }) => (
        <button key={title} type="button" className={css.tool} data-tip={hint && t(hint)} onClick={run}>
          <Icon size={18} strokeWidth={1.75} color={tint} />
          <b>{t(title)}</b>
          <span>{t(line)}</span>
        </button>
      ))}
      <div data-tip={t('textOverPickedHint')}>
        <Check label={t('textOverPicked')} checked={overPicked} onChange={(on) => set({ textOverPicked: on })} />
      </div>
      {cards.map(({ title, line, Body, ...card }) => (
        <BinCard key={card.id} {...card} title={t(title)} line={t(line)}>
          <Body />
        </BinCard>
      ))}
    </div>
  );
}
