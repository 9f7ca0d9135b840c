/** A text template as a card. It moves while the pointer is on it; a press adds a text. */

import { Star, Trash2, WandSparkles } from 'lucide-react';
import { memo, useCallback, useState } from 'react';
import type { TextTemplate } from '#shared/text/templates.ts';
import { useT } from '#window/i18n/index.ts';
import { addTemplateText, applyTemplateTo } from '#window/jobs/text/templates.ts';
import { removeMyTemplate, toggleTplFav, useStore, useTpl } from '#window/state/store.ts';
import { IconButton } from '../../parts/controls/Button.tsx';
import { useThumbScene } from '../../parts/pictures/thumbScene.ts';
import { typeInto } from '../../viewer/typeInto.ts';
import css from './TextTemplates.module.css';
import { TEMPLATE_HEIGHT, TEMPLATE_WIDTH, templateScene } from './templateScene.ts';

type TemplateCardProps = {
  template: TextTemplate;
  /**
   * The words to draw in the picture, already chosen by the gallery.
   */
  words: string;
  isMine: boolean;
  isFavourite: boolean;
  /** The picked text, which can get this look. */
  selected: string | null;
};

/**
 * With `memo`, a card is drawn again when one of its props differs. That is why it gets finished
 * strings and booleans and not the lists of favourites and own templates, which would change for
 * all cards at once. The language comes from the store, so a change of it still reaches each card.
 */
export const TemplateCard = memo(function TemplateCard(props: TemplateCardProps) {
  const t = useT();
  const lang = useStore((state) => state.lang);
  const [over, setOver] = useState(false);
  const { template, words, isMine, isFavourite, selected } = props;
  const { id, name } = template;
  // The typed words are looked up at the moment of the press, without a subscription that would
  // draw the card at each keystroke. Spaces alone count as no words, and then the new text is
  // opened for typing. If no text was made, nothing follows.
  const add = () => {
    const made = addTemplateText(id);
    // Words that were typed for all templates are already in the new text.
    if (made && !useTpl.getState().words.trim()) typeInto(made);
  };
  // Enter and leave don't fire between elements inside the card, so the picture keeps moving while
  // the pointer goes from it to the small buttons.
  return (
    <li className={css.card} onPointerEnter={() => setOver(true)} onPointerLeave={() => setOver(false)}>
      <button type="button" data-tip={t('tplAddHint')} onClick={add}>
        <TemplateThumb template={template} words={words} play={over} />
        <b dir="auto">{name[lang]}</b>
      </button>
      <div>
        <IconButton small icon={Star} label={t('favourite')} active={isFavourite} onClick={() => toggleTplFav(id)} />
        {selected && (
          <IconButton
            small
            icon={WandSparkles}
            label={t('tplApplyHint')}
            onClick={() => applyTemplateTo(selected, id)}
          />
        )}
        {isMine && <IconButton small icon={Trash2} label={t('presetDelete')} onClick={() => removeMyTemplate(id)} />}
      </div>
    </li>
  );
});

type TemplateThumbProps = { template: TextTemplate; words: string; play: boolean };

function TemplateThumb({ template, words, play }: TemplateThumbProps) {
  // Stays the same function until the template or the words change. Hovering changes `play` alone
  // and so doesn't ask for another scene.
  const make = useCallback(() => templateScene(template, words), [template, words]);
  return <canvas ref={useThumbScene(make, play)} width={TEMPLATE_WIDTH} height={TEMPLATE_HEIGHT} />;
}
