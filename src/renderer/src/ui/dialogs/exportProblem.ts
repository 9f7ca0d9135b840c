/** The texts that say why an export has failed. */

import type { ExportProblem } from '#shared/exportFailure.ts';
import type { TextKey } from '#window/i18n/index.ts';
import { isHelperBusy } from '#window/jobs/tracking/helperJobs.ts';
import { get } from '#window/state/store.ts';

const PROBLEMS: Record<ExportProblem, TextKey> = {
  busy: 'exportBusy',
  'clean-failed': 'cleanFailedExport',
  'cloud-not-ready': 'cloudNotReady',
  'link-ended': 'linkEndedExport',
  'matte-not-ready': 'matteNotReady',
  'track-not-ready': 'trackNotReady',
  'file-gone': 'exportFileGone',
  'file-unreadable': 'exportFileUnreadable',
  'target-in-project': 'exportOverSource',
  'target-is-folder': 'exportIntoFolder',
  'name-too-long': 'exportLongName',
  'no-space': 'exportNoSpace',
  'drive-limit': 'exportDriveLimit',
  'not-writable': 'exportNoWrite',
  'no-encoder': 'exportNoEncoder',
  'no-codec': 'exportNoCodec',
  'encoder-died': 'exportEncoderDied',
  'too-large': 'exportTooLarge',
  'no-gpu': 'noGraphics',
  failed: 'exportStopped',
};

/** The texts for when the missing file isn't being made any more: waiting would be no help. */
const NOT_MADE: Partial<Record<ExportProblem, TextKey>> = {
  'matte-not-ready': 'matteNotMade',
  'track-not-ready': 'trackNotMade',
};

/** The text for a problem, as things stand now. */
export function problemText(error: ExportProblem): TextKey {
  return (!isHelperBusy(get()) && NOT_MADE[error]) || PROBLEMS[error];
}
