/** The window in which a file is played and the wanted parts of it are put on the timeline. */

import { Music, Pause, Play, Scissors } from 'lucide-react';
import { type PointerEvent as ReactPointerEvent, useEffect, useRef, useState } from 'react';
import { assetUrl } from '#shared/mediaUrl.ts';
import { clamp } from '#shared/numbers.ts';
import type { Asset } from '#shared/project.ts';
import { clock } from '#shared/timecode.ts';
import { footageSecond, playerTime } from '#window/engine/playerTime.ts';
import { fill, useT } from '#window/i18n/index.ts';
import { addCutPart, useQuickCut, useStore } from '#window/state/store.ts';
import { shortcutFor } from '../commands.ts';
import { Button, IconButton } from '../parts/controls/Button.tsx';
import { usePress } from '../parts/input/gestures.ts';
import { Dialog } from '../parts/panels/Dialog.tsx';
import { type CutMarks, dragMark, FRAME, markIn, markOut } from './marks.ts';
import css from './QuickCut.module.css';

/** Seconds. */
const SHORTEST_FILE = 0.05;
/** Playing that starts this close to the part's end, in seconds, starts over. */
const AT_END = 0.03;
/** How far before a mark the frame that is shown there may begin, in seconds. */
const AT_START = 0.01;

/**
 * The asset's id is the key, so another file mounts a fresh `QuickCut`: its marks span the whole
 * file again and its count of added parts starts at zero. Without an asset nothing is drawn.
 */
export function QuickCutDialog({ onClose }: { onClose: () => void }) {
  const assetId = useQuickCut((state) => state.assetId);
  const asset = useStore(({ project }) => project.assets[assetId ?? '']);
  return asset && <QuickCut key={asset.id} asset={asset} onClose={onClose} />;
}

function QuickCut({ asset, onClose }: { asset: Asset; onClose: () => void }) {
  const t = useT();
  const media = useRef<HTMLVideoElement>(null);
  // An asset with a duration of 0 still gets 0.05 s. `Bar` divides by this length, and `markIn`
  // clamps to the length less a frame, which stays above zero: 0.05 − 0.033 ≈ 0.017.
  const length = Math.max(SHORTEST_FILE, asset.duration);
  const [marks, setMarks] = useState<CutMarks>({ from: 0, to: length });
  const [playing, setPlaying] = useState(false);
  // Counts only the parts that `addCutPart` reported as added. The footer shows nothing while it
  // is 0.
  const [added, setAdded] = useState(0);

  // The position is read from the player when it is asked for, not kept in state, so a mark lands
  // where the video is at the key press and not where it was at the last render.
  const now = () => secondOf(media.current, asset);
  const jump = (s: number) => goTo(media.current, asset, clamp(s, 0, length));
  const toggle = () => {
    const element = media.current;
    if (!element) return;
    // The element itself is asked, since `playing` follows its events and may lag behind.
    if (!element.paused) {
      element.pause();
      return;
    }
    // With marks at 2 and 5, playing from 4.98 starts over at 2, because it is past 4.97. From
    // 1.995 it simply goes on: a seek to the mark may land on a frame that begins slightly
    // earlier. Without the check at the end, `Bar` would pause again almost at once.
    if (now() < marks.from - AT_START || now() > marks.to - AT_END) jump(marks.from);
    // It fails when the dialog is closed at once.
    element.play().catch(() => {});
  };
  const add = (insert: boolean) => {
    if (addCutPart(asset.id, marks.from, marks.to, insert)) setAdded((count) => count + 1);
  };

  const begin = () => setMarks(markIn(marks, now(), length));
  const end = () => setMarks(markOut(marks, now(), length));
  // From second 4 an arrow key goes to about 4.033 or 3.967, and with Shift to 5 or 3. `jump`
  // keeps the result within the file.
  const step = (direction: number, far: boolean) => jump(now() + direction * (far ? 1 : FRAME));
  useKeys({
    i: begin,
    ه: begin,
    o: end,
    خ: end,
    ' ': toggle,
    arrowleft: (far) => step(-1, far),
    arrowright: (far) => step(1, far),
  });

  return (
    <Dialog
      icon={Scissors}
      tint="#ff6fa8"
      // The name keeps its own direction.
      title={`${t('quickCut')} — \u2068${asset.name}\u2069`}
      line={t('mhQuickCut')}
      width={640}
      onClose={onClose}
      footer={
        <>
          <span className={css.added} role="status">
            {added > 0 && fill(t('qcAdded'), added)}
          </span>
          <Button onClick={onClose}>{t('qcDone')}</Button>
          <Button hint={t('qcInsertHint')} onClick={() => add(true)}>
            {t('qcInsert')}
          </Button>
          <Button look="primary" onClick={() => add(false)}>
            {t('qcAdd')}
          </Button>
        </>
      }
    >
      <div className={css.view}>
        {/* biome-ignore lint/a11y/useMediaCaption: it is the user's own recording */}
        <video
          ref={media}
          src={assetUrl(asset)}
          preload="auto"
          playsInline
          onClick={toggle}
          onPlay={() => setPlaying(true)}
          onPause={() => setPlaying(false)}
        />
        {!asset.hasVideo && <Music size={40} strokeWidth={1.5} />}
      </div>
      <Bar media={media} asset={asset} marks={marks} length={length} onMark={setMarks} />
      <div className={css.row}>
        <IconButton
          icon={playing ? Pause : Play}
          label={t('playPause')}
          shortcut={shortcutFor('playPause')}
          onClick={toggle}
        />
        <Button onClick={begin}>
          {t('qcIn')} <kbd>I</kbd>
        </Button>
        <Button onClick={end}>
          {t('qcOut')} <kbd>O</kbd>
        </Button>
        <span className="ltr">
          {clock(marks.from)} → {clock(marks.to)} · {(marks.to - marks.from).toFixed(2)}s
        </span>
      </div>
      <p className={css.hint}>{t('qcHint')}</p>
    </Dialog>
  );
}

/** The second of the file that is shown or heard. */
function secondOf(element: HTMLVideoElement | null, asset: Asset): number {
  // Before the video is mounted this is 0. A player time that maps to before the footage's start
  // also counts as 0.
  return element ? Math.max(0, footageSecond(asset, element.currentTime)) : 0;
}

/**
 * A seek into a part that hasn't been downloaded can hang, and the player can't go elsewhere meanwhile. After so many
 * milliseconds it is loaded again.
 */
const PATIENCE = 500;
/**
 * One timer for the whole module, so a new seek replaces the reload that was planned for the one
 * before.
 */
let reloadTimer: ReturnType<typeof setTimeout> | undefined;

/**
 * Takes a second of the footage and converts it to the player's own time. It doesn't clamp: the
 * callers pass seconds that are already within the file.
 */
function goTo(element: HTMLVideoElement | null, asset: Asset, second: number): void {
  if (!element) return;
  const setTime = () => {
    element.currentTime = playerTime(asset, second);
  };
  setTime();
  // While a mark is dragged, seeks follow each other quickly. Each one puts off the reload, which
  // therefore comes only when the last seek has had its full wait.
  clearTimeout(reloadTimer);
  const beginAgain = () => {
    // The seek has arrived in the meantime, and loading again would only interrupt the player.
    if (!element.seeking) return;
    // Loading resets the element and its position, so the time has to be set once more afterwards.
    element.load();
    setTime();
  };
  // Only a file that is still pending in the cloud can have parts missing. For others a slow seek
  // is left to finish.
  if (asset.cloud?.pending) reloadTimer = setTimeout(beginAgain, PATIENCE);
}

/**
 * The names are values of `event.key` in lower case, and `far` tells whether Shift was held.
 */
type Keys = Record<string, (far: boolean) => void>;

/** Handles keys before the rest of the editor does, except those that a field or the focused button needs. */
function useKeys(keys: Keys): void {
  const latest = useRef(keys);
  useEffect(() => {
    latest.current = keys;
  });
  useEffect(() => {
    const onKey = (event: KeyboardEvent) => {
      const { target, key } = event;
      if (event.ctrlKey || event.metaKey || event.altKey) return;
      // A text field keeps all its keys. A focused button needs only the space bar, which presses
      // it, so I, O and the arrows still work after a button was clicked.
      if (target instanceof Element && target.matches(key === ' ' ? 'input, button' : 'input')) return;
      const act = latest.current[key.toLowerCase()];
      if (!act) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      act(event.shiftKey);
    };
    // Listening on the window in the capture phase brings the key here before it reaches the
    // elements inside the page. The removal must pass `true` as well, or the listener would stay.
    addEventListener('keydown', onKey, true);
    return () => removeEventListener('keydown', onKey, true);
  }, []);
}

type BarProps = {
  media: { current: HTMLVideoElement | null };
  asset: Asset;
  marks: CutMarks;
  length: number;
  onMark: (marks: CutMarks) => void;
};

/** The whole file, with the chosen part, its two ends to drag, and where it plays. */
function Bar({ media, asset, marks, length, onMark }: BarProps) {
  const t = useT();
  const press = usePress();
  const bar = useRef<HTMLDivElement>(null);
  const playhead = useRef<HTMLElement>(null);
  // Taken out so that the effect depends on the number: moving only the In mark doesn't restart
  // the loop.
  const { to } = marks;

  useEffect(() => {
    let frame = 0;
    const tick = () => {
      const element = media.current;
      // Checked once per animation frame, so playing can run slightly past the Out mark. That is
      // why the player is then also sent back to exactly `to`.
      if (element && !element.paused && secondOf(element, asset) >= to) {
        element.pause();
        goTo(element, asset, to);
      }
      // Written straight to the element's style, which moves the line on each frame without
      // rendering the dialog again.
      playhead.current?.style.setProperty('left', `${(secondOf(element, asset) / length) * 100}%`);
      frame = requestAnimationFrame(tick);
    };
    tick();
    return () => cancelAnimationFrame(frame);
  }, [media, asset, to, length]);

  // Without `mark` the press is on the bar itself and moves only the playing position. With it,
  // that end of the part is dragged and the video follows.
  const drag = (event: ReactPointerEvent, mark?: keyof CutMarks) => {
    const box = bar.current?.getBoundingClientRect();
    if (!box || event.button !== 0) return;
    // The marks lie inside the bar, whose own handler would otherwise start a second drag without
    // a mark.
    event.stopPropagation();
    event.preventDefault();
    const moveTo = (x: number) => {
      // On a bar that begins at 100 px and is 400 px wide, x = 300 in a file of 10 s gives 0.5 ×
      // 10 = 5 s. Beyond either edge it stays at 0 or 10.
      const s = clamp((x - box.left) / box.width, 0, 1) * length;
      const next = mark ? dragMark(marks, mark, s, length) : null;
      if (next) onMark(next);
      // The video shows where the mark really stopped, not where the pointer is. With marks at 2
      // and 5, dragging `from` to 8 shows about 4.967, a frame before the end.
      goTo(media.current, asset, next && mark ? next[mark] : s);
    };
    const { clientX } = event;
    // A press on the bar jumps there at once. A press on a mark changes nothing until the pointer
    // moves, so merely touching it doesn't shift it by a few pixels.
    press(event, { gesture: false, onStart: () => mark || moveTo(clientX), onMove: (moved) => moveTo(moved.clientX) });
  };
  const share = (s: number) => `${(s / length) * 100}%`;
  return (
    <div ref={bar} className={css.bar} dir="ltr" onPointerDown={(event) => drag(event)}>
      <div className={css.part} style={{ left: share(marks.from), width: share(marks.to - marks.from) }} />
      <i ref={playhead} className={css.playhead} />
      {(['from', 'to'] as const).map((mark) => (
        <i
          key={mark}
          className={css.mark}
          data-mark={mark}
          data-tip={t(mark === 'from' ? 'qcIn' : 'qcOut')}
          style={{ left: share(marks[mark]) }}
          onPointerDown={(event) => drag(event, mark)}
        />
      ))}
    </div>
  );
}
