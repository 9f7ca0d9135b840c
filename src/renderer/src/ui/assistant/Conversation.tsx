/** What the person and the assistant said and did, and the box for the next question. */

import { SendHorizontal, Square } from 'lucide-react';
import { type KeyboardEvent, memo, useCallback, useEffect, useLayoutEffect, useRef } from 'react';
import { sendChat, stopChat, useChat } from '#window/assistant/chat.ts';
import { type TextKey, useT } from '#window/i18n/index.ts';
import { IconButton } from '../parts/controls/Button.tsx';
import { ChatLine } from './ChatLine.tsx';
import css from './Conversation.module.css';

const EXAMPLES: readonly TextKey[] = ['chatEx1', 'chatEx2', 'chatEx3'];

type Typing = { typed: string; onType: (text: string) => void };

export function Conversation({ typed, onType }: Typing) {
  const t = useT();
  const busy = useChat((chat) => chat.busy);
  const box = useRef<HTMLTextAreaElement>(null);
  useEffect(() => box.current?.focus(), []);
  /** Sets the text of the box and focuses it again, whichever button was pressed. */
  const putText = useCallback(
    (text: string) => {
      onType(text);
      box.current?.focus();
    },
    [onType],
  );
  const isEmpty = !typed.trim();
  const send = () => {
    if (isEmpty || busy) return;
    sendChat(typed);
    putText('');
  };
  const stop = () => {
    stopChat();
    putText(typed);
  };
  const onKey = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
    event.preventDefault();
    send();
  };
  return (
    <>
      <Lines onExample={putText} />
      <div className={css.input}>
        <textarea
          ref={box}
          rows={2}
          // While the box is empty, its placeholder needs the interface's direction.
          dir={typed ? 'auto' : undefined}
          aria-label={t('chatPlaceholder')}
          placeholder={t('chatPlaceholder')}
          value={typed}
          onChange={(event) => onType(event.currentTarget.value)}
          onKeyDown={onKey}
        />
        {busy ? (
          // A button of its own: a double click on the other one sends, and doesn't stop it again.
          <IconButton key="stop" icon={Square} label={t('chatStop')} onClick={stop} />
        ) : (
          <IconButton icon={SendHorizontal} label={t('chatSend')} disabled={isEmpty} onClick={send} />
        )}
      </div>
    </>
  );
}

/** Not drawn again while something is typed. */
const Lines = memo(function Lines({ onExample }: { onExample: (text: string) => void }) {
  const t = useT();
  const items = useChat((chat) => chat.items);
  const busy = useChat((chat) => chat.busy);
  const list = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: scrolls down whenever a line is added
  useLayoutEffect(() => {
    list.current?.scrollTo(0, list.current.scrollHeight);
  }, [items.length, busy]);
  return (
    <div ref={list} className={`${css.lines} column`} role="log">
      {items.length === 0 && (
        <>
          <p className={css.hint}>{t('chatEmpty')}</p>
          {EXAMPLES.map((example) => (
            <button key={example} type="button" className={css.example} onClick={() => onExample(t(example))}>
              {t(example)}
            </button>
          ))}
        </>
      )}
      {items.map((item, i) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: lines are only added
        <ChatLine key={i} item={item} />
      ))}
      {busy && <p className={css.busy}>{t('chatThinking')}</p>}
    </div>
  );
});
