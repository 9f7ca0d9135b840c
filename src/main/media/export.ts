/**
 * Exports: one ffmpeg each, which takes the window's frames, mixes the sounds and writes the video. It works in an
 * unfinished folder beside the target, so that what is there stays as it is until the new file is whole.
 */

import { randomUUID } from 'node:crypto';
import { mkdir, rename, stat, writeFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { Writable } from 'node:stream';
import type { ExportJob, ExportResult } from '#shared/media.ts';
import { fileExists, finish, inOrder, makeBeside } from '../wholeFile.ts';
import { exportArgs, exportGraph, loudnessArgs, loudnessGraph, mixSounds } from './exportArgs.ts';
import { FFMPEG, ffmpegFeatures, type RunResult, run, start, succeeded } from './programs.ts';

type Encoder = {
  frames: Writable | null;
  ended: Promise<RunResult>;
  /** Whether the last frame went in. */
  sent: Promise<boolean>;
};

type Session = {
  stop: AbortController;
  encoder: Promise<Encoder>;
  /** Never rejects; once it is there, the encoder has ended and nothing unfinished is left. */
  result: Promise<ExportResult>;
};

const NOT_FOUND = 'export session not found';

const sessions = new Map<string, Session>();

/** Answers with the export's id once its encoder waits for frames. */
export async function exportStart(job: ExportJob): Promise<string> {
  await refuseTarget(job);
  const id = randomUUID();
  const stop = new AbortController();
  let begin: (encoder: Encoder) => void = () => {};
  const encoder = new Promise<Encoder>((resolve) => {
    begin = resolve;
  });
  const result = encode(job, stop.signal, begin);
  sessions.set(id, { stop, encoder, result });
  const failed = await Promise.race([encoder.then(() => null), result]);
  if (!failed) return id;
  sessions.delete(id);
  throw new Error(failed.error);
}

/** Answers as soon as the frame before has gone in, so that the next is drawn while this one is taken. */
export async function exportFrame(id: string, pixels: Uint8Array): Promise<void> {
  const encoder = await sessions.get(id)?.encoder;
  if (!encoder) throw new Error(NOT_FOUND);
  const { frames } = encoder;
  if (!(await encoder.sent) || !frames?.writable) throw new Error(reasonOf(await encoder.ended));
  encoder.sent = new Promise((resolve) => {
    frames.write(pixels, (error) => resolve(!error));
  });
}

export async function exportFinish(id: string): Promise<ExportResult> {
  const session = sessions.get(id);
  if (!session) return { ok: false, outPath: '', error: NOT_FOUND };
  const { frames } = await session.encoder;
  frames?.end();
  const result = await session.result;
  sessions.delete(id);
  return result;
}

export async function exportCancel(id: string): Promise<void> {
  const session = sessions.get(id);
  if (!session) return;
  session.stop.abort();
  await session.result;
  sessions.delete(id);
}

/** Cancels every export. */
export async function stopExports(): Promise<void> {
  await Promise.all([...sessions.keys()].map(exportCancel));
}

/** An export may replace an older one, but neither a folder nor anything that the project is made of. */
async function refuseTarget({ codec, outPath, sources, audio }: ExportJob): Promise<void> {
  // Any other problem, such as a name that is too long, is better met now than when all is encoded.
  const target = await stat(outPath, { bigint: true }).catch((error: NodeJS.ErrnoException) => {
    if (error.code === 'ENOENT') return null;
    throw error;
  });
  if (!target || codec === 'png') return;
  if (target.isDirectory()) throw new Error(`“${basename(outPath)}” is a folder`);
  const media = new Set([...sources, ...audio.map((sound) => sound.path)]);
  const files = await Promise.all([...media].map((path) => stat(path, { bigint: true }).catch(() => null)));
  if (files.some((file) => file?.dev === target.dev && file.ino === target.ino)) throw new Error('target-in-project');
}

/** Makes the whole export; `begin` is given the encoder as soon as it takes frames. */
async function encode(job: ExportJob, signal: AbortSignal, begin: (encoder: Encoder) => void): Promise<ExportResult> {
  try {
    const outPath = await makeBeside(job.outPath, async (folder) => {
      const output = join(folder, 'output');
      await mkdir(job.codec === 'png' ? output : folder, { recursive: true });
      const encoder = await startEncoder(job, output, join(folder, 'graph.txt'), signal);
      begin(encoder);
      const end = await encoder.ended;
      if (!succeeded(end) || !encoder.frames?.writableEnded) throw new Error(reasonOf(end));
      signal.throwIfAborted();
      return place(job, output);
    });
    return { ok: true, outPath };
  } catch (error) {
    const reason = error instanceof Error ? error.message : String(error);
    return { ok: false, outPath: job.outPath, error: signal.aborted ? 'cancelled' : reason };
  }
}

async function startEncoder(job: ExportJob, output: string, graphFile: string, signal: AbortSignal): Promise<Encoder> {
  const ffmpeg = await ffmpegFeatures();
  let gain: number | null = null;
  if (job.loudness !== null && job.audio.length > 0) {
    const mix = mixSounds(job, null);
    await writeFile(graphFile, loudnessGraph(mix));
    const { stderr } = await run(FFMPEG, loudnessArgs(mix, graphFile, ffmpeg), { signal });
    gain = gainTo(job.loudness, stderr);
  }

  const mix = mixSounds(job, gain);
  await writeFile(graphFile, exportGraph(job, mix));
  const { stdin, ended } = start(FFMPEG, exportArgs(job, mix, graphFile, output, ffmpeg), { signal });
  return { frames: stdin, ended, sent: Promise.resolve(true) };
}

/** The gain in dB that brings the measured mix to the target, null when nothing can be heard or measured. */
function gainTo(target: number, log: string): number | null {
  // The last one: ffmpeg also prints a result for its first look at the filters.
  const measured = Number(/.*Integrated loudness:\s+I:\s+(\S+) LUFS/s.exec(log)?.[1]);
  return measured > -70 ? target - measured : null;
}

function reasonOf({ code, stderr }: RunResult): string {
  return stderr.trim() || `ffmpeg exited with ${code}`;
}

/** Gives the finished export its name; a folder of pictures takes the first free one. */
async function place({ codec, outPath }: ExportJob, output: string): Promise<string> {
  if (codec !== 'png') {
    await finish(output, outPath);
    return outPath;
  }
  const name = outPath.replace(/\.[a-z0-9]+$/i, '');
  return inOrder(name, async () => {
    let folder = name;
    for (let n = 2; await fileExists(folder); n++) folder = `${name} ${n}`;
    await rename(output, folder);
    return folder;
  });
}
