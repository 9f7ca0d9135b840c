/** The first row of the window: the project's name and the commands that are always at hand. */

import { useState } from 'react';
import { givenName } from '#shared/project.ts';
import { useT } from '#window/i18n/index.ts';
import { edit, saveQuietly, useStore } from '#window/state/store.ts';
import { ChatButton } from '../assistant/ChatButton.tsx';
import { DoorButton } from '../assistant/DoorButton.tsx';
import { FilmNote } from '../assistant/FilmNote.tsx';
import { COMMANDS, shortcutFor } from '../commands.ts';
import { Button } from '../parts/controls/Button.tsx';
import { CommandButton } from '../parts/input/CommandButton.tsx';
import { Alert } from '../parts/panels/Alert.tsx';
import { DataNotes } from './DataNotes.tsx';
import { Logo } from './Logo.tsx';
import { OpeningNotes } from './OpeningNotes.tsx';
import { SpeechTools } from './SpeechTools.tsx';
import css from './TopBar.module.css';

export function TopBar() {
  const t = useT();
  const { icon, label, run } = COMMANDS.export;
  return (
    <header>
      <div className={css.bar}>
        <span className={css.brand}>
          <Logo />
          {t('appName')}
        </span>
        <CommandButton id="projects" />
        <ProjectName />
        <span className={css.spacer} />
        <CommandButton id="undo" />
        <CommandButton id="redo" />
        <CommandButton id="shortcuts" />
        <CommandButton id="language" />
        <SpeechTools />
        <ChatButton />
        <DoorButton />
        <Button look="primary" icon={icon} hint={t(label)} shortcut={shortcutFor('export')} onClick={() => run()}>
          {t(label)}
        </Button>
      </div>
      <div className={css.notes}>
        <FilmNote />
        <SaveState />
        <OpeningNotes />
        <DataNotes />
      </div>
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

/** Shown only while the project can't be saved, or that takes long. */
function SaveState() {
  const t = useT();
  const error = useStore((state) => state.saveError);
  const slow = useStore((state) => state.saveSlow);
  if (!error) return slow && <Alert>{t('saveSlow')}</Alert>;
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
