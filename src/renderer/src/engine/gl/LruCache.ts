/** A cache of limited size. When it is full, it releases the value that wasn't used for the longest time. */
export class LruCache<Value> {
  private readonly limit: number;
  private readonly release: (value: Value) => void;
  /** Ordered by their last use, the latest at the end. */
  private readonly values = new Map<string, Value>();

  constructor(limit: number, release: (value: Value) => void) {
    this.limit = limit;
    this.release = release;
  }

  get(key: string): Value | undefined {
    const value = this.values.get(key);
    if (value === undefined) return undefined;
    this.values.delete(key);
    this.values.set(key, value);
    return value;
  }

  /** Adds a value, and releases the one that had the same key. */
  set(key: string, value: Value): void {
    this.drop(key);
    this.values.set(key, value);
    const [longestUnused] = this.values.keys();
    if (this.values.size > this.limit) this.drop(longestUnused!);
  }

  private drop(key: string): void {
    const value = this.values.get(key);
    if (value === undefined) return;
    this.values.delete(key);
    this.release(value);
  }
}
