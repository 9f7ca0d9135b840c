/** Pictures and videos shown in other ways: framed, side by side, and on a carousel. */

import type { Carousel } from '#shared/layers/carousel.ts';
import { CAROUSEL_PRESETS } from '#shared/layers/carouselPresets.ts';
import { isFootage } from '#shared/layers/kind.ts';
import { FRAME_ENTERS, FRAME_STYLES } from '#shared/layers/photoFrame.ts';
import { SPLIT_LAYOUTS } from '#shared/layers/split.ts';
import {
  addCarouselClip,
  addSplitClip,
  setCarouselAround,
  setPhotoFrame,
  updateCarousel,
} from '#window/state/store.ts';
import { addAndPlace } from '../placing.ts';
import {
  type Args,
  asColour,
  asText,
  clipOf,
  entry,
  fail,
  has,
  leftOutOf,
  project,
  type Tools,
  textOr,
  textsOf,
} from '../tool.ts';

/** Those of the given media items that can be seen. */
function picturesOf({ media_ids }: Args): string[] {
  const { assets } = project();
  return textsOf(media_ids).filter((id) => {
    const asset = entry(assets, id);
    return asset && asset.kind !== 'audio';
  });
}

function spinOf({ speed, reflect, glow }: Args): Partial<Carousel> {
  return {
    ...(has(speed) && { speed }),
    ...(has(reflect) && { reflect }),
    ...(has(glow) && { glow }),
  };
}

function layoutFor(cells: number): (typeof SPLIT_LAYOUTS)[number] {
  if (cells >= 4) return 'grid4';
  return cells === 3 ? 'h3' : 'h2';
}

export const LAYOUT_TOOLS = {
  set_photo_frame(args, call) {
    const clip = clipOf(args.clip_id, 'no clip');
    const { id } = clip;
    if (!isFootage(clip)) fail('a frame goes round a picture or a video clip');
    if (args.style === 'none') {
      call.change(() => setPhotoFrame([id], null));
      return { result: { clip_id: id, frame: null }, line: 'took the frame off' };
    }
    const style = FRAME_STYLES.find((one) => one === args.style) ?? fail(`no frame style ${asText(args.style)}`);
    const { caption, tilt } = args;
    const color = asColour(args.color);
    const enter = FRAME_ENTERS.find((one) => one === args.enter);
    call.change(() =>
      setPhotoFrame([id], {
        style,
        ...(typeof caption === 'string' && { caption }),
        ...(has(tilt) && { tilt }),
        ...(color && { color }),
        ...(enter && { enter }),
      }),
    );
    const not_used = caption && style !== 'polaroid' ? ['only an instant photo (polaroid) shows a caption'] : [];
    return { result: { clip_id: id, frame: clipOf(id).frame, not_used }, line: `put a ${style} frame round the clip` };
  },

  add_carousel(args, call) {
    const media = picturesOf(args);
    if (!media.length) fail('no pictures or videos given (media ids from list_media)');
    const style = textOr(args.style, 'cylinder');
    if (!CAROUSEL_PRESETS.some(({ id }) => id === style)) fail(`no carousel style ${style}`);
    const result = addAndPlace(args, call, () => {
      const id = addCarouselClip(media, style) ?? fail('the carousel could not be made');
      updateCarousel(id, spinOf(args));
      return id;
    });
    // Which video is under it depends on its time.
    const around = !!args.around_person && call.change(() => setCarouselAround(result.clip_id, true));
    const note = args.around_person && !around ? { note: 'no video under it to go round' } : {};
    const { items = [] } = clipOf(result.clip_id).carousel ?? {};
    return {
      result: { ...result, going_round: around, ...note, ...leftOutOf(args.media_ids, items) },
      line: `made a ${style} carousel of ${items.length}`,
    };
  },

  add_split_screen(args, call) {
    const media = picturesOf(args);
    if (!media.length) fail('no pictures or videos given');
    const asked = textOr(args.layout, layoutFor(media.length));
    const layout = SPLIT_LAYOUTS.find((one) => one === asked) ?? fail(`no layout ${asked}`);
    const result = addAndPlace(args, call, () => addSplitClip(layout, media));
    const shown = clipOf(result.clip_id).split?.cells.map(({ asset }) => asset) ?? [];
    return { result: { ...result, ...leftOutOf(args.media_ids, shown) }, line: `made a ${layout} split screen` };
  },
} satisfies Tools;
