/** The tools that read catalogues, and those for the film's format and for shared links. */

import { choice, ids, NUM, num, str, type ToolDef, tool } from '../schema.ts';

export const EFFECT_KINDS = [
  'captions',
  'text_templates',
  'animations',
  'motions',
  'sounds',
  'ui',
  'glass',
  'text3d',
  'carousel',
  'split',
  'eases',
] as const;

const LINK = str('the link');

export const CATALOGUE_ROWS: readonly ToolDef[] = [
  tool(
    'list_effects',
    "The ids that the other tools take: captions (looks for add_captions), text_templates (the person's own saved ones for add_text_template, often none), animations (in and out moves for set_animation), motions (for apply_motion), sounds (for add_sound_effect), ui (kinds and styles for add_ui_piece), glass (for add_glass), text3d (materials and motions for add_text3d), carousel (styles for add_carousel), split (layouts for add_split_screen), eases (curves for set_keyframes). Without kind, everything.",
    { kind: choice(EFFECT_KINDS) },
  ),
  tool(
    'search_icons',
    'Find animated line icons by English words. Returns icon names for add_icon; the ones marked own_motion have a motion made for them.',
    { query: str('words to look for'), limit: num('how many (default 30)') },
    ['query'],
  ),
  tool(
    'set_project',
    "Set the film's frame size and frame rate: an aspect (with the short side kept), or a width and height in pixels.",
    { aspect: choice(['9:16', '16:9', '1:1', '4:5']), width: NUM, height: NUM, fps: NUM },
  ),
  tool(
    'list_link',
    'What a shared link holds: a Google Drive folder or file, a Dropbox file, or a direct address. Nothing is downloaded.',
    { url: LINK },
    ['url'],
  ),
  tool(
    'import_from_link',
    'Put the media files of a shared link in the media, all of them or only the named ones. They can be used on the timeline at once while each one downloads once in the background; export waits until they are whole. Returns their media ids.',
    { url: LINK, names: ids('only these file names (default: every media file in the link)') },
    ['url'],
  ),
];
