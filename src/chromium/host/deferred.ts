/** A promise that is resolved from outside, by `settle`. */
export type Deferred<T> = { value: Promise<T>; settle(value: T): void };

export function createDeferred<T>(): Deferred<T> {
  let settle: (value: T) => void = () => {};
  const value = new Promise<T>((resolve) => {
    settle = resolve;
  });
  return { value, settle };
}
