/** The first row of the window: the project's name and the commands that are always at hand. */

import { FolderOpen, Keyboard, Languages, Redo2, TriangleAlert, Undo2, Upload } from 'lucide-react';
import { useT } from '#window/i18n/index.ts';
import { edit, redo, saveQuietly, set, setLang, undo, useStore } from '#window/state/store.ts';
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
      <span className={css.spacer} />
      <IconButton icon={Undo2} label={t('undo')} shortcut="⌘Z" disabled={!canUndo} onClick={undo} />
      <IconButton icon={Redo2} label={t('redo')} shortcut="⇧⌘Z" disabled={!canRedo} onClick={redo} />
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
  const name = useStore((state) => state.project.name);
  return (
    <input
      type="text"
      dir="auto"
      className={css.name}
      aria-label={t('projectName')}
      value={name}
      placeholder={t('untitled')}
      onChange={(event) => {
        const typed = event.currentTarget.value;
        edit((draft) => {
          draft.name = typed;
        }, false);
      }}
    />
  );
}

/** Shown only while the project can't be saved. */
function SaveState() {
  const t = useT();
  const error = useStore((state) => state.saveError);
  if (!error) return null;
  return (
    <span className={css.unsaved} role="alert" title={error}>
      <TriangleAlert size={15} strokeWidth={1.75} />
      <span dir="auto">{t('saveFailed')}</span>
      <Button look="quiet" onClick={saveQuietly}>
        {t('saveAgain')}
      </Button>
    </span>
  );
}
