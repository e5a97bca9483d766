/** The show that is preselected for a new record. */

/**
 * The show named in the address, or else the first. If the named one is not offered, for example because it was
 * cancelled, none is chosen: the record must not end up on another show.
 */
export const askedShow = <Show extends { id: string }>(
  shows: readonly Show[],
  asked: string | null,
): Show | undefined => (asked ? shows.find(({ id }) => id === asked) : shows[0]);

/** The choices for `items`, with an empty one first if none is chosen. */
export const showItems = <Item extends readonly [string, string]>(
  items: readonly Item[],
  show: object | undefined,
): (Item | readonly [string, string])[] => (show ? [...items] : [['', 'Choose a show'], ...items]);
