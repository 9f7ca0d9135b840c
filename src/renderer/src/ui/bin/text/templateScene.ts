/** A text template as a small picture that can move, laid out as on a frame. */

import { clipBlockMotion } from '#shared/motion/anims.ts';
import { newClip } from '#shared/project.ts';
import type { TextTemplate } from '#shared/text/templates.ts';
import { layOutText } from '#window/engine/text/layout.ts';
import { renderText } from '#window/engine/text/renderText.ts';
import { hasPartsAnim, TitleCanvas } from '#window/engine/title/TitleCanvas.ts';
import { styleFromTemplate } from '#window/jobs/text/templates.ts';
import type { ThumbScene } from '../../parts/pictures/thumbScene.ts';

const FRAME = { width: 960, height: 540 };
const LINE_WIDTH = 0.92 * FRAME.width;
/** The picture's size, in canvas pixels. */
export const TEMPLATE_WIDTH = 300;
export const TEMPLATE_HEIGHT = 168;
/** Short words aren't enlarged more than this. */
const LARGEST = 1.6;

/** Seconds that the words stay, and after which all begins again. */
const STAY = 1.1;
const PAUSE = 0.4;

const AT_REST = { dx: 0, dy: 0, scale: 1, rotation: 0, opacity: 1 };

export function templateScene(template: TextTemplate, words: string): ThumbScene {
  const { anim } = template;
  const text = styleFromTemplate(template, FRAME.height, words);
  const arrived = anim?.in?.duration ?? 0;
  // With an entrance of 0.5 s and an exit of 0.3 s the clip lasts 1.9 s and a round 2.3 s; rest
  // falls at 0.5 + 1.045 = 1.545 s, when the words have arrived and don't leave yet.
  const duration = arrived + STAY + (anim?.out?.duration ?? 0);
  const made = { id: `tpl-${template.id}`, kind: 'text', name: '', trackId: '', start: 0, duration, text } as const;
  const clip = newClip({ ...made, ...(anim && { anim }) });

  const size = layOutText(text, LINE_WIDTH);
  // The tightest limit wins: words of 600 by 100 allow 258 / 600 = 0.43 across and 134.4 / 100 =
  // 1.34 down, so k is 0.43.
  const k = Math.min((0.86 * TEMPLATE_WIDTH) / size.width, (0.8 * TEMPLATE_HEIGHT) / size.height, LARGEST);
  // Drawn once here and reused by each paint in which the parts of the text don't move on their
  // own.
  const plain = renderText(text, LINE_WIDTH, k);
  const title = new TitleCanvas();
  return {
    round: anim?.in || anim?.out ? duration + PAUSE : null,
    rest: arrived + 0.95 * STAY,
    paint(context, t) {
      // The last paint left its own transform behind, and clearing under that would miss parts of
      // the canvas.
      context.resetTransform();
      context.clearRect(0, 0, TEMPLATE_WIDTH, TEMPLATE_HEIGHT);
      // During the pause the canvas stays empty.
      if (t >= duration) return;
      const isTitle = hasPartsAnim(clip, t);
      if (isTitle) title.render(clip, t, LINE_WIDTH, k);
      const { canvas, width, height } = isTitle ? title : plain;
      const { dx, dy, rotation, opacity, scale } = clipBlockMotion(clip, t, FRAME.width, FRAME.height) ?? AT_REST;
      // Motion is worked out in pixels of the frame, so its offsets shrink by k like the words.
      context.translate(TEMPLATE_WIDTH / 2 + k * dx, TEMPLATE_HEIGHT / 2 + k * dy);
      context.rotate((rotation * Math.PI) / 180);
      context.scale(k * scale, k * scale);
      // A canvas ignores an opacity outside 0 to 1 and would keep that of the last paint.
      context.globalAlpha = Math.min(1, Math.max(0, opacity));
      context.drawImage(canvas, -width / 2, -height / 2, width, height);
    },
  };
}
