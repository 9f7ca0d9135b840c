/**
 * Creates a loader for data that frames and sound need, such as LUTs and tracks. Each source is read once for
 * everybody. A frame uses what is loaded, and is drawn again when more has loaded.
 */

/** `keyOf` returns the same text for sources that have the same data. */
export function createLoader<Source, Value>(
  read: (source: Source) => Promise<Value | null>,
  keyOf: (source: Source) => string = String,
) {
  /** The loaded data by key. Null for what couldn't be read. */
  const values = new Map<string, Value | null>();
  const loads = new Map<string, Promise<Value | null>>();
  const listeners = new Set<() => void>();

  function changed(): void {
    for (const listener of listeners) listener();
  }

  /** For actions and exports: waits for the data. Resolves with null if it can't be read; the next call tries again. */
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

  /**
   * For drawing: returns the data, or null while it is loading. The first call loads it; if that fails, it isn't tried
   * again.
   */
  function get(source: Source): Value | null {
    const known = values.get(keyOf(source));
    if (known === undefined) load(source);
    return known ?? null;
  }

  /** Calls back whenever data has loaded or failed to load. Returns how to unsubscribe. */
  function onChange(listener: () => void): () => void {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  }

  return { values, load, get, changed, onChange };
}
