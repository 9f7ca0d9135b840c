/** Why there is no film, in words for the user. */

import type { ExportProblem } from '#shared/exportFailure.ts';
import type { TextKey } from '#window/i18n/index.ts';

export const PROBLEMS: Record<ExportProblem, TextKey> = {
  busy: 'exportBusy',
  'clean-failed': 'cleanFailedExport',
  'cloud-not-ready': 'cloudNotReady',
  'matte-not-ready': 'matteNotReady',
  'track-not-ready': 'trackNotReady',
  'file-gone': 'exportFileGone',
  'file-unreadable': 'exportFileUnreadable',
  'target-in-project': 'exportOverSource',
  'target-is-folder': 'exportIntoFolder',
  'name-too-long': 'exportLongName',
  'no-space': 'exportNoSpace',
  'not-writable': 'exportNoWrite',
  'no-encoder': 'exportNoEncoder',
  'no-codec': 'exportNoCodec',
  'encoder-died': 'exportEncoderDied',
  'too-large': 'exportTooLarge',
  'no-gpu': 'noGraphics',
  failed: 'exportStopped',
};
