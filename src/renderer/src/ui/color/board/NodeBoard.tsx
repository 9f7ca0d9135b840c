/** The colour nodes of the picked clip, or of the whole video, as a chain of pictures that one can take apart. */

import { Bookmark, ChevronDown, Columns2, Dot, Plus, Power } from 'lucide-react';
import { type MouseEvent, type ReactNode, useEffect, useState } from 'react';
import { isNeutral } from '#shared/color/grade.ts';
import { BASE_NODE, type ColorNode, colorNodes } from '#shared/color/nodes.ts';
import type { MenuItem } from '#shared/ui.ts';
import { useDir, useT } from '#window/i18n/index.ts';
import {
  addColorNode,
  colorOf,
  colorTargetId,
  loadChains,
  openMenu,
  setColorNodeAmount,
  setColorOn,
  setColorScope,
  setColorSplit,
  setNodeSolo,
  useChains,
  useStore,
} from '#window/state/store.ts';
import { Button, IconButton } from '../../parts/controls/Button.tsx';
import { Chips } from '../../parts/controls/Chips.tsx';
import { Scrub } from '../../parts/controls/Scrub.tsx';
import { Fold } from '../../parts/panels/Fold.tsx';
import { Note } from '../../parts/panels/Section.tsx';
import { ChainCards } from '../looks/ChainCards.tsx';
import { NodeCarry, PasteOnPicked } from '../looks/NodeCarry.tsx';
import { MatchCard } from '../match/MatchCard.tsx';
import { Chain } from './Chain.tsx';
import css from './NodeBoard.module.css';
import { GroupSettings, NodeSettings } from './NodeSettings.tsx';
import { lookDropTarget } from './Wires.tsx';

export function NodeBoard() {
  const t = useT();
  const target = useStore((state) => colorTargetId(state));
  useEffect(
    () => () => {
      setColorSplit(null);
      setColorScope('clip');
    },
    [],
  );
  return (
    <section className={css.pane} dir={useDir()}>
      {target === null ? (
        <>
          <Scope />
          <Note>{t('nodesPickClip')}</Note>
          <PasteOnPicked />
        </>
      ) : (
        <>
          <TargetBoard key={target} target={target} />
          <NodeCarry />
        </>
      )}
      <div className={css.folds}>
        {target !== null && <MatchCard />}
        <SavedLooks />
      </div>
    </section>
  );
}

function SavedLooks() {
  const t = useT();
  const [open, setOpen] = useState(false);
  const count = useChains(({ items }) => items.length);
  useEffect(() => {
    loadChains();
  }, []);
  return (
    <Fold icon={Bookmark} title={t('chainsMine')} summary={`${count}`} open={open} onToggle={() => setOpen(!open)}>
      <ChainCards titled={false} />
    </Fold>
  );
}

function Scope() {
  const t = useT();
  const scope = useStore((state) => state.colorScope);
  const isGraded = useStore(({ project }) => !isNeutral(project.grade));
  return (
    <div className={css.scope}>
      <Chips
        joined
        label={t('nodes')}
        chips={[
          { value: 'clip', label: t('scopeClip'), hint: t('scopeClipHint') },
          { value: 'video', label: t('scopeVideo'), hint: t('scopeVideoHint'), icon: isGraded ? Dot : undefined },
        ]}
        value={scope}
        onChange={setColorScope}
      />
    </div>
  );
}

function TargetBoard({ target }: { target: string }) {
  const t = useT();
  const grade = useStore(({ project }) => colorOf(target, project));
  const edited = useStore((state) => state.colorLayerId);
  const isVideo = useStore((state) => state.colorScope === 'video');
  const [mix, setMix] = useState<string | null>(null);
  useEffect(() => () => setNodeSolo(false), []);

  const nodes = colorNodes(grade);
  const picked = nodes.find(({ id }) => id === edited) ?? nodes[0]!;
  const group = mix === null ? undefined : grade?.groups?.[mix];
  const chain = <Chain target={target} picked={picked.id} mix={group ? mix : null} onMix={setMix} />;
  if (nodes.length === 1) {
    return (
      <>
        <Head target={target} picked={picked}>
          {chain}
          <Scrub
            label={t('strength')}
            min={0}
            max={100}
            digits={0}
            unit="%"
            value={Math.round(picked.amount * 100)}
            onChange={(v) => setColorNodeAmount(target, picked.id, v / 100, false)}
          />
        </Head>
        <Scope />
      </>
    );
  }
  return (
    <>
      <Head target={target} picked={picked}>
        <h3 data-tip={t(isVideo ? 'scopeVideoNote' : 'nodesHint')}>
          {t('nodes')} <span className="ltr">{nodes.length}</span>
        </h3>
      </Head>
      <Scope />
      {chain}
      {mix !== null && group ? (
        <GroupSettings key={mix} target={target} id={mix} group={group} />
      ) : (
        <NodeSettings target={target} node={picked} />
      )}
    </>
  );
}

const BESIDE = {
  parallel: ['nodeParallel', 'nodeParallelLine'],
  layer: ['nodeLayer', 'nodeLayerLine'],
} as const;

/** Begins with the title, or with the only node. */
function Head({ target, picked, children }: { target: string; picked: ColorNode; children: ReactNode }) {
  const t = useT();
  const isSplit = useStore((state) => state.colorSplit !== null);
  const grade = useStore(({ project }) => colorOf(target, project));
  const isOn = grade?.enabled !== false;

  const chooseWay = ({ currentTarget }: MouseEvent<HTMLElement>) => {
    const { left, bottom } = currentTarget.getBoundingClientRect();
    const joined = picked.group === undefined ? undefined : grade?.groups?.[picked.group]?.kind;
    const beside = (kind: 'parallel' | 'layer'): MenuItem => {
      const [label, line] = BESIDE[kind];
      const reason = picked.id === BASE_NODE ? 'nodeBaseAlone' : joined && joined !== kind ? 'nodeInOtherGroup' : null;
      return {
        label: t(label),
        line: t(reason ?? line),
        disabled: reason !== null,
        run: () => addColorNode(target, picked.id, { beside: kind }),
      };
    };
    openMenu(left, bottom, [
      { label: t('nodeSerial'), line: t('nodeSerialLine'), run: () => addColorNode(target, picked.id) },
      beside('parallel'),
      beside('layer'),
    ]);
  };
  return (
    <header className={css.head}>
      {children}
      <IconButton
        icon={Columns2}
        label={t('nodeSplit')}
        data-tip={t('nodeSplitHint')}
        active={isSplit}
        onClick={() => setColorSplit(isSplit ? null : 0.5)}
      />
      <IconButton
        icon={Power}
        label={t(isOn ? 'nodesOff' : 'nodesOn')}
        data-tip={t('nodesOffHint')}
        active={isOn}
        onClick={() => setColorOn(target, !isOn)}
      />
      <Button
        icon={Plus}
        hint={t('nodeAddHint')}
        onClick={() => addColorNode(target, picked.id)}
        {...lookDropTarget(target, picked.id)}
      >
        {t('node')}
      </Button>
      {!!grade?.layers?.length && (
        <IconButton icon={ChevronDown} label={t('nodeAddMore')} aria-haspopup="menu" onClick={chooseWay} />
      )}
    </header>
  );
}
