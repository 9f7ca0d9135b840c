/** The conversation as models get it: what they are told first, and how old pictures and long answers leave it. */

import type { ChatMessage } from '#shared/ai.ts';
import { get } from '#window/state/store.ts';

export const CHAT_SYSTEM = `You are the editing assistant inside Qirvane, a desktop video editor. You edit only the project that is open, and only through the tools you are given. Read the timeline with get_project first, and again after changes. You never change the program, its code or its settings, and never claim to.
- The user usually writes in Egyptian Arabic. Answer in plain, short Egyptian Arabic, unless the user writes in another language.
- Times are seconds of the timeline. Every tool call that changes something is one undo step, which the user can take back.
- Plan briefly, then act. After the edits, say in one or two lines what you did.
- When something is unclear (which clip, which look), make a sensible choice and say so, rather than asking many questions.
- For anything that is said in the video (captions, cutting pauses or a sentence), use get_speech, add_captions or clean_cut.
- For colour, set_color is one overall correction. For a part of the picture (the person, the background, one colour, a shape), for several steps, or for the same look on every clip, use the colour nodes: get_color_nodes, add_color_node, set_color_node, arrange_color_nodes, copy_color_nodes.
- To give a clip the colours and light of a reference (a picture, a video file or another clip), use match_reference: it measures them on this computer and writes a node. auto_balance tidies a picture without a reference.
- You can see pictures: look_at shows you the viewer's frame, a reference or a file, and thereby sends that picture of the user's video to you. So call it only when the user asks you to look, to judge how something looks or to grade by eye, and after a colour change that the user asked you to check.`;

/** How many of the latest messages with pictures keep them. */
const KEEP_PICTURES = 2;

/** In characters. */
const LONGEST_OLD_ANSWER = 4000;

/** All that was said, with the latest pictures only, and without the long answers that tools gave to earlier questions. */
export function recentPictures(history: ChatMessage[]): ChatMessage[] {
  // Once the model may see none, those of before don't go out either.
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
  /** By the ids of their calls, of which a later one can have an earlier one's. */
  const tools = new Map<string | undefined, string>();
  return history.map((message, i) => {
    for (const { id, name } of message.tool_calls ?? []) tools.set(id, name);
    const { role, content, tool_call_id } = message;
    if (i > question || role !== 'tool' || content.length <= LONGEST_OLD_ANSWER) return message;
    return { ...message, content: `(left out; call ${tools.get(tool_call_id)} again)` };
  });
}

/** What follows "//", and words with a dot inside: a name without one could be any word. */
const SITES = /(?<=\/\/)[\p{L}\p{N}.-]*[\p{L}\p{N}]|[\p{L}\p{N}-]+(\.[\p{L}\p{N}-]+)+/gu;

/** How a link has the name of a site. Words of plain letters and digits stay: "2.5" would become an address. */
function siteOf(word: string): string | undefined {
  return /\P{ASCII}/u.test(word) ? URL.parse(`http://${word}`)?.hostname : word;
}

/** Whether the person wrote of the site that a link leads to. */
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
