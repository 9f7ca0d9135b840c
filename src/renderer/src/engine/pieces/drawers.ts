/** The table of pieces: what draws each kind. Kinds that only a later version knows draw nothing. */

import type { PieceKind, UiPiece } from '#shared/layers/piece.ts';
import { articleMoment, drawArticle, drawHighlights } from './article.ts';
import { bgScale, drawBg, drawBgGround } from './backgrounds/background.ts';
import { chartMoment, drawChart, drawChartCard } from './charts/chart.ts';
import { counterMoment, drawCounter } from './counters/counter.ts';
import type { MgKit, PieceMoment } from './drawing.ts';
import { drawLower, lowerMoment } from './lower.ts';
import { chatMoment, drawChat } from './mockups/chat.ts';
import { drawComment } from './mockups/comment.ts';
import { drawFollow } from './mockups/follow.ts';
import { drawLike } from './mockups/like.ts';
import { drawNotify } from './mockups/notify.ts';
import { tapMoment } from './mockups/parts.ts';
import { drawPoll, drawPollCard } from './mockups/poll.ts';
import { drawPrice } from './mockups/price.ts';
import { drawProgress } from './mockups/progress.ts';
import { drawRating } from './mockups/rating.ts';
import { drawSearch, isCaretShown } from './mockups/search.ts';
import { drawToggle } from './mockups/toggle.ts';
import { chatScreenMoment, drawChatCard, drawChatScreen } from './social/chat.ts';
import { drawNotifs, notifsMoment } from './social/notifs.ts';
import { drawPinned, pinnedMoment } from './social/pinned.ts';
import { drawPost, postMoment } from './social/post.ts';
import { drawWave, waveMoment } from './wave.ts';

export type PieceDrawer = {
  draw(k: MgKit): void;
  /** Draws a still background, which is painted once and kept. */
  ground?(k: MgKit): void;
  /**
   * Returns what the picture depends on in addition to the piece and its state. It is drawn again when that changes.
   * Without this function, it is drawn 60 times a second.
   */
  moment?(now: PieceMoment): unknown;
  /** Returns the share of the layer's size at which it is drawn. Soft pictures need fewer pixels. */
  detail?(piece: UiPiece): number;
};

/** For pieces that depend only on their state. */
const noMoment = () => null;

const DRAWERS: Readonly<Record<PieceKind, PieceDrawer>> = {
  notify: { draw: drawNotify, moment: noMoment },
  follow: { draw: drawFollow, moment: tapMoment },
  like: { draw: drawLike, moment: noMoment },
  comment: { draw: drawComment, moment: noMoment },
  chat: { draw: drawChat, moment: chatMoment },
  search: { draw: drawSearch, moment: isCaretShown },
  counter: { draw: drawCounter, moment: counterMoment },
  progress: { draw: drawProgress, moment: noMoment },
  poll: { ground: drawPollCard, draw: drawPoll, moment: noMoment },
  rating: { draw: drawRating, moment: noMoment },
  toggle: { draw: drawToggle, moment: tapMoment },
  price: { draw: drawPrice, moment: tapMoment },
  lower: { draw: drawLower, moment: lowerMoment },
  chatScreen: { ground: drawChatCard, draw: drawChatScreen, moment: chatScreenMoment },
  post: { draw: drawPost, moment: postMoment },
  notifs: { draw: drawNotifs, moment: notifsMoment },
  pinned: { draw: drawPinned, moment: pinnedMoment },
  chart: { ground: drawChartCard, draw: drawChart, moment: chartMoment },
  article: { ground: drawArticle, draw: drawHighlights, moment: articleMoment },
  bg: { ground: drawBgGround, draw: drawBg, detail: bgScale },
  wave: { draw: drawWave, moment: waveMoment },
};

export function drawerOf(kind: PieceKind): PieceDrawer | null {
  return Object.hasOwn(DRAWERS, kind) ? DRAWERS[kind] : null;
}
