/** Groups things by a key, in the order in which the keys first appear. */
export const grouped = <Thing>(things: readonly Thing[], keyOf: (thing: Thing) => string): [string, Thing[]][] =>
  [...new Set(things.map(keyOf))].map((key) => [key, things.filter((thing) => keyOf(thing) === key)]);
