/** A stand-in for whisper-cli, which hears the same words in every file. Install it before the program starts. */

import { chmodSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { folder } from './program.mjs';

/**
 * It hears a word every `pace` seconds, up to `length` seconds.
 * @param {number} length @param {number} pace @param {(index: number) => string} wordAt
 */
export function installRecogniser(length, pace, wordAt) {
  const transcription = Array.from({ length: length / pace }, (_, i) => {
    const text = ` ${wordAt(i)}`;
    const from = i * pace * 1000;
    return { text, offsets: { from, to: from + 300 }, tokens: [{ text, t_dtw: from / 10 + 12, p: 1 }] };
  });
  writeFileSync(join(folder, 'heard.json'), JSON.stringify({ transcription }));
  const program = `#!/usr/bin/env node
const out = process.argv[process.argv.indexOf('-of') + 1];
require('node:fs').copyFileSync(${JSON.stringify(join(folder, 'heard.json'))}, out + '.json');
`;
  mkdirSync(join(folder, 'bin'));
  writeFileSync(join(folder, 'bin', 'whisper-cli'), program);
  chmodSync(join(folder, 'bin', 'whisper-cli'), 0o755);
  process.env.PATH = `${join(folder, 'bin')}:${process.env.PATH}`;
  mkdirSync(join(folder, 'data', 'models'), { recursive: true });
  writeFileSync(join(folder, 'data', 'models', 'ggml-large-v3-turbo-q5_0.bin'), 'lmgg');
}
