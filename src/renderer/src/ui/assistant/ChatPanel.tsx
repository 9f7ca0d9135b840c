/** The assistant's panel: the conversation, and the models and keys that it needs. */

import { KeyRound, MessageCircle, Trash2, X } from 'lucide-react';
import { useEffect, useState } from 'react';
import { clearChat, useChat } from '#window/assistant/chat.ts';
import { loadAiSettings } from '#window/assistant/models.ts';
import { useDir, useT } from '#window/i18n/index.ts';
import { useDialogOpen } from '../dialogs/Dialogs.tsx';
import { IconButton } from '../parts/controls/Button.tsx';
import { Chips } from '../parts/controls/Chips.tsx';
import { comboOf } from '../parts/input/combos.ts';
import { useFocusReturn } from '../parts/input/focusReturn.ts';
import { Boundary } from '../parts/panels/Boundary.tsx';
import css from './ChatPanel.module.css';
import { Conversation } from './Conversation.tsx';
import { Keys } from './Keys.tsx';

export function ChatPanel() {
  const t = useT();
  const dir = useDir();
  const behind = useDialogOpen();
  const view = useChat((chat) => chat.view);
  const busy = useChat((chat) => chat.busy);
  /** Kept here, so that it is still there after a look at the keys. */
  const [typed, setTyped] = useState('');
  useFocusReturn();
  useCopying();
  useEffect(() => {
    loadAiSettings().catch((error) => console.error('The assistant’s models are not known:', error));
  }, []);
  return (
    <aside className={css.panel} dir={dir} aria-label={t('chatTitle')} inert={behind}>
      <header className={css.head}>
        <MessageCircle size={16} strokeWidth={1.75} />
        <h2>{t('chatTitle')}</h2>
        <Chips
          label={t('chatTitle')}
          chips={[
            { value: 'chat', label: t('chatTab') },
            { value: 'keys', label: t('chatKeysTab'), icon: KeyRound },
          ]}
          value={view}
          onChange={(chosen) => useChat.setState({ view: chosen })}
        />
        <span className={css.spacer} />
        {view === 'chat' && <IconButton icon={Trash2} label={t('chatClear')} disabled={busy} onClick={clearChat} />}
        <IconButton icon={X} label={t('close')} onClick={() => useChat.setState({ open: false })} />
      </header>
      <Boundary>{view === 'chat' ? <Conversation typed={typed} onType={setTyped} /> : <Keys />}</Boundary>
    </aside>
  );
}

/** While text is selected here, the copy command copies it, and not the picked clips. */
function useCopying(): void {
  useEffect(() => {
    const listeners = new AbortController();
    const options = { signal: listeners.signal, capture: true };
    // A press on a clip doesn't clear the text selection by itself.
    addEventListener('pointerdown', (event) => event.shiftKey || getSelection()?.empty(), options);
    const copy = (event: KeyboardEvent) => {
      if (comboOf(event) === 'mod+KeyC' && getSelection()?.type === 'Range') event.stopImmediatePropagation();
    };
    addEventListener('keydown', copy, options);
    return () => listeners.abort();
  }, []);
}
