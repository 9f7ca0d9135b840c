/** The project's reference pictures, and the colours picked from them. */

import { Check, Eye, EyeOff, ImagePlus, Pipette, TriangleAlert, X } from 'lucide-react';
import { useState } from 'react';
import { useShallow } from 'zustand/react/shallow';
import type { ReferencePicture } from '#shared/project.ts';
import { useT } from '#window/i18n/index.ts';
import { addRefFromViewer } from '#window/jobs/color/captureRefs.ts';
import { reasonOf } from '#window/state/api.ts';
import {
  addRefs,
  addRefsWithDialog,
  api,
  pickFromRef,
  removeRef,
  setRefMode,
  showRef,
  useBrand,
  useRefs,
  useStore,
} from '#window/state/store.ts';
import { Button, IconButton } from '../../parts/controls/Button.tsx';
import { Chips } from '../../parts/controls/Chips.tsx';
import { Alert } from '../../parts/panels/Alert.tsx';
import { Note, Section } from '../../parts/panels/Section.tsx';
import { tip } from '../../parts/panels/Tooltip.tsx';
import { useNote } from '../../parts/panels/useNote.ts';
import { useFileUrl } from '../../parts/pictures/FileImage.tsx';
import { dropTarget } from '../dropTarget.ts';
import { CardPicture } from './CardPicture.tsx';
import css from './Mine.module.css';

const NO_REFS: ReferencePicture[] = [];

const drops = dropTarget({
  Files: ({ files }) => {
    const last = addRefs([...files].map(api.pathForFile)).at(-1);
    if (last !== undefined) showRef(last);
  },
});

export function RefsPane() {
  const t = useT();
  const refs = useStore(({ project }) => project.refs ?? NO_REFS);
  const show = useRefs((state) => state.show);
  const isShown = refs.some(({ id }) => id === show);
  return (
    <div className={css.pane} {...drops}>
      <AddRefs />
      {refs.length === 0 && <Note>{t('refEmpty')}</Note>}
      {refs.length > 0 && (
        <ul className={css.grid}>
          {refs.map((ref) => (
            <RefCard key={ref.id} picture={ref} isShown={ref.id === show} />
          ))}
        </ul>
      )}
      {isShown && <ShownRef />}
      <PickedColors />
    </div>
  );
}

function AddRefs() {
  const t = useT();
  const [busy, setBusy] = useState(false);
  const [problem, setProblem] = useState<{ text: 'pngFailed' | 'matchPlaying'; reason?: string } | null>(null);
  const addShot = async () => {
    setBusy(true);
    setProblem(null);
    try {
      if ((await addRefFromViewer()) === null) setProblem({ text: 'matchPlaying' });
    } catch (error) {
      setProblem({ text: 'pngFailed', reason: reasonOf(error) });
    }
    setBusy(false);
  };
  return (
    <>
      <div className={css.buttons}>
        <Button icon={ImagePlus} onClick={addRefsWithDialog}>
          {t('refAdd')}
        </Button>
        <Button icon={Eye} hint={t('refShotHint')} disabled={busy} onClick={addShot}>
          {t('refShot')}
        </Button>
      </div>
      {problem && <Alert hint={problem.reason}>{t(problem.text)}</Alert>}
    </>
  );
}

function RefCard({ picture: { id, path, name }, isShown }: { picture: ReferencePicture; isShown: boolean }) {
  const t = useT();
  return (
    <li className={css.card}>
      <button
        type="button"
        className={css.picture}
        aria-label={name}
        aria-pressed={isShown}
        data-tip={path}
        onClick={() => showRef(isShown ? null : id)}
      >
        <CardPicture src={useFileUrl(path)} icon={TriangleAlert} />
      </button>
      <div className={css.actions}>
        <IconButton small icon={X} label={t('remove')} onClick={() => removeRef(id)} />
      </div>
      <b dir="auto">{name}</b>
    </li>
  );
}

function ShownRef() {
  const t = useT();
  const [mode, picking] = useRefs(useShallow((state) => [state.mode, state.picking]));
  return (
    <Section
      title={t('refShow')}
      tools={<IconButton small icon={EyeOff} label={t('refHide')} onClick={() => showRef(null)} />}
    >
      <Chips
        joined
        label={t('refShow')}
        chips={[
          { value: 'side', label: t('refSide') },
          { value: 'split', label: t('refSplit') },
        ]}
        value={mode}
        onChange={setRefMode}
      />
      <Button icon={Pipette} aria-pressed={picking} onClick={() => pickFromRef(!picking)}>
        {t(picking ? 'refPicking' : 'refPick')}
      </Button>
      <Note>{t('refPickHint')}</Note>
    </Section>
  );
}

function PickedColors() {
  const t = useT();
  const picked = useBrand((state) => state.picked);
  const [copied, say] = useNote();
  if (picked.length === 0) return null;
  return (
    <Section title={t('refPicked')}>
      <div className={css.picked}>
        {picked.map((color) => (
          <button
            key={color}
            type="button"
            {...tip(color)}
            style={{ background: color }}
            onClick={() => navigator.clipboard.writeText(color).then(() => say(color))}
          >
            {color === copied && <Check size={14} strokeWidth={3} />}
          </button>
        ))}
        {copied && <output className="ltr">{copied}</output>}
      </div>
    </Section>
  );
}
