/** A store of limited size: what was used longest ago makes room for what is new. */
export class LruCache<Value> {
  private readonly limit: number;
  private readonly release: (value: Value) => void;
  /** In the order of their last use. */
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

  /** Releases what was there under the same key. */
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
