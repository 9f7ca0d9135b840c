/** The one way to run the assistant's tools, for the chat and for other applications alike. */

import { aiTool, type ToolName } from '#shared/assistant/tools.ts';
import { isRecord } from '#shared/shape.ts';
import { readArgs } from './arguments.ts';
import { type Caller, isOutdated } from './known.ts';
import { type Args, entry, fail, project, released, startCall, type Tool, type ToolOutcome, textsOf } from './tool.ts';
import { CATALOGUE } from './tools/catalogue.ts';
import { CLIPS } from './tools/clips.ts';
import { EXPORTING } from './tools/exporting.ts';
import { FORMAT } from './tools/format.ts';
import { LAYOUTS } from './tools/layouts.ts';
import { LINKS } from './tools/links.ts';
import { MEDIA } from './tools/media.ts';
import { MOTION } from './tools/motion.ts';
import { NODES } from './tools/nodes.ts';
import { PIECES } from './tools/pieces.ts';
import { REFERENCES } from './tools/references.ts';
import { SOUND } from './tools/sound.ts';
import { SPEECH } from './tools/speech.ts';
import { SUBJECT } from './tools/subject.ts';
import { TEXT_LOOK } from './tools/textLook.ts';
import { TIMELINE } from './tools/timeline.ts';
import { TRACKING } from './tools/tracking.ts';
import { keepDucked, toldOf } from './unseen.ts';

/** What runs each row of the table. */
export const TOOLS: Readonly<Record<ToolName, Tool>> = {
  ...TIMELINE,
  ...CATALOGUE,
  ...FORMAT,
  ...LINKS,
  ...MOTION,
  ...PIECES,
  ...LAYOUTS,
  ...MEDIA,
  ...CLIPS,
  ...EXPORTING,
  ...NODES,
  ...TEXT_LOOK,
  ...REFERENCES,
  ...SPEECH,
  ...SOUND,
  ...SUBJECT,
  ...TRACKING,
};

/** These tell how the timeline is now, or bring back one that was known. */
const RENEWING = ['get_project', 'undo', 'redo'];

/**
 * Rejects with what the model is to be told, which can then mend its arguments and call again. `stop` ends what takes long.
 */
export async function runTool(
  name: string,
  given: Args,
  caller: Caller = { known: null },
  stop?: AbortSignal,
): Promise<ToolOutcome> {
  const tool = entry<Tool>(TOOLS, name) ?? fail(`unknown tool ${name}`);
  const { args, unused } = readArgs(aiTool(name)!, given);
  await released();
  if (name !== 'get_project' && isOutdated(caller))
    fail('the person has changed the timeline, and the times you know are wrong: call get_project first');
  const film = project();
  caller.known ??= film;
  const call = startCall(caller, stop);
  const outcome = await tool(args, call);
  if (RENEWING.includes(name)) caller.known = project();
  const { result } = outcome;
  if (call.hasActed()) await keepDucked(film, call);
  if (!isRecord(result)) return outcome;
  const told = call.hasActed() && toldOf(film, args);
  const { not_used = [], ...answer } = result;
  const left = [...unused, ...textsOf(not_used)];
  return { ...outcome, result: { ...told, ...answer, ...(left.length > 0 && { not_used: left }) } };
}
