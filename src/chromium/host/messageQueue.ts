/** Messages of one page come by several roads, and a large one may be overtaken; they are heard in the order of sending. */

export type MessageQueue<T> = {
  /** `number` counts the page's messages from 0. */
  arrive(number: number, message: T): void;
  /** The page is gone, and with it what hasn't arrived: the rest is heard without waiting. */
  end(): void;
};

export function createMessageQueue<T>(hear: (message: T) => void): MessageQueue<T> {
  const early = new Map<number, T>();
  let next = 0;
  let ended = false;

  return {
    arrive(number, message) {
      if (ended) return hear(message);
      early.set(number, message);
      for (let due = early.get(next); due !== undefined; due = early.get(next)) {
        early.delete(next);
        next++;
        hear(due);
      }
    },
    end() {
      ended = true;
      const rest = [...early].sort(([a], [b]) => a - b);
      early.clear();
      for (const [, message] of rest) hear(message);
    },
  };
}
