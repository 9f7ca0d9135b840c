import { expect, test } from 'vitest';
import { newClip } from '../project.ts';
import { hasTransition, withOldTransitionsMarked } from './adjacentClips.ts';

test('a transition between two clips isn’t shown while the first one is gone; one that was an entrance always is', () => {
  const row = (id: string, start: number, between?: boolean) =>
    newClip({
      ...{ id, name: id, kind: 'video', trackId: 'v', start, duration: 2 },
      transitionIn: { id: 'blur', duration: 0.5, ...(between !== undefined && { between }) },
    });
  const clips = [row('first', 0), row('cut', 2), row('chosen', 4, false), row('alone', 9)];
  const film = { fps: 30, clips: Object.fromEntries(clips.map((clip) => [clip.id, clip])) };
  film.clips = withOldTransitionsMarked(film);
  const shown = () => Object.values(film.clips).flatMap((clip) => (hasTransition(film, clip) ? clip.id : []));
  expect(shown()).toEqual(['first', 'cut', 'chosen', 'alone']);
  const { cut, chosen } = film.clips;
  film.clips = { cut: { ...cut!, start: 0 }, chosen: { ...chosen!, start: 3 } };
  expect(shown()).toEqual(['chosen']);
});
