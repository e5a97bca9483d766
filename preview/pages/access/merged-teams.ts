/** What a merge of two bands or venues means for their teams. */
import { keyOf } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import type { RowChange } from '../../staff/records/relations.ts';
import { sharedPage, teamOf, teamRecordOf } from '../teams.ts';

/** The id of a page after all merges. Older links and notifications still contain the merged one. */
export const survivorOf = (town: Town, kind: string, id: string): string =>
  sharedPage(town, kind, id)
    ? id
    : [...town.merges.values()].reduce(
        (named, merge) =>
          merge.state === 'merged' && merge.kind === kind && merge.source_id === named ? merge.target_id : named,
        id,
      );

const both = <Item>(one: Item[], other: Item[]): Item[] => [...new Set([...one, ...other])];

/**
 * Combines the teams. Members of both keep the rights of both, so that no page loses its owner. The histories are
 * joined; whether the page is archived depends on the kept one.
 */
export const teamsJoined = (town: Town, kept: string, merged: string): RowChange[] => {
  const members = teamOf(town, merged).flatMap(({ account, actions, positions }): RowChange | [] => {
    const key = keyOf(account, kept);
    const before = town.memberships.get(key);
    if (!before) return [];
    const after = { ...before, actions: both(before.actions, actions), positions: both(before.positions, positions) };
    return { store: 'memberships', key, before, after };
  });
  const own = teamRecordOf(town, kept);
  const other = teamRecordOf(town, merged);
  const history = [...own.history, ...other.history].sort((one, next) => next.created.localeCompare(one.created));
  const after = { ...own, history, revision: own.revision + other.revision };
  return [
    ...members,
    { store: 'teamRecords', key: kept, before: town.teamRecords.get(kept), after },
    { store: 'teamRecords', key: merged, before: town.teamRecords.get(merged), after: undefined },
  ];
};
