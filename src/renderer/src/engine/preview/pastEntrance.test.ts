import { expect, test } from 'vitest';
import { defaultFrame } from '#shared/layers/photoFrame.ts';
import { type Clip, newClip } from '#shared/project.ts';
import { captionTime } from '#shared/text/caption.ts';
import { defaultCaption } from '#shared/text/captionTemplates.ts';
import { spreadWords } from '#shared/text/wordTimes.ts';
import { clipPastEntrance, timePastEntrance } from './pastEntrance.ts';

const anim = { in: { id: 'zoomIn' as const, duration: 1 } };
const clip = (more: Partial<Clip>): Clip => ({
  ...newClip({ kind: 'text', name: '', trackId: '', start: 2, duration: 3 }),
  id: 'a',
  anim,
  ...more,
});
const stopped = { playing: false, selection: ['a'] };

test.each([
  ['a title on its first frame', clip({}), stopped, 2.01, true],
  ['the same a frame later', clip({}), stopped, 2 + 1 / 30, false],
  ['while it plays', clip({}), { ...stopped, playing: true }, 2, false],
  ['among others that are selected', clip({}), { ...stopped, selection: ['a', 'b'] }, 2, false],
  ['a picture', clip({ kind: 'image' }), stopped, 2, false],
  ['a framed picture', clip({ kind: 'image', frame: defaultFrame('tape') }), stopped, 2, true],
])('%s', (_, picked, looking, t, isThere) => {
  const shown = clipPastEntrance(looking, { clips: { a: picked }, sequences: {}, fps: 30 }, t);
  expect(!!shown && !shown.anim && shown.frame?.enter !== 'drop').toBe(isThere);
});

test('a caption is shown at its first word', () => {
  const caption = clip({ start: 2, offset: 6, caption: defaultCaption('pop', spreadWords([...'abcdefgh'], 5, 9)) });
  expect(captionTime(caption, timePastEntrance(caption))).toBe(6);
});
