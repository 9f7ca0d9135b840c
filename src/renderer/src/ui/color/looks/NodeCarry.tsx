/** Carrying the colour nodes of one clip to others, and saving them as a look. */

import { ClipboardPaste, Copy } from 'lucide-react';
import { useState } from 'react';
import { isNeutral } from '#shared/color/grade.ts';
import { type Lookup, useT } from '#window/i18n/index.ts';
import { saveChain } from '#window/jobs/color/saveLook.ts';
import { useDataTrouble } from '#window/state/dataFile.ts';
import {
  colorOf,
  colorTargetId,
  copyNodes,
  gradeTargets,
  otherClips,
  pasteNodes,
  spreadNodes,
  useChains,
  useStore,
} from '#window/state/store.ts';
import { Button, IconButton } from '../../parts/controls/Button.tsx';
import { Naming } from '../../parts/controls/Naming.tsx';
import { StatusNote } from '../../parts/panels/StatusNote.tsx';
import { useNote } from '../../parts/panels/useNote.ts';
import css from './Looks.module.css';

/** The message that says how many clips got the nodes. */
export function appliedText(count: number, t: Lookup): string {
  return count > 0 ? `${t('chainDone')} ${count}` : t('chainNone');
}

export function NodeCarry() {
  const t = useT();
  const target = useStore((state) => colorTargetId(state));
  const isClip = useStore((state) => state.colorScope === 'clip');
  const isGraded = useStore(({ project }) => !isNeutral(colorOf(target, project)));
  const hasCopied = useChains((state) => state.copied !== null);
  const isUnsaved = useDataTrouble(({ chains }) => chains?.what === 'unsaved');
  const [isNaming, setNaming] = useState(false);
  const [note, say] = useNote();

  const save = (name: string) => {
    if (saveChain(name) !== null) say(t('chainSaved'));
  };
  return (
    <div className={css.carry}>
      <div className={css.buttons}>
        <IconButton
          icon={Copy}
          label={t('chainCopy')}
          data-tip={t('chainCopyHint')}
          disabled={!target}
          onClick={() => say(t(copyNodes() ? 'chainCopied' : 'chainNone'))}
        />
        <IconButton
          icon={ClipboardPaste}
          label={t('chainPaste')}
          data-tip={t('chainPasteHint')}
          disabled={!target || !hasCopied}
          onClick={() => say(appliedText(pasteNodes(), t))}
        />
        {isClip && <ToAll target={target} onDone={(count) => say(appliedText(count, t))} />}
        <Button
          hint={t('chainSaveHint')}
          aria-expanded={isNaming}
          disabled={!target || !isGraded}
          onClick={() => setNaming(!isNaming)}
        >
          {t('chainSave')}
        </Button>
      </div>
      {isNaming && (
        <Naming label={t('chainName')} save={t('chainSave')} onSave={save} onLeave={() => setNaming(false)} />
      )}
      {/* When the look could not be saved, the top bar says so. */}
      {note && !(isUnsaved && note === t('chainSaved')) && <StatusNote>{note}</StatusNote>}
    </div>
  );
}

function ToAll({ target, onDone }: { target: string | null; onDone: (count: number) => void }) {
  const t = useT();
  const project = useStore((state) => state.project);
  return (
    <Button
      hint={t('chainToAllHint')}
      disabled={!target || otherClips(target, project).length === 0}
      onClick={() => onDone(spreadNodes('all'))}
    >
      {t('chainToAll')}
    </Button>
  );
}

/** For several picked clips, which have no board of their own. */
export function PasteOnPicked() {
  const t = useT();
  const selection = useStore((state) => state.selection);
  const project = useStore((state) => state.project);
  const hasCopied = useChains((state) => state.copied !== null);
  const [note, say] = useNote();
  const count = hasCopied ? gradeTargets(selection, project).length : 0;
  if (count < 2) return null;
  return (
    <div className={css.carry}>
      <Button icon={ClipboardPaste} onClick={() => say(appliedText(pasteNodes('selected'), t))}>
        {t('chainPastePicked')} <span className="ltr">({count})</span>
      </Button>
      {note && <StatusNote>{note}</StatusNote>}
    </div>
  );
}
