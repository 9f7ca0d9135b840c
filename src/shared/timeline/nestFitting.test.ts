import { expect, test } from 'vitest';
import { type Clip, createProject, newClip, newTrack, type Project } from '../project.ts';
import { DEFAULT_TEXT } from '../text/style.ts';
import { rippleDeleteRanges } from './cutting.ts';
import { withNestsFitted } from './nestFitting.ts';
import { nestClipOf } from './sequences.ts';
import { clipEnd } from './tracks.ts';

const row = (id: string, start: number, duration: number, more: Partial<Clip> = {}) =>
  newClip({ id, name: id, kind: 'video', assetId: 'film', trackId: 'v', start, duration, ...more });

/**
 * The open sequence has a talk of ten seconds. "film" shows it from second 2 to 12 with a line at its eighth second, then a
 * shot with a title; "short" shows its first half; "outer" shows "film" to its end.
 */
function projectWithNests(): Project {
  const project = createProject();
  const nest = (id: string, seqId: string, start: number, length: number) =>
    nestClipOf(id, seqId, id, 'v', start, length);
  const sequence = (id: string, ...clips: Clip[]) => ({
    ...{ id, name: id, width: 320, height: 180, fps: 30 },
    tracks: ['t', 'v'].map((track) => ({ ...newTrack('visual'), id: track })),
    clips: Object.fromEntries(clips.map((clip) => [clip.id, clip])),
  });
  const words = { kind: 'text', text: DEFAULT_TEXT, assetId: undefined, trackId: 't' } as const;
  const heard = { file: 'film', lang: 'en', language: 'en', bare: true, words: [] } as const;
  const line = row('line', 10, 1, { ...words, heardIn: 'nest', heard });
  const title = row('title', 13, 1, words);
  return {
    ...project,
    ...sequence('talk', row('a', 0, 10)),
    seqId: 'talk',
    sequences: {
      film: sequence('film', nest('nest', 'talk', 2, 10), row('after', 12, 4), line, title),
      short: sequence('short', nest('nest', 'talk', 0, 5), row('after', 5, 4)),
      outer: sequence('outer', nest('nest', 'film', 0, 16), row('after', 16, 4)),
    },
  };
}

function spans(project: Project): Record<string, string> {
  return Object.fromEntries(
    Object.values(project.sequences).map(({ id, clips }) => [
      id,
      Object.values(clips)
        .map((clip) => `${clip.id} ${+clip.start.toFixed(3)}-${+clipEnd(clip).toFixed(3)}`)
        .join(', '),
    ]),
  );
}

function edited(change: (draft: Project) => void): Project {
  const before = projectWithNests();
  const draft = { ...before };
  change(draft);
  return withNestsFitted(draft, before);
}

/** What an edit of the talk makes of the sequences that show it. */
const after = (change: (draft: Project) => void) => spans(edited(change));

test('a sequence that was shown to its end still is, wherever it is shown', () => {
  expect(after((draft) => rippleDeleteRanges(draft, [{ start: 3, end: 5 }], 0))).toEqual({
    film: 'nest 2-10, after 10-14, title 11-12, line 8-9',
    short: 'nest 0-5, after 5-9',
    outer: 'nest 0-14, after 14-18',
  });
  const longer = (draft: Project) => {
    draft.clips = { ...draft.clips, b: row('b', 10, 3) };
  };
  expect(after(longer)).toEqual({
    film: 'nest 2-15, after 15-19, line 10-11, title 16-17',
    short: 'nest 0-5, after 5-9',
    outer: 'nest 0-19, after 19-23',
  });
});

test('nothing black is left when the end is gone, nor a line of what is cut out', () => {
  expect(after((draft) => rippleDeleteRanges(draft, [{ start: 4, end: 10 }], 0)).short).toBe('nest 0-4, after 4-8');
  const shorter = edited((draft) => rippleDeleteRanges(draft, [{ start: 7.5, end: 10 }], 0));
  expect(spans(shorter).film).toBe('nest 2-9.5, after 9.5-13.5, title 10.5-11.5');
  // It comes back with the talk.
  expect(shorter.unsaid).toMatchObject([{ id: 'line', heardIn: 'a', said: { start: 8, end: 9 } }]);
});
