/** The one table of what the assistant can do. Models, other applications and the window's runner all read it. */

import { TOOL_AR } from './labels.ts';
import { CATALOGUE_ROWS } from './rows/catalogue.ts';
import { GRAPHICS_ROWS } from './rows/graphics.ts';
import { NODE_ROWS } from './rows/nodes.ts';
import { REFERENCE_ROWS } from './rows/references.ts';
import { SPEECH_ROWS } from './rows/speech.ts';
import { SUBJECT_ROWS } from './rows/subject.ts';
import { TEXT_LOOK_ROWS } from './rows/textLook.ts';
import { TIMELINE_ROWS } from './rows/timeline.ts';
import type { ToolDef } from './schema.ts';

const ROWS = new Map(
  [
    ...TIMELINE_ROWS,
    ...CATALOGUE_ROWS,
    ...GRAPHICS_ROWS,
    ...NODE_ROWS,
    ...TEXT_LOOK_ROWS,
    ...REFERENCE_ROWS,
    ...SPEECH_ROWS,
    ...SUBJECT_ROWS,
  ].map((row) => [row.name, row]),
);

/** In the order in which models are offered them. */
export const AI_TOOLS: readonly ToolDef[] = Object.keys(TOOL_AR).flatMap((name) => ROWS.get(name) ?? []);

export function aiTool(name: string): ToolDef | undefined {
  return ROWS.get(name);
}
