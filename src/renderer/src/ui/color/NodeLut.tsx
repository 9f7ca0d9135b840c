/** Chooses the LUT of the edited node, and saves the correction of node 1 as a LUT. */

import { FileOutput, FolderInput, Save } from 'lucide-react';
import { useEffect, useId, useState, useSyncExternalStore } from 'react';
import type { LutRef } from '#shared/color/grade.ts';
import { LOOKS } from '#shared/color/looks.ts';
import type { LutEntry } from '#shared/media.ts';
import type { Clip } from '#shared/project.ts';
import { builtinRef, fileLutId, isNoLut, lutFailed, onLutsChanged } from '#window/engine/loaded/luts.ts';
import { useT } from '#window/i18n/index.ts';
import { get, importLutFiles, isStillOpen, useStore } from '#window/state/store.ts';
import { IconButton } from '../parts/controls/Button.tsx';
import { Check } from '../parts/controls/Check.tsx';
import { Alert } from '../parts/panels/Alert.tsx';
import { Note, Section } from '../parts/panels/Section.tsx';
import { type TabProps, useEdit, useNodeValue } from './edit.ts';
import { GradeSlider } from './GradeSlider.tsx';
import { exportLook, saveLook } from './lookFiles.ts';
import { NodeKey } from './NodeKey.tsx';
import css from './NodeLut.module.css';
import { RefusedLuts } from './RefusedLuts.tsx';

type Choice = Pick<LutRef, 'id' | 'name'>;

export function NodeLut({ clip, grade: { lut } }: TabProps) {
  const t = useT();
  const { edit, layer } = useEdit();
  const { outcome, write } = useWriting(clip);
  const [refused, setRefused] = useState<string[]>([]);
  const id = useId();
  const lang = useStore((state) => state.lang);
  const userLuts = useStore((state) => state.userLuts);
  const looks = LOOKS.map((look) => builtinRef(look.key, look[lang]));
  const own = userLuts.map(choiceOf);
  const known: Choice[] = [...looks, ...own];

  const put = (choice: Choice | undefined) =>
    edit((grade) => {
      const { intensity = 1, first = false } = grade.lut ?? {};
      grade.lut = choice ? { id: choice.id, name: choice.name, intensity, first } : null;
    });
  const importFirst = async () => {
    const { project } = get();
    setRefused([]);
    const [first] = await importLutFiles(setRefused);
    if (first && isStillOpen(project)) put(choiceOf(first));
    return false;
  };

  return (
    <Section>
      <div className={css.choice}>
        <label htmlFor={id}>{t('lut')}</label>
        <select
          id={id}
          value={lut?.id ?? ''}
          onChange={({ currentTarget }) => put(known.find(({ id }) => id === currentTarget.value))}
        >
          <option value="">{t('noLut')}</option>
          {lut && known.every(({ id }) => id !== lut.id) && <option value={lut.id}>{lut.name}</option>}
          <Group label={t('looks')} choices={looks} />
          {own.length > 0 && <Group label={t('myLuts')} choices={own} />}
        </select>
        {!layer && (
          <>
            <IconButton icon={FolderInput} label={t('importLut')} onClick={() => write(importFirst)} />
            <IconButton icon={Save} label={t('saveLut')} onClick={() => write(saveLook)} />
            <IconButton icon={FileOutput} label={t('exportLut')} onClick={() => write(exportLook)} />
          </>
        )}
      </div>
      {!layer && (outcome === 'failed' ? <Alert>{t('lutFailed')}</Alert> : <SavedNote isSaved={outcome === 'saved'} />)}
      {refused.length > 0 && <RefusedLuts names={refused} />}
      {lut && <LutLook clip={clip} lut={lut} />}
    </Section>
  );
}

function choiceOf({ path, name }: LutEntry): Choice {
  return { id: fileLutId(path), name };
}

function Group({ label, choices }: { label: string; choices: Choice[] }) {
  return (
    <optgroup label={label}>
      {choices.map(({ id, name }) => (
        <option key={id} value={id}>
          {name}
        </option>
      ))}
    </optgroup>
  );
}

function LutLook({ clip, lut }: { clip: Clip; lut: LutRef }) {
  const t = useT();
  const { edit } = useEdit();
  const isMissing = useSyncExternalStore(onLutsChanged, () => lutFailed(lut.id));
  return (
    <>
      {isMissing && (
        <Alert>
          <bdi>{lut.name}</bdi> — {t(isNoLut(lut.id) ? 'lutUnusable' : 'lutMissing')}
        </Alert>
      )}
      <GradeSlider
        unipolar
        label={t('intensity')}
        value={useNodeValue(clip, 'grade.lut', lut.intensity)}
        onChange={(intensity) => edit((grade) => grade.lut && Object.assign(grade.lut, { intensity }), false)}
        end={<NodeKey clip={clip} path="grade.lut" />}
      />
      <Check
        label={t('lutFirst')}
        checked={lut.first}
        onChange={(first) => edit((grade) => grade.lut && Object.assign(grade.lut, { first }))}
      />
    </>
  );
}

type Outcome = 'working' | 'saved' | 'failed' | null;

/** How long the message of a success stays, in milliseconds. */
const SHOWN_FOR = 2200;

/** Runs work that writes files, and keeps how it went. `work` returns whether there is a success to tell of. */
function useWriting(clip: Clip) {
  const [outcome, setOutcome] = useState<Outcome>(null);
  useEffect(() => {
    if (outcome !== 'saved') return;
    const timer = setTimeout(() => setOutcome(null), SHOWN_FOR);
    return () => clearTimeout(timer);
  }, [outcome]);

  const write = async (work: (clip: Clip) => Promise<boolean>) => {
    if (outcome === 'working') return;
    setOutcome('working');
    try {
      setOutcome((await work(clip)) ? 'saved' : null);
    } catch {
      setOutcome('failed');
    }
  };
  return { outcome, write };
}

/** Both texts keep their room, so that the sliders below stay under the pointer. */
function SavedNote({ isSaved }: { isSaved: boolean }) {
  const t = useT();
  return (
    <div className={css.said} role="status">
      <div hidden={isSaved}>
        <Note>{t('bakeNote')}</Note>
      </div>
      <div hidden={!isSaved}>
        <Note>{t('saved')}</Note>
      </div>
    </div>
  );
}
