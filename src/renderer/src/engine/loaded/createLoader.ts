/**
 * What frames and sound wait for. Each thing is read once for all who ask; a frame takes what is there, and is drawn
 * again when the rest has come.
 */

/** `keyOf` gives the same text for sources that are read as one. */
export function createLoader<Source, Value>(
  read: (source: Source) => Promise<Value | null>,
  keyOf: (source: Source) => string = String,
) {
  /** Null for what can't be had. */
  const values = new Map<string, Value | null>();
  const loads = new Map<string, Promise<Value | null>>();
  const listeners = new Set<() => void>();

  function changed(): void {
    for (const listener of listeners) listener();
  }

  /** For actions and films: resolves with null for what can't be had, which the next call tries again. */
  async function load(source: Source): Promise<Value | null> {
    const key = keyOf(source);
    const known = values.get(key);
    if (known) return known;
    const running = loads.get(key);
    if (running) return running;
    const reading = read(source).catch(() => null);
    loads.set(key, reading);
    const value = await reading;
    loads.delete(key);
    values.set(key, value);
    changed();
    return value;
  }

  /** For drawing: null while it isn't there. It is asked for once. */
  function get(source: Source): Value | null {
    const known = values.get(keyOf(source));
    if (known === undefined) load(source);
    return known ?? null;
  }

  /** Calls back whenever something has come or can't be had. Returns what ends that. */
  function onChange(listener: () => void): () => void {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  }

  return { values, load, get, changed, onChange };
}
