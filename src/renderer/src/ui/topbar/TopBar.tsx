/** The first row of the window: the project's name and the commands that are always at hand. */

import { FolderOpen, Keyboard, Languages, Redo2, Undo2, Upload, X } from 'lucide-react';
import { useState } from 'react';
import { givenName } from '#shared/project.ts';
import { useT } from '#window/i18n/index.ts';
import { edit, redo, saveQuietly, set, setLang, undo, useStore } from '#window/state/store.ts';
import { shortcutFor } from '../commands.ts';
import { Alert } from '../parts/Alert.tsx';
import { Button, IconButton } from '../parts/Button.tsx';
import { Logo } from './Logo.tsx';
import css from './TopBar.module.css';

export function TopBar() {
  const t = useT();
  const lang = useStore((state) => state.lang);
  const canUndo = useStore((state) => state.past.length > 0);
  const canRedo = useStore((state) => state.future.length > 0);
  return (
    <header className={css.bar}>
      <span className={css.brand}>
        <Logo />
        {t('appName')}
      </span>
      <IconButton icon={FolderOpen} label={t('projects')} onClick={() => set({ projectsOpen: true })} />
      <ProjectName />
      <SaveState />
      <Damaged />
      <span className={css.spacer} />
      <IconButton icon={Undo2} label={t('undo')} shortcut={shortcutFor('undo')} disabled={!canUndo} onClick={undo} />
      <IconButton icon={Redo2} label={t('redo')} shortcut={shortcutFor('redo')} disabled={!canRedo} onClick={redo} />
      <IconButton icon={Keyboard} label={t('shortcuts')} onClick={() => set({ shortcutsOpen: true })} />
      <IconButton icon={Languages} label="العربية / English" onClick={() => setLang(lang === 'ar' ? 'en' : 'ar')} />
      <Button look="primary" icon={Upload} onClick={() => set({ exportOpen: true })}>
        {t('export')}
      </Button>
    </header>
  );
}

function ProjectName() {
  const t = useT();
  const name = useStore((state) => givenName(state.project.name));
  const [typed, setTyped] = useState<string | null>(null);
  return (
    <input
      type="text"
      dir="auto"
      className={css.name}
      aria-label={t('projectName')}
      value={typed ?? name}
      placeholder={t('untitled')}
      onFocus={() => setTyped(name)}
      onBlur={() => setTyped(null)}
      onChange={(event) => {
        const text = event.currentTarget.value;
        setTyped(text);
        edit((draft) => {
          draft.name = text;
        }, false);
      }}
      onKeyDown={(event) => event.key === 'Enter' && event.currentTarget.blur()}
    />
  );
}

/** Shown only while the project can't be saved. */
function SaveState() {
  const t = useT();
  const error = useStore((state) => state.saveError);
  if (!error) return null;
  const again = (
    <Button look="quiet" onClick={saveQuietly}>
      {t('saveAgain')}
    </Button>
  );
  return (
    <Alert hint={error} action={again}>
      {t('saveFailed')}
    </Alert>
  );
}

/** Shown when the last project's file can't be read, until it was seen. */
function Damaged() {
  const t = useT();
  const id = useStore((state) => state.damaged);
  if (!id) return null;
  return (
    <Alert
      hint={`${id}.json`}
      action={<IconButton icon={X} label={t('close')} onClick={() => set({ damaged: null })} />}
    >
      {t('damaged')}
    </Alert>
  );
}
