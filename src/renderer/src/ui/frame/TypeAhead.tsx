/** Takes what is typed for a dialog or the assistant while these are still on their way, and hands it to their field. */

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
    // What comes in the same moment has taken the keyboard by then.
    if (value) queueMicrotask(() => document.execCommand('insertText', false, value));
  };
}
