export const { compare } = new Intl.Collator();

/** Sorts by a text. Entries without one come last in both directions. */
export const byText =
  <Item>(text: (item: Item) => string | undefined, direction = 1) =>
  (one: Item, other: Item): number => {
    const first = text(one);
    const second = text(other);
    return first && second ? direction * compare(first, second) : Number(!first) - Number(!second);
  };
