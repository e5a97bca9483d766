/** The work that a member would leave undone if they lost their access. */
import { path } from '../../site/kit/answers.ts';
import type { Account } from '../account/people.ts';
import { deskItems } from '../crew/desk-work.ts';
import { positionsOf } from '../money/position-slots.ts';
import type { Town } from '../server/town.ts';

/** The member's positions on shows that are not over, and their open tasks and shifts. */
export const workOf = (town: Town, account: Account) => [
  ...positionsOf(town, account)
    .filter(({ show: { date, status } }) => (!date || date >= town.clock.day(-1)) && status !== 'cancelled')
    .map(({ show: { id, title }, label }) => ({
      title,
      kind: label.toLowerCase(),
      state: 'assigned',
      href: path`#/work/positions/${id}`,
    })),
  ...deskItems(town, account, 'mine').map(({ title, event, status = '', href = '' }) => ({
    title: event?.title ?? '',
    kind: title,
    state: status,
    href,
  })),
];
