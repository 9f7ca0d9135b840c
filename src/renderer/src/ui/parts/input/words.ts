import { type ChangeEvent, type FocusEvent, useRef } from 'react';
import { updateText } from '#window/state/store.ts';
import { useTyping } from './gestures.ts';

/** What a field needs for typing the words of a text clip. */
export function useWords(id: string) {
  const { change, stop } = useTyping();
  const before = useRef('');
  const put = (content: string) => change(() => updateText(id, { content }));
  return {
    onFocus: (event: FocusEvent<HTMLTextAreaElement>) => {
      before.current = event.currentTarget.value;
    },
    onChange: (event: ChangeEvent<HTMLTextAreaElement>) => put(event.currentTarget.value),
    onBlur: ({ currentTarget: { value } }: FocusEvent<HTMLTextAreaElement>) => {
      // Many end their typing with Enter, and want no empty line.
      const content = value.replace(/\n+$/, '');
      if (value !== before.current && value !== content) put(content);
      stop();
    },
  };
}
