/** Ends the programs that the host has started when the host itself is killed, and can't do it any more. */

import { type ChildProcess, spawn } from 'node:child_process';
import type { Writable } from 'node:stream';

/**
 * A shell that is told the ids of all that run, in a line, whenever they change. When nobody is left to tell it, it asks
 * them to end, and kills those that haven't after some seconds.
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
  // Windows does it by itself.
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

/** In a group of its own, so that what ends the host's doesn't end it too. */
function startWatcher(): Writable {
  const shell = spawn('/bin/sh', ['-c', WATCH], { detached: true, stdio: ['pipe', 'ignore', 'ignore'] });
  shell.on('error', () => {});
  shell.unref();
  const { stdin } = shell;
  stdin.on('error', () => {});
  // The host may end although this is open.
  if ('unref' in stdin && typeof stdin.unref === 'function') stdin.unref();
  return stdin;
}
