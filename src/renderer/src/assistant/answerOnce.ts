/**
 * Tools that listen take longer than many applications wait: whoever makes the same call again gets the answer to the first
 * one, and not what there is left to do.
 */

import { get, useStore } from '#window/state/store.ts';
import { type Args, type Call, project, type ToolOutcome } from './tool.ts';

const asked = new Map<string, Promise<ToolOutcome>>();

/** How long an answer is kept for whoever had given up waiting for it, in milliseconds. */
const KEPT = 60_000;

/** Has `make` answer a call, unless the same one is being answered, or was and hasn't been undone. */
export function answerOnce(args: Args, call: Call, make: () => Promise<ToolOutcome>): Promise<ToolOutcome> {
  const key = JSON.stringify([project().id, args]);
  const known = asked.get(key);
  if (known) return known;

  const answer = make();
  asked.set(key, answer);
  const forget = () => {
    if (asked.get(key) === answer) asked.delete(key);
  };
  answer.then(() => {
    const step = get().past.at(-1);
    if (!call.hasActed() || !step) {
      forget();
      return;
    }
    // After an undo, the next edit puts the same project among the steps again.
    const stop = useStore.subscribe(({ past }, before) => {
      if (past !== before.past && !past.includes(step)) forget();
    });
    setTimeout(() => {
      stop();
      forget();
    }, KEPT);
  }, forget);
  return answer;
}
