/** What nobody sees or hears who only calls tools: a film that a call has left wrong is told of, or put right. */

import { stretchOf } from '#shared/motion/keyframes.ts';
import type { Clip, Project } from '#shared/project.ts';
import { flatten } from '#shared/timeline/nest.ts';
import { TOUCH } from '#shared/timeline/tracks.ts';
import { lineWidth } from '#window/engine/clipLayer/text.ts';
import { duckNow, prepareDuck, talkers } from '#window/jobs/duck.ts';
import { fitInFrame, settingOf } from '#window/state/store.ts';
import { blackAfter, blackAtEnd } from './placing.ts';
import { type Call, project } from './tool.ts';

/** Whether a text goes beyond the sides of the frame. What is pinned or follows something has its place from that. */
function isCutOff(film: Project, clip: Clip | undefined): boolean {
  if (!clip || clip.pin || clip.follow) return false;
  const line = lineWidth(film) / fitInFrame(clip, film);
  const width = line * settingOf(clip, 'scale') * stretchOf(clip.transform);
  const across = width * Math.abs(Math.cos((settingOf(clip, 'rotation') * Math.PI) / 180));
  return Math.abs(settingOf(clip, 'x')) + across / 2 > film.width / 2;
}

/** What a call that began with `film` has to say of the film as it is now, besides its own answer. */
export function toldOf(film: Project) {
  const now = project();
  if (now === film) return { unchanged: 'the timeline was so already, and there is no new step to undo' };
  const isOther = (clip: Clip) => clip !== film.clips[clip.id] || now.width !== film.width;
  const cutOff = Object.values(now.clips).filter(
    (clip) => isOther(clip) && isCutOff(now, clip) && !isCutOff(film, film.clips[clip.id]),
  );
  return {
    ...(cutOff.length > 0 && { letters_outside_frame: cutOff.map(({ id }) => id) }),
    ...(blackAtEnd(now) !== blackAtEnd(film) && blackAfter(now)),
  };
}

/** Whether what was heard along with ducked music is gone, or heard at another moment of it. */
function hasLostTalk(film: Project, now: Project, music: Clip): boolean {
  const was = film.clips[music.id];
  // Music that was cut itself was cut along with the talk.
  if (!was?.duck || was.duration !== music.duration || was.offset !== music.offset) return false;
  return talkers(film, music.id).some((before) => {
    const talk = flatten(now).clips[before.id];
    const moved = talk ? talk.start - music.start - (before.start - was.start) : Number.POSITIVE_INFINITY;
    const isSame = talk?.duration === before.duration && talk.offset === before.offset && talk.speed === before.speed;
    return !isSame || Math.abs(moved) > TOUCH;
  });
}

/** Has ducked music go down where the talk is now, after a call that began with `film`. */
export async function keepDucked(film: Project, call: Call): Promise<void> {
  const now = project();
  for (const music of Object.values(now.clips)) {
    const { id, duck } = music;
    if (!duck || !hasLostTalk(film, now, music)) continue;
    await call.wait(prepareDuck(id));
    // Another part of the same music may have taken this one along.
    if (project().clips[id]?.duck === duck) call.change(() => duckNow(id, duck));
  }
}
