/**
 * What the host answers for services that this build hasn't got: nothing found, nothing made. A request that
 * has no such answer fails with a plain message.
 */

import type { Answers, Notices } from '#shared/bridge.ts';

const MISSING = 'This version of Qirvane can’t do that yet';

function fail(): never {
  throw new Error(MISSING);
}

const nothing = () => {};
const none = () => null;
const empty = () => [];
const closedDoor = () => ({ open: false, port: 0 });

export const unavailable = {
  makeBeats: none,
  makeWords: () => ({ ok: false, reason: 'missing' }),
  speechModel: () => ({ engine: false, model: false, bytes: 0, received: 0, busy: false }),
  getSpeechModel: fail,
  stopSpeechModel: nothing,
  makeClean: none,

  doorOpen: closedDoor,
  doorClose: closedDoor,
  doorState: closedDoor,
  doorLink: () => ({ ok: false, path: '', error: MISSING }),
  doorEntry: none,

  aiSettings: () => ({ entries: [], services: [], vault: 'plain', anthropicReady: false }),
  aiSaveEntries: fail,
  aiSetKey: fail,
  aiChat: () => ({ ok: false, error: MISSING, tried: [] }),

  cloudList: () => ({ ok: false, problem: 'failed', detail: MISSING }),
  cloudAdd: empty,
  cloudResume: empty,
  cloudState: empty,
} satisfies Partial<Answers>;

export const unavailableNotices = { doorReply: nothing, aiStop: nothing } satisfies Partial<Notices>;
