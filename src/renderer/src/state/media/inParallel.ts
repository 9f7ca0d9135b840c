/** How many items are worked on at the same time: media files are slow to open, and links to answer. */
const AT_ONCE = 4;

/** Runs `work` on each item of a list, a few at a time. Resolves when all are done. */
export async function inParallel<T>(
  items: readonly T[],
  work: (item: T, index: number) => Promise<void>,
): Promise<void> {
  const waiting = items.entries();
  const worker = async () => {
    for (const [index, item] of waiting) await work(item, index);
  };
  await Promise.all(Array.from({ length: AT_ONCE }, worker));
}
