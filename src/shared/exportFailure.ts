/**
 * Why there is no film. A failure gets its name where it happens, in the window or in the host, and keeps it until the
 * user is told.
 */

export type ExportProblem =
  /** Another export runs. */
  | 'busy'
  /** The cleaned sound of a clip can't be made. */
  | 'clean-failed'
  /** A file from a shared link is still coming. */
  | 'cloud-not-ready'
  /** The link of such a file has expired. */
  | 'link-ended'
  /** What a clip is cut out with isn't there. */
  | 'matte-not-ready'
  /** What a clip is tied to isn't tracked to its end. */
  | 'track-not-ready'
  | 'file-gone'
  | 'file-unreadable'
  /** The film would replace a file that it is made of. */
  | 'target-in-project'
  | 'target-is-folder'
  | 'name-too-long'
  | 'no-space'
  /** The drive takes no file of that size: sticks with FAT32 end at 4 GB. */
  | 'drive-limit'
  | 'not-writable'
  | 'no-encoder'
  /** The encoder is there, but can't write this format. */
  | 'no-codec'
  | 'encoder-died'
  /** The GPU can't draw frames of this size. */
  | 'too-large'
  /** WebGL isn't there, or has stopped. */
  | 'no-gpu'
  /** Any other failure: the details say more. */
  | 'failed';

type Circumstances = {
  /** The files or clips that it is about. */
  names?: string[];
  /** What the system or the encoder said. */
  details?: string;
};

export type ExportFailure = Circumstances & { ok: false; error: ExportProblem };

class ExportError extends Error {
  readonly failure: ExportFailure;

  constructor(failure: ExportFailure) {
    super(failure.error);
    this.failure = failure;
  }
}

/** The error to throw where an export can't go on. */
export function failed(error: ExportProblem, circumstances?: Circumstances): Error {
  return new ExportError({ ok: false, error, ...circumstances });
}

export function failureOf(thrown: unknown): ExportFailure {
  if (thrown instanceof ExportError) return thrown.failure;
  return { ok: false, error: 'failed', details: thrown instanceof Error ? thrown.message : String(thrown) };
}
