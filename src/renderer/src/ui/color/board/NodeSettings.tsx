/** What is under the node board: the settings of the picked node, or of the group whose joint was pressed. */

import { Copy, Eye, RotateCcw, SquaresSubtract, Trash2, Ungroup } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { BLEND_MODES, type BlendMode, hasSelection, type NodeGroup } from '#shared/color/grade.ts';
import type { ColorNode } from '#shared/color/nodes.ts';
import { type TextKey, useT } from '#window/i18n/index.ts';
import {
  addOutsideNode,
  duplicateColorNode,
  removeColorNode,
  resetColorNode,
  setColorGroup,
  setColorNodeAmount,
  setNodeSolo,
  ungroupColorNodes,
  useStore,
} from '#window/state/store.ts';
import { Button, IconButton } from '../../parts/controls/Button.tsx';
import { Slider } from '../../parts/controls/Scrub.tsx';
import { Note, Row, Section } from '../../parts/panels/Section.tsx';
import css from './NodeBoard.module.css';
import { nodeLabel } from './nodes.ts';

export function NodeSettings({ target, node }: { target: string; node: ColorNode }) {
  const t = useT();
  const solo = useStore((state) => state.nodeSolo);
  const { id, mask, number } = node;
  const selects = !!mask && hasSelection(mask);
  return (
    <div className={css.settings}>
      <header>
        <i className="ltr">{number}</i>
        <b dir="auto">{nodeLabel(node, t)}</b>
        <IconButton small icon={Eye} label={t('nodeSolo')} active={solo} onClick={() => setNodeSolo(!solo)} />
        <IconButton
          small
          icon={SquaresSubtract}
          label={t(selects ? 'nodeOutside' : 'nodeOutsideNeeds')}
          disabled={!selects}
          onClick={() => addOutsideNode(target, id)}
        />
        <IconButton small icon={Copy} label={t('nodeCopy')} onClick={() => duplicateColorNode(target, id)} />
        <IconButton small icon={RotateCcw} label={t('nodeReset')} onClick={() => resetColorNode(target, id)} />
        <IconButton
          small
          icon={Trash2}
          label={t(mask ? 'nodeDelete' : 'nodeBaseStays')}
          disabled={!mask}
          onClick={() => removeColorNode(target, id)}
        />
      </header>
      <Slider
        label={t('strength')}
        min={0}
        max={100}
        unit="%"
        value={Math.round(node.amount * 100)}
        onChange={(v) => setColorNodeAmount(target, id, v / 100, false)}
      />
    </div>
  );
}

const BLENDS: Record<BlendMode, TextKey> = {
  normal: 'blendNormal',
  add: 'blendAdd',
  multiply: 'blendMultiply',
  screen: 'blendScreen',
  overlay: 'blendOverlay',
  soft: 'blendSoft',
};

export function GroupSettings({ target, id, group }: { target: string; id: string; group: NodeGroup }) {
  const t = useT();
  const isLayered = group.kind === 'layer';
  const settings = useRef<HTMLDivElement>(null);
  // Its joint may be far above, on a board that is higher than the pane.
  useEffect(() => {
    settings.current?.scrollIntoView({ block: 'nearest' });
  }, []);
  return (
    <div ref={settings} className={css.settings}>
      <Section
        title={t(isLayered ? 'nodeLayer' : 'nodeParallel')}
        tools={
          <Button look="quiet" icon={Ungroup} onClick={() => ungroupColorNodes(target, id)}>
            {t('nodeUngroup')}
          </Button>
        }
      >
        {isLayered && (
          <Row>
            <select
              aria-label={t('blendHint')}
              data-tip={t('blendHint')}
              value={group.blend ?? 'normal'}
              onChange={({ currentTarget }) =>
                setColorGroup(target, id, { blend: BLEND_MODES.find((blend) => blend === currentTarget.value) })
              }
            >
              {BLEND_MODES.map((blend) => (
                <option key={blend} value={blend}>
                  {t(BLENDS[blend])}
                </option>
              ))}
            </select>
          </Row>
        )}
        <Note>{t(isLayered ? 'nodeLayerNote' : 'nodeParallelNote')}</Note>
      </Section>
    </div>
  );
}
