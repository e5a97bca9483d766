/** Sample shifts in every state, each made by the moves that lead there, at the time it would have happened. */
import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import { wallClock } from '../../../site/kit/time/show-clock.ts';
import type { ShiftAction, VolunteerPreparation } from '../../../site/records/shift-records.ts';
import type { Account } from '../../account/people.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { passCrewGates } from '../../sample/sample-work.ts';
import { hour } from '../../server/clock.ts';
import { keyOf } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { scheduleCheck } from '../schedule-check.ts';
import { due, makeMove } from './moves.ts';
import { offerShift, reviseShift } from './offers.ts';
import { isOff, type Shift } from './shifts.ts';
import { answerSwap, requestSwap } from './swaps.ts';
import { completeTerms, type Wanted } from './terms.ts';

const day = 24 * hour;

/** Runs a write as of an earlier time. Its notifications count as read. */
export const earlier = <Result>(town: Town, instant: number, work: () => Result): Result => {
  // The clock is moved for one synchronous call, so work has to finish its writes before it
  // returns; whatever ran after an await would already see the restored time.
  const { clock, notices } = town;
  // The distance from real time is kept, not the instant, so the time that work itself takes still
  // counts once the clock is put back.
  const ahead = clock.now() - Date.now();
  const known = notices.size;
  clock.set(instant);
  const result = work();
  // A clock that ran an hour ahead gets that hour again. A difference of up to 5 ms is only the
  // gap between two readings, so it counts as none and set receives undefined.
  clock.set(Math.abs(ahead) > 5 ? Date.now() + ahead : undefined);
  // Keys come in insertion order, so skipping the first `known` leaves those that work added: with
  // 3 notices before and 5 after, the last two go. The keys are copied first because the loop
  // deletes from the collection.
  for (const id of [...notices.keys()].slice(known)) {
    notices.delete(id);
    town.noticeDeliveries.delete(id);
  }
  return result;
};

/**
 * Rates are in hundredths of a dollar, so flat(220) gives a payoutRate of 22000.
 */
const flat = (dollars: number): Wanted => ({ compensation: 'paid', payoutBasis: 'flat', payoutRate: dollars * 100 });
/**
 * The basis has to come after the spread, or the 'flat' from there would win. hourly(22) gives a
 * rate of 2200.
 */
const hourly = (dollars: number): Wanted => ({ ...flat(dollars), payoutBasis: 'hourly' });
const unpaid: Wanted = { compensation: 'unpaid', benefits: 'Entry, dinner with the crew and a drink ticket.' };

/**
 * Looked up by role in seedShift, which gives a role without an entry an empty briefing.
 */
const briefings: Record<string, string> = {
  door: 'Report to the lead at the front table.\nScan codes, stamp left wrists, keep the count. Hand the drawer over before u leave.',
  sound: 'Line check at the call, then sound checks in reverse running order.\nKeep it under 98 dB at the desk.',
  stage: 'Unload, set the backline and run the changeovers. Fifteen minutes each, and we mean it.',
  photo: 'First three songs from the pit, then anywhere. No flash, and ask before close portraits of the crowd.',
  video: 'One locked wide from the desk and one handheld. Take the board feed from the engineer.',
  security: 'Watch the yard gate and the fire barrels. Calm first; call the lead before anybody is asked to leave.',
  street_team: 'Pick up 200 flyers at the box office. Ask before u leave any, and never on cars.',
  other: 'Water station and wristbands. Find the lead at the front table.',
};

/**
 * Two samples share this object. The street team takes it as it is, while the water station
 * spreads it into a copy with an empty route and target, so a change here shows in both.
 */
const preparation: VolunteerPreparation = {
  schema: 1,
  agePolicy: '18+',
  ageDetails: '',
  benefitRewardId: '',
  flyerUrl: '',
  flyerVersion: '',
  physical: 'About two hours on foot, carrying up to 3 kg.',
  accessibility: 'A step-free version is ready. Tell the supervisor what u need.',
  training: 'Ten minutes at the start. None required before.',
  breaks: 'Whenever u need one, and fifteen minutes halfway.',
  supplies: 'Flyers, tape and water are provided.',
  target: '200 flyers in 8 shops',
  route: 'Meet at the box office, then along the canal as far as the record shop.',
  routeSource: 'Omar Bakri, street team lead',
  routeApproved: true,
  flyerApproved: false,
};

/** `key` is the end of the id. `moves` are the steps after the offer. */
type Sample = [key: string, worker: string, role: string, hours: string, pay: Wanted, moves?: string];

const done = 'accept confirm arrive complete';
/**
 * The outer keys are show ids. Joined with a sample's own key they make the shift ids that
 * seedChanges looks up, such as rust-carnival-door, so renaming either means changing both places.
 * An empty worker makes an open place, and empty hours put the shift around the present time.
 */
const samples: Record<string, Sample[]> = {
  'rust-carnival': [
    ['door', 'tomas.r', 'door', '18:30-22:00', { ...hourly(22), cashDuties: true }, 'accept confirm'],
    ['door-late', 'lena.w', 'door', '22:00-00:45', { ...hourly(22), requirements: ['cash_handling'] }],
    ['sound', 'kit.a', 'sound', '15:00-01:00', { ...flat(220), requirements: ['live_sound'] }, 'accept confirm'],
    ['stage', 'dev.p', 'stage', '15:00-01:00', hourly(20), 'accept'],
    ['photo', 'mara.voss', 'photo', '18:45-00:15', flat(150)],
    ['security', 'gus.m', 'security', '18:30-01:00', hourly(25), 'accept confirm'],
    ['water', 'pilar.s', 'other', '18:30-22:00', { ...unpaid, preparation: { ...preparation, route: '', target: '' } }],
    ['street', 'omar.b', 'street_team', '11:00-13:00', { ...unpaid, preparation }, 'accept confirm'],
    ['declined', 'lena.w', 'stage', '15:00-19:00', flat(60), 'decline'],
    ['expired', 'harriet', 'other', '17:00-20:00', unpaid, 'wait'],
    ['cancelled', 'ida.g', 'door', '18:30-22:00', hourly(22), 'accept confirm cancel'],
    ['open', '', 'video', '18:00-00:15', flat(120)],
  ],
  'exit-sign': [
    ['door', 'tomas.r', 'door', '19:30-23:30', hourly(22)],
    ['sound', 'kit.a', 'sound', '17:30-00:00', flat(160), 'accept confirm'],
    ['stage', 'lena.w', 'stage', '17:30-00:00', flat(90), 'accept confirm'],
    ['open', '', 'door', '21:00-00:00', hourly(22)],
  ],
  'low-tide-signal': [
    ['door', 'tomas.r', 'door', '', { ...hourly(22), cashDuties: true }, 'accept confirm arrive'],
    ['door-second', 'lena.w', 'door', '', { ...hourly(22), cashDuties: true }, 'accept confirm'],
    ['sound', 'kit.a', 'sound', '', flat(160), 'accept confirm arrive'],
    ['stage', 'dev.p', 'stage', '', flat(90), 'accept confirm'],
  ],
  'coat-check-blues': [
    ['door', 'lena.w', 'door', '19:00-23:00', hourly(22), done],
    ['sound', 'kit.a', 'sound', '17:00-23:00', flat(160), 'accept confirm arrive'],
    ['photo', 'mara.voss', 'photo', '19:45-23:00', flat(120), done],
  ],
  'last-warm-night': [
    ['door', 'tomas.r', 'door', '19:00-23:00', hourly(22), done],
    ['sound', 'kit.a', 'sound', '16:30-23:30', flat(160), done],
    ['stage', 'dev.p', 'stage', '16:30-23:30', flat(90), done],
  ],
  'something-enormous': [
    ['photo', 'mara.voss', 'photo', '19:45-23:15', flat(130)],
    ['photo-second', 'yuki.b', 'photo', '19:45-23:15', flat(90), 'decline'],
  ],
  // The clocks go back that night, and 1:30 is the second one: the shift is an hour longer than it looks.
  'the-extra-hour': [['door', 'omar.b', 'door', '22:00-01:30', hourly(22), 'accept confirm']],
  'kite-hospital-in-daylight': [['door', 'tomas.r', 'door', '14:00-18:00', hourly(22), 'accept confirm']],
};

const notes: Partial<Record<ShiftAction, string>> = {
  decline: 'I am at my sister’s until the evening.',
  cancel: 'One person is enough on the early door.',
  complete: 'All done, nothing left behind.',
};

/** The hours of a shift that began an hour ago, so that tonight's show always has one under way. */
const hoursAroundNow = (town: Town): Wanted => {
  // One hour back and four hours on, both cut down to the full hour: at 20:40 that is 19:40 and
  // 00:40, so the call is 19:00 and the end 00:00. The date belongs to the beginning, also when
  // the end falls on the next day.
  const [from, until] = [-1, 4].map((hours) => wallClock(town.clock.now() + hours * hour));
  const onTheHour = (time = '') => `${time.slice(0, 2)}:00`;
  return { date: from?.date ?? '', call: onTheHour(from?.time), out: onTheHour(until?.time) };
};

/**
 * Offers one sample and then plays its moves in order, each as of a time worked out from the
 * shift's own hours. Without moves the offer is made now and stays unanswered.
 */
const seedShift = (town: Town, show: string, [key, worker, role, hours, pay, moves = '']: Sample): void => {
  const [call = '', out = ''] = hours.split('-');
  // The start is the call with its minutes set to 45: a call at 18:30 starts at 18:45, and one at
  // 15:00 at 15:45. Hours around now carry a date of their own but no start.
  const times = hours ? { call, start: call.replace(/:\d\d/, ':45'), out } : hoursAroundNow(town);
  // The pay is spread after the role and times because it can also carry requirements, cash duties
  // and a preparation. The folds choose between two equal clock times on the night the clocks go
  // back, so 22:00 to 01:30 lasts four and a half hours there.
  const terms = {
    role,
    ...times,
    ...pay,
    briefing: briefings[role] ?? '',
    startFold: 'earlier',
    endFold: 'later',
  } as const;
  // The terms are completed here just to learn the two instants, which the times of the offer and
  // its moves depend on. offerShift completes them again for the stored shift.
  const { startsAt, endsAt } = completeTerms(town, show, terms);
  const now = town.clock.now();
  // An empty worker stays an empty string, which draftShift takes as a place that is still needed.
  const account = worker && sampleId(worker);
  const by = town.productions.get(show)?.lead || sampleId('ines.k');
  // The fixed id lets seedChanges find the shift later. For an unanswered offer to a worker, the
  // deadline three days before the call must still lie ahead, or askable refuses it; for an open
  // place draftShift drops the deadline.
  const offer = (more: Wanted = {}) =>
    offerShift(town, by, { id: `${show}-${key}`, show, account, terms: { ...terms, ...more }, openToCrew: !worker });
  // An offer that is still open can be answered until three days before its call.
  if (!moves) return void offer({ responseUntil: new Date(Date.parse(startsAt) - 3 * day).toISOString() });
  // Six days before now for a coming show, and six days before the start for a past one, which
  // leaves room for the answers that follow.
  const asked = Math.min(now, Date.parse(startsAt)) - 6 * day;
  const shift = earlier(town, asked, offer);
  // Nobody answers this offer. Instead due runs as of 49 hours after it was made.
  if (moves === 'wait') return void earlier(town, asked + 2 * day + hour, () => due(town));
  for (const [index, action] of (moves.split(' ') as ShiftAction[]).entries()) {
    // Arriving happens at the start and completing at the end. Other actions have no entry here
    // and are spaced out from the time of the offer.
    const at = { arrive: Date.parse(startsAt), complete: Date.parse(endsAt) }[action as string];
    // Built anew for each move, because the previous one may have changed the shift that the
    // schedule check looks at.
    const said = {
      note: notes[action],
      requirementsConfirmed: true,
      scheduleAck: scheduleCheck(town, account, shift).ack,
    };
    // The worker gives the answer to the offer; the later steps, from confirming to completing,
    // are made in the name of whoever offered the shift.
    const actor = action === 'accept' || action === 'decline' ? account : by;
    // Accepting comes 5 hours after the offer, confirming after 10 and cancelling after 15. The
    // cap at now keeps a move from being dated in the future.
    earlier(town, Math.min(now, at ?? asked + (index + 1) * 5 * hour), () =>
      makeMove(town, actor, shift, action, said),
    );
  }
};

/**
 * The samples that require cash_handling and live_sound depend on these rows: askable refuses an
 * offer when the worker lacks a required skill, and that would stop the seeding.
 */
const verified: [username: string, skill: string][] = [
  ['tomas.r', 'cash_handling'],
  ['tomas.r', 'door_training'],
  ['lena.w', 'cash_handling'],
  ['kit.a', 'live_sound'],
  ['dev.p', 'stage_safety'],
  ['gus.m', 'de_escalation'],
];

const verifySkills = (town: Town): void => {
  const reason = 'Shown on two shifts with a lead.';
  const at = town.clock.stamp(-200 * day);
  for (const [username, skill] of verified) {
    const owner = sampleId(username);
    // The map key is built from owner and skill, so a repeated pair would replace the earlier
    // entry instead of adding a second.
    town.qualifications.set(keyOf(owner, skill), {
      id: `${owner}-${skill}`,
      owner,
      state: 'verified',
      revision: 1,
      data: {
        skill,
        reason,
        validFrom: town.clock.day(-200),
        expires: '',
        evidenceLink: '',
        verifiedAt: at,
        timeZone: sceneZone,
        history: [{ state: 'verified', reason, at }],
      },
    });
  }
};

/** Tomas gave a dozen earlier evenings, so that one history runs over a page. */
const seedPastDoors = (town: Town): void => {
  // Shows that are off are left out, since nothing here marks them as available first, as seed
  // does for its own samples.
  const past = [...town.shows.values()].filter(
    ({ id, date, mergedInto }) => date < town.clock.day(-7) && !mergedInto && !isOff(town, id),
  );
  // Two shifts for each of up to twelve shows make at most 24, against the 20 that a history page
  // holds. Where several shows share a date, just the first gets shifts, so that nobody works two
  // doors in one evening.
  for (const { id, date } of past.slice(0, 12))
    for (const [key, role, hours] of [
      ['load-in', 'stage', '16:00-18:30'],
      ['door', 'door', '19:00-23:00'],
    ] as const)
      if (past.find((show) => show.date === date)?.id === id)
        seedShift(town, id, [key, 'tomas.r', role, hours, unpaid, done]);
};

/**
 * Needs the shifts of seed's main loop, since the lookups are cast and would give undefined for a
 * missing one.
 */
const seedChanges = (town: Town): void => {
  const shift = (id: string) => town.shifts.get(id) as Shift;
  const person = (username: string) => town.accounts.get(sampleId(username)) as Account;
  const lead = sampleId('ines.k');
  const now = town.clock.now();
  const ask = (id: string, username: string, note: string) => requestSwap(town, shift(id), sampleId(username), note);
  // One request to answer, one for the lead, and one whose shift got new terms afterwards.
  ask('rust-carnival-security', 'lena.w', 'My knee is acting up.');
  // The inner request is made first, and the colleague it names then accepts it.
  answerSwap(town, person('tomas.r'), ask('exit-sign-stage', 'tomas.r', 'A wedding came up.'), 'accept');
  ask('rust-carnival-door', 'harriet', '');
  shift('rust-carnival-stage').backups = [sampleId('lena.w'), sampleId('kit.a')];
  // Given outright, so the usual deadline is not used. It may not fall after the end of the shift,
  // so this show has to be more than four days away.
  const responseUntil = town.clock.stamp(4 * day);
  reviseShift(town, lead, shift('rust-carnival-door'), { call: '18:00', out: '22:30', responseUntil });
  // Three days ago lies after this shift was confirmed, which happened ten hours into the six days
  // before now. No deadline is given, so askable counts one from that earlier time.
  earlier(town, now - 3 * day, () =>
    reviseShift(town, lead, shift('exit-sign-sound'), { call: '16:30', ...flat(180) }),
  );
};

export const seed = (town: Town): void => {
  // Skills come before the offers, which are checked against them.
  verifySkills(town);
  // The photographer has done paid work, so she has been through the gates of Crew HQ.
  passCrewGates(town, sampleId('mara.voss'));
  for (const [id, shifts] of Object.entries(samples)) {
    const show = town.shows.get(id);
    if (!show) continue;
    // The cancelled show was staffed while it was still on.
    const { occurrence, ...asItWas } = show;
    // A changed copy takes the show's place while its shifts are made. The original object is
    // untouched and goes back afterwards, so its status and occurrence return as they were.
    town.shows.set(id, { ...asItWas, status: 'available' });
    for (const sample of shifts) seedShift(town, id, sample);
    town.shows.set(id, show);
  }
  seedPastDoors(town);
  seedChanges(town);
};
