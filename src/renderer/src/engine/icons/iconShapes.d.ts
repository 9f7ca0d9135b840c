/** Made by `scripts/iconShapes.mjs`. */
declare module 'virtual:icon-shapes' {
  const shapes: Record<string, string[]>;
  export default shapes;
  export const FORMER_NAMES: Record<string, string[]>;
}
