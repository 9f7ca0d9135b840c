/** The timeline's scrolling area, for what moves it from outside. */

export const timelineArea: { current: HTMLElement | null } = { current: null };

/** Width of the column of track headers, in pixels. */
export const HEADER_WIDTH = 124;
