/** Downloads the speech model into the program's resources, with the program's own code for it. */

import { mkdir, rename } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { setFolders } from '#main/folders.ts';
import type { SpeechModelState } from '#shared/media.ts';

const resources = fileURLToPath(new URL('../resources', import.meta.url));
/** The part that has arrived is kept here. */
const work = fileURLToPath(new URL('../.cache/speech', import.meta.url));

setFolders({ data: work, resources });
// It looks for outside programs as it loads, in the folders just set.
const { getSpeechModel, speechModel } = await import('#main/speech/model.ts');

const PROBLEMS: Record<NonNullable<SpeechModelState['error']>, string> = {
  network: 'The model didn’t come down whole. Run this again to carry on.',
  space: 'There isn’t enough free space for the model.',
  damaged: 'The model arrived damaged. Run this again.',
};

function arrival(): Promise<SpeechModelState> {
  let percent = 0;
  return new Promise((resolve) => {
    getSpeechModel((state) => {
      if (!state.busy) {
        if (percent > 0) console.log();
        return resolve(state);
      }
      percent = Math.floor((100 * state.received) / state.bytes);
      if (percent > 0) process.stdout.write(`\rBringing the model… ${percent} %`);
    });
  });
}

export async function bringModel(): Promise<void> {
  if (!(await speechModel())) {
    const { error } = await arrival();
    if (error) throw new Error(PROBLEMS[error]);
  }
  const path = await speechModel();
  if (!path?.startsWith(work)) return;
  const place = join(resources, 'whisper', basename(path));
  await mkdir(dirname(place), { recursive: true });
  await rename(path, place);
}
