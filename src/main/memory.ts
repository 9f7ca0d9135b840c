/** Memory that is too large to be left to the garbage collector. */

const { port1: nowhere } = new MessageChannel();
nowhere.close();

/**
 * Gives a byte array's memory back at once: nobody can use it any more. A film's frames would otherwise have the garbage
 * collector run every 50 ms, while the next ones wait.
 */
export function releaseBytes({ buffer }: Uint8Array): void {
  // What is sent to a closed port goes with the message.
  if (buffer instanceof ArrayBuffer) nowhere.postMessage(null, [buffer]);
}
