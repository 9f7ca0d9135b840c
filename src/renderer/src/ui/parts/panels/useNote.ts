/** A word on what a press has done, which goes away by itself. */

import { useEffect, useState } from 'react';

/** How long it stays, in milliseconds. */
const SAID = 3200;

export function useNote(): [note: string | null, say: (text: string) => void] {
  // A record of its own, so that the same word said again stays as long again.
  const [note, setNote] = useState<{ text: string } | null>(null);
  useEffect(() => {
    if (!note) return;
    const timer = setTimeout(() => setNote(null), SAID);
    return () => clearTimeout(timer);
  }, [note]);
  return [note?.text ?? null, (text) => setNote({ text })];
}
