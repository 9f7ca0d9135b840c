/** The timeline's scrolling element, for all modules that scroll or measure it; null while it isn't mounted. */

export const timelineArea: { current: HTMLElement | null } = { current: null };

/** Width of the column of track headers, in pixels. */
export const HEADER_WIDTH = 124;
