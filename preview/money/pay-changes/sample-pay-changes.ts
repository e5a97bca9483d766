/** A pay change in every state, each on an offer of its own. */
import type { Account } from '../../account/people.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import type { Town } from '../../server/town.ts';
import { makeMove, due as offersDue } from '../../staffing/shifts/moves.ts';
import { offerShift } from '../../staffing/shifts/offers.ts';
import { earlier } from '../../staffing/shifts/sample-shifts.ts';
import { decidePay, due, payMatter, requestPay } from './pay-changes.ts';

/**
 * State to reach, member, role, and the offered and asked amounts in whole dollars.
 */
const samples = [
  ['pending', 'mara.voss', 'photo', 120, 150],
  ['approved', 'dev.p', 'stage', 90, 110],
  ['declined', 'lena.w', 'door', 80, 140],
  ['superseded', 'kit.a', 'sound', 160, 200],
  ['expired', 'gus.m', 'security', 100, 125],
] as const;

export const seed = (town: Town): void => {
  const show = 'same-amp-new-year';
  const lead = sampleId('ines.k');
  const daysAgo = (days: number, work: () => unknown) => earlier(town, town.clock.now() - days * 24 * hour, work);
  for (const [state, username, role, offered, asked] of samples) {
    // The roles all differ, so each sample gets its own shift.
    const id = `${show}-${role}`;
    const account = sampleId(username);
    // The cast holds because the offer exists by the time this is called, and is used only for the
    // member it was made to and for the lead.
    const matterFor = (who: string) =>
      payMatter(town, town.accounts.get(who) as Account, 'shift', id) as Parameters<typeof requestPay>[0];
    // Computed outside `daysAgo`, so it counts from the present. The expired sample's deadline
    // lies two days back, after the request of three days ago and before the closing of one day
    // ago.
    const responseUntil = town.clock.stamp((state === 'expired' ? -2 : 20) * 24 * hour);
    const hours = { call: '18:30', out: '23:30', briefing: 'Find the lead at the front table.', responseUntil };
    daysAgo(4, () => {
      // The offer is stored in cents, while the request below passes dollars as the form does: 120
      // becomes 12000 here.
      const terms = { role, ...hours, compensation: 'paid', payoutRate: offered * 100 } as const;
      offerShift(town, lead, { id, show, account, terms });
    });
    const ask = () => requestPay(matterFor(account), { basis: 'flat', rate: asked, method: 'digital_transfer' });
    if (state === 'pending') ask();
    else daysAgo(3, ask);
    daysAgo(1, () => {
      const shift = town.shifts.get(id);
      if (state === 'approved') decidePay(matterFor(lead), true, '');
      if (state === 'declined') decidePay(matterFor(lead), false, 'The door budget is fixed for this one.');
      // Accepting the offer as it stands answers it, so `due` then closes the request as
      // superseded.
      if (state === 'superseded' && shift) makeMove(town, account, shift, 'accept');
      // Offers must expire first. `due` reads their standing and would otherwise leave the expired
      // sample pending.
      offersDue(town);
      due(town);
    });
  }
};
