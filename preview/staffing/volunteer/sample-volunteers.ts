/** Sample volunteers: a report in every state, a release request, a benefit, and two routes of one show. */
import { wallClock } from '../../../site/kit/time/show-clock.ts';
import { hold } from '../../book/benefits/reservations.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import type { Town } from '../../server/town.ts';
import { scheduleCheck } from '../schedule-check.ts';
import { makeMove } from '../shifts/moves.ts';
import { offerShift } from '../shifts/offers.ts';
import { earlier } from '../shifts/sample-shifts.ts';
import type { Shift } from '../shifts/shifts.ts';
import type { Wanted } from '../shifts/terms.ts';
import { approvedExports } from './street-routes.ts';
import { actOnTask } from './task-actions.ts';
import { volunteerWorkOf } from './volunteer-tasks.ts';

/**
 * Every step runs through the ordinary moves and actions, so the order of the calls matters: a
 * shift is offered, accepted and confirmed before it is reported on, and a route gets its stops
 * before any outcome is recorded. The shift rust-carnival-street must already exist in the town,
 * because its terms are read straight away and copied to the new tasks.
 */
export const seed = (town: Town): void => {
  const now = town.clock.now();
  const lead = sampleId('ines.k');
  const street = town.shifts.get('rust-carnival-street') as Shift;
  const brief = street.terms.preparation;

  // Reads all three revisions at the moment of the call, because each action may raise them and a
  // number kept from an earlier step would be refused as stale. A task without a report sends 0,
  // the revision that a new draft starts with. The fields in more are spread last, so submit:
  // false overrides the default.
  const act = (actor: string | undefined, shift: Shift, action: string, more: object = {}) => {
    const { report, route } = volunteerWorkOf(town, shift);
    const sent = { revision: shift.revision, submissionRevision: report?.revision ?? 0, routeRevision: route.revision };
    actOnTask(
      { town, shift, actor: actor ?? '', sent: { ...sent, confirm: true, submit: true, ...more } },
      action,
      actor === lead,
    );
  };

  /** Creates an accepted task that begins in `hours` hours. */
  const task = (id: string, show: string, worker: string, title: string, hours: number, terms: Wanted = {}): Shift =>
    earlier(town, Math.min(now, now + hours * hour) - 48 * hour, () => {
      // The task lasts three hours and its times are cut to the full hour: with now at 14:35 and
      // hours at -1, the call is 13:00 and the end 16:00. The offer is dated 48 hours before the
      // start or before now, whichever is earlier, so a past task is still agreed on before it
      // begins.
      const [from, until] = [hours, hours + 3].map((later) => wallClock(now + later * hour));
      const times = {
        date: from?.date ?? '',
        call: `${from?.time.slice(0, 2)}:00`,
        out: `${until?.time.slice(0, 2)}:00`,
      };
      // Ordinary tasks borrow the street brief but drop its route and target. Without a brief the
      // value stays undefined.
      const preparation = brief && { ...brief, route: '', routeSource: '', routeApproved: false, target: '' };
      const usual: Wanted = {
        role: 'other',
        compensation: 'unpaid',
        briefing: `${title}. Find the lead when u arrive.`,
        preparation,
      };
      const folds = { startFold: 'earlier', endFold: 'later' } as const;
      const account = sampleId(worker);
      // The caller's terms are spread last and win over the usual ones, which is how a task can
      // become paid with a benefit or join the street team.
      const shift = offerShift(town, lead, {
        id,
        show,
        account,
        title,
        applied: true,
        terms: { ...usual, ...times, ...folds, ...terms },
      });
      // The acknowledgement comes from a check of this same account and shift, made just before
      // accepting.
      const said = { requirementsConfirmed: true, scheduleAck: scheduleCheck(town, account, shift).ack };
      makeMove(town, account, shift, 'accept', said);
      // A benefit task stops at accepted, while the lead confirms the others at once.
      return terms.compensation === 'benefit' ? shift : makeMove(town, lead, shift, 'confirm');
    });

  task('low-tide-signal-water', 'low-tide-signal', 'omar.b', 'Water station and wristbands', -1);
  // With days at 2 the task starts 48 hours ago. The arrival is made with the clock set back to
  // that moment and the report is written at the present time. With submit as false, the report
  // stays a draft that its worker can go on editing.
  const reported = (id: string, worker: string, title: string, days: number, notes: string, submit = true) => {
    const shift = task(id, 'exit-sign', worker, title, -24 * days);
    earlier(town, now - 24 * days * hour, () => act(shift.account, shift, 'arrival'));
    act(shift.account, shift, 'submission', { notes, submit });
    return shift;
  };
  reported(
    'exit-sign-envelopes',
    'pilar.s',
    'Stuff the press envelopes',
    2,
    'Forty of sixty so far, the labels ran',
    false,
  );
  reported(
    'exit-sign-buttons',
    'bea.o',
    'Press the buttons',
    3,
    '120 buttons, bagged by tens. Two misprints are on top.',
  );
  const banner = reported('exit-sign-banner', 'omar.b', 'Paint the banner', 4, 'Done.');
  // The review sends the report back, so it ends as changes_requested and the shift is not
  // completed.
  act(lead, banner, 'review', { decision: 'changes_requested', response: 'Where is it drying?' });
  const zines = reported(
    'exit-sign-zines',
    'pilar.s',
    'Fold the zines',
    9,
    '200 folded and stapled, boxed at the office.',
  );
  // Approving completes the shift and adds the participation credit that the sticker action looks
  // for.
  act(lead, zines, 'review', { decision: 'approve', response: 'Counted the boxes. Thank u!' });

  const sweep = task('exit-sign-sweep', 'exit-sign', 'lena.w', 'Sweep the cellar', 24 * 16);
  // This only asks for the release; the lead has yet to decide on it.
  act(sweep.account, sweep, 'cancel', { reason: 'An exam was moved.' });

  const { preparation } = town.openings.get('rust-carnival-lanterns')?.commitment ?? {};
  if (preparation?.benefitSnapshot) {
    const benefits = preparation.benefitSnapshot.name;
    const stools = task('rust-carnival-stools', 'rust-carnival', 'bea.o', 'Set out the stools', 24 * 5, {
      compensation: 'benefit',
      benefits,
      preparation,
    });
    // The state is set by hand because only confirmed or redeemed reservations are offered for
    // linking to a task. No link is made here, so that choice is left open to the lead.
    hold(town, { account: stools.account ?? '', reward: preparation.benefitRewardId, show: 'rust-carnival' }).state =
      'confirmed';
  }

  // It needs the street_team role and the confirmation made by task, or it could not receive stops
  // from the first route.
  const second = task('rust-carnival-street-west', 'rust-carnival', 'pilar.s', 'Flyer run · West side', 24 * 6, {
    role: 'street_team',
    briefing: street.terms.briefing,
    preparation: brief,
  });
  const stops = [
    'Canal Records',
    'The Laundry',
    'Moth Café',
    'Public library',
    'Skate shop',
    'Night bakery',
    'Ferry kiosk',
  ];
  act(lead, street, 'street_plan', { stops: stops.join('\n') });
  act(lead, second, 'street_plan', { stops: 'Westgate Books\nThe Barber' });
  // Read after the plan was saved, since the loop below needs the ids of the new stops.
  const { route } = volunteerWorkOf(town, street);
  const outcomes = {
    delivered: '',
    declined: 'No flyers since the refit.',
    inaccessible: 'Closed on Mondays.',
    out_of_stock: '',
    unsafe: 'Scaffolding over the door.',
  };
  earlier(town, now - hour, () => {
    // The outer entries call adds a position to each outcome: 0 puts delivered on Canal Records
    // and 4 puts unsafe on Skate shop. Positions 5 and 6 keep no outcome.
    for (const [at, [outcome, note]] of Object.entries(outcomes).entries())
      act(street.account, street, 'street_stop', { stopId: route.stops[at]?.id, outcome, note });
  });
  const revisionOf = (shift: Shift) => volunteerWorkOf(town, shift).route.revision;
  // Hands off position 5, Night bakery, which must still be without an outcome. Ferry kiosk
  // remains as the one stop left to visit.
  act(lead, street, 'street_handoff', {
    target: second.id,
    targetRevision: revisionOf(second),
    stopIds: [route.stops[5]?.id],
  });
  // Without an approved export the routes keep the flyer from their terms. The target's revision
  // is read again here, after the handoff.
  const [art] = approvedExports(town, street.show);
  if (art)
    act(lead, street, 'street_replace', {
      assetId: art.id,
      version: art.version,
      targets: [{ id: second.id, revision: revisionOf(second) }],
    });
};
