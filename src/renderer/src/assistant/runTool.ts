/** The one way to run the assistant's tools, for the chat and for other applications alike. */

import { aiTool, type ToolName } from '#shared/assistant/tools.ts';
import { isRecord } from '#shared/shape.ts';
import { readArgs } from './arguments.ts';
import { type Args, entry, fail, project, released, startCall, type Tool, type ToolOutcome } from './tool.ts';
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

/**
 * Rejects with what the model is to be told, which can then mend its arguments and call again. `stop` ends what takes long.
 */
export async function runTool(name: string, given: Args, stop?: AbortSignal): Promise<ToolOutcome> {
  const tool = entry<Tool>(TOOLS, name) ?? fail(`unknown tool ${name}`);
  const { args, unused } = readArgs(aiTool(name)!, given);
  const call = startCall(stop);
  await call.wait(released());
  const film = project();
  const outcome = await tool(args, call);
  const { result } = outcome;
  if (call.hasActed()) await keepDucked(film, call);
  if (!isRecord(result)) return outcome;
  const told = { ...(call.hasActed() && toldOf(film)), ...(unused.length > 0 && { not_used: unused }) };
  return { ...outcome, result: { ...result, ...told } };
}
