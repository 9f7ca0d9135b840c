/** The sound files that ship beside the program: a row for each family, a sound for each of its members. */

import { arabicDigits } from '../numbers.ts';
import type { SfxKind, SoundSpec } from './sfx.ts';

/** `file` is its path in the pack's folder. */
export type PackSound = SoundSpec & { file: string };

type Folder = 'impact' | 'interface' | 'ui';

/** `members` is how many files there are, or their numbers where one is missing. */
type Family = [stem: string, members: number | number[], kind: SfxKind, ar: string, en: string, tags: string];

const FAMILIES: Record<Folder, Family[]> = {
  impact: [
    ['footstep_carpet', 5, 'steps', 'خطوة على سجادة', 'Footstep, carpet', 'foley walk'],
    ['footstep_concrete', 5, 'steps', 'خطوة على أسمنت', 'Footstep, concrete', 'foley walk'],
    ['footstep_grass', 5, 'steps', 'خطوة على نجيلة', 'Footstep, grass', 'foley walk'],
    ['footstep_snow', 5, 'steps', 'خطوة على تلج', 'Footstep, snow', 'foley walk'],
    ['footstep_wood', 5, 'steps', 'خطوة على خشب', 'Footstep, wood', 'foley walk'],
    ['impactBell_heavy', 5, 'ding', 'جرس تقيل', 'Heavy bell hit', 'bell impact'],
    ['impactGeneric_light', 5, 'hit', 'خبطة خفيفة', 'Light hit', 'impact foley'],
    ['impactGlass_heavy', 5, 'hit', 'خبطة إزاز تقيلة', 'Glass hit, heavy', 'impact foley'],
    ['impactGlass_light', 5, 'hit', 'خبطة إزاز خفيفة', 'Glass hit, light', 'impact foley'],
    ['impactGlass_medium', 5, 'hit', 'خبطة إزاز متوسطة', 'Glass hit, medium', 'impact foley'],
    ['impactMetal_heavy', 5, 'hit', 'خبطة معدن تقيلة', 'Metal hit, heavy', 'impact foley'],
    ['impactMetal_light', 5, 'hit', 'خبطة معدن خفيفة', 'Metal hit, light', 'impact foley'],
    ['impactMetal_medium', 5, 'hit', 'خبطة معدن متوسطة', 'Metal hit, medium', 'impact foley'],
    ['impactMining', 5, 'hit', 'ضربة فاس في صخر', 'Pickaxe hit', 'impact foley pickaxe'],
    ['impactPlank_medium', 5, 'hit', 'خبطة لوح خشب', 'Plank hit', 'impact foley'],
    ['impactPlate_heavy', 5, 'hit', 'خبطة طبق تقيلة', 'Plate hit, heavy', 'impact foley'],
    ['impactPlate_light', 5, 'hit', 'خبطة طبق خفيفة', 'Plate hit, light', 'impact foley'],
    ['impactPlate_medium', 5, 'hit', 'خبطة طبق متوسطة', 'Plate hit, medium', 'impact foley'],
    ['impactPunch_heavy', 5, 'hit', 'بوكس تقيل', 'Punch, heavy', 'impact fight'],
    ['impactPunch_medium', 5, 'hit', 'بوكس متوسط', 'Punch, medium', 'impact fight'],
    ['impactSoft_heavy', 5, 'hit', 'خبطة طرية تقيلة', 'Soft hit, heavy', 'impact foley'],
    ['impactSoft_medium', 5, 'hit', 'خبطة طرية متوسطة', 'Soft hit, medium', 'impact foley'],
    ['impactTin_medium', 5, 'hit', 'خبطة صفيح', 'Tin hit', 'impact foley can'],
    ['impactWood_heavy', 5, 'hit', 'خبطة خشب تقيلة', 'Wood hit, heavy', 'impact foley'],
    ['impactWood_light', 5, 'hit', 'خبطة خشب خفيفة', 'Wood hit, light', 'impact foley'],
    ['impactWood_medium', 5, 'hit', 'خبطة خشب متوسطة', 'Wood hit, medium', 'impact foley'],
  ],
  interface: [
    ['back', 4, 'click', 'رجوع', 'Back', 'ui'],
    ['bong', 1, 'ding', 'بونج', 'Bong', 'bell'],
    ['click', 5, 'click', 'كليك', 'Click', 'ui'],
    ['close', 4, 'click', 'قفل', 'Close', 'ui'],
    ['confirmation', 4, 'ding', 'تأكيد', 'Confirmation', 'success ui'],
    ['drop', 4, 'pop', 'نقطة ماية', 'Drop', 'water ui'],
    ['error', 8, 'ding', 'خطأ', 'Error', 'wrong ui'],
    ['glass', 6, 'ding', 'رنة إزاز', 'Glass', 'ui chime'],
    ['glitch', 4, 'glitch', 'جليتش', 'Glitch', 'digital ui'],
    ['maximize', 9, 'swipe', 'تكبير', 'Maximize', 'ui open'],
    ['minimize', 9, 'swipe', 'تصغير', 'Minimize', 'ui close'],
    ['open', 4, 'click', 'فتح', 'Open', 'ui'],
    ['pluck', 2, 'pop', 'نقرة وتر', 'Pluck', 'string ui'],
    ['question', 4, 'notify', 'سؤال', 'Question', 'ui'],
    ['scratch', 5, 'swipe', 'خربشة', 'Scratch', 'ui'],
    ['scroll', 5, 'click', 'سكرول', 'Scroll', 'ui wheel'],
    ['select', 8, 'click', 'اختيار', 'Select', 'ui'],
    ['switch', 7, 'click', 'سويتش', 'Switch', 'ui toggle'],
    ['tick', [1, 2, 4], 'click', 'تيك', 'Tick', 'ui'],
    ['toggle', 4, 'click', 'زرار تبديل', 'Toggle', 'ui switch'],
  ],
  ui: [
    ['click', 5, 'click', 'كليك', 'Click', 'ui'],
    ['mouseclick', 1, 'click', 'دوسة الماوس', 'Mouse press', 'ui'],
    ['mouserelease', 1, 'click', 'سيبان الماوس', 'Mouse release', 'ui'],
    ['rollover', 6, 'click', 'مرور الماوس', 'Rollover', 'ui hover'],
    ['switch', 38, 'click', 'سويتش', 'Switch', 'ui toggle'],
  ],
};

/** How the files of a folder are numbered. */
const FILES: Record<Folder, { first: number; name: (stem: string, number: number) => string }> = {
  impact: { first: 0, name: (stem, number) => `${stem}_${String(number).padStart(3, '0')}` },
  interface: { first: 1, name: (stem, number) => `${stem}_${String(number).padStart(3, '0')}` },
  ui: { first: 1, name: (stem, number) => `${stem}${number}` },
};

function soundsOf(folder: Folder, [stem, members, kind, ar, en, tags]: Family): PackSound[] {
  const { first, name } = FILES[folder];
  const numbers = typeof members === 'number' ? Array.from({ length: members }, (_, i) => first + i) : members;
  return numbers.map((number, i) => {
    const file = name(stem, number);
    const isOne = numbers.length === 1;
    return {
      id: `v-${folder}-${file}`,
      kind,
      name: isOne ? { ar, en } : { ar: `${ar} ${arabicDigits(String(i + 1))}`, en: `${en} ${i + 1}` },
      tags: `varnick ${tags}`,
      file: `${folder}/${file}.ogg`,
    };
  });
}

export const PACK_SOUNDS: readonly PackSound[] = (['impact', 'interface', 'ui'] as const).flatMap((folder) =>
  FAMILIES[folder].flatMap((family) => soundsOf(folder, family)),
);
