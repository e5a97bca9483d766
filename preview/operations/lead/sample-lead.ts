/** Two show leads who share tonight, with one handoff behind them, and a show that has nobody on duty yet. */
import { wallClock } from '../../../site/kit/time/show-clock.ts';
import type { Account } from '../../account/people.ts';
import { addPeople, open, sampleId } from '../../sample/sample-people.ts';
import { passCrewGates } from '../../sample/sample-work.ts';
import { hour } from '../../server/clock.ts';
import type { Town } from '../../server/town.ts';
import { makeMove } from '../../staffing/shifts/moves.ts';
import { offerShift } from '../../staffing/shifts/offers.ts';
import { earlier } from '../../staffing/shifts/sample-shifts.ts';
import type { Wanted } from '../../staffing/shifts/terms.ts';
import { commandOf, showOnDesk } from './command.ts';
import { commandActions, due, planHandoff } from './handoffs.ts';

const tonight = 'low-tide-signal';
const [ines, jo, ren] = ['ines.k', 'jo.m', 'ren.a'].map(sampleId) as [string, string, string];

/**
 * Takes one shift through offer, acceptance and confirmation, with ines acting for the show and
 * the given account answering for itself. The id joins show and short id, so “lead” can serve both
 * shows: rust-carnival-lead and low-tide-signal-lead.
 */
const confirmLead = (town: Town, id: string, show: string, account: string, times: Wanted) =>
  earlier(town, town.clock.now() - 72 * hour, () => {
    const briefing = 'Keep the night on time and the crew informed. U have the last word until the handoff.';
    const terms: Wanted = { role: 'show_lead', compensation: 'unpaid', briefing, ...times };
    const shift = offerShift(town, ines, { id: `${show}-${id}`, show, account, terms });
    makeMove(town, account, shift, 'accept');
    return makeMove(town, ines, shift, 'confirm');
  });

/** If the clocks go back tonight, the call is the earlier of two equal times, and the end the later one. */
const around = (town: Town, from: number, until: number): Wanted => {
  const at = (hours: number) => wallClock(town.clock.now() + hours * hour);
  // Minutes are cut off, not rounded. At 21:47, around(-2, 5) gives a call of 19:00 and an end of
  // 02:00. The date belongs to the call, so an end after midnight reads as an earlier clock time
  // than the start.
  return {
    date: at(from).date,
    call: `${at(from).time.slice(0, 2)}:00`,
    out: `${at(until).time.slice(0, 2)}:00`,
    startFold: 'earlier',
    endFold: 'later',
  };
};

/**
 * The order matters: the accounts must exist before they pass the crew gates, and the shifts must
 * be confirmed before the desk actions that appoint a lead and plan the handoff.
 */
export const seed = (town: Town): void => {
  const page = { ...open, roles: ['crew', 'show_lead'] };
  addPeople(town, {
    'jo.m': {
      name: 'Jo Marchetti',
      about: 'On-duty lead of tonight’s show',
      page: { ...page, bio: 'Five minutes, please. Thank you, five.' },
    },
    'ren.a': {
      name: 'Ren Abbott',
      about: 'Show lead who opened tonight and can take over again',
      page: { ...page, bio: 'Clipboard, flashlight, spare keys.' },
    },
  });
  for (const account of [jo, ren]) passCrewGates(town, account);
  // Read once outside the callbacks below, so that every offset from it counts from the same
  // instant.
  const now = town.clock.now();
  const deskOf = (account: string) => showOnDesk(town, town.accounts.get(account) as Account, tonight);
  confirmLead(town, 'lead', 'rust-carnival', jo, { call: '15:00', out: '23:30' });
  for (const [id, account] of [
    ['lead', jo],
    ['lead-early', ren],
  ] as const) {
    // Both leads get the same hours, which began at least two hours ago and still run, so either
    // of them can hold the show now.
    const shift = confirmLead(town, id, tonight, account, around(town, -2, 5));
    earlier(town, Date.parse(shift.terms.startsAt), () => makeMove(town, ines, shift, 'arrive'));
  }
  earlier(town, now - 2 * hour, () => {
    const agreed = { confirm: true, revision: commandOf(town, tonight).revision };
    commandActions.appoint(deskOf(ines), { ...agreed, owner: ren, reason: 'Ren has the keys and opens the room.' });
    commandActions.supervisor(deskOf(ines), {
      ...agreed,
      owner: sampleId('kit.a'),
      department: 'production',
      reason: 'Runs the stage and the desk.',
    });
    // Half an hour ago as seen from now, but an hour and a half ahead for the plan, which is made
    // two hours back.
    const effectiveAt = new Date(now - hour / 2).toISOString();
    planHandoff(deskOf(ren), {
      to: jo,
      effectiveAt,
      reason: 'Ren moves to the load-out plan once the doors are open.',
    }).apply({});
  });
  // One second past the planned instant, so that the handoff from ren to jo has come due when the
  // seed ends.
  earlier(town, now - hour / 2 + 1000, () => due(town));
};
