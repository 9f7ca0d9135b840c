/**
 * The conversation as it is sent to models: the system message, and the history without old pictures and long old
 * answers.
 */

import type { ChatMessage, ToolCall } from '#shared/ai.ts';
import { get } from '#window/state/store.ts';

export const CHAT_SYSTEM = `You are the editing assistant inside Qirvane, a desktop video editor. You edit only the project that is open, and only through the tools you are given. Read the timeline with get_project first, and again after changes. You never change the program, its code or its settings, and never claim to.
- The user usually writes in Egyptian Arabic. Answer in plain, short Egyptian Arabic, unless the user writes in another language. Write plain text: no Markdown, no tables.
- Times are seconds of the timeline. Every tool call that changes something is one undo step, which the user can take back.
- Plan briefly, then act, in the order that takes the fewest calls: the frame (set_project), how the talk lies in it and its colours, clean_cut and other cuts, zooms, captions, titles, music, and the export last. After the edits, say in one or two lines what you did; when a tool's answer says that something is otherwise than asked, mend it or say so.
- When something is unclear (which clip, which look), make a sensible choice and say so, rather than asking many questions.
- For anything that is said in the video (captions, cutting pauses or a sentence), use get_speech, add_captions or clean_cut.
- For colour, set_color is one overall correction. For a part of the picture (the person, the background, one colour, a shape), for several steps, or for the same look on every clip, use the colour nodes: get_color_nodes, add_color_node, set_color_node, arrange_color_nodes, copy_color_nodes.
- To give a clip the colours and light of a reference (a picture, a video file or another clip), use match_reference: it measures them on this computer and writes a node. auto_balance tidies a picture without a reference.
- You can see pictures: look_at shows you the viewer's frame, a reference or a file, and thereby sends that picture of the user's video to you. So call it only when the user asks you to look, to judge how something looks or to grade by eye, and after a colour change that the user asked you to check.`;

/** How many of the latest messages with pictures keep them. */
const KEEP_PICTURES = 2;

/** In characters. */
const LONGEST_OLD_ANSWER = 4000;

/**
 * The history with the latest pictures only, and without long old answers: those to earlier questions, and those to a
 * call that was made again since.
 */
export function recentPictures(history: ChatMessage[]): ChatMessage[] {
  // When pictures are switched off, earlier ones aren't sent either.
  const kept = get().assistantSees ? KEEP_PICTURES : 0;
  const shown = history.filter(({ images }) => images?.length);
  const old = shown.slice(0, Math.max(0, shown.length - kept));
  const thinned = history.map((message) => {
    if (!old.includes(message)) return message;
    const content = `${message.content} (the picture is no longer attached; call look_at again to see it)`;
    return { ...message, content, images: [] };
  });
  return withoutOldAnswers(thinned);
}

function withoutOldAnswers(history: ChatMessage[]): ChatMessage[] {
  const question = history.findLastIndex(({ role }) => role === 'user');
  const calls = callsAnswered(history);
  return history.map((message, i) => {
    const call = calls[i];
    if (!call || message.content.length <= LONGEST_OLD_ANSWER) return message;
    const { name, arguments: args } = call;
    const isRepeated = calls.some(
      (later, j) => j > i && later?.name === name && later.arguments === args && !isFailure(history[j]!),
    );
    if (isRepeated) return { ...message, content: `(left out; ${name} was called again since)` };
    return i > question ? message : { ...message, content: `(left out; call ${name} again)` };
  });
}

function isFailure({ content }: ChatMessage): boolean {
  return content.startsWith('Error: ');
}

/** The call that each message answers, at the message's index. A later call can have the id of an earlier one. */
function callsAnswered(history: ChatMessage[]): (ToolCall | undefined)[] {
  const calls = new Map<string | undefined, ToolCall>();
  return history.map(({ tool_calls = [], tool_call_id }) => {
    for (const call of tool_calls) calls.set(call.id, call);
    return calls.get(tool_call_id);
  });
}

/** Finds the names of sites in a text: what follows "//", and words with a dot inside. */
const SITES = /(?<=\/\/)[\p{L}\p{N}.-]*[\p{L}\p{N}]|[\p{L}\p{N}-]+(\.[\p{L}\p{N}-]+)+/gu;

/** The name of a site as links have it. ASCII words stay as they are: "2.5" would become an address. */
function siteOf(word: string): string | undefined {
  return /\P{ASCII}/u.test(word) ? URL.parse(`http://${word}`)?.hostname : word;
}

/** Whether the person has mentioned the site that a link leads to. */
export function isGiven(link: string, history: ChatMessage[]): boolean {
  const site = URL.parse(link)?.hostname;
  return history.some(
    ({ role, content }) =>
      role === 'user' &&
      content
        .toLowerCase()
        .match(SITES)
        ?.some((word) => siteOf(word) === site),
  );
}
