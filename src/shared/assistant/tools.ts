/** The one table of what the assistant can do. Models, other applications and the window's runner all read it. */

import { CATALOGUE_ROWS } from './rows/catalogue.ts';
import { FACES_ROWS } from './rows/faces.ts';
import { FINISHING_ROWS } from './rows/finishing.ts';
import { GRAPHICS_ROWS } from './rows/graphics.ts';
import { LAYOUTS_ROWS } from './rows/layouts.ts';
import { LINKS_ROWS } from './rows/links.ts';
import { NODES_ROWS } from './rows/nodes.ts';
import { REFERENCES_ROWS } from './rows/references.ts';
import { SOUND_ROWS } from './rows/sound.ts';
import { SPEECH_ROWS } from './rows/speech.ts';
import { SUBJECT_ROWS } from './rows/subject.ts';
import { TEXT_LOOK_ROWS } from './rows/textLook.ts';
import { TIMELINE_ROWS } from './rows/timeline.ts';
import type { ToolDef, ToolRow, ToolRows } from './schema.ts';

/** In the order in which models are offered them. */
const ROWS = {
  ...TIMELINE_ROWS,
  ...CATALOGUE_ROWS,
  ...SPEECH_ROWS,
  ...GRAPHICS_ROWS,
  ...FACES_ROWS,
  ...LAYOUTS_ROWS,
  ...SOUND_ROWS,
  ...SUBJECT_ROWS,
  ...FINISHING_ROWS,
  ...LINKS_ROWS,
  ...NODES_ROWS,
  ...TEXT_LOOK_ROWS,
  ...REFERENCES_ROWS,
};

export type ToolName = keyof typeof ROWS;

export function aiTool(name: string): ToolRow | undefined {
  const rows: ToolRows = ROWS;
  return Object.hasOwn(rows, name) ? rows[name] : undefined;
}

export const AI_TOOLS: readonly ToolDef[] = Object.entries<ToolRow>(ROWS).map(
  ([name, { description, properties = {}, required }]) => ({
    name,
    description,
    inputSchema: { type: 'object', properties, ...(required && { required }) },
  }),
);
