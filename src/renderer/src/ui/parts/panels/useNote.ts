/** A short message on what a press has done, which goes away by itself. */

import { useEffect, useState } from 'react';

/** How long it stays, in milliseconds. */
const SHOWN_FOR = 3200;

export function useNote(): [note: string | null, say: (text: string) => void] {
  // A new object each time, so that the same message, said again, stays as long again.
  const [note, setNote] = useState<{ text: string } | null>(null);
  useEffect(() => {
    if (!note) return;
    const timer = setTimeout(() => setNote(null), SHOWN_FOR);
    return () => clearTimeout(timer);
  }, [note]);
  return [note?.text ?? null, (text) => setNote({ text })];
}
