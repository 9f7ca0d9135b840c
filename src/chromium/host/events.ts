import type { EventEmitter } from 'node:events';

/** Emits an event that listeners can prevent. Returns false when one did. */
export function emitPreventable(emitter: EventEmitter, name: string, details: object = {}): boolean {
  let defaultPrevented = false;
  const preventDefault = () => {
    defaultPrevented = true;
  };
  emitter.emit(name, { ...details, preventDefault });
  return !defaultPrevented;
}
