import { timeOfSecond } from '#shared/motion/ramp.ts';
import { clamp } from '#shared/numbers.ts';
import { texts } from '#window/i18n/index.ts';
import { get, openMenu } from '#window/state/store.ts';
import { pickedKeys } from '../timeline/keys/keyDrag.ts';
import { openKeyMenu } from '../timeline/keys/keyMenu.ts';
import { HEADER_WIDTH, timelineArea } from '../timeline/timelineArea.ts';
import { useTimelineView } from '../timeline/view.ts';
import { clipMenuItems } from './clipMenu.ts';
import { timelineMenuItems } from './timelineMenu.ts';

/**
 * Opens the menu of the picked keyframes at the first of them. With none it is that of the picked clip under its track, or
 * else the timeline's own at the playhead.
 */
export function openPickedMenu(): void {
  const { selection, project, playhead, pps, lang } = get();
  const area = timelineArea.current?.getBoundingClientRect();
  if (!area) return;
  const t = texts(lang);
  const clip = project.clips[selection[0] ?? ''];
  const [key] = clip ? pickedKeys(clip) : [];
  const place = key
    ? `[data-prop="${CSS.escape(key.prop)}"]`
    : `div[data-track-id="${CSS.escape(clip?.trackId ?? '')}"]`;
  const { scrollLeft, width } = useTimelineView.getState();
  const time = clip && key ? timeOfSecond(clip, key.t) : (clip?.start ?? playhead);
  const x = area.left + HEADER_WIDTH + clamp(time * pps - scrollLeft, 0, width);
  const y = document.querySelector(place)?.getBoundingClientRect().bottom ?? area.top;
  if (clip && key) openKeyMenu({ clientX: x, clientY: y }, clip, key, t);
  else openMenu(x, y, clip ? clipMenuItems(clip, t) : timelineMenuItems(t));
}
