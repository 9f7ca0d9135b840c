/** The tool that exports the film. */

import { choice, num, str, type ToolRows } from '../schema.ts';

export const EXPORT_ROWS = {
  export_video: {
    ar: 'صدّر فيديو',
    description:
      'Export the timeline (or a part of it) to a file. format: mp4 (H.264, the default), hevc, prores4444 (a .mov file with a transparent background) or png (a folder of transparent pictures). Returns the path written: a film that was exported there since the program was started is replaced, so give another path to keep both; any other file there stays, and the film gets another name. Can take a while: the same call made again waits for the film that is being made, and returns its path.',
    properties: {
      path: str('absolute path of the file (or folder for png) to write'),
      format: choice(['mp4', 'hevc', 'prores4444', 'png']),
      start: num('timeline seconds'),
      end: num('timeline seconds'),
      height: num('output short side in pixels (default: the project size)'),
    },
    required: ['path'],
    isSlow: true,
    onlyShows: true,
  },
} satisfies ToolRows;
