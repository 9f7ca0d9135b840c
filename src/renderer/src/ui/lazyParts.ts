/**
 * The parts of the window that aren’t seen at its start. Their code is one file of its own, which is loaded after that;
 * `parts/panels/lazyPart.tsx` puts each part in its place.
 */

export { ChatPanel } from './assistant/ChatPanel.tsx';
export { DoorDialog } from './assistant/DoorDialog.tsx';
export { IconsPanel } from './bin/icons/IconsPanel.tsx';
export { LibraryPanel } from './bin/mine/LibraryPanel.tsx';
export { SfxPanel } from './bin/sounds/SfxPanel.tsx';
export { TranscriptPanel } from './bin/talk/TranscriptPanel.tsx';
export { TextTab } from './bin/text/TextTab.tsx';
export { CarouselDialog } from './carousel/CarouselDialog.tsx';
export { CarouselTurn } from './carousel/CarouselTurn.tsx';
export { ColorPanel } from './color/ColorPanel.tsx';
export { LutBrowser } from './color/luts/LutBrowser.tsx';
export { ExportDialog } from './dialogs/ExportDialog.tsx';
export { LinkDialog } from './dialogs/LinkDialog.tsx';
export { NewProjectDialog, NewSequenceDialog } from './dialogs/NewProjectDialog.tsx';
export { ProjectsDialog } from './dialogs/ProjectsDialog.tsx';
export { ShortcutsDialog } from './dialogs/ShortcutsDialog.tsx';
export { AdjustPanel } from './inspector/AdjustPanel.tsx';
export { ClipPanel } from './inspector/ClipPanel.tsx';
export { QuickCutDialog } from './quickCut/QuickCutDialog.tsx';
export { ColourSwatches } from './refs/ColourSwatches.tsx';
export { RefSide } from './refs/RefSide.tsx';
export { AutoCaptionDialog } from './speech/AutoCaptionDialog.tsx';
export { AutoCutDialog } from './speech/AutoCutDialog.tsx';
export { CleanCutDialog } from './speech/cleanCut/CleanCutDialog.tsx';
export { SpeechModelDialog } from './speech/SpeechModelDialog.tsx';
export { KeyRows } from './timeline/keys/KeyRows.tsx';
export { StaggerDialog } from './timeline/StaggerDialog.tsx';
export { Stage } from './viewer/Stage.tsx';
export { BoxDrawing } from './viewer/shapes/BoxDrawing.tsx';
export { ClipMaskOverlay } from './viewer/shapes/ClipMaskOverlay.tsx';
export { ChromaPick, KeyPick } from './viewer/shapes/ColorPicks.tsx';
export { CutPainting, ObjectPick } from './viewer/shapes/CutPainting.tsx';
export { DrawByHand } from './viewer/shapes/DrawByHand.tsx';
export { MaskDrawing } from './viewer/shapes/MaskDrawing.tsx';
export { MaskOverlay } from './viewer/shapes/MaskOverlay.tsx';
export { SurfaceCorners } from './viewer/shapes/SurfaceCorners.tsx';
