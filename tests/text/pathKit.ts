/** Texts of an open project, in the page. */

import '#window/state/testing.ts';

export { keepPathsInFrame } from '#window/jobs/text/pathText.ts';
export * from '#window/state/store.ts';
