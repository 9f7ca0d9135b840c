/** The tools for shared links. */

import { str, strList, type ToolRows } from '../schema.ts';

const LINK_ARG = str('the link');

export const LINK_ROWS = {
  list_link: {
    ar: 'شاف اللي في اللينك',
    description:
      'What a shared link holds: a Google Drive folder or file, a Dropbox file, or a direct address. Nothing is downloaded.',
    properties: { url: LINK_ARG },
    required: ['url'],
    isSlow: true,
    opensLink: true,
  },
  import_from_link: {
    ar: 'جاب ملفات من اللينك',
    description:
      'Put the media files of a shared link in the media, all of them or only the named ones. They can be used on the timeline at once while each one downloads once in the background; export waits until they are whole. Returns their media ids.',
    properties: { url: LINK_ARG, names: strList('only these file names (default: every media file in the link)') },
    required: ['url'],
    isSlow: true,
    opensLink: true,
  },
} satisfies ToolRows;
