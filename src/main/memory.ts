/** Frees large blocks of memory without waiting for the garbage collector. */

const { port1: nowhere } = new MessageChannel();
nowhere.close();

/**
 * Frees a byte array's memory at once. It can't be used afterwards. Without this, the frames of an export would make
 * the garbage collector run every 50 ms, while the next frames wait.
 */
export function releaseBytes({ buffer }: Uint8Array): void {
  // A buffer that is transferred to a closed port is freed with the message.
  if (buffer instanceof ArrayBuffer) nowhere.postMessage(null, [buffer]);
}
