/** What the window starts, in this order, and what runs by itself as long as it is open. */

import { keepPreferences } from '#window/state/preferences.ts';
import { keepMediaFilled, keepSaved, openEmpty } from '#window/state/store.ts';
import { keepLutCopies } from './lutCopies.ts';

const JOBS: readonly (() => void)[] = [keepPreferences, openEmpty, keepSaved, keepMediaFilled, keepLutCopies];

export function startJobs(): void {
  for (const start of JOBS) start();
}
