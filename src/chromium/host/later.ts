/** A promise that is settled from outside. */
export type Later<T> = { value: Promise<T>; settle(value: T): void };

export function later<T>(): Later<T> {
  let settle: (value: T) => void = () => {};
  const value = new Promise<T>((resolve) => {
    settle = resolve;
  });
  return { value, settle };
}
