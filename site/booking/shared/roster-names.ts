/** Prevents duplicate bands: a key that is equal for equal names, and a search for similar ones. */

export const bandExistsMessage = 'This band already exists. Choose them from the roster.';
export const bandIncompleteMessage = 'Enter a band name, choose a home location and select 1–12 genres.';

/** Only letters and digits, in lower case and without accents. A name of punctuation is its own key. */
export const rosterNameKey = (value: unknown): string => {
  const plain = String(value ?? '')
    .normalize('NFKD')
    .trim()
    .toLowerCase();
  return plain.replace(/[^\p{L}\p{N}]/gu, '') || plain;
};

/** The number of characters to add, remove or replace. */
const editDistance = (one: string[], other: string[]): number => {
  let above = Array.from({ length: other.length + 1 }, (_, column) => column);
  for (const [row, letter] of one.entries()) {
    const costs = [row + 1];
    for (const [column, against] of other.entries()) {
      const [diagonal, up, left] = [above[column], above[column + 1], costs[column]] as [number, number, number];
      costs.push(Math.min(diagonal + Number(letter !== against), up + 1, left + 1));
    }
    above = costs;
  }
  return above.at(-1) as number;
};

/** How similar two names are: lower is better, `undefined` means not similar. */
const matchLevel = (wanted: string, key: string): number | undefined => {
  if (key === wanted) return -1;
  const asked = [...wanted];
  const held = [...key];
  if (key.includes(wanted) || (held.length >= 3 && wanted.includes(key))) return 0;
  const limit = asked.length < 5 ? 1 : asked.length < 10 ? 2 : 3;
  if (asked.length < 3 || Math.abs(asked.length - held.length) > limit) return undefined;
  const distance = editDistance(asked, held);
  return distance <= limit ? distance : undefined;
};

/** At most five, the best match first. */
export const similarRosterNames = <Named extends { name: string }>(
  query: string,
  artists: readonly Named[],
): Named[] => {
  const wanted = rosterNameKey(query);
  if ([...wanted].length < 2) return [];
  return artists
    .flatMap((artist) => {
      const level = matchLevel(wanted, rosterNameKey(artist.name));
      return level === undefined ? [] : { artist, level };
    })
    .sort((one, other) => one.level - other.level || one.artist.name.localeCompare(other.artist.name))
    .slice(0, 5)
    .map(({ artist }) => artist);
};
