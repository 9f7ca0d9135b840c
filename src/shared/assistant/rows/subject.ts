/** The tools that know who and what is in the picture: cutting out, following, holding still and retouching. */

import { CLIP, choice, NUM, num, SHARE, SWITCH, str, type ToolDef, tool } from '../schema.ts';

const VIDEO = str('video clip');

export const SUBJECT_ROWS: readonly ToolDef[] = [
  tool(
    'pin_to_surface',
    "Pin a clip (a picture, a video, a text) onto a flat surface in the video under it — a screen, a sign, a wall — whose four corners are followed through the video and the clip drawn onto them in perspective. Corners as fractions of the video's picture (0,0 top-left): top-left, top-right, bottom-right, bottom-left, seen at the playhead (seek first). off: true unpins.",
    {
      clip_id: str('the clip to pin'),
      corners: { type: 'array', items: NUM, description: 'eight numbers: x and y of the four corners' },
      video_id: str('the video clip with the surface (default: the one under it)'),
      off: SWITCH,
    },
    ['clip_id'],
  ),
  tool(
    'retouch_face',
    'Retouch the face in a video clip, following it as it moves (each amount 0..1): bigger eyes, brighter eyes, whiter teeth, a colour on the lips, a slimmer face, a smaller nose; off: true takes it all off. The first time the face is read through the clip, which takes a moment.',
    {
      clip_id: str('a video clip with a face'),
      eyes: NUM,
      eye_light: NUM,
      teeth: NUM,
      lips: NUM,
      slim: NUM,
      nose: NUM,
      lip_color: str('#rrggbb'),
      off: SWITCH,
    },
    ['clip_id'],
  ),
  tool(
    'cut_out',
    'Remove the background of a video or picture clip, keeping the people (person) or the main subject (subject); null puts the background back. Worked out on this computer, can take a while.',
    { clip_id: CLIP, keep: { type: ['string', 'null'], enum: ['person', 'subject', null] } },
    ['clip_id', 'keep'],
  ),
  tool(
    'chroma_key',
    'Take out a green or blue screen (color "green", "blue" or #rrggbb); off takes the key away.',
    { clip_id: CLIP, color: str('green, blue or #rrggbb'), strength: SHARE, off: SWITCH },
    ['clip_id'],
  ),
  tool(
    'behind_person',
    'Put a layer (text, icon, picture…) behind the person of the video under it, so the person stands in front of it.',
    {
      clip_id: str('the layer'),
      on: { type: 'boolean', description: 'put it behind (true) or bring it back in front (false)' },
    },
    ['clip_id', 'on'],
  ),
  tool(
    'follow_face',
    'Make a layer (text, icon, sticker) follow the face in the video under it; off stops it. The face is tracked on this computer.',
    { clip_id: str('the layer that follows'), off: SWITCH },
    ['clip_id'],
  ),
  tool(
    'lock_face',
    'Keep the face of a video clip in place in the frame (centre, or steady where it is), the picture moving round it and zoomed just enough to hide its edges; off stops it.',
    { clip_id: VIDEO, mode: choice(['centre', 'steady']), smooth: SHARE, off: SWITCH },
    ['clip_id'],
  ),
  tool(
    'skin',
    'Face and skin: smooth and brighten the skin of the people in a video or picture clip (the skin tone is measured on their faces on this computer; eyes, lips, hair, clothes and background are left alone). smooth and brighten are 0..1; off takes it away.',
    { clip_id: CLIP, smooth: num('0..1 (default 0.5)'), brighten: num('0..1 (default 0.2)'), off: SWITCH },
    ['clip_id'],
  ),
  tool(
    'stabilise',
    "Take the shake out of a hand-held video clip: the camera's movement is measured on this computer and the picture follows a smoothed path (wanted moves stay), zoomed just enough to hide its edges. strength 0..1 (default 0.5); off stops it.",
    { clip_id: VIDEO, strength: SHARE, off: SWITCH },
    ['clip_id'],
  ),
];
