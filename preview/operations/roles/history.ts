/** What members have done from the roles workspace, for their own eyes. */
import type { RolePaging } from '../../../site/records/role-records.ts';
import type { Account } from '../../account/people.ts';
import type { Town } from '../../server/town.ts';
import { pageAt } from '../../staff/paging.ts';

/** The oldest first. */
export const stores = () => ({
  roleActions: new Map<string, { account: string; action: string; label: string; at: string }>(),
});

export const recordAction = (town: Town, { id: account }: Account, action: string, label: string): void =>
  void town.roleActions.set(crypto.randomUUID(), { account, action, label, at: town.clock.stamp() });

/** One page of any of the workspace's lists. */
export const paged = <Item>(all: readonly Item[], asked: unknown): { items: Item[]; paging: RolePaging } => {
  const { items, page, more } = pageAt(asked, all, 12);
  return { items, paging: { page, hasMore: more, total: all.length } };
};
