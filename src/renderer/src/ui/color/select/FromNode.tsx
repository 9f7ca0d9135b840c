/** Taking the selection that another node makes. */

import { type ColorLayer, hasSelection } from '#shared/color/grade.ts';
import { colorNodes, keySources } from '#shared/color/nodes.ts';
import type { Clip } from '#shared/project.ts';
import { useT } from '#window/i18n/index.ts';
import { set, setNodeKeyFrom } from '#window/state/store.ts';
import { Check } from '../../parts/controls/Check.tsx';
import { Note, Section } from '../../parts/panels/Section.tsx';
import css from './Select.module.css';

/**
 * Renders nothing when there is neither a link to another node nor a node worth linking to.
 */
export function FromNode({ clip: { id, color }, layer }: { clip: Clip; layer: ColorLayer }) {
  const t = useT();
  const { from } = layer.mask;
  const grade = color ?? {};
  // Nodes that select nothing aren't offered, except the one in use. Without that exception the
  // list would have no option for its current value once that node lost its selection.
  const sources = keySources(grade, layer.id).filter(({ id, mask }) => id === from?.node || hasSelection(mask));
  if (!from && !sources.length) return null;

  // Matches by identity, so both helpers have to return the same layer objects from `grade`. Going
  // through `colorNodes` adds the number and the name that the options show.
  const offered = colorNodes(grade).filter((node) => node.layer && sources.includes(node.layer));
  const note = from?.invert ? 'keyFromNoteInv' : 'keyFromNote';
  return (
    <Section title={t('keyFrom')}>
      <select
        className={css.source}
        aria-label={t('keyFrom')}
        value={from?.node ?? ''}
        onChange={({ currentTarget }) => {
          // The first option's value is empty and means the node's own selection, which is passed
          // on as null.
          setNodeKeyFrom(id, layer.id, currentTarget.value || null);
          set({ maskView: false, pickingKey: false });
        }}
      >
        <option value="">{t('keyFromSelf')}</option>
        {offered.map((node) => (
          <option key={node.id} value={node.id}>
            {`${node.number} · ${node.name || `${t('layer')} ${node.number}`}`}
          </option>
        ))}
      </select>
      {from && (
        <Check
          label={t('keyInverted')}
          checked={!!from.invert}
          onChange={(on) => setNodeKeyFrom(id, layer.id, from.node, on)}
        />
      )}
      <Note>{t(from ? note : 'keyFromHint')}</Note>
    </Section>
  );
}
