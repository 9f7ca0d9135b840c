/** Texts of the sound tools: effects, clean-up, recording, meter, voice effects, ducking and beats. */

import type { Texts } from './types.ts';

export const soundTexts = {
  // Sound effects
  sfx_whoosh: { ar: 'ووش', en: 'Whoosh' },
  sfx_swipe: { ar: 'سوايب', en: 'Swipe' },
  sfx_hit: { ar: 'ضربة', en: 'Hit' },
  sfx_boom: { ar: 'بووم وباص', en: 'Boom & bass' },
  sfx_pop: { ar: 'بوب', en: 'Pop' },
  sfx_click: { ar: 'كليك', en: 'Click' },
  sfx_ding: { ar: 'دينج', en: 'Ding' },
  sfx_notify: { ar: 'إشعار', en: 'Notification' },
  sfx_riser: { ar: 'رايزر', en: 'Riser' },
  sfx_typing: { ar: 'كيبورد', en: 'Typing' },
  sfx_shutter: { ar: 'كاميرا', en: 'Camera' },
  sfx_glitch: { ar: 'جليتش', en: 'Glitch' },
  sfx_steps: { ar: 'خطوات', en: 'Footsteps' },
  sfxVarnick: { ar: 'أصوات Varnick (مجانية CC0)', en: 'Varnick sounds (free, CC0)' },
  sfxSearch: { ar: 'دوّر على صوت…', en: 'Search sounds…' },
  sfxAll: { ar: 'الكل', en: 'All' },
  sfxMine: { ar: 'أصواتي', en: 'My sounds' },
  sfxAddMine: { ar: 'ضيف أصواتك', en: 'Add your sounds' },
  sfxMineHint: {
    ar: 'ضيف ملفات صوت من جهازك، أو اسحبها هنا.',
    en: 'Add sound files from your computer, or drop them here.',
  },
  sfxBuiltIn: { ar: 'أصوات قيرفان', en: 'Qirvane sounds' },
  sfxNoFavs: { ar: 'دوس على نجمة أي صوت عشان يفضل هنا.', en: 'Star a sound to keep it here.' },
  sfxNothing: { ar: 'مفيش صوت بالاسم ده.', en: 'No sound matches.' },
  sfxKind: { ar: 'نوع الصوت', en: 'Kind of sound' },
  sfxRowHint: {
    ar: 'دوس: اسمع · دوس مرتين أو +: ضيفه عند المؤشر · أو اسحبه على التايم لاين',
    en: 'Click: listen · double-click or +: add at the playhead · or drag to the timeline',
  },
  sfxFoot: {
    ar: 'أصوات قيرفان البرنامج نفسه عاملها، وأصوات Varnick رخصتها CC0: استخدم الاتنين في أي حاجة، حتى الشغل التجاري.',
    en: 'Qirvane sounds are made by the app itself and Varnick sounds are CC0: use both anywhere, commercial work included.',
  },

  // Sound clean-up
  cleanAudio: { ar: 'تنضيف بإيدك (متقدّم)', en: 'Manual clean-up (advanced)' },
  cleanVoice: { ar: 'كلام', en: 'Voice' },
  cleanMusic: { ar: 'موسيقى', en: 'Music' },
  cleanNoise: { ar: 'شيل الدوشة', en: 'Remove noise' },
  noiseOff: { ar: 'مقفول', en: 'Off' },
  noiseLight: { ar: 'خفيف', en: 'Light' },
  noiseMedium: { ar: 'متوسط', en: 'Medium' },
  noiseStrong: { ar: 'قوي', en: 'Strong' },
  cleanHum: { ar: 'شيل الزنّة والهدير', en: 'Remove hum and rumble' },
  cleanDeess: { ar: 'نعّم حرف السين الحاد', en: 'Soften sharp s sounds' },
  cleanLevel: { ar: 'وحّد علوّ الصوت', en: 'Even out the level' },
  cleanLevelMusic: { ar: 'وحّد علوّ الصوت', en: 'Even out the level' },
  cleanMusicNote: {
    ar: 'الموسيقى مش بتتشال منها دوشة، عشان الآلات تفضل سليمة.',
    en: 'Music gets no noise removal, so the instruments stay intact.',
  },
  cleanWorking: { ar: 'بجهّز الصوت النضيف…', en: 'Preparing the clean sound…' },
  cleanReady: { ar: 'الصوت النضيف جاهز', en: 'Clean sound ready' },
  cleanFailed: { ar: 'الصوت ده ماعرفتش أنضّفه', en: 'Could not clean this sound' },
  hearOriginal: { ar: 'اسمع الأصل', en: 'Hear original' },
  exportMixing: { ar: 'الأول بجهّز الصوت…', en: 'Getting the sound ready first…' },
  exportCleaning: { ar: 'الأول بجهّز الصوت النضيف…', en: 'Getting the clean sound ready first…' },
  cleanFailedExport: {
    ar: 'فيه كليب صوته النضيف ماتعملش. جرّب تقفل تحسين الصوت بتاعه.',
    en: "A clip's clean sound could not be made. Try turning its audio enhancement off.",
  },

  // Voice recording
  recTitle: { ar: 'سجّل صوتك', en: 'Record voice' },
  recMic: { ar: 'الميكروفون', en: 'Microphone' },
  recDefaultMic: { ar: 'بتاع السيستم', en: 'System default' },
  recMute: { ar: 'اكتم المشروع وإنت بتسجّل (لو من غير سماعات)', en: 'Mute the project while recording (no headphones)' },
  recCountdown: { ar: 'عدّ تنازلي ٣-٢-١ قبل التسجيل', en: 'Count down 3-2-1 first' },
  recStart: { ar: 'سجّل', en: 'Record' },
  recStop: { ar: 'وقّف', en: 'Stop' },
  recCancel: { ar: 'إلغاء', en: 'Cancel' },
  recSaving: { ar: 'بحفظ…', en: 'Saving…' },
  recHint: {
    ar: 'بيسجّل من عند المؤشر والمشروع شغّال، على تراك صوت جديد. زرار المسافة يوقّف.',
    en: 'Records from the playhead while the project plays, onto a new sound track. Space stops.',
  },
  recDenied: {
    ar: 'الميكروفون مش مسموح بيه. افتح System Settings › Privacy & Security › Microphone واسمح لقيرفان (ممكن تلاقيه باسم Electron أو Terminal)',
    en: 'The microphone is not allowed. Open System Settings › Privacy & Security › Microphone and allow Qirvane (it may be listed as Electron or Terminal)',
  },
  recFailed: {
    ar: 'الميكروفون ده مش بيفتح. اتأكد إنه متوصّل أو اختار غيره.',
    en: 'Could not open this microphone. Check it is connected or pick another.',
  },
  recUnsaved: { ar: 'التسجيل لسه ماتحفظش، ومستنيك هنا', en: 'The recording is not saved yet. It waits here' },
  recThrowAway: { ar: 'ارميه', en: 'Throw it away' },
  recLost: {
    ar: 'فيه {n} ثانية من صوتك ماتسجّلتش. اتأكد إن الميكروفون متوصّل، واقفل البرامج التانية، وسجّل تاني.',
    en: 'Not recorded: {n} s of your voice. Check that the microphone is connected, close other programs, and record again.',
  },
  recLeft: {
    ar: 'التسجيل محفوظ في ملف، بس مش على التايم لاين',
    en: 'The recording is saved in a file, but it is not on the timeline',
  },

  // Sound meter
  meterToggle: { ar: 'عدّاد الصوت (إظهار / إخفاء)', en: 'Sound meter (show / hide)' },
  meterHint: {
    ar: 'علوّ صوت المشروع: أخضر تمام، أصفر عالي، أحمر قرّب يشوّش',
    en: 'Project level: green fine, yellow loud, red near clipping',
  },
  meterOver: {
    ar: 'بينوّر أحمر لما الصوت يعدّي الحد. دوس عشان يطفي',
    en: 'Lights red when the sound went past full scale. Click to reset',
  },

  // Voice improvement, equaliser, voice effects and soft cuts
  enhance: { ar: 'حسّن الصوت', en: 'Improve voice' },
  enhanceHint: {
    ar: 'دوسة واحدة: موديل على جهازك بيشيل الدوشة، وبعدين الكلام بيبقى أوضح ومتساوي وبعلوّ البودكاست',
    en: 'One click: an on-device model takes the noise out, then the words are made clearer, evened out and set to podcast loudness',
  },
  enhanceWorking: {
    ar: 'بحسّن الصوت… (أول مرة بتاخد شوية)',
    en: 'Improving the voice… (the first time takes a moment)',
  },
  eqTitle: { ar: 'الإيكولايزر', en: 'Equaliser' },
  eqBass: { ar: 'الباص', en: 'Bass' },
  eqWarm: { ar: 'الدفا', en: 'Warmth' },
  eqClear: { ar: 'الوضوح', en: 'Clarity' },
  eqPresence: { ar: 'الحضور', en: 'Presence' },
  eqAir: { ar: 'الهوا', en: 'Air' },
  eq_flat: { ar: 'من غير تعديل', en: 'Flat' },
  eq_clear: { ar: 'صوت واضح', en: 'Clear voice' },
  eq_podcast: { ar: 'بودكاست', en: 'Podcast' },
  eq_warm: { ar: 'دافي', en: 'Warm' },
  eq_bass: { ar: 'باص أكتر', en: 'More bass' },
  eq_music: { ar: 'موسيقى', en: 'Music' },
  fxTitle: { ar: 'مؤثرات الصوت', en: 'Voice effects' },
  fxNone: { ar: 'من غير', en: 'None' },
  fx_phone: { ar: 'تليفون', en: 'Phone' },
  fx_radio: { ar: 'راديو قديم', en: 'Old radio' },
  fx_megaphone: { ar: 'ميجافون', en: 'Megaphone' },
  fx_hall: { ar: 'قاعة كبيرة', en: 'Big hall' },
  fx_echo: { ar: 'صدى', en: 'Echo' },
  fx_deep: { ar: 'صوت تخين', en: 'Deep voice' },
  fx_high: { ar: 'صوت رفيع', en: 'High voice' },
  fx_robot: { ar: 'روبوت', en: 'Robot' },
  fx_underwater: { ar: 'تحت المية', en: 'Underwater' },
  fx_wall: { ar: 'ورا حيطة', en: 'Behind a wall' },
  fx_wide: { ar: 'ستيريو واسع', en: 'Wide stereo' },
  fx_space: { ar: 'فضا', en: 'Space' },
  smoothCuts: { ar: 'نعّم نقط القص (الصوت يدخل ويخرج بالتدريج)', en: 'Smooth the cuts (short sound fades)' },
  softCut: { ar: 'قص ناعم', en: 'Soft cut' },
  softCutHint: {
    ar: 'الصوت بيدخل ويخرج بالتدريج في لحظة عند كل نقطة قص، عشان ماتطقّش',
    en: 'A very short sound fade at every cut, so it does not click',
  },
  softOff: { ar: 'مقفول', en: 'Off' },

  // Ducking under speech
  duckTitle: { ar: 'وطّي الموسيقى تحت الكلام', en: 'Duck under speech' },
  duckGo: { ar: 'وطّي الموسيقى دي تحت الكلام', en: 'Duck this music under speech' },
  duckWorking: { ar: 'بدوّر على الكلام…', en: 'Finding the speech…' },
  duckHint: {
    ar: 'اختار كليب الموسيقى: قيرفان بيلاقي الكلام في الكليبات التانية ويرسم نقط على خط صوت الموسيقى',
    en: "Pick the music clip: Qirvane finds the talking on the other clips and draws points on the music's volume line",
  },
  duckNone: {
    ar: 'مالقيتش كلام فوق الكليب ده في التراكات التانية',
    en: 'No speech found over this clip on the other tracks',
  },
  duckDone: {
    ar: 'الموسيقى بتوطى {n} مرة. النقط على خط الصوت وتقدر تعدّلها بإيدك',
    en: 'The music goes down {n} times. The points are on its volume line, to adjust by hand',
  },
  duckAmount: { ar: 'توطى قد إيه', en: 'How far down' },
  duckDown: { ar: 'مدة النزول', en: 'Going down' },
  duckUp: { ar: 'مدة الرجوع', en: 'Coming back' },
  duckRefresh: { ar: 'حدّث', en: 'Refresh' },
  duckRefreshHint: {
    ar: 'دوس بعد ما تعدّل عشان الموسيقى تمشي مع الكلام تاني',
    en: 'Press after editing so the ducking follows the speech again',
  },
  duckOff: { ar: 'رجّع الموسيقى زي ما كانت', en: 'Remove ducking' },

  // Beats
  beatsTitle: { ar: 'علامات الإيقاع', en: 'Beat markers' },
  beatsGo: { ar: 'طلّع الإيقاع', en: 'Find the beats' },
  beatsWorking: { ar: 'بسمع الإيقاع…', en: 'Listening for the beat…' },
  beatsHint: {
    ar: 'بيعلّم على الدقّات، والكليبات ونقط القص بتلزق فيها وإنت بتسحب (لو "لزق الأطراف في بعض" شغّال)',
    en: 'Marks the beats; clips and cuts snap to them while you drag (with snapping on)',
  },
  beatsNone: { ar: 'مالقيتش إيقاع واضح في الصوت ده', en: 'No clear beat found in this sound' },
  beatsCount: { ar: 'دقّة', en: 'beats' },
  beatsAll: { ar: 'كل الدقّات', en: 'Every beat' },
  beatsStrong: { ar: 'القوية بس', en: 'Strong only' },
  beatsOff: { ar: 'شيل العلامات', en: 'Remove the markers' },
} as const satisfies Texts;
