/** Why an export failed, in words for the user. */

import type { TextKey } from '#window/i18n/index.ts';

/** What an export refuses to begin with: the words say it all. */
const REFUSALS: readonly (readonly [sign: RegExp, text: TextKey])[] = [
  [/cloud-not-ready/, 'cloudNotReady'],
  [/matte-not-ready/, 'matteNotReady'],
  [/track-not-ready/, 'trackNotReady'],
  [/clean-failed/, 'cleanFailedExport'],
  [/target-in-project/, 'exportOverSource'],
  [/another export/i, 'exportBusy'],
];

/** What goes wrong on the way, told by the system's own messages or the encoder's. */
const FAILURES: readonly (readonly [sign: RegExp, text: TextKey])[] = [
  [/no space left|disk quota exceeded|not enough space/i, 'exportNoSpace'],
  [/permission denied|operation not permitted|read-only file system/i, 'exportNoWrite'],
  [/” is gone$/, 'exportFileGone'],
  [/ffmpeg(\.exe)? ENOENT/, 'exportNoEncoder'],
  [/ffmpeg exited/, 'exportEncoderDied'],
];

export type ExportProblem = {
  text: TextKey;
  /** What the host said. */
  details: string | null;
};

export function problemOf(error: string): ExportProblem {
  const refusal = REFUSALS.find(([sign]) => sign.test(error));
  if (refusal) return { text: refusal[1], details: null };
  const failure = FAILURES.find(([sign]) => sign.test(error));
  return { text: failure?.[1] ?? 'exportStopped', details: error };
}
