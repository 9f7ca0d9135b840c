/** What the tests of drawings draw with, in the page. */

export { BRUSHES } from '#shared/layers/drawing.ts';
export { DrawCanvas } from '#window/engine/drawing/DrawCanvas.ts';
