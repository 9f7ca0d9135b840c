/**
 * Puts a page's messages back into the order of sending. They come in several ways, and small ones may overtake large
 * ones.
 */

export type MessageQueue<T> = {
  /** `number` counts the page's messages from 0. */
  arrive(number: number, message: T): void;
  /** Call this when the page has closed. Missing messages won't arrive any more, so the others don't wait for them. */
  end(): void;
};

export function createMessageQueue<T>(deliver: (message: T) => void): MessageQueue<T> {
  const early = new Map<number, T>();
  let next = 0;
  let ended = false;

  return {
    arrive(number, message) {
      if (ended) return deliver(message);
      early.set(number, message);
      for (let due = early.get(next); due !== undefined; due = early.get(next)) {
        early.delete(next);
        next++;
        deliver(due);
      }
    },
    end() {
      ended = true;
      const rest = [...early].sort(([a], [b]) => a - b);
      early.clear();
      for (const [, message] of rest) deliver(message);
    },
  };
}
