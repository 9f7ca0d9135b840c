/** Limits how many jobs run at once. Jobs that must run in order use `inOrder` in wholeFile.ts. */

export type JobQueue = <T>(job: () => Promise<T>) => Promise<T>;

/** A queue that runs `places` jobs at once. */
export function createJobQueue(places: number): JobQueue {
  const waiting: (() => void)[] = [];
  let free = places;
  return async (job) => {
    if (free > 0) free--;
    else await new Promise<void>((resolve) => waiting.push(resolve));
    try {
      return await job();
    } finally {
      const next = waiting.shift();
      if (next) next();
      else free++;
    }
  };
}
