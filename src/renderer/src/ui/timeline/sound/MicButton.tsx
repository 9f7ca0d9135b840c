/** The toolbar's button for recording a voice-over, and its panel while that is open. */

import { Mic } from 'lucide-react';
import { useLayoutEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { useT } from '#window/i18n/index.ts';
import { openRecPanel } from '#window/jobs/sound/recording.ts';
import { useStore } from '#window/state/store.ts';
import { IconButton } from '../../parts/controls/Button.tsx';
import { RecordPanel } from './RecordPanel.tsx';

export function MicButton() {
  const t = useT();
  const isOpen = useStore((state) => state.recPanel);
  const isRecording = useStore(({ recPhase }) => recPhase === 'count' || recPhase === 'live');
  const button = useRef<HTMLButtonElement>(null);
  const [anchor, setAnchor] = useState<DOMRect | null>(null);
  useLayoutEffect(() => {
    const element = button.current;
    if (!isOpen || !element) return;
    const measure = () => setAnchor(element.getBoundingClientRect());
    measure();
    const observer = new ResizeObserver(measure);
    for (const around of [document.body, element.closest('[data-pane]')]) if (around) observer.observe(around);
    return () => observer.disconnect();
  }, [isOpen]);
  return (
    <>
      <IconButton
        ref={button}
        icon={Mic}
        label={t('recTitle')}
        active={isOpen}
        data-recording={isRecording}
        onClick={() => openRecPanel(!isOpen)}
      />
      {isOpen &&
        anchor &&
        createPortal(
          <RecordPanel anchor={anchor} />,
          // In the pane, it is hidden and out of reach together with the timeline.
          button.current?.closest('[data-pane]') ?? document.body,
        )}
    </>
  );
}
