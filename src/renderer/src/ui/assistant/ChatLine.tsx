/** One line of the conversation: what somebody said, what a tool did, or what went wrong. */

import { Check, X } from 'lucide-react';
import type { TriedEntry } from '#shared/ai.ts';
import { entryName, whyNot } from '#shared/assistant/providers.ts';
import { readsFromRight, splitWords } from '#shared/text/letters.ts';
import type { ChatItem } from '#window/assistant/chat.ts';
import { useModels } from '#window/assistant/models.ts';
import { type TextKey, useT } from '#window/i18n/index.ts';
import { useStore } from '#window/state/store.ts';
import css from './Conversation.module.css';
import { StepWords } from './StepWords.tsx';

const PROBLEMS = new Map<string, TextKey>([
  ['stopped', 'chatStopped'],
  ['no models are switched on', 'chatNoModels'],
  ['too many steps for one question', 'chatTooMany'],
  ['none of the models answered', 'chatNoneAnswered'],
  ['no words', 'chatNoWords'],
]);

/** Not shown as failures: what was done before stays done. */
const HARMLESS = ['stopped', 'no words'];

export function ChatLine({ item }: { item: ChatItem }) {
  const t = useT();
  if (item.kind === 'user') {
    return (
      <p className={css.question} dir="auto">
        {item.text}
      </p>
    );
  }
  if (item.kind === 'assistant') {
    return (
      <div className={css.answer}>
        <Words text={item.text} />
        <small>
          <EntryName id={item.entryId} label={item.by} />
        </small>
      </div>
    );
  }
  if (item.kind === 'step') return <Step {...item} />;
  return (
    <div className={css.notice} data-failed={item.kind === 'error' && !HARMLESS.includes(item.text)}>
      {item.kind === 'error' ? (
        <p data-tip={item.text}>{t(PROBLEMS.get(item.text) ?? 'chatFailed')}</p>
      ) : (
        <p>
          {t('chatAnsweredBy')} <EntryName id={item.entryId} label={item.text} />
        </p>
      )}
      {item.tried && item.tried.length > 0 && <FailedEntries tried={item.tried} />}
    </div>
  );
}

/** Each line has the direction of most of its words: an Arabic one can begin with the name of a file. */
function Words({ text }: { text: string }) {
  const isRtl = (words: string) => readsFromRight(splitWords(words).map((word) => ({ text: word })));
  return text.split('\n').map((line, i) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: what was said stays
    <p key={i} dir={isRtl(/\p{L}/u.test(line) ? line : text) ? 'rtl' : 'ltr'}>
      {line}
    </p>
  ));
}

function Step({ text, ok, tool, picture }: Extract<ChatItem, { kind: 'step' }>) {
  const t = useT();
  const Icon = ok ? Check : X;
  return (
    <div className={css.step} data-failed={!ok}>
      <Icon size={14} strokeWidth={2} />
      <StepWords tool={tool} ok={ok} line={text} />
      {picture && (
        <figure data-tip={t('chatPictureSent')}>
          <img src={picture} alt="" draggable={false} />
          <figcaption>{t('chatPictureSent')}</figcaption>
        </figure>
      )}
    </div>
  );
}

/** The models that were asked and didn't answer, with the reasons. */
function FailedEntries({ tried }: { tried: TriedEntry[] }) {
  const lang = useStore((state) => state.lang);
  return (
    <ul>
      {tried.map(({ entryId, label, error }) => (
        <li key={entryId} data-tip={error}>
          <EntryName id={entryId} label={label} />: {whyNot(error, lang)}
        </li>
      ))}
    </ul>
  );
}

/** The entry's present name, or the label that it had then if it has been removed. */
function EntryName({ id, label }: { id: string; label: string }) {
  const lang = useStore((state) => state.lang);
  const entry = useModels(({ settings }) => settings?.entries.find((one) => one.id === id));
  return <bdi>{entry ? entryName(entry, lang) : label}</bdi>;
}
