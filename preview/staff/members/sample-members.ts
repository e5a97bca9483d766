/** What the staff has done about the sample people, through the same functions as a real change. */
import type { MemberWish } from '../../../site/records/member-desk-records.ts';
import type { Account } from '../../account/people.ts';
import { addPeople, open, sampleId } from '../../sample/sample-people.ts';
import type { Town } from '../../server/town.ts';
import { openCase } from '../cases.ts';
import { carryOut, planOf } from './changes.ts';

/**
 * Fills the town with sample people and a short staff history made through planOf and carryOut.
 * The deeds form a list that seed works through in order, each planned only after the one before
 * was carried out. `right` sets expectedGranted to the opposite of `granted`, because
 * permissionsFrom refuses a change whose expected state differs from the rows held.
 */
const right = (capability: string, granted = true) => ({
  capability,
  eventId: '*',
  granted,
  expectedGranted: !granted,
});

/**
 * Order matters, since later deeds meet the state that earlier ones left. Bulk wishes are excluded
 * by the type because each entry names a single member.
 */
const deeds: [actor: string, member: string, reason: string, wish: Exclude<MemberWish, { intent: 'bulk' }>][] = [
  [
    'noor.h',
    'ines.k',
    'She runs most nights and should not have to wake us for a door list.',
    { intent: 'permission', items: [right('admin')] },
  ],
  // The later change to the same right makes this proposal out of date, so it can only be rejected.
  [
    'noor.h',
    'odile.f',
    'Cover for the summer, while Sol is on tour.',
    { intent: 'permission', items: [right('admin'), right('street_team')] },
  ],
  [
    'sol',
    'odile.f',
    'Takes the river route from this week on.',
    { intent: 'permission', items: [right('street_team')] },
  ],
  [
    'sol',
    'odile.f',
    'Both bands confirmed it by email.',
    {
      intent: 'recognitions',
      items: [
        {
          role: 'manager',
          assigned: true,
          expectedAssigned: false,
          accessChoice: 'keep',
          bandIds: ['kite-hospital', 'paper-lanterns'],
        },
      ],
    },
  ],
  [
    'ida.g',
    'odile.f',
    'She put the bill together.',
    { intent: 'association', kind: 'event', target: 'rust-carnival', assigned: true },
  ],
  [
    'sol',
    'odile.f',
    'Seen in the channel all autumn.',
    { intent: 'contribution', kind: 'community', reference: 'Ride-share thread, October' },
  ],
];

/**
 * The people are added first, as both the case and the deeds refer to them.
 */
export const seed = (town: Town): void => {
  addPeople(town, {
    'odile.f': { name: 'Odile Ferrand', about: 'Manages two bands; has a history at the Member Desk', page: open },
    'wes.d': { name: 'Wes Dunmore', about: 'Disabled his account and asked for its removal', disabled: true },
  });
  openCase(town, {
    account: sampleId('wes.d'),
    category: 'account_deletion',
    subject: 'Account deletion request',
    body: 'I have moved away and disabled my page. Please remove the account altogether.',
  });
  // The cast hides a failed lookup, so every name in `deeds` must belong to an account that exists
  // by now.
  const person = (username: string) => town.accounts.get(sampleId(username)) as Account;
  for (const [index, [actor, member, reason, wish]] of deeds.entries()) {
    // No two at the same moment, as in life.
    const at = town.clock.stamp(index - deeds.length);
    // With six deeds, the clock is asked for -6 at the first and -1 at the last, so the history
    // keeps the order of the list.
    const changing = { town, actor: person(actor), account: person(member), reason, at };
    carryOut(changing, wish.intent, planOf(changing, wish.intent, wish));
  }
};
