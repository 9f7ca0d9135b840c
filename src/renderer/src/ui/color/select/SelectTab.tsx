/** Which part of the picture a colour node works on. */

import { Eye } from 'lucide-react';
import { type ColorLayer, type ColorMask, hasSelection } from '#shared/color/grade.ts';
import type { Clip } from '#shared/project.ts';
import { useT } from '#window/i18n/index.ts';
import { get, set, updateColorLayer, useStore } from '#window/state/store.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { Check } from '../../parts/controls/Check.tsx';
import { Note } from '../../parts/panels/Section.tsx';
import { type TabProps, useEdit } from '../edit.ts';
import { ByColor } from './ByColor.tsx';
import { ByShape } from './ByShape.tsx';
import { BySubject } from './BySubject.tsx';
import { FromNode } from './FromNode.tsx';
import css from './Select.module.css';

/** The props of each way to select. */
export type SelectProps = {
  /**
   * Its id, with the layer's, is how the sections address the store.
   */
  clip: Clip;
  layer: ColorLayer;
  /** Changes what the node selects. `history` is off for what a drag does step by step. */
  change: (change: (mask: ColorMask) => void, history?: boolean) => void;
};

export function SelectTab({ clip }: TabProps) {
  const { layer } = useEdit();
  // The key makes React build the tab anew for another layer. Otherwise a problem or a running
  // search that `BySubject` keeps in its state would show up on the wrong node.
  return layer && <Selection key={layer.id} clip={clip} layer={layer} />;
}

/**
 * Three sections write through the one `change` made here. `FromNode` gets none, as it has an
 * action of its own in the store.
 */
function Selection({ clip, layer }: { clip: Clip; layer: ColorLayer }) {
  const t = useT();
  const isShown = useStore((state) => state.maskView);
  // `work` receives the mask that `updateColorLayer` hands out and alters it in place. Sections
  // must write to that one and not to `layer.mask`, which is what this render has read.
  const change: SelectProps['change'] = (work, history) =>
    updateColorLayer(clip.id, layer.id, ({ mask }) => work(mask), history);
  const props = { clip, layer, change };
  return (
    <div className={css.tab}>
      <FromNode clip={clip} layer={layer} />
      <BySubject {...props} />
      <ByColor {...props} />
      <ByShape {...props} />
      <div className={css.last}>
        <Check
          label={t('invertSelection')}
          checked={layer.mask.invert}
          onChange={(on) =>
            change((mask) => {
              // Turns the whole selection round. It is the same field that `BySubject` sets for
              // the background, so with a person's matte this box also moves the chosen chip
              // between person and background.
              mask.invert = on;
            })
          }
        />
        <Button icon={Eye} aria-pressed={isShown} onClick={() => set({ maskView: !get().maskView, pickingKey: false })}>
          {t('showSelection')}
        </Button>
      </div>
      {!hasSelection(layer.mask) && <Note>{t('noSelectionHint')}</Note>}
    </div>
  );
}
