/** The top bar's button that opens and closes the chat, and shows while a question is being answered. */

import { LoaderCircle, MessageCircle } from 'lucide-react';
import { useChat } from '#window/assistant/chat.ts';
import { useT } from '#window/i18n/index.ts';
import { Button } from '../parts/controls/Button.tsx';

export function ChatButton() {
  const t = useT();
  const open = useChat((chat) => chat.open);
  const busy = useChat((chat) => chat.busy);
  return (
    <Button
      look="quiet"
      icon={busy ? LoaderCircle : MessageCircle}
      aria-busy={busy}
      aria-expanded={open}
      hint={t('chatTip')}
      onClick={() => useChat.setState({ open: !open })}
    >
      {t('chatShort')}
    </Button>
  );
}
