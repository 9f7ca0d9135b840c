/** What the tests of backgrounds and sound waves draw with, in the page. */

export { BG_STYLES, WAVE_STYLES } from '#shared/pieces/kinds.ts';
export { defaultUiPiece, styledUiPiece } from '#shared/pieces/words.ts';
export { UiCanvas } from '#window/engine/pieces/UiCanvas.ts';
