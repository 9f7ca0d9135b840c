/** What has to be finished before a film can be made. */

import { listClips } from '#shared/motion/clipTime.ts';
import type { Project } from '#shared/project.ts';

type Check = { error: string; ready: (project: Project) => boolean | Promise<boolean> };

/** In this order; the first that isn't ready is told. */
const CHECKS: readonly Check[] = [
  {
    error: 'cloud-not-ready',
    ready: ({ clips, assets }) =>
      listClips(clips).every((clip) => clip.disabled || !assets[clip.assetId ?? '']?.cloud?.pending),
  },
];

/** The code of what isn't ready in a flattened project, or null. */
export async function findUnready(project: Project): Promise<string | null> {
  for (const { error, ready } of CHECKS) if (!(await ready(project))) return error;
  return null;
}
