/** Where the address of a merged band or venue leads now. */
import type { Town } from '../../server/town.ts';

/** The page that is left of an id after every merge that stands; the id itself when it was never merged. */
export const survivingPage = (town: Town, { kind = '', id = '' }: { kind?: string; id?: string }) => {
  // Oldest first, so a kept page that was merged in its turn is followed too.
  const merges = [...town.merges.values()].filter((merge) => merge.state === 'merged' && merge.kind === kind);
  return { kind, id: merges.reduce((now, { source_id, target_id }) => (source_id === now ? target_id : now), id) };
};
