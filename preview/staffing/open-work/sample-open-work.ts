/** Sample open work with applications in every state, and availability and checks to go with it. */
import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import { dayAfter } from '../../../site/kit/time/show-days.ts';
import type { AvailabilityRule, OpportunityAction } from '../../../site/records/open-work-records.ts';
import type { Account } from '../../account/people.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { keyOf } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { makeMove } from '../shifts/moves.ts';
import { earlier } from '../shifts/sample-shifts.ts';
import type { Shift } from '../shifts/shifts.ts';
import { answerSwap, requestSwap } from '../shifts/swaps.ts';
import { act, due } from './applications.ts';
import { blockDate, saveAvailability } from './availability.ts';
import { type Opening, scheduleFor } from './openings.ts';
import { fundedRewards, saveOpening } from './posting.ts';
import { recordCheck } from './qualifications.ts';

/**
 * Milliseconds in a day: 24 × 60 × 60 × 1000. It is used to count back from `town.clock.now()`.
 */
const days = 86_400_000;

/**
 * Fills in all the texts that publishing demands of any brief, and an age rule other than
 * `unknown`. Emptying one of them would make `checkBrief` refuse the samples that use it.
 */
const brief = {
  agePolicy: '18+',
  physical: 'Standing and walking for up to three hours, carrying up to 5 kg.',
  accessibility: 'Step-free throughout, and a stool is there for whoever wants it. Tell the supervisor what u need.',
  training: 'Ten minutes at the start. None required before.',
  breaks: 'Whenever u need one, and fifteen minutes halfway.',
  supplies: 'Everything is provided. Bring a water bottle.',
};

/**
 * Meets the rules for instant claim: a permitted role and the confirmation of simple duties. It is
 * spread first, so that an entry can override any part of it.
 */
const volunteer = { role: 'other', method: 'claim', simpleVolunteerConfirmed: true, preparation: brief };

/**
 * Publishing street team work also takes a target and a route with its source and approval.
 * `preparation` is replaced as a whole, so `brief` has to be spread into it again.
 */
const street = (route: string) => ({
  ...volunteer,
  role: 'street_team',
  location: 'Meeting point near the venue',
  duties:
    'Leave flyers in the shops and cafés on the route, and hang posters where there is a board.\nAsk first, every time.',
  preparation: {
    ...brief,
    target: '200 flyers and 12 posters',
    route,
    routeSource: 'Omar Bakri, street team lead',
    routeApproved: true,
  },
});

/**
 * The position in this list sets the date and the hours of each flyer run, so changing the order
 * moves the runs.
 */
const neighbourhoods = ['Canal', 'Market', 'Tannery', 'College', 'Harbor', 'Foundry', 'Orchard', 'Station'];

/**
 * Everything is made by the functions that also serve requests, so the samples must obey the same
 * rules, and a refusal stops the seeding. The people, shows and benefits that it names must
 * already be in the town.
 */
export const seed = (town: Town): void => {
  const person = (username: string) => town.accounts.get(sampleId(username)) as Account;

  /** `offset` is the number of days between the show and the work. */
  const post = (id: string, show: string, offset: number, hours: string, more: Record<string, unknown>): Opening => {
    // The venue serves as the default place of the work.
    const { date: showDay = '', venue } = town.shows.get(show) ?? {};
    const date = dayAfter(showDay, offset);
    const [call, out] = hours.split('-');
    // Defaults for published, unpaid work with one place and a decision by staff. Applications
    // close at 18:00 on the day before the work. `more` comes last, so each entry can replace any
    // of these.
    const sent = {
      eventId: show,
      date,
      call,
      out,
      location: venue,
      state: 'published',
      slots: 1,
      compensation: 'unpaid',
      method: 'interest',
      releaseRule: 'reopen',
      responseHours: 96,
      visibility: 'members',
      responseDeadlineLocal: `${dayAfter(date, -1)}T18:00`,
      contactId: town.productions.get(show)?.lead,
      ...more,
    };
    // The account that posts must be an administrator who can staff these shows, because some of
    // the entries are published with pay or a benefit.
    return saveOpening(town, person('sol'), sent, undefined, id);
  };
  const applicationOf = (username: string, { id }: Opening) => town.applications.get(keyOf(sampleId(username), id));
  // `actor` does the action and `about` owns the application. They are the same person when
  // members act for themselves, and differ when staff approve or release somebody.
  const send = (actor: string, opening: Opening, action: OpportunityAction['action'], about = actor, reason = '') => {
    // Looked up again for each action, so the revision is current after earlier ones. Before a
    // first claim or application there is none, and both fields stay undefined.
    const application = applicationOf(about, opening);
    act(town, person(actor), opening, {
      action,
      reason,
      revision: opening.revision,
      termsRevision: opening.termsRevision,
      applicationId: application?.id,
      applicationRevision: application?.revision,
      requirementsConfirmed: true,
      confirmProfile: true,
      acceptTerms: true,
      answers: { q0: 'Two summers at the ferry kiosk, and our own table at three shows.' },
      scheduleAck: scheduleFor(town, sampleId(about), opening).ack,
    });
  };
  // Only works once the person has a shift from this opening. The cast hides an undefined result
  // from the compiler.
  const shiftOf = (username: string, opening: Opening) =>
    town.shifts.get(applicationOf(username, opening)?.shiftId ?? '') as Shift;

  // Publishing is refused once the deadline has passed on the town's clock, so work that is
  // completed here has to be posted at an earlier time.
  earlier(town, town.clock.now() - 12 * days, () => {
    const chairs = post('last-warm-night-chairs', 'last-warm-night', 0, '15:00-16:00', {
      ...volunteer,
      title: 'Carry the chairs out',
      duties: 'Sixty folding chairs from the shed to the lawn.',
    });
    send('marisol', chairs, 'claim');
    // The shift is confirmed before it is completed, and `shiftOf` fetches it anew for each move.
    for (const move of ['confirm', 'complete'] as const)
      makeMove(town, sampleId('rafa.d'), shiftOf('marisol', chairs), move, { note: 'All sixty, in rows.' });
  });

  earlier(town, town.clock.now() - days, () => {
    const coats = post('exit-sign-coat-check', 'exit-sign', 0, '19:30-23:30', {
      ...volunteer,
      title: 'Coat check',
      slots: 2,
      waitlist: true,
      releaseRule: 'next_waitlist',
      duties: 'Hang coats, hand out tickets, give the right coat back.\nNo money changes hands.',
      benefits: 'Entry and dinner with the crew.',
      privateDirections: 'Come to the side door in the alley and ring twice.',
    });
    // Four people claim two places on work with a waitlist, so the order of the names matters.
    for (const username of ['noor.h', 'ida.g', 'pilar.s', 'cass.t']) send(username, coats, 'claim');
    // This withdrawal is followed by a release from staff. The one after it gets no release, so
    // the sample also has a request that staff have yet to answer.
    send('ida.g', coats, 'withdraw', 'ida.g', 'My train gets in too late.');
    send('ines.k', coats, 'release', 'ida.g', 'Thanks for telling us early.');
    send('noor.h', coats, 'withdraw', 'noor.h', 'A meeting was moved to that evening.');

    // Cash duties rule out instant claim, so people apply and staff choose. `q0` is required, and
    // `send` includes an answer to it with every action.
    const merch = post('exit-sign-merch', 'exit-sign', 0, '19:00-23:45', {
      title: 'Merch table',
      role: 'vendor',
      slots: 3,
      waitlist: true,
      releaseRule: 'manual',
      cashDuties: true,
      compensation: 'paid',
      payoutBasis: 'hourly',
      rate: '20',
      duties: 'Count in with each band, sell, count out.\nCards and cash; the float is ours.',
      instructions: 'Tell us if u can stay for the count.',
      questions: [
        { id: 'q0', label: 'Where have u handled money before?', required: true },
        { id: 'q1', label: 'Anything we should know?', required: false },
      ],
    });
    for (const username of ['ruth.n', 'bea.o', 'omar.b', 'marisol']) send(username, merch, 'apply');
    // Two of the four applicants are approved for three places, and the others are left undecided.
    // One of the approved then withdraws, again without a release.
    for (const username of ['bea.o', 'omar.b']) send('ines.k', merch, 'approve', username);
    send('omar.b', merch, 'withdraw', 'omar.b', 'I will be running the stalls that night after all.');

    const loadIn = post('exit-sign-load-in', 'exit-sign', 0, '14:00-16:00', {
      ...volunteer,
      title: 'Load-in hands',
      slots: 4,
      duties: 'Carry amplifiers and drums down the cellar stairs, two people to a piece.',
    });
    for (const username of ['gus.m', 'faye.o']) send(username, loadIn, 'claim');
    // The swap goes through all its steps in order: the shift is confirmed, its holder asks for a
    // swap, the colleague accepts with an acknowledgement of their own schedule, and staff approve
    // it.
    makeMove(town, sampleId('ines.k'), shiftOf('gus.m', loadIn), 'confirm');
    const swap = requestSwap(town, shiftOf('gus.m', loadIn), sampleId('dev.p'), 'My back says no.');
    answerSwap(town, person('dev.p'), swap, 'accept', {
      requirementsConfirmed: true,
      scheduleAck: scheduleFor(town, sampleId('dev.p'), loadIn).ack,
    });
    answerSwap(town, person('ines.k'), swap, 'approve');
  });

  // Security work cannot be claimed at once, so this keeps the default method. It has no brief,
  // which `missingFromBrief` accepts.
  post('exit-sign-first-aid', 'exit-sign', 0, '19:30-23:30', {
    title: 'First aid on the floor',
    role: 'security',
    qualifications: ['first_aid'],
    securityDuties: true,
    compensation: 'paid',
    payoutBasis: 'flat',
    rate: '110',
    visibility: 'crew',
    duties: 'Stay by the kit, walk the room each set, and call the lead before an ambulance only if there is time.',
  });
  // Publishing for invited people needs at least one invitee with an account, so one of these two
  // has to exist.
  post('exit-sign-green-room', 'exit-sign', 0, '17:00-19:00', {
    ...volunteer,
    title: 'Green room host',
    visibility: 'invite_only',
    invitees: ['pilar.s', 'booker'].map(sampleId),
    duties: 'Meet the bands, show them round, keep the kettle on.',
  });
  // Takes the first published benefit. If there were none, the brief would lack its funded benefit
  // and the posting below would be refused.
  const [reward] = fundedRewards(town);
  post('rust-carnival-lanterns', 'rust-carnival', 0, '13:00-15:00', {
    ...volunteer,
    title: 'Hang the lanterns',
    slots: 3,
    compensation: 'benefit',
    benefits: reward?.definition.name,
    preparation: { ...brief, benefitRewardId: reward?.id },
    duties: 'Eighty paper lanterns over the yard, from a step stool.',
  });
  // A draft skips `checkPublishing`, so it can do without a brief although it offers pay.
  post('rust-carnival-parking', 'rust-carnival', 0, '17:30-21:00', {
    title: 'Parking marshal',
    role: 'other',
    state: 'draft',
    compensation: 'paid',
    payoutBasis: 'flat',
    rate: '60',
    duties: 'Keep the fire lane clear and send vans to the back gate.',
  });
  post('rust-carnival-signs', 'rust-carnival', -2, '10:00-13:00', {
    ...volunteer,
    title: 'Paint the signs',
    state: 'closed',
    duties: 'Six boards, two colors.',
  });
  // Eight quarters and two shows make 16 runs. For the first show they fall every other day, from
  // 2 to 16 days before it. The earliest closes for applications 17 days before the show, which
  // must be further ahead than that or publishing is refused. For the other show the days repeat
  // after four: positions 0 and 4 are both one day before, at 11:00 and at 14:00.
  for (const [at, name] of neighbourhoods.entries())
    for (const [show, offset] of [
      ['exit-sign', -2 - 2 * at],
      ['rust-carnival', -1 - (at % 4)],
    ] as const)
      post(`${show}-flyers-${name.toLowerCase()}`, show, offset, at < 4 ? '11:00-13:00' : '14:00-16:00', {
        ...street(`Meet at the ${name} bus stop, then both sides of ${name} Street.`),
        title: `Flyer run · ${name} quarter`,
        slots: 2,
      });

  // `from` and `until` are counted in days from the clock's present day. The id is made of the
  // kind and the first day, so two rules of one kind for the same member must not start on the
  // same day.
  const rule = (
    kind: AvailabilityRule['kind'],
    from: number,
    until: number,
    more: Partial<AvailabilityRule>,
  ): AvailabilityRule => ({
    id: `${kind}-${from}`,
    kind,
    from: town.clock.day(from),
    until: town.clock.day(until),
    state: 'unavailable',
    start: '',
    end: '',
    weekdays: [],
    note: '',
    ...more,
  });
  // The recurring rule ends at 01:00, earlier than it starts, so it stands for hours past
  // midnight. The range and the exception are `unavailable` by default, and the range has no hours
  // because it covers whole days.
  saveAvailability(town, sampleId('pilar.s'), {
    timeZone: sceneZone,
    sharing: 'staff',
    travelMinutes: 45,
    interests: ['Street team', 'Door'],
    rules: [
      rule('recurring', -30, 120, { state: 'available', weekdays: [5, 6], start: '17:00', end: '01:00' }),
      rule('range', 1, 2, { note: 'At my parents’.' }),
      rule('exception', 4, 4, { start: '08:00', end: '10:30', note: 'Dentist.' }),
    ],
  });
  saveAvailability(town, sampleId('tomas.r'), {
    timeZone: sceneZone,
    sharing: 'staff',
    travelMinutes: 25,
    interests: ['Door', 'Stage'],
    rules: [
      rule('recurring', -30, 120, { state: 'available', weekdays: [5, 6], start: '16:00', end: '01:00' }),
      rule('range', 16, 18, { note: 'Away with the choir.' }),
    ],
  });
  // One of the flyer runs is on this day.
  blockDate(town, sampleId('pilar.s'), dayAfter(town.shows.get('exit-sign')?.date ?? '', -2));

  // Revision 0 is right for a first check of a skill. The account that verifies must not be one of
  // the members being checked, or `recordCheck` refuses.
  const check = (username: string, skill: string, more: object) =>
    recordCheck(town, sampleId('faye.o'), {
      owner: sampleId(username),
      skill,
      timeZone: sceneZone,
      status: 'verified',
      revision: 0,
      ...more,
    });
  earlier(town, town.clock.now() - 40 * days, () => {
    check('pilar.s', 'volunteer', { reason: 'Came to the orientation and walked the room.' });
    check('lena.w', 'first_aid', {
      reason: 'Certificate seen.',
      validFrom: town.clock.day(-700),
      expires: town.clock.day(20),
    });
    check('lena.w', 'stage_safety', { reason: 'Course in the spring.' });
    // The second check of one skill sends revision 1, as the first has stored that. The record
    // ends up revoked, with both results in its history.
    check('lena.w', 'stage_safety', { reason: 'The course was for another rig.', status: 'revoked', revision: 1 });
  });
  // Runs after all the samples exist and outside `earlier`, so it goes by the town's present time.
  due(town);
};
