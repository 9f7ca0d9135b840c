import type { EventEmitter } from 'node:events';

/** Tells listeners of something that they may prevent; true when none did. */
export function emitPreventable(emitter: EventEmitter, name: string, details: object = {}): boolean {
  let defaultPrevented = false;
  const preventDefault = () => {
    defaultPrevented = true;
  };
  emitter.emit(name, { ...details, preventDefault });
  return !defaultPrevented;
}
