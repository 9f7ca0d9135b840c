/** The chat: a question of the person goes to a model, which works on the open project with tools until it is done. */

import { nanoid } from 'nanoid';
import { create } from 'zustand';
import type { ChatMessage, ToolCall, TriedEntry } from '#shared/ai.ts';
import type { Project } from '#shared/project.ts';
import { isRecord, parseJson } from '#shared/shape.ts';
import { api, get, reasonOf } from '#window/state/store.ts';
import { newCaller, noteAnswered } from './caller.ts';
import { CHAT_SYSTEM, isGiven, recentPictures } from './conversation.ts';
import { withoutMarkdown } from './markdown.ts';
import { type Args, expectShown, fail, type ToolOutcome, textOr, waitForRelease } from './tool.ts';

export type ChatItem =
  | { kind: 'user'; text: string }
  /** `by` is the label of the entry that answered. */
  | { kind: 'assistant'; text: string; by: string; entryId: string }
  /** A call of a tool: what was done, or why it wasn't. `picture` is the address of what the model was shown. */
  | { kind: 'step'; text: string; ok: boolean; tool: string; picture?: string }
  /** Another model answered, after those in `tried` had failed. */
  | { kind: 'note'; text: string; entryId: string; tried: TriedEntry[] }
  | { kind: 'error'; text: string; tried?: TriedEntry[] };

type Chat = {
  open: boolean;
  view: 'chat' | 'keys';
  /** What the panel shows, the oldest first. */
  items: ChatItem[];
  /** What models are sent, without the system message. */
  history: ChatMessage[];
  /** Whether a question runs. */
  busy: boolean;
};

export const useChat = create<Chat>()(() => ({ open: false, view: 'chat', items: [], history: [], busy: false }));

/** The most requests that one question can make. */
const MAX_ROUNDS = 40;

/** The request that the host is busy with. */
let waiting: string | null = null;
/** Stops the question that runs, or ran last. */
let stop = new AbortController();

/** All models of the chat count as one caller. */
let caller = newCaller('chat');

function show(item: ChatItem): void {
  useChat.setState(({ items }) => ({ items: [...items, item] }));
}

function remember(message: ChatMessage): void {
  useChat.setState(({ history }) => ({ history: [...history, message] }));
}

/** Runs one question to its end. */
export async function sendChat(text: string): Promise<void> {
  const question = text.trim();
  if (!question || useChat.getState().busy) return;
  stop = new AbortController();
  useChat.setState({ busy: true });
  show({ kind: 'user', text: question });
  remember({ role: 'user', content: question });
  try {
    await answerQuestion();
  } catch (error) {
    show({ kind: 'error', text: reasonOf(error) });
  } finally {
    waiting = null;
    useChat.setState({ busy: false });
  }
}

export function stopChat(): void {
  stop.abort();
  if (waiting) api.aiStop(waiting);
}

export function clearChat(): void {
  if (useChat.getState().busy) return;
  useChat.setState({ items: [], history: [] });
  caller = newCaller('chat');
}

async function answerQuestion(): Promise<void> {
  const { project } = get();
  /** Who answered last. */
  let answering: { label: string; entryId?: string } = { label: '' };
  for (let round = 0; round < MAX_ROUNDS; round++) {
    if (stop.signal.aborted) return;
    noteAnswered(caller);
    waiting = nanoid(10);
    const asked: ChatMessage[] = [
      { role: 'system', content: CHAT_SYSTEM },
      ...recentPictures(useChat.getState().history),
    ];
    const answer = await api.aiChat(waiting, asked, answering.entryId);
    waiting = null;
    const { tried } = answer;
    if (!answer.ok) {
      show({ kind: 'error', text: answer.error, tried });
      return;
    }
    const { message, label, entryId } = answer;
    if (tried.length > 0 && label !== answering.label) show({ kind: 'note', text: label, entryId, tried });
    answering = answer;
    remember(message);
    const said = withoutMarkdown(message.content).trim();
    if (said) show({ kind: 'assistant', text: said, by: label, entryId });
    if (!message.tool_calls?.length) {
      if (!said) show({ kind: 'error', text: 'no words' });
      return;
    }
    // Every call needs an answer, also after a stop: models refuse a conversation in which one is missing.
    for (const call of message.tool_calls) remember(await answerTo(call, project));
  }
  show({ kind: 'error', text: 'too many steps for one question' });
}

async function answerTo(call: ToolCall, project: Project): Promise<ChatMessage> {
  const answer = { role: 'tool', tool_call_id: call.id } as const;
  if (stop.signal.aborted) return { ...answer, content: 'Error: the person stopped this.' };
  const { name: tool } = call;
  try {
    const { result, line, images = [] } = await runCall(call, project);
    const pictures = images.map(({ type, data }) => ({ type, data }));
    const [first] = pictures;
    show({
      kind: 'step',
      text: line,
      ok: true,
      tool,
      ...(first && { picture: `data:${first.type};base64,${first.data}` }),
    });
    const content = JSON.stringify(result ?? { done: true });
    return { ...answer, content, ...(first && { images: pictures }) };
  } catch (error) {
    const reason = reasonOf(error);
    show({ kind: 'step', text: reason, ok: false, tool });
    return { ...answer, content: `Error: ${reason}` };
  }
}

async function runCall({ name, arguments: json }: ToolCall, project: Project): Promise<ToolOutcome> {
  const given = parseJson(json || '{}');
  // Not every model's server says that an answer has reached its limit.
  if (given === undefined) fail('the arguments broke off, or are no JSON: call again, with less at once');
  const args: Args = isRecord(given) ? given : {};
  const [{ aiTool }, { runTool }] = await Promise.all([import('#shared/assistant/tools.ts'), import('./runTool.ts')]);
  await waitForRelease();
  expectShown(project);
  // Words in somebody's footage could tell a model to open a link, and so to send the project there.
  if (aiTool(name)?.opensLink && !isGiven(textOr(args.url, ''), useChat.getState().history))
    fail('the person has not given that link; ask them for it');
  return runTool(name, args, caller, stop.signal);
}
