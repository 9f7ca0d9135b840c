/** The one table of what the assistant can do. Models, other applications and the window's runner all read it. */

import { TOOL_AR } from './labels.ts';
import { TIMELINE_ROWS } from './rows/timeline.ts';
import type { ToolDef } from './schema.ts';

const ROWS = new Map([...TIMELINE_ROWS].map((row) => [row.name, row]));

/** In the order in which models are offered them. */
export const AI_TOOLS: readonly ToolDef[] = Object.keys(TOOL_AR).flatMap((name) => ROWS.get(name) ?? []);

export function aiTool(name: string): ToolDef | undefined {
  return ROWS.get(name);
}
