/** Ends the programs that the host has started if the host itself is killed. */

import { type ChildProcess, spawn } from 'node:child_process';
import type { Writable } from 'node:stream';

/**
 * A shell script that reads lines with the ids of all running programs. Its input ends when the host does. It then asks
 * the programs to end, and kills those that still run after some seconds.
 */
const WATCH = `
running= left=
while read -r ids; do running=$ids; done
for id in $running; do kill $id && left="$left $id"; done
[ -z "$left" ] || { sleep 3; kill -9 $left; }
`;

const running = new Set<number>();
let watcher: Writable | null = null;

export function endWithHost(child: ChildProcess): void {
  const { pid } = child;
  // Windows ends them by itself.
  if (!pid || process.platform === 'win32') return;
  watcher ??= startWatcher();
  const tell = () => watcher?.write(`${[...running].join(' ')}\n`);
  running.add(pid);
  tell();
  child.once('exit', () => {
    running.delete(pid);
    tell();
  });
}

/** The shell gets a process group of its own, so that it isn't killed together with the host. */
function startWatcher(): Writable {
  const shell = spawn('/bin/sh', ['-c', WATCH], { detached: true, stdio: ['pipe', 'ignore', 'ignore'] });
  shell.on('error', () => {});
  shell.unref();
  const { stdin } = shell;
  stdin.on('error', () => {});
  // It doesn't keep the host from ending.
  if ('unref' in stdin && typeof stdin.unref === 'function') stdin.unref();
  return stdin;
}
