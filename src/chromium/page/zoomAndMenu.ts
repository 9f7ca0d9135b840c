/** What a browser does with every page, and a program with none of its windows: it zooms it, and shows a menu of its own. */

export function disableZoomAndMenu(): void {
  document.documentElement.style.touchAction = 'pan-x pan-y';
  // With Ctrl the wheel zooms, and as such a wheel the pinch on a touchpad comes too.
  const zooms = (event: WheelEvent) => event.ctrlKey && event.preventDefault();
  addEventListener('wheel', zooms, { capture: true, passive: false });
  addEventListener('contextmenu', (event) => event.preventDefault(), true);
}
