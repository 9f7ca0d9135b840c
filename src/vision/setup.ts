/** Sets the program's folders for modules of the host that are used here (#main/…). Load it before them. */

import { fileURLToPath } from 'node:url';
import { setFolders } from '#main/folders.ts';

export const resources = fileURLToPath(new URL('../../resources', import.meta.url));

setFolders({ data: '', resources });
