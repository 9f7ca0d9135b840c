/** What the window says when something went wrong, and a few words that belong to no panel. */

import type { Texts } from './types.ts';

export const noticeTexts = {
  saveFailed: {
    ar: 'المشروع مش راضي يتحفظ. شغلك لسه هنا وبنجرب تاني',
    en: 'Saving failed. Your work is still here; trying again',
  },
  saveSlow: {
    ar: 'الحفظ بياخد وقت، لأن الهارد بطيء أو مابيردّش. سيب البرنامج مفتوح',
    en: 'Saving takes long: the disk is slow, or does not answer. Leave the program open',
  },
  saveAgain: { ar: 'احفظ دلوقتي', en: 'Save now' },
  damaged: {
    ar: 'ملف آخر مشروع بايظ ومش بيتفتح، وسيبناه زي ما هو',
    en: 'The last project’s file is damaged and does not open. It was left as it is',
  },
  doubted: {
    ar: 'البرنامج وقف وآخر مشروع مفتوح، فسيبناه مقفول',
    en: 'The program stopped on the last project, so it stays closed',
  },
  leftOut: { ar: 'حاجات من المشروع ماتقرتش وفضلت برّه:', en: 'Unreadable, so left out:' },
  leftOutFile: {
    ar: 'ملف المشروع هيفضل زي ما هو لحد ما تغيّر حاجة، وبعدها هتفضل نسخة منه جنبه',
    en: 'The project’s file stays as it is until you change something; then a copy of it is kept beside it',
  },
  leftOut_clips: { ar: 'كليبات {n}', en: 'clips {n}' },
  leftOut_tracks: { ar: 'تراكات {n}', en: 'tracks {n}' },
  leftOut_media: { ar: 'ميديا {n}', en: 'media {n}' },
  leftOut_keys: { ar: 'كيفريمات {n}', en: 'keyframes {n}' },
  leftOut_folders: { ar: 'فولدرات {n}', en: 'folders {n}' },
  leftOut_sequences: { ar: 'سيكونسات {n}', en: 'sequences {n}' },
  leftOut_other: { ar: 'إعدادات {n}', en: 'settings {n}' },
  foundTakes: { ar: 'تسجيل صوت اتقطع، وهتلاقيه في الميديا', en: 'A cut-off voice recording is in your media' },
  data_unread: { ar: 'مش بيتفتح، وبنجرب تاني:', en: 'Does not open, trying again:' },
  data_unsaved: { ar: 'ماتحفظش، وبنجرب تاني:', en: 'Not saved, trying again:' },
  data_damaged: { ar: 'كان فيه حاجات بايظة، وشيلنا نسخة منه:', en: 'Was damaged, and a copy was kept:' },
  data_work: { ar: 'قوالبي وستايلاتي', en: 'My templates and styles' },
  panelFailed: { ar: 'اللوحة دي وقفت، وباقي البرنامج شغال', en: 'This panel has stopped. The rest goes on' },
  dialogFailed: { ar: 'الشاشة دي وقفت', en: 'This dialog has stopped' },
  dialogFailedLine: { ar: 'شغلك زي ما هو. جرّبها تاني أو اقفلها', en: 'Your work is safe. Try again, or close it' },
  discardTitle: { ar: 'التعديلات الأخيرة ماتحفظتش', en: 'The last changes are not saved' },
  discardText: {
    ar: 'لو كملت، اللي اتعمل بعد آخر حفظ هيضيع.',
    en: 'If you go on, what you did since the last save is lost.',
  },
  discard: { ar: 'كمّل من غير حفظ', en: 'Go on without saving' },
  deleteFailed: { ar: 'المشروع ماتمسحش', en: 'The project was not deleted' },
  notTaken: { ar: 'الملفات دي ماتفتحتش:', en: 'These files could not be opened:' },
  folderRefused: { ar: 'ده فولدر، اسحب الملفات اللي جواه', en: 'a folder: drag in the files that it holds' },
  subtitlesRefused: {
    ar: 'ده ملف ترجمة، اسحبه على التايم لاين',
    en: 'subtitles: drag them onto the timeline',
  },
  replacedFiles: {
    ar: 'الملفات دي اتغيرت، وبقت غير اللي كانت في المشروع:',
    en: 'Other files have taken the places of these since they came into the project:',
  },
  wentWithUndo: {
    ar: 'الملفات دي راحت مع الخطوة اللي رجعت فيها، عشان اتضافت بعدها. "رجّع اللي اتلغى" بيرجّعها:',
    en: 'These files went with the step that was undone, as they came after it. "Redo" brings them back:',
  },
  noGraphics: {
    ar: 'كارت الشاشة مش قادر يعرض الصورة. اقفل البرنامج وافتحه تاني.',
    en: 'The graphics card cannot show the picture. Close the program and open it again.',
  },
  viewerStart: {
    ar: 'ابدأ بفيديو أو صورة أو صوت من على جهازك',
    en: 'Start with a video, a picture or a sound from your computer',
  },
  viewerHasMedia: {
    ar: 'اسحب حاجة من الميديا على التايم لاين وهتظهر هنا',
    en: 'Drag something from the media onto the timeline to see it here',
  },
  details: { ar: 'التفاصيل', en: 'Details' },
  exportBusy: {
    ar: 'فيه تصدير تاني شغال. استناه يخلص، وبعدين صدّر',
    en: 'Another export is still running. Wait for it to finish, then export again',
  },
  exportOverSource: {
    ar: 'الملف اللي اخترته مستخدم في المشروع ده، ومالمسناهوش. احفظ باسم تاني',
    en: 'The file you picked is used in this project, so it was left alone. Save under another name',
  },
  exportNoSpace: {
    ar: 'مفيش مساحة تكفي الفيديو. فضّي مكان، أو احفظه في حتة تانية',
    en: 'There is no room left for the video. Free some space, or save it somewhere else',
  },
  exportDriveLimit: {
    ar: 'الفلاشة دي مابتاخدش ملفات أكبر من ٤ جيجا. احفظ في حتة تانية، أو صدّر بجودة أقل',
    en: 'The stick takes no files over 4 GB. Save somewhere else, or export in a lower quality',
  },
  exportNoWrite: {
    ar: 'المكان اللي اخترته مقفول على الكتابة. احفظ في حتة تانية',
    en: 'Nothing can be written in the place you picked. Save somewhere else',
  },
  exportFileGone: {
    ar: 'فيه ملف بيظهر في الفيديو ومابقاش في مكانه. رجّعه، وبعدين صدّر تاني',
    en: 'A file that the video shows is no longer in its place. Put it back, then export again',
  },
  exportNoEncoder: {
    ar: 'برنامج ffmpeg، اللي بيكتب الفيديو، مش موجود على الجهاز',
    en: 'ffmpeg, the program that writes the video, is not on this computer',
  },
  exportEncoderDied: {
    ar: 'البرنامج اللي بيكتب الفيديو وقف فجأة. صدّر تاني',
    en: 'The program that writes the video stopped suddenly. Export again',
  },
  exportNoCodec: {
    ar: 'برنامج ffmpeg اللي على الجهاز مش بيكتب النوع ده. اختار كوديك تاني',
    en: 'The ffmpeg on this computer cannot write this kind of video. Choose another codec',
  },
  exportFileUnreadable: {
    ar: 'فيه ملف في مكانه بس مش بيتقري. حط نسخة سليمة مكانه أو شيله من التايم لاين، وبعدين صدّر',
    en: 'A file is in its place but cannot be read. Replace it with a good copy or take it off the timeline, then export',
  },
  exportIntoFolder: {
    ar: 'فيه فولدر بنفس الاسم في المكان ده. احفظ باسم تاني',
    en: 'There is a folder of that name in this place. Save under another name',
  },
  exportLongName: {
    ar: 'اسم الملف أطول من اللي الجهاز بيقبله. احفظ باسم أقصر',
    en: 'The file’s name is longer than this computer allows. Save under a shorter one',
  },
  exportTooLarge: {
    ar: 'المقاس ده أكبر من اللي كارت الشاشة بيعرف يرسمه. اختار مقاس أصغر',
    en: 'This size is larger than the graphics card can draw. Choose a smaller one',
  },
  exportSizesLeft: {
    ar: 'المقاسات الأكبر مش هنا، عشان كارت الشاشة مش بيعرف يرسمها',
    en: 'Larger sizes are left out: the graphics card cannot draw them',
  },
  exportMissing: {
    ar: 'الملفات دي مش موجودة أو مش بتشتغل، ومكانها في الفيديو هيطلع فاضي:',
    en: 'These files are missing or cannot be played, and the video will be empty in their place:',
  },
  exportStopped: {
    ar: 'حصلت مشكلة، والتصدير وقف قبل ما يخلص',
    en: 'Something went wrong, and the export stopped before it was done',
  },
  typeHere: { ar: 'اكتب هنا', en: 'Type here' },
  timelineZoom: { ar: 'زووم التايم لاين', en: 'Timeline zoom' },
  systemFont: { ar: 'خط السيستم', en: 'System font' },
} as const satisfies Texts;
