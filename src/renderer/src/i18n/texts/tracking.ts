/** Texts of tracking, stabilising and cut-outs. */

import type { Texts } from './types.ts';

/**
 * Holds the Egyptian Arabic and English wording for following a face or object, smart selection,
 * background removal, stabilising and brush fixes. Each key carries both languages: "satisfies
 * Texts" fails to compile when one is absent, while "as const" keeps the exact keys and strings in
 * the type. Some hints quote the label of another entry, so both must change together in both
 * languages: trackHint quotes trackFace and trackObject, and matteNotFlat quotes cutSubject. The
 * {s} in cutFixHint is a placeholder, not wording, and stays in both languages.
 */
export const trackingTexts = {
  // Tracking
  tracking: { ar: 'التتبّع', en: 'Tracking' },
  trackFace: { ar: 'تتبّع وش', en: 'Follow a face' },
  trackObject: { ar: 'تتبّع حاجة', en: 'Follow an object' },
  trackHint: {
    ar: 'حط الكليب جنب الوش ودوس "تتبّع وش"، أو اختار "تتبّع حاجة" وارسم مربع حوالين أي حاجة في الفيديو.',
    en: 'Put the clip beside the face and press "Follow a face", or choose "Follow an object" and draw a box around anything in the video.',
  },
  trackDrawHint: {
    ar: 'ارسم دلوقتي مربع حوالين الحاجة اللي في الفيديو',
    en: 'Now draw a box around the object in the video',
  },
  trackWorking: { ar: 'بتتبّع…', en: 'Tracking…' },
  trackOnFace: { ar: 'ماشي مع الوش', en: 'Following the face' },
  trackOnObject: { ar: 'ماشي مع الحاجة اللي اخترتها', en: 'Following the object' },
  trackSize: { ar: 'يكبر ويصغر معاه', en: 'Grow and shrink with it' },
  trackStop: { ar: 'وقّف التتبّع', en: 'Stop following' },
  trackNoFace: {
    ar: 'مفيش وش واضح في اللقطة دي. جرّب فريم الوش باين فيه',
    en: 'No clear face in this shot. Try a frame where the face shows',
  },
  trackLost: {
    ar: 'الحاجة ضاعت من التتبّع. جرّب مربع أكبر أو حاجة أوضح',
    en: 'The object was lost. Try a bigger box or a clearer object',
  },
  trackNoFootage: {
    ar: 'مفيش فيديو تحته عند المؤشر عشان يتتبّع',
    en: 'There is no video under it at the playhead to track',
  },
  trackNotReady: {
    ar: 'التتبّع لسه شغّال. استنى لما يخلص وبعدين صدّر',
    en: 'Tracking is still running. Wait for it to finish, then export',
  },
  trackNotMade: {
    ar: 'فيه تتبّع ماكملش. جرّبه تاني أو شيله، وبعدين صدّر',
    en: 'Something could not be tracked. Try it again or take it off, then export',
  },
  trackLetGo: {
    ar: 'الفيديو اللي كان مربوط بيه مابقاش هنا، فهيفضل مكانه',
    en: 'The video it was tied to isn’t here any more, so it stays in place',
  },
  behindLetGo: {
    ar: 'مابقاش ورا الشخص، عشان الفيديو بتاعه اتمسح أو اتلمّ في سيكونس',
    en: 'No longer behind the person, as their video was deleted or nested',
  },
  shapeFollowInside: { ar: 'تتبّع اللي جواه', en: 'Follow what is inside' },

  // Smart select, subject mattes and background removal
  smartSelect: { ar: 'اختيار ذكي', en: 'Smart select' },
  smartPerson: { ar: 'الشخص', en: 'Person' },
  smartBackground: { ar: 'الخلفية', en: 'Background' },
  smartSkin: { ar: 'البشرة', en: 'Skin' },
  smartObject: { ar: 'دوس على حاجة', en: 'Click an object' },
  smartHint: {
    ar: 'دوسة واحدة تعزل الشخص أو الخلفية أو البشرة، والتلوين بيمشي معاهم',
    en: 'One press isolates the person, the background or the skin; the correction follows them',
  },
  smartNotOnAdjust: {
    ar: 'الاختيار الذكي بيشتغل على الكليب نفسه، مش على طبقة تلوين',
    en: 'Smart select works on the clip itself, not on an adjustment layer',
  },
  smartNotOnNest: {
    ar: 'الاختيار الذكي بيشتغل على الكليب نفسه: افتح السيكونس واختار الكليب اللي جواه',
    en: 'Smart select works on the clip itself: open the sequence and pick the clip in it',
  },
  objectHintActive: { ar: 'دوس دلوقتي على الحاجة اللي في الفيديو', en: 'Now click the object in the video' },
  matteEdge: { ar: 'الحافة لجوه / لبرّه', en: 'Edge in/out' },
  matteWorking: { ar: 'بفصله عن الخلفية…', en: 'Cutting the subject out…' },
  matteQueued: { ar: 'بجهّز…', en: 'Getting ready…' },
  matteNothing: {
    ar: 'مفيش حاجة باينة في المكان ده. دوس على حاجة أوضح، أو اختار باللون أو بالشكل',
    en: 'Nothing stands out at that spot. Click something prominent, or use colour or shape selection',
  },
  matteNoFace: {
    ar: 'مفيش وش واضح في الكليب ده يتقاس منه لون البشرة',
    en: 'No clear face in this clip to measure the skin tone from',
  },
  matteNoHelper: {
    ar: 'برنامج التفريغ مش متجهّز. اقفل قيرفان وشغّله تاني بالأمر "npm start"',
    en: 'The cut-out helper is not built. Quit Qirvane and start it again with "npm start"',
  },
  matteStopped: { ar: 'التفريغ وقف قبل ما يخلص', en: 'The cut-out stopped before it finished' },
  matteNotReady: {
    ar: 'فيه تفريغ لسه بيتعمل. استنى لما يخلص وبعدين صدّر',
    en: 'A cut-out is still being made. Wait for it to finish, then export',
  },
  matteNotMade: {
    ar: 'فيه تفريغ ماتعملش. جرّبه تاني أو شيله، وبعدين صدّر',
    en: 'A cut-out could not be made. Try it again or take it off, then export',
  },
  retry: { ar: 'جرّب تاني', en: 'Try again' },
  removeBg: { ar: 'شيل الخلفية', en: 'Remove background' },
  removeBgHint: {
    ar: 'بيشيل الخلفية ويسيب الشخص أو الحاجة الأساسية، في الفيديو وفي الصور. حط أي كليب تحته يبقى هو الخلفية الجديدة',
    en: 'Removes the background and keeps the person or the subject, for video and pictures. Put any clip below it as the new background',
  },
  cutSubject: { ar: 'الحاجة الأساسية', en: 'Main subject' },
  cutAuto: { ar: 'تلقائي', en: 'Auto' },
  cutAutoHint: {
    ar: 'بيبص على الصورة ويقرر: شخص، منتج، ولا لوجو على خلفية سادة',
    en: 'Looks at the picture and decides: a person, a product, or a logo on a plain background',
  },
  cutFlat: { ar: 'لوجو / أيقونة', en: 'Logo / icon' },
  cutFlatHint: {
    ar: 'بيشيل الخلفية السادة (أبيض أو أي لون واحد) من حوالين لوجو أو أيقونة',
    en: 'Removes a plain background (white or any single colour) from around a logo or an icon',
  },
  cutTolerance: { ar: 'مدى اللون', en: 'Tolerance' },
  cutInner: {
    ar: 'شيل اللون ده من جوه الرسمة كمان (فتحات الحروف)',
    en: 'Also remove that colour inside the artwork (holes in letters)',
  },
  matteNotFlat: {
    ar: 'خلفية الصورة دي مش سادة. جرّب "الحاجة الأساسية"',
    en: 'This picture does not have a plain background. Try "Main subject" instead',
  },
  cutCleanEdge: { ar: 'نضّف الحواف من الخلفية القديمة', en: 'Clean the old background off the edges' },
  cutInvert: { ar: 'اعكس: شيل الشخص وسيب الخلفية', en: 'Invert: remove the subject, keep the background' },

  // Stabilising
  steadyOn: { ar: 'ثبّت اهتزاز الكاميرا', en: 'Stabilise the shaky camera' },
  steadyHint: {
    ar: 'قيرفان بيقيس حركة الكاميرا في الكليب كله ويخلّي الصورة تمشي بنعومة: الحركة اللي إنت قاصدها بتفضل، والاهتزاز بيروح. الصورة بتقرّب على قد ما يداري حوافها.',
    en: 'Qirvane measures how the camera moves through the whole clip and makes the picture follow a smooth path: the moves you meant stay, the shake goes. The picture is zoomed just enough to hide its edges.',
  },
  steadyStrength: { ar: 'قوة التثبيت', en: 'How steady' },
  steadyNothing: {
    ar: 'حركة الكاميرا مش باينة في اللقطة دي، فبتفضل زي ما هي',
    en: 'How the camera moves can’t be seen in this shot, so it stays as it is',
  },
  steadyReady: { ar: 'الاهتزاز اتقاس والصورة ثبتت', en: 'The shake is measured and the picture is steadied' },

  // Cut-out brush fixes
  cutFix: { ar: 'صلّح بالفرشة', en: 'Fix with a brush' },
  cutFixDone: { ar: 'خلّصت التصليح', en: 'Done fixing' },
  cutFixAdd: { ar: 'رجّع', en: 'Bring back' },
  cutFixErase: { ar: 'شيل', en: 'Take away' },
  cutFixSize: { ar: 'حجم الفرشة', en: 'Brush size' },
  cutFixSoft: { ar: 'النعومة', en: 'Softness' },
  cutFixHint: {
    ar: 'لوّن على الصورة في شاشة العرض. اللي اتشال بيبان خفيف عشان تقدر ترجّعه. {s}+Z بيلغي آخر خط',
    en: 'Paint on the picture in the viewer. What was cut away shows faintly so it can be brought back. {s}+Z undoes a stroke',
  },
  cutFixClear: { ar: 'شيل كل التصليحات', en: 'Remove all fixes' },
  matteNobody: { ar: 'مفيش حد في اللقطة دي', en: 'There is no person in this shot' },
} as const satisfies Texts;
