/** How the building of the program that hears speech goes. `npm start` begins it beside the editor, and names its report. */

import { readFile } from 'node:fs/promises';
import type { EngineBuild, EngineProblem } from '#shared/media.ts';
import { number, oneOf, parseJson, record, text } from '#shared/shape.ts';
import { isRunning } from '../wholeFile.ts';

const RUNNING = record<{ progress: number; builder: number }>({ progress: number, builder: number }, {});
const ENDED = record<EngineProblem>({ problem: oneOf('space', 'network', 'tools', 'failed') }, { tools: text });

/** The builder has begun by then, in seconds after the start. */
const BEGINS_WITHIN = 30;

export async function engineBuild(): Promise<EngineBuild> {
  const path = process.env.ZAVEREL_SPEECH_REPORT;
  if (!path) return { problem: 'failed' };
  const written = await readFile(path, 'utf8').catch(() => null);
  const report = parseJson(written ?? '');
  const running = RUNNING(report, new Map());
  if (running && isRunning(running.builder)) return { progress: running.progress };
  // The report is that of an earlier try.
  if (process.uptime() < BEGINS_WITHIN) return { progress: 0 };
  // The disk had no room for the report itself.
  if (written === '') return { problem: 'space' };
  return ENDED(report, new Map()) ?? { problem: 'failed' };
}
