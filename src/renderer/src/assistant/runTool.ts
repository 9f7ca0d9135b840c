/** The one way to run the assistant's tools, for the chat and for other applications alike. */

import { aiTool } from '#shared/assistant/tools.ts';
import { get, useStore } from '#window/state/store.ts';
import { type Args, fail, startCall, type ToolOutcome, type Tools } from './tool.ts';
import { CLIPS } from './tools/clips.ts';
import { EXPORTING } from './tools/exporting.ts';
import { MEDIA } from './tools/media.ts';
import { TIMELINE } from './tools/timeline.ts';

const TOOLS: Tools = { ...TIMELINE, ...MEDIA, ...CLIPS, ...EXPORTING };

/** Waits while the person drags something, so that no call takes it out of their hand. */
function released(): Promise<void> {
  return new Promise((resolve) => {
    if (!get().gesture) {
      resolve();
      return;
    }
    const stop = useStore.subscribe(({ gesture }) => {
      if (gesture) return;
      stop();
      resolve();
    });
  });
}

/** Rejects with what the model is to be told, which can then mend its arguments and call again. */
export async function runTool(name: string, args: Args): Promise<ToolOutcome> {
  const tool = aiTool(name) && TOOLS[name];
  if (!tool) fail(`unknown tool ${name}`);
  const call = startCall();
  await call.wait(released());
  return tool(args, call);
}
