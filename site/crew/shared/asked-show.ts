/** The show that a new record begins with. */

/**
 * The one that the address names, or else the first. One that is named but not offered, as a cancelled show, must not
 * become another: then none is chosen.
 */
export const askedShow = <Show extends { id: string }>(
  shows: readonly Show[],
  asked: string | null,
): Show | undefined => (asked ? shows.find(({ id }) => id === asked) : shows[0]);

/** Its choices, as `items` says them, with an empty one while none is chosen. */
export const showItems = <Item extends readonly [string, string]>(
  items: readonly Item[],
  show: object | undefined,
): (Item | readonly [string, string])[] => (show ? [...items] : [['', 'Choose a show'], ...items]);
