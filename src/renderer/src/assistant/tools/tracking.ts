/** What moves with something in a video: pinned layers, layers on a face, a face held in place, a still camera, retouch. */

import { traitsOf } from '#shared/layers/kind.ts';
import { RETOUCH_AMOUNTS, type Retouch } from '#shared/layers/retouch.ts';
import { isActive, listClips } from '#shared/motion/clipTime.ts';
import type { Clip } from '#shared/project.ts';
import type { Lock } from '#shared/tracking/follow.ts';
import { type Corners, cornersFrom } from '#shared/tracking/inPicture.ts';
import { followFace, footageUnder, unfollow } from '#window/jobs/tracking/follow.ts';
import { pinToPicture, unpin } from '#window/jobs/tracking/surface.ts';
import {
  get,
  hasFootage,
  lockFace,
  setLock,
  setRetouch,
  stabilise,
  unlock,
  updateTransform,
} from '#window/state/store.ts';
import { type Args, asColour, clipOf, fail, has, momentOf, project, type Tools } from '../tool.ts';

function videoOf(id: unknown): Clip {
  const clip = clipOf(id);
  return hasFootage(clip) ? clip : fail('only a video clip');
}

/** A surface can reach out of the picture. Corners beyond this were given in pixels or per cent. */
const FARTHEST = 5;

function cornersOf(value: unknown): Corners {
  const shares = Array.isArray(value) ? value.filter(has) : [];
  if (shares.length !== 8 || shares.some((share) => Math.abs(share) > FARTHEST))
    fail('corners: 8 numbers (top-left, top-right, bottom-right, bottom-left as x, y fractions of the video picture)');
  return cornersFrom((i) => ({ x: shares[2 * i]!, y: shares[2 * i + 1]! }));
}

/** The video that has the surface, at a moment at which it is seen. */
function surfaceOf(clipId: string, videoId: unknown): Clip {
  if (typeof videoId !== 'string')
    return footageUnder(clipId) ?? fail('there is no video under this clip at the playhead');
  const video = clipOf(videoId, 'no clip');
  if (!hasFootage(video)) fail('the surface must be in a video clip');
  if (video.id === clipId) fail('a clip cannot be pinned onto itself');
  if (!isActive(video, get().playhead)) fail('the playhead must be inside the video clip (use seek first)');
  return video;
}

/** A moment of a layer at which it lies over a video, which may begin later than the layer. */
function momentOverVideo(clip: Clip): number {
  const moment = momentOf(clip);
  const starts = listClips(project().clips).map(({ start }) => start);
  const later = starts.filter((start) => isActive(clip, start)).sort((a, b) => a - b);
  return [moment, ...later].find((t) => footageUnder(clip.id, t)) ?? moment;
}

function retouchOf(args: Args): Partial<Retouch> {
  const amounts = RETOUCH_AMOUNTS.flatMap((field) => {
    const amount = args[field === 'eyeLight' ? 'eye_light' : field];
    return has(amount) ? [[field, amount]] : [];
  });
  const lipColor = asColour(args.lip_color);
  return { ...Object.fromEntries(amounts), ...(lipColor && { lipColor }) };
}

function smoothness(amount: unknown): Partial<Pick<Lock, 'smooth'>> {
  return has(amount) ? { smooth: amount } : {};
}

export const TRACKING_TOOLS = {
  pin_to_surface(args, call) {
    const clip = clipOf(args.clip_id, 'no clip');
    const { id } = clip;
    if (args.off === true) {
      call.change(() => unpin(id));
      return { result: { clip_id: id, pin: null }, line: 'unpinned the clip' };
    }
    if (!traitsOf(clip).flat) fail('only flat layers can be pinned: a picture, a video, a text, an icon');
    const corners = cornersOf(args.corners);
    const video = surfaceOf(id, args.video_id);
    call.change(() => pinToPicture(id, video.id, corners, 'new'));
    return {
      result: { clip_id: id, video_id: video.id, pin: clipOf(id).pin ?? null },
      line: 'pinned the clip onto the surface (its corners are being followed)',
    };
  },

  retouch_face(args, call) {
    const clip = clipOf(args.clip_id, 'no clip');
    const { id } = clip;
    if (!hasFootage(clip)) fail('the face can be retouched in a video clip');
    if (args.off === true) {
      call.change(() => setRetouch(id, null));
      return { result: { clip_id: id, retouch: null }, line: 'took the face retouch off' };
    }
    const asked = retouchOf(args);
    call.change(() => setRetouch(id, asked));
    const { retouch } = clipOf(id);
    const not_used = asked.lipColor && !retouch?.lips ? ['lip_color is seen only with lips above 0'] : [];
    return { result: { clip_id: id, retouch, not_used }, line: 'retouched the face' };
  },

  follow_face({ clip_id, off }, call) {
    const clip = clipOf(clip_id);
    const { id, kind, name } = clip;
    if (off) {
      call.change(() => unfollow(id));
      return { result: { clip_id: id, following: false }, line: `${name} stops following` };
    }
    if (kind === 'audio') fail('a sound has no picture to move');
    if (call.change(() => followFace(id, momentOverVideo(clip))))
      fail(
        'there is no video under it at the playhead to follow (put the playhead over the video, where the face shows)',
      );
    return {
      result: {
        clip_id: id,
        following: true,
        note: 'the face is looked for in the background; if none is found the layer stays where it is',
      },
      line: `${name} follows the face`,
    };
  },

  lock_face(args, call) {
    const { id, name } = videoOf(args.clip_id);
    if (args.off) {
      call.change(() => unlock(id));
      return { result: { clip_id: id, locked: false }, line: `unlocked ${name}` };
    }
    const mode = (['centre', 'steady'] as const).find((one) => one === args.mode);
    const problem = call.change(() => {
      const missing = lockFace(id);
      if (missing) return missing;
      setLock(id, { ...(mode && { mode }), ...smoothness(args.smooth) });
      // Where the picture was moved by hand, the face would be held beside the middle.
      if (clipOf(id).lock?.mode === 'centre') updateTransform(id, { x: 0, y: 0 });
      return null;
    });
    if (problem) fail('the playhead must be inside the clip, where the face shows (use seek first)');
    return {
      result: {
        clip_id: id,
        locked: true,
        mode: clipOf(id).lock?.mode,
        note: 'the face is looked for in the background; if none is found the picture stays as it is',
      },
      line: `kept the face of ${name} in place`,
    };
  },

  stabilise({ clip_id, strength, off }, call) {
    const { id, name } = videoOf(clip_id);
    if (off) {
      call.change(() => unlock(id));
      return { result: { clip_id: id, stabilised: false }, line: `stopped stabilising ${name}` };
    }
    call.change(() => {
      stabilise(id);
      setLock(id, smoothness(strength));
    });
    return {
      result: {
        clip_id: id,
        stabilised: true,
        note: 'the camera movement is measured in the background; export waits for it',
      },
      line: `stabilised ${name}`,
    };
  },
} satisfies Tools;
