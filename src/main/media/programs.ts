/** Outside programs: where they are found, and the one way in which they are started and ended. */

import { type ChildProcess, type ChildProcessWithoutNullStreams, spawn } from 'node:child_process';
import { accessSync, constants, statSync } from 'node:fs';
import { constants as os, setPriority } from 'node:os';
import { delimiter, isAbsolute, join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { shipped } from '../folders.ts';
import { endWithHost } from './orphans.ts';

const SEARCH_DIRS = ['/opt/homebrew/bin', '/usr/local/bin', '/usr/bin', '/opt/local/bin'];

export const FFMPEG = locate('ffmpeg');
export const FFPROBE = locate('ffprobe');

/** The full path of a program, or its bare name when it is found nowhere. */
export function locate(name: string): string {
  const file = process.platform === 'win32' ? `${name}.exe` : name;
  const folders = [shipped('bin'), ...SEARCH_DIRS, ...(process.env.PATH ?? '').split(delimiter).filter(isAbsolute)];
  return folders.map((folder) => join(folder, file)).find(isProgram) ?? name;
}

function isProgram(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return statSync(path).isFile();
  } catch {
    return false;
  }
}

export type RunResult = {
  /** The exit code; -1 when the program didn't start or was killed. */
  code: number;
  /** Empty when `onStdout` took it. */
  stdout: Buffer;
  /** The end of what it wrote there, or why it didn't start. */
  stderr: string;
};

export type RunOptions = {
  onStdout?: (chunk: Buffer) => void;
  onStderr?: (text: string) => void;
  /** Kills the program at once. */
  signal?: AbortSignal;
  /** Kills a program that has written nothing for so long, in milliseconds: it makes no progress, and others wait. */
  idleLimit?: number;
  /** Leaves the processor to whatever else wants it. */
  background?: boolean;
  /** For a program that has programs of its own: it is asked to end, and killed only after so many milliseconds. */
  grace?: number;
  /** Besides those that the host has itself. */
  env?: Record<string, string>;
};

/** Every step of a short job takes less, on a busy machine too; in milliseconds. */
export const IDLE_LIMIT = 60_000;

const KEPT_STDERR = 8000;

/** With how each is ended. */
const running = new Map<ChildProcess, NodeJS.Signals>();
// Before what they were writing is removed.
process.prependListener('exit', () => {
  for (const [child, signal] of running) child.kill(signal);
});

/** Runs a program to its end. It never fails: what went wrong is in the result. */
export function run(program: string, args: string[], options: RunOptions = {}): Promise<RunResult> {
  const { stdin, ended } = spawnProgram(program, args, options);
  stdin?.end();
  return ended;
}

/**
 * Starts a program that is fed through its input, null when it didn't start. An error of the input is no error of the
 * host: the program's end, which never rejects, tells why.
 */
export function spawnProgram(
  program: string,
  args: string[],
  options: RunOptions = {},
): { stdin: Writable | null; stdout: Readable | null; ended: Promise<RunResult> } {
  const { signal, idleLimit, grace, env, onStdout, onStderr } = options;
  const failed = (reason: string) => ({
    stdin: null,
    stdout: null,
    ended: Promise.resolve({ code: -1, stdout: Buffer.alloc(0), stderr: reason }),
  });
  if (signal?.aborted) return failed('stopped');

  let child: ChildProcessWithoutNullStreams;
  try {
    child = spawn(program, args, { windowsHide: true, env: { ...process.env, ...env } });
  } catch (error) {
    return failed(String(error));
  }
  running.set(child, grace ? 'SIGTERM' : 'SIGKILL');
  endWithHost(child);
  if (options.background) yieldToOthers(child);

  let lastWord: ReturnType<typeof setTimeout> | undefined;
  const kill = () => {
    child.kill(running.get(child));
    if (grace) lastWord ??= setTimeout(() => child.kill('SIGKILL'), grace);
  };
  signal?.addEventListener('abort', kill);
  const idle = idleLimit === undefined ? null : setTimeout(kill, idleLimit);

  const output: Buffer[] = [];
  let log = '';
  child.stdin.on('error', () => {});
  for (const written of [child.stdout, child.stderr]) written.on('data', () => idle?.refresh());
  child.stdout.on('data', onStdout ?? ((chunk: Buffer) => output.push(chunk)));
  child.stderr.setEncoding('utf8').on('data', (text: string) => {
    log = (log + text).slice(-KEPT_STDERR);
    onStderr?.(text);
  });

  const ended = new Promise<RunResult>((resolve) => {
    const end = (code: number, stderr: string) => {
      running.delete(child);
      if (idle) clearTimeout(idle);
      clearTimeout(lastWord);
      signal?.removeEventListener('abort', kill);
      resolve({ code, stdout: Buffer.concat(output), stderr });
    };
    child.on('error', (error) => end(-1, error.message));
    child.on('close', (code) => end(code ?? -1, log));
  });
  return { stdin: child.stdin, stdout: child.stdout, ended };
}

function yieldToOthers(child: ChildProcess): void {
  try {
    if (child.pid) setPriority(child.pid, os.priority.PRIORITY_BELOW_NORMAL);
  } catch {
    // It has ended already.
  }
}
