/**
 * Keeps what is typed while a dialog or the assistant is still being loaded, and inserts it into their field
 * afterwards.
 */

import { useChat } from '#window/assistant/chat.ts';
import css from '../App.module.css';
import { useDialogOpen } from '../dialogs/Dialogs.tsx';
import { useLazyParts } from '../parts/panels/lazyPart.tsx';

export function TypeAhead() {
  const hasDialog = useDialogOpen();
  const chats = useChat((chat) => chat.open);
  const isEarly = useLazyParts(({ parts }) => !parts);
  return isEarly && (hasDialog || chats) && <textarea ref={keepWords} className={css.ahead} />;
}

function keepWords(field: HTMLTextAreaElement): () => void {
  field.focus();
  return () => {
    const { value } = field;
    // By then, the field of what was loaded has the focus.
    if (value) queueMicrotask(() => document.execCommand('insertText', false, value));
  };
}
