/** Waiting for a turn. */

export type JobQueue = <T>(job: () => Promise<T>) => Promise<T>;

/** Lets so many jobs run at once; the others wait their turn. */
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
