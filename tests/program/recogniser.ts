/** Stands in for the program that hears speech. */

import { chmodSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { vi } from 'vitest';

/** Programs that are started with this data folder hear one of the words at the beginning of each second of every file. */
export function installRecogniser(data: string, words: readonly string[]): void {
  const heard = words.map((text, i) => {
    const times = { from: i * 1000, to: i * 1000 + 400 };
    return { text: ` ${text}`, offsets: times, tokens: [{ text: ` ${text}`, t_dtw: i * 100 + 12, p: 1 }] };
  });
  const program = `#!/usr/bin/env node
const out = process.argv[process.argv.indexOf('-of') + 1];
require('node:fs').writeFileSync(out + '.json', ${JSON.stringify(JSON.stringify({ transcription: heard }))});
`;
  const bin = join(data, 'bin');
  mkdirSync(bin, { recursive: true });
  writeFileSync(join(bin, 'whisper-cli'), program);
  chmodSync(join(bin, 'whisper-cli'), 0o755);
  vi.stubEnv('PATH', `${bin}:${process.env.PATH}`);
  mkdirSync(join(data, 'models'), { recursive: true });
  writeFileSync(join(data, 'models', 'ggml-large-v3-turbo-q5_0.bin'), 'lmgg');
}
