/** What runs by itself as long as the window is open. */

import { keepMediaFilled, keepSaved } from '#window/state/store.ts';
import { keepLutCopies } from './lutCopies.ts';

const JOBS: readonly (() => void)[] = [keepSaved, keepMediaFilled, keepLutCopies];

export function startJobs(): void {
  for (const start of JOBS) start();
}
