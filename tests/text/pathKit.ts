/** Texts of an open project, in the page. */

import '#window/state/testing.ts';
import { keepPathsInFrame } from '#window/jobs/pathText.ts';

export * from '#window/state/store.ts';

keepPathsInFrame();
