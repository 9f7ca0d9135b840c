/** Chooses the moment of a video file whose picture becomes the reference. */

import { useEffect, useRef, useState } from 'react';
import { clock } from '#shared/timecode.ts';
import { type TextKey, useT } from '#window/i18n/index.ts';
import { refFromVideo } from '#window/jobs/color/captureRefs.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { Slider } from '../../parts/controls/Scrub.tsx';
import { useFileUrl } from '../../parts/pictures/FileImage.tsx';
import css from './MatchCard.module.css';

type VideoPickProps = {
  path: string;
  /** Called with the text of what went wrong, or with null. */
  onDone: (problem: TextKey | null) => void;
};

/** Where a video is opened, in seconds; a short one in its middle. */
const FIRST = 1;

/**
 * The chosen moment lives in two places: `time` drives the slider and the "take" button, while the
 * video element's own position decides which picture is seen. Nothing can be taken until the
 * metadata has given a length.
 */
export function VideoPick({ path, onDone }: VideoPickProps) {
  const t = useT();
  const video = useRef<HTMLVideoElement>(null);
  const [length, setLength] = useState(0);
  const [time, setTime] = useState(0);
  const [taking, setTaking] = useState(false);
  // A ref and not state, because `take` reads it after an await, when the values of its own render
  // are long out of date.
  const isOpen = useRef(true);
  useEffect(() => {
    // Set here as well as at the start: in development, Strict Mode runs the cleanup and then the
    // effect again, which would otherwise leave it false.
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);

  const goTo = (seconds: number) => {
    setTime(seconds);
    if (video.current) video.current.currentTime = seconds;
  };
  const take = async (when: number | 'spread') => {
    setTaking(true);
    // Both ways to fail become a text key, so the await doesn't throw: an id of null gives
    // 'matchVideoUnreadable', a rejection gives 'pngFailed', and any other id gives null.
    const problem = await refFromVideo(path, when).then(
      (id): TextKey | null => (id === null ? 'matchVideoUnreadable' : null),
      (): TextKey => 'pngFailed',
    );
    // Cancel stays enabled while a picture is taken, so the result can arrive after the picker has
    // been removed. It is dropped then.
    if (isOpen.current) onDone(problem);
  };
  const disabled = taking || length === 0;
  return (
    <div className={css.video}>
      <video
        ref={video}
        src={useFileUrl(path)}
        muted
        preload="auto"
        onLoadedMetadata={({ currentTarget: { duration } }) => {
          // A duration can be Infinity or NaN. The length then stays 0, which keeps both "take"
          // buttons disabled.
          if (!Number.isFinite(duration)) return;
          setLength(duration);
          // A video of 10 seconds opens at 1, one of 1.2 seconds at 0.6.
          goTo(Math.min(FIRST, duration / 2));
        }}
        onError={() => onDone('matchVideoUnreadable')}
      />
      <Slider
        label={t('matchMoment')}
        value={time}
        min={0}
        max={Math.max(0.1, length)}
        step={0.05}
        display={clock}
        onChange={goTo}
      />
      <div className={css.buttons}>
        <Button look="primary" disabled={disabled} onClick={() => take(time)}>
          {t('matchTakeMoment')}
        </Button>
        <Button hint={t('matchTakeSpreadHint')} disabled={disabled} onClick={() => take('spread')}>
          {t('matchTakeSpread')}
        </Button>
        <Button look="quiet" onClick={() => onDone(null)}>
          {t('cancel')}
        </Button>
      </div>
    </div>
  );
}
