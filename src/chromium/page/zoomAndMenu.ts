/**
 * Switches off what browsers do with every page, but a program's window doesn't do: zooming, and the browser's own
 * menu.
 */

export function disableZoomAndMenu(): void {
  document.documentElement.style.touchAction = 'pan-x pan-y';
  // The wheel zooms with Ctrl. A pinch on a touchpad comes as the same event.
  const zooms = (event: WheelEvent) => event.ctrlKey && event.preventDefault();
  addEventListener('wheel', zooms, { capture: true, passive: false });
  addEventListener('contextmenu', (event) => event.preventDefault(), true);
}
