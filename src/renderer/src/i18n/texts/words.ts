/** Texts of everything written on the picture: titles, captions, fonts, text templates and 3D text. */

import type { Texts } from './types.ts';

/**
 * Holds the Arabic and English wording for titles, captions, fonts, templates and 3D text. As
 * "satisfies Texts" is used rather than a type annotation, each entry is checked for both
 * languages while the type still knows the exact keys, so a mistyped key can be caught at compile
 * time. The tpl prefix is shared by caption styles such as tplPop and by the template panel's own
 * labels such as tplTitle, so a new key has to avoid both sets. marksHint quotes the label in
 * marksAuto, so these two change together. captionSample and newText3d are worded as starting text
 * rather than labels.
 */
export const wordsTexts = {
  // Marked words
  marksTitle: { ar: 'تمييز كلمات', en: 'Mark words' },
  marksHint: {
    ar: 'دوس على الكلمات اللي عايز تميّزها، أو "ميّز لي" يختار الكلمات المهمة بدوسة. بتتعلّم بعد ما النص يدخل، كلمة ورا كلمة.',
    en: 'Press the words to mark, or "Mark for me" picks the important ones in one press. They are marked once the text is in, one after another.',
  },
  marksAuto: { ar: 'ميّز لي', en: 'Mark for me' },
  marksAutoHint: {
    ar: 'يختار الأرقام والكلمات المهمة ويسيب الكلمات الصغيرة زي "في" و"من"',
    en: 'Picks the numbers and the important words, leaving little words like "in" and "of"',
  },
  markMarker: { ar: 'ماركر', en: 'Highlighter' },
  markCircle: { ar: 'دايرة بالقلم', en: 'Pen circle' },
  markUnderline: { ar: 'خط تحت', en: 'Underline' },
  markColor: { ar: 'لون تاني', en: 'Other colour' },

  // Text decoration
  decoTitle: { ar: 'زينة مع النص', en: 'Decoration' },
  decoHint: {
    ar: 'بتطلع بعد ما النص يدخل، وبتمشي معاه وهو خارج',
    en: 'It comes once the text is in, and leaves with it',
  },
  decoUnderline: { ar: 'خط قلم تحت', en: 'Pen underline' },
  decoCircle: { ar: 'دايرة حوالين', en: 'Hand-drawn ring' },
  decoDust: { ar: 'غبار سحري', en: 'Magic dust' },
  decoStars: { ar: 'نجوم', en: 'Stars' },
  decoConfetti: { ar: 'كونفيتي', en: 'Confetti' },
  decoSparks: { ar: 'شرار', en: 'Sparks' },

  // Speech styles
  speechTitle: { ar: 'أشكال الكلام', en: 'Speech styles' },
  speechKaraoke: {
    ar: 'كاريوكي: الكلمات بتنوّر واحدة ورا التانية',
    en: 'Karaoke: the words light up one after another',
  },
  speechEcho: { ar: 'صدى: نسخ ورا الحروف', en: 'Echo: copies behind the letters' },
  speechWave: { ar: 'موجة: الكلمات بتطلع وتنزل', en: 'Wave: the words rise and fall' },
  speechStack: {
    ar: 'سطور بأحجام مختلفة: كل سطر بعرض أطول سطر',
    en: 'Stacked lines: every line as wide as the widest',
  },
  speechAccent: { ar: 'سطر بخط اليد فوق الكلام', en: 'A handwritten line over the words' },
  speechAccentNoFont: { ar: 'مفيش خط يد على الجهاز', en: 'No handwriting font on this computer' },
  speechAccentHint: {
    ar: 'اكتب سطرين: سطر بخط اليد وسطر الكلام الكبير. خط اليد ده إنجليزي بس، والكلام العربي بيرجع للخط العادي.',
    en: "Write two lines: the handwritten one and the big words. These handwriting fonts are Latin only; Arabic falls back to the text's own font.",
  },
  speechLine: { ar: 'سطر', en: 'Line' },

  // Sound with the text
  textSoundTitle: { ar: 'صوت مع الحركة', en: 'Sound with the motion' },
  textSound: { ar: 'حط صوت مع حركة النص', en: "Sound with the text's motion" },
  textSoundHint: {
    ar: 'بيحط مؤثرات صوت على التايم لاين: كيبورد مع الآلة الكاتبة، ووش مع الدخول، ماركر مع التمييز، لمعة مع النجوم. لو حرّكت النص أو غيّرت حركته الأصوات بتتظبط لوحدها.',
    en: 'Puts sound effects on the timeline: keys with the typewriter, a whoosh with the entrance, a marker with the marks, a sparkle with the stars. Move the text or change its motion and the sounds follow.',
  },

  // New text
  textAdd: { ar: 'نص جديد', en: 'New text' },
  textAddLine: { ar: 'نص عادي تكتبه وتظبط شكله', en: 'A plain text to type and style' },
  textAddHint: {
    ar: 'بيضيف نص عند المؤشر (أو فوق الكليبات اللي اخترتها لو الاختيار اللي تحت شغّال)',
    en: 'Adds a text at the playhead (or over the selected clips when the switch below is on)',
  },
  textOverPicked: { ar: 'النص الجديد على طول الكليبات اللي اخترتها', en: 'A new text spans the selected clips' },
  textOverPickedHint: {
    ar: 'اختار كذا كليب على التايم لاين، والنص اللي تضيفه يبدأ مع أولهم ويخلص مع آخرهم',
    en: 'Select several clips on the timeline, and a text you add starts with the first and ends with the last',
  },

  // Fonts
  fontFavs: { ar: 'المفضّلة', en: 'Favourites' },
  fontRecent: { ar: 'آخر خطوط', en: 'Used last' },
  fontAll: { ar: 'كل الخطوط', en: 'All fonts' },
  fontArabic: { ar: 'عربي بس', en: 'Arabic only' },
  fontSearch: { ar: 'دوّر على خط…', en: 'Search fonts…' },
  fontNoFavs: { ar: 'دوس على النجمة جنب أي خط عشان يظهر هنا', en: 'Press the star by any font for it to show here' },
  fontNone: { ar: 'مفيش خط بالاسم ده', en: 'No font by that name' },

  // Motion captions and caption styles
  motionCaptions: { ar: 'كابشن متحرك', en: 'Motion captions' },
  motionCaptionsHint: {
    ar: 'كلمة كلمة في وقتها · دوس على أي ستايل يتحط عند المؤشر',
    en: 'Word by word, on time · click a style to add it at the playhead',
  },
  captionSample: {
    ar: 'اكتب الكلام هنا وكل كلمة هتظهر في وقتها',
    en: 'Type your words here and each one shows up on time',
  },
  tplPop: { ar: 'بوب', en: 'Pop' },
  tplBox: { ar: 'مربع بيتنقّل', en: 'Moving box' },
  tplType: { ar: 'آلة كاتبة', en: 'Typewriter' },
  tplBlur: { ar: 'دخول ببلور', en: 'Blur in' },
  tplPunch: { ar: 'ضربة', en: 'Punch' },
  tplRise: { ar: 'طلوع', en: 'Rise' },
  tplWipe: { ar: 'مسحة لون', en: 'Colour wipe' },
  tplSelect: { ar: 'تظليل', en: 'Select' },
  tplGold: { ar: 'دهبي', en: 'Gold' },
  tplShine: { ar: 'لمعة', en: 'Shine' },
  tplNeon: { ar: 'نيون', en: 'Neon' },
  tplStretch: { ar: 'مطّة', en: 'Stretch' },
  tplMix: { ar: 'كلمة بخط اليد', en: 'Script hero' },
  tplDuo: { ar: 'تقيل + خط يد', en: 'Bold + script' },
  tplModern: { ar: 'مودرن', en: 'Modern' },
  tplGlitch: { ar: 'جليتش', en: 'Glitch' },
  tplStack: { ar: 'فوق بعض', en: 'Stack' },
  tplOutline: { ar: 'حدود', en: 'Outline' },
  wordByWordStyles: { ar: 'قوالب: كلمة كلمة', en: 'Templates: word by word' },
  heroStyles: { ar: 'قوالب: كلمة واحدة كبيرة', en: 'Templates: one big word' },
  heroWord: { ar: 'الكلمة البطلة', en: 'Hero word' },
  heroHint: {
    ar: 'دوس على النجمة جنب أي كلمة تبقى هي البطلة · من غير نجوم القوالب دي بتختار أطول كلمة',
    en: 'Click the star next to a word to make it the hero · with no stars, these styles pick the longest word',
  },
  heroSize: { ar: 'حجم الكلمة البطلة', en: 'Hero size' },
  heroFont: { ar: 'خط الكلمة البطلة', en: 'Hero font' },
  sameFont: { ar: 'زي خط الكابشن', en: 'Same as the caption' },
  myPresets: { ar: 'ستايلاتي', en: 'My styles' },
  savePreset: { ar: 'احفظ الشكل ده كستايل', en: 'Save this look as a style' },
  presetName: { ar: 'اسم الستايل', en: 'Style name' },
  presetSave: { ar: 'احفظ', en: 'Save' },
  presetDelete: { ar: 'امسح الستايل', en: 'Delete style' },

  // 3D text
  text3d: { ar: 'نص 3D', en: '3D text' },
  newText3d: { ar: 'عنوان', en: 'TITLE' },
  text3dAddHint: {
    ar: 'بيضيف عنوان مجسّم بالخامة دي عند المؤشر',
    en: 'Adds a 3D title in this material at the playhead',
  },
  mat_gold: { ar: 'دهب', en: 'Gold' },
  mat_silver: { ar: 'فضة', en: 'Silver' },
  mat_chrome: { ar: 'كروم', en: 'Chrome' },
  mat_rose: { ar: 'روز جولد', en: 'Rose gold' },
  mat_glass: { ar: 'زجاج', en: 'Glass' },
  mat_holo: { ar: 'هولوجرام', en: 'Hologram' },
  mat_neon: { ar: 'نيون', en: 'Neon' },
  mat_clay: { ar: 'صلصال', en: 'Clay' },
  text3dMaterial: { ar: 'الخامة', en: 'Material' },
  text3dSolid: { ar: 'التجسيم', en: 'Solid' },
  text3dDepth: { ar: 'التخانة', en: 'Thickness' },
  text3dBevel: { ar: 'تدوير الحواف', en: 'Rounded edges' },
  text3dSpace: { ar: 'اللف والميل', en: 'In space' },
  text3dTurn: { ar: 'لف يمين / شمال', en: 'Turn left / right' },
  text3dTilt: { ar: 'ميل لورا / لقدام', en: 'Tip back / forward' },
  text3dLight: { ar: 'النور', en: 'Light' },
  text3dLightAngle: { ar: 'زاوية النور', en: 'Light angle' },
  text3dLightPower: { ar: 'قوة النور', en: 'Light power' },
  text3dMotion: { ar: 'الحركة', en: 'Motion' },
  t3motion_none: { ar: 'ثابت', en: 'Still' },
  t3motion_sway: { ar: 'تمايل', en: 'Sway' },
  t3motion_spin: { ar: 'لف', en: 'Spin' },
  t3motion_turnIn: { ar: 'دخول بلفّة', en: 'Turn in' },
  t3motion_shine: { ar: 'نور بيعدّي', en: 'Passing light' },
  text3dHint: {
    ar: 'المكان والحجم والدوران بيتظبطوا من شاشة العرض أو من "المكان والحجم" تحت.',
    en: 'Place, size and roll are set on the viewer or under Transform below.',
  },

  // Caption line tools
  lineTools: { ar: 'سطر الكابشن: قسّم ووصّل', en: 'Caption line: split and join' },
  lineSplitHint: {
    ar: 'دوس على المقص بين أي كلمتين يتقسم السطر هناك.',
    en: 'Click the scissors between two words to split the line there.',
  },
  lineSplitHere: { ar: 'قسّم السطر هنا', en: 'Split the line here' },
  lineMerge: { ar: 'وصّل السطور اللي اخترتها', en: 'Join the picked lines' },
  lineMergeNext: { ar: 'وصّله باللي بعده', en: 'Join with the next' },
  lineMergePrev: { ar: 'وصّله باللي قبله', en: 'Join with the one before' },

  // Caption style and word timing
  captionStyle: { ar: 'الستايل', en: 'Style' },
  captionWords: { ar: 'الكلام', en: 'Words' },
  captionTiming: { ar: 'توقيت الكلمات', en: 'Word timing' },
  spreadEvenly: { ar: 'وزّع الكلام على الكليب', en: 'Spread over the clip' },
  tapTiming: { ar: 'ظبط التوقيت بالدوس', en: 'Tap timing' },
  tapSlow: { ar: 'بطيء (نص السرعة)', en: 'Slow (half speed)' },
  tapHint: {
    ar: 'شغّال: دوس أي زرار في الكيبورد (أو الزرار ده) مع بداية كل كلمة · دوسة كمان تنهي آخر كلمة · Esc يوقّف',
    en: 'Playing: press any key (or this button) as each word starts · one more press ends the last word · Esc stops',
  },
  tapNow: { ar: 'دلوقتي', en: 'Now' },
  tapProgress: { ar: 'كلمة', en: 'word' },
  wordsAtOnce: { ar: 'كام كلمة مع بعض', en: 'Words at once' },
  accentColor: { ar: 'لون التمييز', en: 'Highlight colour' },
  accent2Color: { ar: 'اللون التاني', en: 'Second colour' },
  uppercase: { ar: 'حروف كابيتال', en: 'Capital letters' },

  // Caption place and word start
  placeTop: { ar: 'فوق', en: 'Top' },
  placeMiddle: { ar: 'النص', en: 'Middle' },
  placeBottom: { ar: 'تحت', en: 'Bottom' },
  wordStart: { ar: 'بتبدأ عند', en: 'Starts' },

  // Font sources
  fontsOnComputer: { ar: 'خطوط الجهاز ده', en: 'Fonts on this computer' },
  freeFonts: { ar: 'خطوط مجانية', en: 'Free fonts' },
  systemFonts: { ar: 'خطوط السيستم', en: 'System fonts' },

  // Text templates
  tplTitle: { ar: 'قوالبي', en: 'My templates' },
  tplWordsHint: { ar: 'اكتب كلامك تشوفه على كل القوالب…', en: 'Type your words to see them on every template…' },
  tplAddHint: {
    ar: 'دوس يتحط عند المؤشر. قف عليه بالماوس تشوفه بيتحرك',
    en: 'Click to add it at the playhead. Hover to see it move',
  },
  tplApplyHint: { ar: 'خلّي النص اللي اخترته بالشكل ده', en: 'Give the selected text this look' },
  tplApplyNote: {
    ar: 'العصاية اللي على الكارت بتدّي النص اللي اخترته نفس الشكل وتسيب كلامه',
    en: 'The wand on a card gives the selected text that look and keeps its words',
  },
  tplRecent: { ar: 'آخر قوالب', en: 'Recent' },
  tplMine: { ar: 'بتاعتي', en: 'Mine' },
  tplNoFavs: { ar: 'دوس على نجمة أي قالب وهيظهر هنا', en: 'Star a template and it shows up here' },
  tplNoRecent: { ar: 'القوالب اللي تستخدمها هتظهر هنا', en: 'Templates you use show up here' },
  tplNoMine: {
    ar: 'اختار نص إنت عامله ودوس "احفظ النص اللي اخترته كقالب"',
    en: 'Select a text you made and press "Save as template"',
  },
  tplSave: { ar: 'احفظ النص اللي اخترته كقالب', en: 'Save the selected text as a template' },
  tplName: { ar: 'اسم القالب', en: 'Template name' },
  tplGroupTitle: { ar: 'عناوين متحركة', en: 'Animated titles' },
  tplGroupBasic: { ar: 'أساسي', en: 'Basic' },
  tplGroupBold: { ar: 'تقيل', en: 'Bold' },
  tplGroupBox: { ar: 'في مربع', en: 'With a box' },
  tplGroupNeon: { ar: 'نيون', en: 'Neon' },
  tplGroupGradient: { ar: 'تدريج ألوان', en: 'Gradient' },
  tplGroupRetro: { ar: 'ريترو', en: 'Retro' },
  tplGroupElegant: { ar: 'شيك', en: 'Elegant' },
  tplGroupSocial: { ar: 'سوشيال', en: 'Social' },

  // Letter look and background boxes
  textLook: { ar: 'شكل الحروف', en: 'Letter look' },
  lookGradient: { ar: 'تدريج لون', en: 'Colour fade' },
  lookGlow: { ar: 'توهّج', en: 'Glow' },
  lookDrop: { ar: 'ضل حاد', en: 'Hard shadow' },
  lookOutline2: { ar: 'حدود تانية', en: 'Second outline' },
  lookSpacing: { ar: 'المسافة بين الحروف', en: 'Letter spacing' },
  lookSpacingNote: {
    ar: 'النص اللي فيه عربي مش بياخد مسافات، عشان حروفه تفضل ماسكة في بعض.',
    en: 'A text with Arabic in it takes no spacing, so its letters stay joined.',
  },
  lookCaps: { ar: 'كابيتال', en: 'Capitals' },
  lookSize: { ar: 'الحجم', en: 'Size' },
  lookDistance: { ar: 'المسافة', en: 'Distance' },
  boxShape: { ar: 'شكل الخلفية', en: 'Background shape' },
  box_round: { ar: 'مدوّر', en: 'Rounded' },
  box_pill: { ar: 'كبسولة', en: 'Pill' },
  box_sharp: { ar: 'مربع', en: 'Square' },
  box_under: { ar: 'ماركر', en: 'Marker' },
  box_frame: { ar: 'برواز', en: 'Frame' },
  box_slant: { ar: 'مايل', en: 'Slanted' },
  box_side: { ar: 'خط على الجنب', en: 'Side bar' },
  bgColour: { ar: 'لون الخلفية', en: 'Background colour' },
} as const satisfies Texts;
