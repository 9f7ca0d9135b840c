import { clamp } from '#shared/numbers.ts';
import { texts } from '#window/i18n/index.ts';
import { get, openMenu } from '#window/state/store.ts';
import { HEADER_WIDTH, lane } from '../timeline/lane.ts';
import { useView } from '../timeline/view.ts';
import { clipMenuItems } from './clipMenu.ts';
import { timelineMenuItems } from './timelineMenu.ts';

/** Opens the menu of the picked clip at its block, or with none picked the timeline's own at the playhead. */
export function openPickedMenu(): void {
  const { selection, project, playhead, pps, lang } = get();
  const area = lane.current?.getBoundingClientRect();
  if (!area) return;
  const t = texts(lang);
  const clip = project.clips[selection[0] ?? ''];
  const block = clip && document.querySelector(`[data-clip-id="${CSS.escape(clip.id)}"]`);
  const { scrollLeft, width } = useView.getState();
  const x = area.left + HEADER_WIDTH + clamp((clip?.start ?? playhead) * pps - scrollLeft, 0, width);
  const y = block?.getBoundingClientRect().bottom ?? area.top;
  openMenu(x, y, clip ? clipMenuItems(clip, t) : timelineMenuItems(t));
}
