/**
 * Everything that the user made and the disk hasn't taken yet. The end of the program (quit.ts) saves or rescues it.
 */

import { basename } from 'node:path';
import { unsavedData, writeData } from './dataFiles.ts';
import { saveProject, unsavedProject } from './projects.ts';
import { takeBackRecording, unsavedRecordings } from './recordings.ts';
import type { UnsavedFile } from './wholeFile.ts';

type Kind = {
  unsaved: () => UnsavedFile[];
  /** Saves a file that `rescue.ts` kept elsewhere at the end of the last run. */
  takeBack: (path: string, content: Buffer) => Promise<void>;
  /** The message for the user. */
  notice: string;
};

const idOf = (path: string) => basename(path, '.json');

/** One row for each kind of file, under the name of its folder. */
export const UNSAVED_KINDS: Record<string, Kind> = {
  projects: {
    unsaved: unsavedProject,
    takeBack: (path, json) => saveProject({ id: idOf(path), json }),
    notice: 'آخر تعديلات المشروع ماتحفظتش\nThe last changes of the project are not saved',
  },
  recordings: {
    unsaved: unsavedRecordings,
    takeBack: takeBackRecording,
    notice: 'آخر تسجيل صوت لسه ماتحفظش\nThe last voice recording is not saved yet',
  },
  data: {
    unsaved: unsavedData,
    takeBack: (path, text) => writeData(idOf(path), text.toString()),
    notice: 'آخر تعديلات مكتبتك ماتحفظتش\nThe last changes of your library are not saved',
  },
};

export type Refused = UnsavedFile & Pick<Kind, 'notice'> & { reason: string };

/** Tries once more to save everything, and returns what the disk still refuses. */
export async function saveUnsaved(): Promise<Refused[]> {
  const refused: Refused[] = [];
  for (const { unsaved, notice } of Object.values(UNSAVED_KINDS)) {
    for (const file of unsaved()) {
      await file.save().catch((error) => refused.push({ ...file, notice, reason: error.message }));
    }
  }
  return refused;
}
