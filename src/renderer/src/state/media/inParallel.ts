/** Media files are slow to open, and links to answer: so many are worked on at a time. */
const AT_ONCE = 4;

/** Works on each of a list, and settles with the last. */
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
