/** The one table of what the assistant can do. Models, other applications and the window's runner all read it. */

import { CATALOGUE_ROWS } from './rows/catalogue.ts';
import { CLIP_ROWS } from './rows/clips.ts';
import { EXPORT_ROWS } from './rows/exporting.ts';
import { FORMAT_ROWS } from './rows/format.ts';
import { LAYOUT_ROWS } from './rows/layouts.ts';
import { LINK_ROWS } from './rows/links.ts';
import { MEDIA_ROWS } from './rows/media.ts';
import { MOTION_ROWS } from './rows/motion.ts';
import { NODE_ROWS } from './rows/nodes.ts';
import { PIECE_ROWS } from './rows/pieces.ts';
import { REFERENCE_ROWS } from './rows/references.ts';
import { SOUND_ROWS } from './rows/sound.ts';
import { SPEECH_ROWS } from './rows/speech.ts';
import { SUBJECT_ROWS } from './rows/subject.ts';
import { TEXT_ROWS } from './rows/text.ts';
import { TIMELINE_ROWS } from './rows/timeline.ts';
import { TRACKING_ROWS } from './rows/tracking.ts';
import type { ToolDef, ToolRow, ToolRows } from './schema.ts';

/** All tools, in the order in which models are offered them. */
const NAMES = [
  'get_project',
  'list_media',
  'import_media',
  'add_media_clip',
  'add_text',
  'move_clip',
  'trim_clip',
  'split_clip',
  'delete_clips',
  'cut_time',
  'set_clip',
  'edit_text',
  'set_color',
  'list_looks',
  'set_transition',
  'get_speech',
  'add_marker',
  'seek',
  'undo',
  'redo',
  'export_video',
  'list_effects',
  'search_icons',
  'add_captions',
  'clean_cut',
  'add_text_template',
  'set_animation',
  'apply_motion',
  'set_keyframes',
  'add_icon',
  'add_ui_piece',
  'pin_to_surface',
  'retouch_face',
  'zoom_on_words',
  'set_photo_frame',
  'add_carousel',
  'add_split_screen',
  'add_glass',
  'add_text3d',
  'add_sound_effect',
  'set_audio',
  'get_beats',
  'cut_out',
  'chroma_key',
  'behind_person',
  'follow_face',
  'lock_face',
  'set_project',
  'add_adjustment_layer',
  'skin',
  'stabilise',
  'close_gaps',
  'list_link',
  'import_from_link',
  'get_color_nodes',
  'add_color_node',
  'set_color_node',
  'arrange_color_nodes',
  'copy_color_nodes',
  'set_text_look',
  'list_references',
  'match_reference',
  'auto_balance',
  'look_at',
] as const;

export type ToolName = (typeof NAMES)[number];

const ROWS: Readonly<Record<ToolName, ToolRow>> = {
  ...CATALOGUE_ROWS,
  ...CLIP_ROWS,
  ...EXPORT_ROWS,
  ...FORMAT_ROWS,
  ...LAYOUT_ROWS,
  ...LINK_ROWS,
  ...MEDIA_ROWS,
  ...MOTION_ROWS,
  ...NODE_ROWS,
  ...PIECE_ROWS,
  ...REFERENCE_ROWS,
  ...SOUND_ROWS,
  ...SPEECH_ROWS,
  ...SUBJECT_ROWS,
  ...TEXT_ROWS,
  ...TIMELINE_ROWS,
  ...TRACKING_ROWS,
};

export function aiTool(name: string): ToolRow | undefined {
  const rows: ToolRows = ROWS;
  return Object.hasOwn(rows, name) ? rows[name] : undefined;
}

export const AI_TOOLS: readonly ToolDef[] = NAMES.map((name) => {
  const { description, properties = {}, required } = ROWS[name];
  return { name, description, inputSchema: { type: 'object', properties, ...(required && { required }) } };
});
