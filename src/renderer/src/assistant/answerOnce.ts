/**
 * Answers a repeated tool call with the first call's answer. Tools that listen to speech take longer than many
 * applications wait, and these then make the same call again.
 */

import { get, useStore } from '#window/state/store.ts';
import { type Args, type Call, project, type ToolOutcome } from './tool.ts';

const asked = new Map<string, Promise<ToolOutcome>>();

/** How long an answer is kept for an application that gave up waiting, in milliseconds. */
const KEPT = 60_000;

/** Answers a call with `make`, unless the same call is running, or was answered lately and hasn't been undone. */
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
    // Forgotten as soon as the step is undone: the next edit can put the same project among the steps again.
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
