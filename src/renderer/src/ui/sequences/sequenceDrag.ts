/** The kinds of data that a dragged sequence carries: its id. */

/** A card on its way to the timeline. */
export const SEQ_MIME = 'application/x-zaverel-sequence';
/** A tab on its way to another place among the tabs. */
export const TAB_MIME = 'application/x-zaverel-seqtab';
