/** Reference pictures, matching the film's colours to them, and letting the model look at pictures. */

import { MATCH_PARTS } from '#shared/color/match.ts';
import type { ReferencePicture } from '#shared/project.ts';
import { type AssistantPicture, filePicture, viewerPicture } from '#window/jobs/assistantPictures.ts';
import { refFromClip, refFromVideo } from '#window/jobs/color/captureRefs.ts';
import { autoBalanceNow, type MatchProblem, matchToRef } from '#window/jobs/color/match.ts';
import { settle, standOn } from '#window/jobs/color/waitForViewer.ts';
import { unfinishedAt } from '#window/jobs/exportChecks.ts';
import { addRefs, colorTargetId, get, isRefFile, isRefVideo, seek, set } from '#window/state/store.ts';
import { targetLabel, targetName, targetOf } from '../grading.ts';
import {
  type Args,
  asSeconds,
  asText,
  type Call,
  clipOf,
  entry,
  expectFile,
  fail,
  has,
  project,
  r2,
  type ToolOutcome,
  type Tools,
} from '../tool.ts';

const WHY: Record<MatchProblem | 'noFace', string> = {
  noRef: 'there is no such reference',
  noTarget: 'that target cannot take colour',
  playing: 'the picture could not be read (is the project playing?)',
  unreadable: 'the reference picture cannot be read (the file may have moved)',
  noFace: 'no clear face was found, so the match went on the whole picture',
};

function refOf(id: unknown): ReferencePicture {
  return project().refs?.find((ref) => ref.id === id) ?? fail(`no reference ${asText(id)}; see list_references`);
}

/** Adds a picture file, or moments of a video file, to the reference pictures. */
async function fileRef(path: string, time: unknown, instead: string, call: Call): Promise<ReferencePicture> {
  await expectFile(path, call);
  if (isRefVideo(path)) {
    const id = await call.wait(refFromVideo(path, asSeconds(time) ?? 'spread'));
    return refOf(id ?? fail(`that video cannot be opened here; put it on the timeline and ${instead}`));
  }
  if (!isRefFile(path)) fail('path must be a picture or a video file');
  return refOf(addRefs([path])[0]);
}

async function referenceOf(args: Args, target: string, call: Call): Promise<ReferencePicture> {
  const { reference_id: id, path, video_time, from_clip: from } = args;
  if (typeof id === 'string') return refOf(id);
  if (typeof path === 'string') return fileRef(path, video_time, 'use from_clip', call);
  if (typeof from !== 'string') fail('name the reference: reference_id, path or from_clip');
  const clip = clipOf(from);
  if (clip.id === target) fail('a clip cannot be matched to itself');
  return refOf((await call.wait(refFromClip(clip.id))) ?? fail('the picture of that clip could not be taken'));
}

/** Turns the colour tools to a target. Fails when the person has picked something else meanwhile. */
async function turnTo(target: string, call: Call): Promise<void> {
  if (!(await call.wait(standOn(target)))) fail(WHY.noTarget);
  if (colorTargetId() !== target) fail('the person has picked something else meanwhile; call again');
}

function percent(share: number): string {
  return `${Math.round(share * 1000) / 10}%`;
}

function pictureResult(picture: AssistantPicture, result: Record<string, unknown>, line: string): ToolOutcome {
  const { width, height } = picture;
  return { result: { ...result, width, height }, line, images: [picture] };
}

const UNMADE =
  'the cut-out or tracking of the clips in "unmade" is not finished, so here they are seen without it; look again later';

const LOOK_AT: Record<string, (args: Args, call: Call) => Promise<ToolOutcome>> = {
  async viewer(args, call) {
    const time = asSeconds(args.time);
    set({ playing: false });
    if (time !== undefined) seek(time);
    await call.wait(settle());
    const picture = (await call.wait(viewerPicture())) ?? fail('the viewer has no picture to show');
    const { playhead } = get();
    const unmade = await call.wait(unfinishedAt(project(), playhead));
    const result = { seeing: 'the viewer', at: r2(playhead), ...(unmade.length > 0 && { unmade, note: UNMADE }) };
    return pictureResult(picture, result, 'looked at the viewer');
  },

  async reference(args, call) {
    const { id, name, path } = refOf(args.reference_id);
    const picture = (await call.wait(filePicture(path))) ?? fail('that reference picture cannot be read');
    return pictureResult(
      picture,
      { seeing: `the reference "${name}"`, reference_id: id },
      `looked at the reference ${name}`,
    );
  },

  async file({ path }, call) {
    if (typeof path !== 'string') fail('path is needed');
    const ref = await fileRef(path, undefined, 'look at the viewer', call);
    const picture = (await call.wait(filePicture(ref.path))) ?? fail('that file cannot be read as a picture');
    const note = isRefVideo(path) ? { note: 'six moments along the video, left to right, top row first' } : {};
    return pictureResult(picture, { seeing: path, ...note, reference_id: ref.id }, 'looked at a file');
  },
};

export const REFERENCE_TOOLS = {
  list_references: () => ({
    result: (project().refs ?? []).map(({ id, name, path }) => ({ reference_id: id, name, file: path })),
    line: 'read the reference board',
  }),

  async match_reference(args, call) {
    const target = targetOf(args.target);
    const { strength } = args;
    const what = MATCH_PARTS.find((part) => part === args.what) ?? 'both';
    const ref = await referenceOf(args, target, call);
    await turnTo(target, call);
    const settings = { refId: ref.id, what, keepSkin: args.keep_skin === true, ...(has(strength) && { strength }) };
    const done = await call.finish(() => matchToRef(settings));
    if (!done.ok) fail(WHY[done.problem]);
    const before = percent(done.before);
    const after = done.after === undefined ? undefined : percent(done.after);
    return {
      result: {
        target: targetName(target),
        node: done.nodeId,
        reference_id: ref.id,
        matched: what,
        away_from_reference_before: before,
        ...(after !== undefined && { after }),
        ...(done.problem && { note: WHY[done.problem] }),
      },
      line: `matched ${targetLabel(target)} to a reference${after === undefined ? '' : ` (${before} → ${after} away)`}`,
    };
  },

  async auto_balance(args, call) {
    const target = targetOf(args.target);
    await turnTo(target, call);
    const done = call.change(autoBalanceNow);
    if (!done.ok) fail(WHY[done.problem]);
    return {
      result: { target: targetName(target), node: done.nodeId },
      line: `balanced the picture of ${targetLabel(target)}`,
    };
  },

  look_at(args, call) {
    if (!get().assistantSees)
      fail(
        "the person has switched off sending pictures to the assistant (the switch is in the assistant's window); work from the numbers and settings instead",
      );
    return (entry(LOOK_AT, args.what) ?? fail('what must be viewer, reference or file'))(args, call);
  },
} satisfies Tools;
