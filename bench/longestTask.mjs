/** Measures how long the window is blocked. */

/**
 * Returns the CPU time of the page's longest task in milliseconds, from an action until two seconds after it.
 * @param {import('playwright-core').Page} page @param {() => Promise<unknown>} action
 */
export async function longestTask(page, action) {
  const cdp = await page.context().newCDPSession(page);
  /** @type {Record<string, any>[]} */
  const events = [];
  cdp.on('Tracing.dataCollected', ({ value }) => events.push(...value));
  await cdp.send('Tracing.start', { traceConfig: { includedCategories: ['toplevel'] } });
  await action();
  await page.waitForTimeout(2000);
  const complete = new Promise((resolve) => cdp.once('Tracing.tracingComplete', resolve));
  await cdp.send('Tracing.end');
  await complete;
  await cdp.detach();

  const main = events.find(({ name, args }) => name === 'thread_name' && args.name === 'CrRendererMain');
  const tasks = events.filter(({ name, pid, tid }) => /RunTask$/.test(name) && pid === main?.pid && tid === main?.tid);
  return Math.max(...tasks.map(({ tdur }) => tdur ?? 0)) / 1000;
}

/** @param {number[]} list */
export const median = (list) => list.toSorted((a, b) => a - b)[list.length >> 1] ?? 0;
