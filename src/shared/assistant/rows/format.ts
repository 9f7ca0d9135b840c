/** The tool for the size and the rate of the film's frames. */

import { choice, NUM, type ToolRows } from '../schema.ts';

export const FORMAT_ROWS = {
  set_project: {
    ar: 'غيّر مقاس الكادر',
    description:
      "Set the film's frame size and frame rate: an aspect (with the short side kept, or the other side following the width or height given), or a width and height in pixels. Titles, cards, captions and logos go along with the frame. So do videos and photos that were enlarged to fill it; the others keep their scale, which is 1 where they are fitted whole. cropped names those of which less is seen now, with the shares of their width and height that lie outside, and black_around those with black beside them: set_clip mends both. Look at a frame afterwards.",
    properties: { aspect: choice(['9:16', '16:9', '1:1', '4:5']), width: NUM, height: NUM, fps: NUM },
    needsMore: true,
  },
} satisfies ToolRows;
