/** The one way to run the assistant's tools, for the chat and for other applications alike. */

import { aiTool, type ToolName } from '#shared/assistant/tools.ts';
import { isRecord } from '#shared/shape.ts';
import { keepDucked } from './afterCall/ducking.ts';
import { sideEffectsOf } from './afterCall/sideEffects.ts';
import { readArgs } from './arguments.ts';
import { type Caller, expectCurrent, newCaller, noteRead, noteTold } from './caller.ts';
import {
  type Args,
  entry,
  fail,
  noted,
  project,
  startCall,
  type Tool,
  type ToolOutcome,
  textsOf,
  waitForRelease,
} from './tool.ts';
import { CATALOGUE_TOOLS } from './tools/catalogue.ts';
import { CLIP_TOOLS } from './tools/clips.ts';
import { EXPORT_TOOLS } from './tools/exporting.ts';
import { FORMAT_TOOLS } from './tools/format.ts';
import { LAYOUT_TOOLS } from './tools/layouts.ts';
import { LINK_TOOLS } from './tools/links.ts';
import { MEDIA_TOOLS } from './tools/media.ts';
import { MOTION_TOOLS } from './tools/motion.ts';
import { NODE_TOOLS } from './tools/nodes.ts';
import { PIECE_TOOLS } from './tools/pieces.ts';
import { REFERENCE_TOOLS } from './tools/references.ts';
import { SOUND_TOOLS } from './tools/sound.ts';
import { SPEECH_TOOLS } from './tools/speech.ts';
import { SUBJECT_TOOLS } from './tools/subject.ts';
import { TEXT_TOOLS } from './tools/text.ts';
import { TIMELINE_TOOLS } from './tools/timeline.ts';
import { TRACKING_TOOLS } from './tools/tracking.ts';

/** The function behind each row of `shared/assistant/rows`. */
export const TOOLS: Readonly<Record<ToolName, Tool>> = {
  ...CATALOGUE_TOOLS,
  ...CLIP_TOOLS,
  ...EXPORT_TOOLS,
  ...FORMAT_TOOLS,
  ...LAYOUT_TOOLS,
  ...LINK_TOOLS,
  ...MEDIA_TOOLS,
  ...MOTION_TOOLS,
  ...NODE_TOOLS,
  ...PIECE_TOOLS,
  ...REFERENCE_TOOLS,
  ...SOUND_TOOLS,
  ...SPEECH_TOOLS,
  ...SUBJECT_TOOLS,
  ...TEXT_TOOLS,
  ...TIMELINE_TOOLS,
  ...TRACKING_TOOLS,
};

/**
 * Runs a tool. Rejects with a message for the model, which can then correct its arguments and call again. `stop` ends
 * work that takes long.
 */
export async function runTool(
  name: string,
  given: Args,
  caller: Caller = newCaller('door'),
  stop?: AbortSignal,
): Promise<ToolOutcome> {
  const tool = entry<Tool>(TOOLS, name) ?? fail(`unknown tool ${name}`);
  const row = aiTool(name)!;
  const { args, unused, limited } = readArgs(row, given);
  await waitForRelease();
  const check = () => {
    if (!row.onlyShows) expectCurrent(caller, args);
  };
  check();
  const film = project();
  if (!caller.known.length) noteRead(caller);
  const call = startCall(caller.name, stop, check);
  const outcome = await tool(args, call);
  if (row.tellsTimes) noteRead(caller);
  const { result } = outcome;
  if (call.hasActed()) await keepDucked(film, call);
  if (!isRecord(result)) return outcome;
  const told = call.hasActed() ? sideEffectsOf(film, args) : {};
  const { not_used = [], limited_to = {}, note, ...answer } = result;
  const left = [...unused, ...textsOf(not_used)];
  const limits = { ...limited, ...(isRecord(limited_to) && limited_to) };
  const whole = {
    ...told,
    ...answer,
    ...noted([told.note, note]),
    ...(Object.keys(limits).length > 0 && { limited_to: limits }),
    ...(left.length > 0 && { not_used: left }),
  };
  if (!row.tellsTimes) noteTold(caller, film, whole);
  return { ...outcome, result: whole };
}
