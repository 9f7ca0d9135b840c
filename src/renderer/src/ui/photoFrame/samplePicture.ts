/** A sky, a sun and hills, to be framed where there is no picture of the user's. */
export function samplePicture(w: number, h: number): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  canvas.width = w;
  canvas.height = h;
  const context = canvas.getContext('2d')!;

  const sky = context.createLinearGradient(0, 0, 0, h);
  sky.addColorStop(0, '#7b5cff');
  sky.addColorStop(1, '#ffb36b');
  context.fillStyle = sky;
  context.fillRect(0, 0, w, h);

  context.fillStyle = '#ffe9a8';
  context.beginPath();
  context.arc(0.68 * w, 0.42 * h, 0.14 * Math.min(w, h), 0, 2 * Math.PI);
  context.fill();

  context.fillStyle = '#3b2f6b';
  context.beginPath();
  context.moveTo(0, h);
  context.lineTo(0, 0.7 * h);
  context.quadraticCurveTo(0.3 * w, 0.5 * h, 0.55 * w, 0.72 * h);
  context.quadraticCurveTo(0.8 * w, 0.6 * h, w, 0.68 * h);
  context.lineTo(w, h);
  context.fill();
  return canvas;
}
