/** Tells the modules that are shared with the host where the program's files lie. Load it before them. */

import { fileURLToPath } from 'node:url';
import { setFolders } from '#main/folders.ts';

export const resources = fileURLToPath(new URL('../../resources', import.meta.url));

setFolders({ data: '', resources });
