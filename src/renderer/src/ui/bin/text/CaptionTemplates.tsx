/** The gallery of caption looks: pressing one lays a caption over the film. */

import { Trash2 } from 'lucide-react';
import { type ReactNode, useCallback, useState } from 'react';
import { captionThumb } from '#window/engine/caption/thumb.ts';
import { useT } from '#window/i18n/index.ts';
import { addCaptionClip } from '#window/jobs/text/captions.ts';
import { deleteCaptionPreset, useStore } from '#window/state/store.ts';
import { CAPTION_SHELVES, TEMPLATE_LABEL } from '../../parts/captionLooks.ts';
import { IconButton } from '../../parts/controls/Button.tsx';
import { Note } from '../../parts/panels/Section.tsx';
import { drawWhenSeen } from '../../parts/pictures/drawWhenSeen.ts';
import css from './CaptionTemplates.module.css';

/**
 * The user's own presets come first, and their shelf is left out while there are none. A preset's
 * picture is asked for under its id with a prefix, which keeps it apart from a built-in look's id.
 * For a preset, the template and the preset itself go along to both the picture and the new
 * caption.
 */
export function CaptionTemplates() {
  const t = useT();
  const lang = useStore((state) => state.lang);
  const presets = useStore((state) => state.captionPresets);
  return (
    <div className={css.gallery}>
      <Note>{t('motionCaptionsHint')}</Note>
      {presets.length > 0 && (
        <Shelf title={t('myPresets')}>
          {presets.map((preset) => (
            <LookCard
              key={preset.id}
              words={lang}
              name={preset.name}
              thumb={() => captionThumb(`preset:${preset.id}`, lang, preset.template, preset)}
              onAdd={() => addCaptionClip(preset.template, undefined, preset)}
            >
              <IconButton
                small
                icon={Trash2}
                label={t('presetDelete')}
                onClick={() => deleteCaptionPreset(preset.id)}
              />
            </LookCard>
          ))}
        </Shelf>
      )}
      {CAPTION_SHELVES.map(({ title, looks }) => (
        <Shelf key={title} title={t(title)}>
          {looks.map(({ id }) => (
            <LookCard
              key={id}
              words={lang}
              name={t(TEMPLATE_LABEL[id])}
              thumb={() => captionThumb(id, lang, id)}
              onAdd={() => addCaptionClip(id)}
            />
          ))}
        </Shelf>
      ))}
    </div>
  );
}

/**
 * Supplies the list that the cards need around them, since a `LookCard` is a list item. Without a
 * title there is no heading.
 */
export function Shelf({ title, children }: { title?: string; children: ReactNode }) {
  return (
    <section>
      {title && <h4>{title}</h4>}
      <ul className={css.grid}>{children}</ul>
    </section>
  );
}

type LookCardProps = {
  name: string;
  /** The words on the picture, which is drawn again when they change. */
  words: string;
  /** Draws the look's picture, once the card is in view. */
  thumb: () => string;
  /**
   * Runs on a press of the picture or the name, but not of what is in `children`.
   */
  onAdd: () => void;
  /** For lists in which one card is the chosen one. */
  chosen?: boolean;
  /**
   * Further controls, such as a delete button. They are placed beside the card's main button,
   * because HTML allows no button within a button.
   */
  children?: ReactNode;
};

/**
 * The picture is drawn late, through a callback as the ref. React calls a ref again when the
 * function is another one, and here that happens when `words` changes; the card then waits to be
 * seen and draws anew. Parents pass a new `thumb` at each render, which by itself draws nothing. A
 * `thumb` that depends on something other than the words would therefore show an old picture.
 */
export function LookCard({ name, words, thumb, onAdd, chosen, children }: LookCardProps) {
  // Null until the card has been seen; the button works before that, with its name alone.
  const [picture, setPicture] = useState<string | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: nothing else of a card's picture changes
  const whenSeen = useCallback((card: HTMLElement) => drawWhenSeen(card, () => setPicture(thumb())), [words]);
  // When `chosen` isn't given, React leaves `aria-pressed` out, and the card is a plain button and
  // not a switch.
  return (
    <li className={css.card}>
      <button type="button" aria-pressed={chosen} onClick={onAdd}>
        <span ref={whenSeen}>{picture && <img src={picture} alt="" draggable={false} />}</span>
        <b dir="auto">{name}</b>
      </button>
      {children}
    </li>
  );
}
