/**
 * Tools that listen take longer than many applications wait: whoever makes the same call again gets the answer to the first
 * one, and not what there is left to do.
 */

import type { Project } from '#shared/project.ts';
import { get } from '#window/state/store.ts';
import { type Args, type Call, project, type ToolOutcome } from './tool.ts';

/** `step` is the undo step that the call has made; while it runs, there is none yet. */
type Asked = { answer: Promise<ToolOutcome>; step?: Project };

const asked = new Map<string, Asked>();

/** How long an answer is kept for whoever had given up waiting for it, in milliseconds. */
const KEPT = 60_000;

/** Has `make` answer a call, unless the same one is being answered, or was and hasn't been undone. */
export function answerOnce(args: Args, call: Call, make: () => Promise<ToolOutcome>): Promise<ToolOutcome> {
  const key = JSON.stringify([project().id, args]);
  const known = asked.get(key);
  if (known && (!known.step || get().past.includes(known.step))) return known.answer;

  const now: Asked = { answer: make() };
  asked.set(key, now);
  const forget = () => {
    if (asked.get(key) === now) asked.delete(key);
  };
  now.answer.then(() => {
    if (!call.hasActed()) forget();
    now.step = get().past.at(-1);
    setTimeout(forget, KEPT);
  }, forget);
  return now.answer;
}
