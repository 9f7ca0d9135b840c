/** The user's own looks, to be put on clips. */

import { Trash2 } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useT } from '#window/i18n/index.ts';
import { applyChain, loadChains, removeChain, renameChain, type SavedLook, useChains } from '#window/state/store.ts';
import { IconButton } from '../../parts/controls/Button.tsx';
import { NameBox } from '../../parts/controls/NameBox.tsx';
import { Note } from '../../parts/panels/Section.tsx';
import { StatusNote } from '../../parts/panels/StatusNote.tsx';
import { showNoteAt, tip } from '../../parts/panels/Tooltip.tsx';
import { useNote } from '../../parts/panels/useNote.ts';
import css from './Looks.module.css';
import { appliedText } from './NodeCarry.tsx';

/** `titled` is off where the surrounding panel already has the title. */
export function ChainCards({ titled = true }: { titled?: boolean }) {
  const t = useT();
  // The looks live in the store, so applying, renaming and removing go there by id, and the list
  // is drawn from what it holds.
  const { items, loaded } = useChains();
  const [note, say] = useNote();
  // Loads once per mount. Until `loaded` is set, an empty list shows no note, since it doesn't yet
  // mean that there are no looks.
  useEffect(() => {
    loadChains();
  }, []);
  // `card` is the pressed picture button, which serves both as the place for the hint and as what
  // is scrolled back into view.
  const apply = (id: string, card: Element) => {
    // A count of 0 means that no clip took the look, so the hint to pick one appears at the card
    // instead of in the header.
    const count = applyChain(id);
    if (count > 0) say(appliedText(count, t));
    else showNoteAt(card, t('chainPickFirst'));
    // With the new nodes, the board above grows and moves the card down.
    requestAnimationFrame(() => card.scrollIntoView({ block: 'nearest' }));
  };
  return (
    <section className={css.looks}>
      <header>
        {titled && (
          <h3>
            {t('chainsMine')} <span className="ltr">{items.length}</span>
          </h3>
        )}
        {note && <StatusNote>{note}</StatusNote>}
      </header>
      {loaded && items.length === 0 && <Note>{t('chainsEmpty')}</Note>}
      {items.length > 0 && (
        <ul className={css.grid}>
          {items.map((look) => (
            <Card key={look.id} look={look} onApply={(card) => apply(look.id, card)} />
          ))}
        </ul>
      )}
    </section>
  );
}

/**
 * One look: its picture applies it, and a double click on its name swaps the name for a text box.
 */
function Card({ look, onApply }: { look: SavedLook; onApply: (card: Element) => void }) {
  const t = useT();
  // Kept in each card, and cards are keyed by the look's id, so an open name box stays with its
  // look when others are removed.
  const [isNaming, setNaming] = useState(false);
  const { id, name, nodes, thumb } = look;
  return (
    <li className={css.card}>
      <button
        type="button"
        className={css.picture}
        aria-label={name}
        data-tip={t('chainApplyHint')}
        aria-description={t('chainApplyHint')}
        onClick={({ currentTarget }) => onApply(currentTarget)}
      >
        {thumb && <img src={thumb} alt="" loading="lazy" decoding="async" draggable={false} />}
        <small className="ltr" role="img" aria-label={`${t('nodeCount')}: ${nodes}`}>
          {nodes}
        </small>
      </button>
      <IconButton small icon={Trash2} label={t('remove')} onClick={() => removeChain(id)} />
      {isNaming ? (
        <NameBox
          label={t('chainName')}
          name={name}
          onDone={(typed) => {
            // Null means that there is no new name to store. The box closes either way, and the
            // name shown next is again the one from the store.
            if (typed !== null) renameChain(id, typed);
            setNaming(false);
          }}
        />
      ) : (
        <b dir="auto" {...tip(t('folderRenameHint'))} onDoubleClick={() => setNaming(true)}>
          {name}
        </b>
      )}
    </li>
  );
}
