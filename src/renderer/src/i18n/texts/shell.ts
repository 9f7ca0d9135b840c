/** Texts of the frame around the panels: top bar, media bin, timeline, menus, commands and dialogs. */

import type { Texts } from './types.ts';

export const shellTexts = {
  // Media and projects
  media: { ar: 'ميديا', en: 'Media' },
  text: { ar: 'نص', en: 'Text' },
  import: { ar: 'استيراد', en: 'Import' },
  importHint: { ar: 'اسحب الفيديوهات والصور والأصوات هنا', en: 'Drop videos, images and audio here' },
  importSub: { ar: 'أو دوس "استيراد"', en: 'or press Import' },
  importing: { ar: 'بستورد…', en: 'Importing…' },
  addToTimeline: { ar: 'حطه على التايم لاين', en: 'Add to timeline' },
  remove: { ar: 'حذف', en: 'Remove' },
  missing: { ar: 'الملف مش موجود', en: 'File missing' },
  export: { ar: 'تصدير', en: 'Export' },
  undo: { ar: 'ارجع خطوة', en: 'Undo' },
  redo: { ar: 'رجّع اللي اتلغى', en: 'Redo' },
  projects: { ar: 'المشاريع', en: 'Projects' },
  newProject: { ar: 'مشروع جديد', en: 'New project' },
  projectName: { ar: 'الاسم', en: 'Name' },

  // Sequences and nesting
  sequenceName: { ar: 'الاسم', en: 'Name' },
  sequences: { ar: 'السيكونسات', en: 'Sequences' },
  newSequence: { ar: 'سيكونس جديد', en: 'New sequence' },
  seqOpen: { ar: 'افتح', en: 'Open' },
  seqRename: { ar: 'غيّر الاسم', en: 'Rename' },
  seqDuplicate: { ar: 'كرّر', en: 'Duplicate' },
  seqClose: { ar: 'اقفل التاب', en: 'Close tab' },
  seqDelete: { ar: 'امسح السيكونس', en: 'Delete sequence' },
  seqUsed: { ar: 'موجود في سيكونس تاني', en: 'used in another' },
  seqInsert: { ar: 'حطه جوه السيكونس المفتوح', en: 'Insert as a nested clip' },
  seqDragHint: {
    ar: 'اسحبه على التايم لاين يدخل جواه · دوس مرتين تفتحه',
    en: 'Drag to the timeline to nest it · double click opens it',
  },
  nest: { ar: 'لمّهم في سيكونس…', en: 'Nest…' },
  openNested: { ar: 'افتح السيكونس المتداخل', en: 'Open nested sequence' },
  nestsNotKept: {
    ar: 'السيكونسات المتداخلة مش بتتحفظ هنا، هي جزء من مشروعها. عشان تاخدها لمشروع تاني انسخها والصقها فيه.',
    en: 'Nested sequences aren’t kept here: they are part of their project. To take one to another project, copy it and paste it there.',
  },
  nestedSeq: { ar: 'سيكونس متداخل', en: 'Nested sequence' },
  create: { ar: 'ابدأ', en: 'Create' },

  // Frame sizes of a new project or sequence
  apply: { ar: 'طبّق', en: 'Apply' },
  sizeVertical: {
    ar: 'Reels\u00a0· TikTok\u00a0· Snap\u00a0· Shorts',
    en: 'Reels\u00a0· TikTok\u00a0· Snap\u00a0· Shorts',
  },
  sizeWide: { ar: 'YouTube · عرضي', en: 'YouTube · landscape' },
  sizeSquare: { ar: 'مربع', en: 'Square' },
  sizePortrait: { ar: 'بوست Instagram', en: 'Instagram post' },
  sizeWide4k: { ar: 'عرضي 4K', en: 'Landscape 4K' },
  sizeVertical4k: { ar: 'طولي 4K', en: 'Vertical 4K' },
  sizeCustom: { ar: 'مقاس تاني', en: 'Custom' },
  sizeCustomNote: { ar: 'اكتب العرض والطول', en: 'Type width and height' },
  sizeAuto: { ar: 'زي أول فيديو', en: 'Match first video' },
  sizeAutoNote: { ar: 'بياخد مقاس أول فيديو تضيفه', en: 'Takes the size of the first video added' },
  sizeSwap: { ar: 'بدّل العرض والطول', en: 'Swap width and height' },
  sizeLimits: {
    ar: 'المقاس لازم يكون بين 64 و 8192 بكسل',
    en: 'The size must be between 64 and 8192 pixels',
  },

  // In and Out marks
  markIn: { ar: 'بداية التحديد', en: 'Mark In' },
  markOut: { ar: 'نهاية التحديد', en: 'Mark Out' },

  // In/Out range and what to export
  markClip: { ar: 'حدّد الكليب (من أوله لآخره)', en: 'Mark clip (In and Out around it)' },
  gotoIn: { ar: 'روح لبداية التحديد', en: 'Go to In' },
  gotoOut: { ar: 'روح لنهاية التحديد', en: 'Go to Out' },
  clearIn: { ar: 'شيل بداية التحديد', en: 'Clear In' },
  clearOut: { ar: 'شيل نهاية التحديد', en: 'Clear Out' },
  clearRange: { ar: 'شيل التحديد', en: 'Clear In and Out' },
  rangeMove: {
    ar: 'اسحب عشان تحرّك التحديد · دوس مرتين تشيله',
    en: 'Drag to move the marked part · double click clears it',
  },
  exportWhat: { ar: 'هتصدّر إيه', en: 'Export' },
  exportMarked: { ar: 'التحديد بس', en: 'Marked part only' },
  exportWhole: { ar: 'الفيديو كله', en: 'Whole video' },
  exportBlack: { ar: 'شاشة سودا عند', en: 'Black at' },
  exportBlackHint: { ar: 'روح للمكان ده', en: 'Go there' },

  // Projects list, text editing and timeline basics
  textEditHint: {
    ar: 'اكتب هنا · Esc أو دوسة برّه تخلّص',
    en: 'Type here · Esc or a click outside finishes',
  },
  untitled: { ar: 'من غير اسم', en: 'Untitled' },
  open: { ar: 'افتح', en: 'Open' },
  noProjects: { ar: 'مفيش مشاريع محفوظة لسه', en: 'No saved projects yet' },
  split: { ar: 'قسّم', en: 'Split' },
  delete: { ar: 'امسح', en: 'Delete' },
  rippleDelete: { ar: 'امسح واقفل الفراغ', en: 'Ripple delete' },
  duplicate: { ar: 'كرّر', en: 'Duplicate' },
  snapping: { ar: 'لزق الأطراف في بعض', en: 'Snapping' },
  fit: { ar: 'على قد الشاشة', en: 'Fit' },
  addText: { ar: 'ضيف نص', en: 'Add text' },
  title: { ar: 'عنوان', en: 'Title' },
  subtitle: { ar: 'عنوان فرعي', en: 'Subtitle' },
  caption: { ar: 'كابشن', en: 'Caption' },
  inspector: { ar: 'لوحة التعديل', en: 'Inspector' },

  // Export dialog and empty timeline
  quality: { ar: 'الجودة', en: 'Quality' },
  high: { ar: 'عالية', en: 'High' },
  medium: { ar: 'متوسطة', en: 'Medium' },
  low: { ar: 'قليلة', en: 'Low' },
  codec: { ar: 'الكوديك', en: 'Codec' },
  cancel: { ar: 'إلغاء', en: 'Cancel' },
  exporting: { ar: 'بصدّر…', en: 'Exporting…' },
  exportDone: { ar: 'التصدير خلص', en: 'Export finished' },
  exportFailed: { ar: 'التصدير ماكملش', en: 'Export failed' },
  showInFinder: { ar: 'افتح مكانه', en: 'Show in Finder' },
  close: { ar: 'اقفل', en: 'Close' },
  emptyTimeline: { ar: 'التايم لاين فاضي', en: 'The timeline is empty' },
  estSize: { ar: 'حجم الملف تقريبًا', en: 'Estimated size' },
  timelineHint: { ar: 'اسحب الميديا هنا عشان تبدأ', en: 'Drag media here to start' },

  // Track and clip menus
  newTrack: { ar: 'تراك جديد', en: 'New track' },
  newTrackUnder: { ar: 'تراك جديد هنا (تحت الفيديو)', en: 'New track here (under the video)' },
  original: { ar: 'الأصل', en: 'Original' },
  lock: { ar: 'قفل التراك', en: 'Lock' },
  hide: { ar: 'خبّي', en: 'Hide' },
  copy: { ar: 'انسخ', en: 'Copy' },
  cut: { ar: 'قص', en: 'Cut' },
  paste: { ar: 'الصق', en: 'Paste' },
  copyAttrs: { ar: 'انسخ الخصائص', en: 'Copy attributes' },
  pasteAttrs: { ar: 'الصق الخصائص', en: 'Paste attributes' },
  splitAll: { ar: 'قسّم الكل', en: 'Split all' },
  deleteLeft: { ar: 'امسح اللي قبل المؤشر', en: 'Delete left' },
  deleteRight: { ar: 'امسح اللي بعد المؤشر', en: 'Delete right' },
  mirror: { ar: 'مراية', en: 'Mirror' },
  rotate90: { ar: 'تدوير 90°', en: 'Rotate 90°' },
  extractAudio: { ar: 'افصل الصوت', en: 'Extract audio' },
  restoreAudio: { ar: 'رجّع الصوت', en: 'Restore audio' },
  deactivate: { ar: 'طفّي الكليب', en: 'Deactivate clip' },
  activate: { ar: 'شغّل الكليب', en: 'Activate clip' },
  openLocation: { ar: 'افتح مكان الملف', en: 'Open file location' },
  freeze: { ar: 'ثبّت الفريم', en: 'Freeze' },
  reverse: { ar: 'اعكس', en: 'Reverse' },
  crop: { ar: 'قص الكادر', en: 'Crop' },
  group: { ar: 'جروب', en: 'Group' },
  soon: { ar: 'قريب', en: 'soon' },

  // Commands and shortcut groups
  addMarker: { ar: 'حط علامة', en: 'Add marker' },
  selectAll: { ar: 'اختار الكل', en: 'Select all' },
  fitTimeline: { ar: 'التايم لاين كله على قد الشاشة', en: 'Zoom to fit timeline' },
  shortcuts: { ar: 'الاختصارات', en: 'Shortcuts' },
  selectMode: { ar: 'وضع الاختيار', en: 'Select mode' },
  splitMode: { ar: 'وضع التقسيم', en: 'Split mode' },
  magnet: { ar: 'مغناطيس التراك الأساسي', en: 'Main track magnet' },
  selectHere: { ar: 'اختار الكليب اللي عند المؤشر', en: 'Select the clip at the playhead' },
  selectLeft: { ar: 'اختار كل اللي قبل المؤشر', en: 'Select leftward' },
  selectRight: { ar: 'اختار كل اللي بعد المؤشر', en: 'Select rightward' },
  moveBack: { ar: 'رجّع المختار فريم', en: 'Move selection back a frame' },
  moveOn: { ar: 'قدّم المختار فريم', en: 'Move selection on a frame' },
  moveFar: { ar: 'حرّك المختار 10 فريمات', en: 'Move selection 10 frames' },
  zoomIn: { ar: 'قرّب', en: 'Zoom in' },
  zoomOut: { ar: 'بعّد', en: 'Zoom out' },
  nextMarker: { ar: 'العلامة اللي بعدها', en: 'Next marker' },
  prevMarker: { ar: 'العلامة اللي قبلها', en: 'Previous marker' },
  prevFrame: { ar: 'الفريم اللي قبله', en: 'Previous frame' },
  nextFrame: { ar: 'الفريم اللي بعده', en: 'Next frame' },
  manyFrames: { ar: '10 فريمات', en: 'Step 10 frames' },
  firstFrame: { ar: 'أول فريم', en: 'First frame' },
  lastFrame: { ar: 'آخر فريم', en: 'Last frame' },
  prevCut: { ar: 'نقطة القص اللي قبلها', en: 'Last cut point' },
  nextCut: { ar: 'نقطة القص اللي بعدها', en: 'Next cut point' },
  deselect: { ar: 'الغي الاختيار', en: 'Deselect' },
  volUp: { ar: 'الصوت \u2066+0.1 dB\u2069', en: 'Volume +0.1 dB' },
  volDown: { ar: 'الصوت \u2066−0.1 dB\u2069', en: 'Volume −0.1 dB' },
  shuttleStop: { ar: 'وقّف التشغيل', en: 'Shuttle stop' },
  shuttleRight: { ar: 'شغّل أسرع', en: 'Shuttle right' },
  shuttleLeft: { ar: 'شغّل أبطأ', en: 'Shuttle left' },
  playPause: { ar: 'شغّل / وقّف', en: 'Play / Pause' },
  switchPanel: { ar: 'بدّل بين الميديا والنص والألوان', en: 'Switch material panel' },
  nextPane: { ar: 'روح للوحة اللي بعدها', en: 'Go to the next panel' },
  language: { ar: 'العربية / English', en: 'العربية / English' },
  timeline: { ar: 'التايم لاين', en: 'Timeline' },
  player: { ar: 'التشغيل', en: 'Player' },
  basic: { ar: 'أساسي', en: 'Basic' },
  zoomScroll: { ar: 'زووم بالسكرول', en: 'Zoom with scroll' },
  hScroll: { ar: 'سكرول يمين وشمال', en: 'Scroll left/right' },
  save: { ar: 'احفظ', en: 'Save' },

  // Detached sound
  detachedNote: { ar: 'الصوت في كليب لوحده', en: 'Sound is in its own clip' },

  // Bin tabs
  autoCut: { ar: 'قص السكتات', en: 'Cut silences' },
  sfxTab: { ar: 'مؤثرات', en: 'Effects' },
  iconsTab: { ar: 'أيقونات', en: 'Icons' },

  // Inspector tabs and pane maximising
  tabWrite: { ar: 'المحتوى', en: 'Content' },
  tabBasic: { ar: 'أساسي', en: 'Basic' },
  tabMotion: { ar: 'الحركة', en: 'Motion' },
  tabMask: { ar: 'الماسك', en: 'Mask' },
  tabTrack: { ar: 'التتبّع', en: 'Tracking' },
  tabCutout: { ar: 'الخلفية', en: 'Background' },
  tabTransition: { ar: 'الانتقال', en: 'Transition' },
  tabSpeed: { ar: 'السرعة', en: 'Speed' },
  tabSound: { ar: 'الصوت', en: 'Sound' },
  tabAll: { ar: 'الكل', en: 'All' },
  paneMax: { ar: 'كبّر اللوحة دي على الشاشة كلها', en: 'Fill the window with this panel' },
  paneRestore: { ar: 'رجّع اللوحات مكانها', en: 'Put the panels back' },

  // Dialog header lines
  mhExport: {
    ar: 'اختار المقاس والجودة واحفظ الفيديو في ملف',
    en: 'Pick the size and quality and save the video as a file',
  },
  mhProjects: { ar: 'مشاريعك المحفوظة على الجهاز ده', en: 'Your projects saved on this computer' },
  mhNew: { ar: 'اختار مقاس الكادر قبل ما تبدأ', en: 'Pick the frame size before you start' },
  mhShortcuts: { ar: 'كل اختصارات الكيبورد في مكان واحد', en: 'Every keyboard shortcut in one place' },
  mhQuickCut: {
    ar: 'خد الجزء اللي عايزه قبل ما ينزل على التايم لاين',
    en: 'Take the part you want before it goes on the timeline',
  },
  mhStagger: {
    ar: 'خلّي الطبقات اللي اخترتها تبدأ واحدة ورا التانية',
    en: 'Make the picked layers start one after another',
  },
  mhAutoCut: {
    ar: 'بيقص السكتات بس، على حسب علوّ الصوت',
    en: 'Cuts the silences only, by how loud the sound is',
  },
  mhCarousel: {
    ar: 'اختار الصور والشكل، والكروت بتلف لوحدها',
    en: 'Pick the pictures and a style; the cards turn by themselves',
  },
  mhCleanCut: {
    ar: 'بيشيل السكتات والحشو والكلام المتعاد ويوصّل الباقي',
    en: 'Takes out pauses, fillers and repeated takes and joins the rest',
  },
  mhAutoCap: {
    ar: 'الكلام مكتوب على الفيديو، كل كلمة في وقتها',
    en: 'The speech written on the video, every word on time',
  },

  // Media-bin cards of text tools
  autoCapLine: { ar: 'الكلام بيتكتب لوحده', en: 'The speech written by itself' },
  drawLine: { ar: 'ارسم بإيدك على الفيديو', en: 'Draw by hand on the video' },
  cardLine_templates: {
    ar: 'احفظ أي نص عملته بشكله وحركته، وحطه على كلام جديد بدوسة واحدة',
    en: 'Keep any text you made with its look and motion, and put it on new words in one press',
  },
  cardLine_captions: { ar: 'كلمة كلمة في وقتها، ١٨ شكل', en: 'Word by word, on time; 18 looks' },
  cardLine_glass: {
    ar: 'لوح زجاج فوق الفيديو، عليه كلام أو لوجو',
    en: 'A glass panel over the video, with words or a logo',
  },
  cardLine_text3d: { ar: 'نص مجسّم: دهب، كروم، زجاج…', en: 'Solid text: gold, chrome, glass…' },
  cardLine_srt: {
    ar: 'دخّل ملف ترجمة، أو احفظ النصوص في ملف',
    en: 'Bring in a subtitle file or save the texts as one',
  },

  // Application name, top-bar tool groups and quick cards
  appName: { ar: 'قيرفان', en: 'Qirvane' },
  toolsTalk: { ar: 'الكلام', en: 'Speech' },
  quickTools: { ar: 'أدوات سريعة', en: 'Quick tools' },
  importDropLine: { ar: 'أو اسحبهم هنا', en: 'or drag them here' },
  carouselLine: { ar: 'صور بتلف في الهوا', en: 'Pictures turning in space' },
  splitLine: { ar: 'كذا فيديو في كادر واحد', en: 'Several videos in one frame' },

  // Bin tab lines
  binLine_media: { ar: 'فيديوهاتك وصورك وأصواتك', en: 'Your videos, pictures and sounds' },
  binLine_text: { ar: 'عناوين وكابشن وقوالب نص', en: 'Titles, captions and text templates' },
  binLine_color: { ar: 'لوكات جاهزة للصورة', en: 'Ready looks for the picture' },
  binLine_sfx: { ar: 'مؤثرات صوت وموسيقى', en: 'Sound effects and music' },
  binLine_icons: { ar: 'أيقونات بتتحرك', en: 'Moving icons' },
  binLine_mine: { ar: 'اللي حفظته عشان تستخدمه تاني', en: 'What you saved to use again' },
  binLine_talk: { ar: 'كلام الفيديو مكتوب، وتقص منه', en: "The video's talk as text, to cut from" },

  // Ripple, gaps and inserting
  rippleTrim: {
    ar: 'القص بيحرّك الباقي: لما تسحب طرف كليب، كل اللي بعده بيتحرك معاه (أو دوس على Cmd/Ctrl وإنت بتسحب)',
    en: "Ripple trim: dragging a clip's edge moves everything after it too (or hold Cmd/Ctrl while dragging)",
  },
  rippleDeleteAll: { ar: 'امسح واقفل الفراغ في كل التراكات', en: 'Ripple delete on all tracks' },
  closeGap: { ar: 'اقفل الفراغ ده', en: 'Close this gap' },
  closeGaps: { ar: 'اقفل كل الفراغات في التراك ده', en: 'Close every gap on this track' },
  insertHere: {
    ar: 'دخّله عند المؤشر (والباقي يتأخّر)',
    en: 'Insert at the playhead (the rest moves later)',
  },
  qcInsert: { ar: 'دخّله', en: 'Insert' },
  qcInsertHint: {
    ar: 'بيحط الجزء ده عند المؤشر بالظبط ويأخّر اللي بعده',
    en: 'Puts this part exactly at the playhead and moves what follows later',
  },

  // Names that actions give
  videosFolder: { ar: 'فيديوهات', en: 'Videos' },
  picturesFolder: { ar: 'صور', en: 'Pictures' },
  soundsFolder: { ar: 'أصوات', en: 'Sounds' },
  copyOf: { ar: '{s} نسخة', en: '{s} copy' },
  myCurve: { ar: 'منحنى {n}', en: 'My curve {n}' },

  // Media folders
  folderAdd: { ar: 'فولدر جديد', en: 'New folder' },
  folderSort: { ar: 'رتّب بالنوع', en: 'Sort by kind' },
  folderSortHint: {
    ar: 'الفيديوهات والصور والأصوات، كل نوع في فولدر لوحده (اللي في فولدر من بتوعك بيفضل مكانه)',
    en: 'Videos, pictures and sounds each into a folder of their own (files already in one of your folders stay put)',
  },
  folderRemove: {
    ar: 'شيل الفولدر (ملفاته بترجع برّه، ومفيش حاجة بتتمسح)',
    en: 'Take the folder away (its files go back out, nothing is removed)',
  },
  folderRenameHint: { ar: 'دوس مرتين تغيّر الاسم', en: 'Double-click to rename' },
  folderEmpty: { ar: 'فاضي. اسحب ملف هنا.', en: 'Empty. Drag a file here.' },
  folderDragHint: {
    ar: 'اسحب الملف على اسم الفولدر يدخل فيه، أو على المكان الفاضي تحت يخرج منه.',
    en: "Drag a file onto a folder's name to put it in, or onto the empty space below to take it out.",
  },
  folderMoveTo: { ar: 'انقله لفولدر:', en: 'Move to folder:' },
  folderMoveOut: { ar: 'طلّعه من الفولدر', en: 'Take out of the folder' },

  // Export background and PNG pictures
  exportBack: { ar: 'الخلفية', en: 'Background' },
  exportBackSolid: { ar: 'عادية', en: 'Solid' },
  exportBackClear: { ar: 'شفافة', en: 'Transparent' },
  exportPng: { ar: 'صور PNG في فولدر', en: 'PNG pictures in a folder' },
  exportClearHint: {
    ar: 'فيديو واحد بخلفية شفافة تحطه فوق أي فيديو تاني. حجم الملف كبير.',
    en: 'One video with a transparent background, to lay over any other video. The file is large.',
  },
  exportPngHint: {
    ar: 'صورة شفافة لكل فريم، والصوت جنبهم في ملف WAV',
    en: 'A transparent picture for every frame, with the sound beside them as a WAV file',
  },

  // Export loudness
  loudness: { ar: 'علوّ الصوت', en: 'Loudness' },
  loudnessOff: { ar: 'زي ما هو', en: 'As mixed' },
  loudnessSocial: { ar: 'Instagram / TikTok / YouTube', en: 'Instagram / TikTok / YouTube' },
  loudnessPodcast: { ar: 'بودكاست', en: 'Podcast' },

  // Social safe areas
  safeGuides: { ar: 'المساحة الآمنة للسوشيال', en: 'Social safe areas' },
  safeOff: { ar: 'مقفول', en: 'Off' },
  safeReels: { ar: 'Instagram Reels', en: 'Instagram Reels' },
  safeTiktok: { ar: 'TikTok', en: 'TikTok' },
  safeShorts: { ar: 'YouTube Shorts', en: 'YouTube Shorts' },
  safeMirror: {
    ar: 'الموبايل بالعربي (الزراير على الشمال)',
    en: 'Phone set to Arabic (buttons on the left)',
  },
  safeNote: { ar: 'بالتقريب · مش بتطلع في التصدير', en: 'Approximate · not exported' },

  // Saving a transparent PNG
  savePng: { ar: 'احفظ صورة PNG شفافة', en: 'Save as a transparent PNG' },
  savedPng: { ar: 'اتحفظت', en: 'Saved' },
  pngFailed: { ar: 'الصورة ماتحفظتش. جرّب تاني', en: 'The picture was not saved. Try again' },
} as const satisfies Texts;
