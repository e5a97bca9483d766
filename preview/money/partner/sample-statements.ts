/** Two shows that were put on with Loud Library: one settled with them, and one whose second version waits for them. */
import type { Account } from '../../account/people.ts';
import { putCredit } from '../../pages/organizations/organizer-credits.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import type { Sent } from '../../server/desk-records.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { earlier } from '../../staffing/shifts/sample-shifts.ts';
import { takeStep } from './statement-steps.ts';
import { sharableOf, statementsOf } from './statements.ts';

/**
 * Prepares one show and returns a function that takes a step as a given user, some hours ago. The
 * accepted credit has to exist before the first step, because a submission is refused for an
 * organization that is not a co-promoter.
 */
const sharedWithLoudLibrary = (town: Town, id: string) => {
  const show = town.shows.get(id) as ShowRecord;
  const credit = { role: 'co_promoter', state: 'accepted', reason: 'We share the room and the door.' } as const;
  putCredit(town, {
    ...credit,
    show: id,
    date: show.date,
    page: 'promoter:loud-library',
    proposer: sampleId('rafa.d'),
  });
  const { finance } = statementsOf(town, show);
  // One side pays each cost in full, the partner the first and K.X. the second, so the paid
  // amounts add up to the recorded cost as linesFrom demands. Cents are divided by 100 because the
  // form takes dollars.
  const expenses = sharableOf(finance)
    .slice(0, 2)
    .map(({ line, amount }, at) => ({
      id: line.id,
      label: at ? 'Artist share' : 'Room hire',
      evidence: 'Agreed in writing before the show.',
      paid: at ? { kx: amount / 100, partner: 0 } : { kx: 0, partner: amount / 100 },
    }));
  const figures = {
    organizationId: 'loud-library',
    profitPercent: '60',
    lossPercent: '50',
    expenses,
    agreement: 'Sixty to forty after shared costs; a loss is halved.',
    scope: 'Tickets and the door. The room and the artists are shared; the bar, merch and crew are not.',
    revenue: { kx: ((finance.revenue.net ?? 0) - 12_000) / 100, partner: 120 },
    fixed: { kx: 0, partner: 0 },
    transfers: { kx: 0, partner: 0 },
    revenueEvidence: 'The ticket report and the counted door. Ten paper tickets were sold at the library desk.',
    revisionNote: 'First statement after the show.',
  };
  return (username: string, hoursAgo: number, action: string, more: Sent = {}): void => {
    const account = town.accounts.get(sampleId(username)) as Account;
    // Revision and pending version are read again for each step, since the step before changed
    // them. Values in the last argument replace the prepared figures.
    const { revision, pending } = statementsOf(town, show, finance);
    const sent = { ...figures, action, revision, version: pending?.number, confirm: true, ...more };
    earlier(town, town.clock.now() - hoursAgo * hour, () => takeStep({ town, account, show }, sent));
  };
};

export const seed = (town: Town): void => {
  // The order is required: a release is refused until both sides have approved.
  const settled = sharedWithLoudLibrary(town, 'last-warm-night');
  settled('sol', 70, 'submit');
  settled('rafa.d', 68, 'approve');
  settled('ruth.n', 52, 'approve');
  settled('noor.h', 50, 'release');

  const waiting = sharedWithLoudLibrary(town, 'coat-check-blues');
  waiting('sol', 4, 'submit');
  waiting('ruth.n', 3, 'request_changes', { note: 'We agreed on $40 for our posters.' });
  // Becomes version 2. Only K.X.'s side approves it below, which leaves the partner's approval
  // open.
  waiting('sol', 2, 'submit', { fixed: { kx: 0, partner: 40 }, revisionNote: 'Adds the $40 for posters.' });
  waiting('rafa.d', 1, 'approve');
};
