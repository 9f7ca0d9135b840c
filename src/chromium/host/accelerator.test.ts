import { expect, it } from 'vitest';
import { readAccelerator } from './accelerator.ts';

it('reads a menu key', () => {
  const none = { ctrl: false, shift: false, alt: false, meta: false };
  expect(readAccelerator('CmdOrCtrl+N')).toEqual({ ...none, code: 78, ctrl: true });
  expect(readAccelerator('Shift+CmdOrCtrl+Z')).toEqual({ ...none, code: 90, ctrl: true, shift: true });
  expect(readAccelerator('Alt+F11')).toEqual({ ...none, code: 122, alt: true });
  expect(readAccelerator('Control+,')).toEqual({ ...none, code: 188, ctrl: true });
  for (const text of ['CmdOrCtrl+Nonsense', 'Ctrl', '']) expect(() => readAccelerator(text)).toThrow('No key');
});
