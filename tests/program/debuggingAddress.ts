import type { ChildProcess } from 'node:child_process';
import { createInterface } from 'node:readline';

/**
 * Returns the debugging address of a program that was just started. Rejects with its last output when it ends before
 * that.
 */
export function debuggingAddress({ stdout }: ChildProcess): Promise<string> {
  return new Promise((resolve, reject) => {
    let last = '';
    createInterface({ input: stdout! })
      .on('line', (line) => {
        last = line;
        if (line.startsWith('debugging address ')) resolve(line.slice('debugging address '.length));
      })
      .on('close', () => reject(new Error(`The program has ended. It said: ${last}`)));
  });
}
