/** Keeps results about media files as JSON in the cache. */

import { readFile, rm, writeFile } from 'node:fs/promises';
import type { Asset } from '#shared/project.ts';
import { parseJson, type Shape } from '#shared/shape.ts';
import { cachedFile } from './cache.ts';

/** As `cachedFile`, for a record: returns it, or null when there is none. One that can't be read is made again. */
export async function cachedRecord<T>(
  asset: Asset,
  ending: string,
  shape: Shape<T>,
  make: () => Promise<T | null>,
): Promise<T | null> {
  const read = async () => {
    const path = await cachedFile(asset, ending, async (unfinished) => {
      const made = await make();
      if (made) await writeFile(unfinished, JSON.stringify(made));
      return made !== null;
    });
    const record = path && shape(parseJson(await readFile(path, 'utf8')), new Map());
    return { path, record: record || null };
  };
  const { path, record } = await read();
  if (record || !path) return record;
  await rm(path, { force: true });
  return (await read()).record;
}
