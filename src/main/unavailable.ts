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
const closedDoor = () => ({ open: false, port: 0 });

export const unavailable = {
  doorOpen: closedDoor,
  doorClose: closedDoor,
  doorState: closedDoor,
  doorLink: () => ({ ok: false, path: '', error: MISSING }),
  doorEntry: none,

  aiSettings: () => ({ entries: [], services: [], vault: 'plain', anthropicReady: false }),
  aiSaveEntries: fail,
  aiSetKey: fail,
  aiChat: () => ({ ok: false, error: MISSING, tried: [] }),
} satisfies Partial<Answers>;

export const unavailableNotices = { doorReply: nothing, aiStop: nothing } satisfies Partial<Notices>;
