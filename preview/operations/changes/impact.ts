/*
 * Works out what a wish would do to a show, before it is applied. movedShow and nextLineup build
 * the listing and lineup that would result, and impactOf takes the facts of the present listing
 * and of that one as `old` and `next`. Most of the helpers compare this pair to find moved shifts,
 * deadlines and warnings. movedTerms and movedRows also serve the applying of a change, so the
 * preview and the result use the same arithmetic. toReview takes the finished impact and names the
 * people and records to check again.
 */
import { clockRange, clockText } from '../../../site/kit/time/clock-display.ts';
import { dayLabel } from '../../../site/kit/time/labels.ts';
import { dayAfter, noonOf } from '../../../site/kit/time/show-days.ts';
import { endMinute, minuteOf, startMinute } from '../../../site/production/shared/run-of-show-rows.ts';
import type { ChangeImpact, ShowChangePreview, ShowFacts } from '../../../site/records/operations-records.ts';
import { crewRoleName } from '../../../site/staffing/shared/crew-roles.ts';
import { holdState, isReserved, isTaken } from '../../booking/holds.ts';
import { isOpenOffer, sameName } from '../../booking/offers.ts';
import { personName } from '../../crew/crew-members.ts';
import { dueOf } from '../../production/guide/deadlines.ts';
import { guestlistDeadline } from '../../production/guide/guest-list.ts';
import { guidedShow, keptPhase } from '../../production/guide/guides.ts';
import { lineupNames } from '../../production/guide/lineup.ts';
import { phasePlans } from '../../production/guide/phase-plans.ts';
import { type Activity, keptRunOfShow } from '../../production/run-of-show/run-of-show.ts';
import { conflictsOf } from '../../production/run-of-show/warnings.ts';
import { isOpenWork, tasksOn } from '../../production/tasks/tasks.ts';
import { rowsOn } from '../../server/desk-records.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { isDrafted, isOpen, type Opening } from '../../staffing/open-work/openings.ts';
import { fellThrough, isHeld, isSettled, type Shift, shiftsOn } from '../../staffing/shifts/shifts.ts';
import type { StoredTerms } from '../../staffing/shifts/stored-terms.ts';
import { artworkOf } from '../desk/artwork.ts';
import { postingsOf, releasePacksOf } from '../desk/release-packs.ts';
import { isEngaged } from '../partners.ts';
import { showFactsOf } from '../show-facts.ts';
import type { ChangeWish } from './changes.ts';

/** The listing with its new date, times and venue. The lineup is changed in a step of its own. */
export const movedShow = (town: Town, show: ShowRecord, wish: ChangeWish): ShowRecord => {
  const old = showFactsOf(town, show);
  // An empty wish and a repeated present value both count as no change. Entering the same start
  // again therefore keeps the end time, and the same date does not mark the show as rescheduled.
  const differs = (fact: 'date' | 'time' | 'doorsTime' | 'venueId') => wish[fact] !== '' && wish[fact] !== old[fact];
  // An id that the town does not know gives no venue here, and the listing then keeps its old
  // venue fields together.
  const venue = differs('venueId') && town.venues.get(wish.venueId);
  // The end time is taken out of the copy first and put back below if the start stays. Left in
  // `kept`, it would survive a new start.
  const { endTime, ...kept } = show;
  return {
    ...kept,
    // The end time was for the old start.
    ...(differs('time') ? { showTime: wish.time, time: '' } : endTime && { endTime }),
    ...(differs('doorsTime') && { doorsTime: wish.doorsTime }),
    ...(differs('date') && { date: wish.date }),
    ...(differs('date') &&
      show.published && { previousDate: show.date, occurrence: { state: 'rescheduled', date: wish.date } }),
    ...(venue && { venueId: venue.id, venue: venue.name, addressPrivate: venue.addressPrivate ?? false }),
  };
};

/** A change adds no band to the lineup, and removes only the one in `drop`. */
export const nextLineup = (town: Town, show: ShowRecord, { drop }: ChangeWish): string[] =>
  lineupNames(town, show).filter((name) => !sameName(name, drop));

/**
 * Negative when the show moves earlier: from the 12th to the 10th gives -2. If either date is
 * still empty nothing has moved, so the result is 0 and dated work stays where it is.
 */
const daysMoved = (old: ShowFacts, next: ShowFacts): number =>
  old.date && next.date ? Math.round((+noonOf(next.date) - +noonOf(old.date)) / 86_400_000) : 0;

/**
 * Any count of minutes comes back to one day: -30 becomes 1410 and reads 23:30, and 1500 becomes
 * 60 and reads 01:00. The second remainder is needed because the first can be negative. The date
 * serves purely as a formatter, counted from midnight UTC, so the local time zone has no effect.
 */
const onTheDial = (minutes: number): string =>
  new Date((((minutes % 1440) + 1440) % 1440) * 60_000).toISOString().slice(11, 16);

/** By the shorter way round the clock. */
const minutesBetween = (from: string, to: string): number =>
  from && to ? ((minuteOf(to) - minuteOf(from) + 2160) % 1440) - 720 : 0;

/** Terms that the worker has yet to accept come first: an earlier change may have moved them. */
export const plannedTerms = ({ pending, terms }: Shift): StoredTerms => pending?.terms ?? terms;

/** A shift moves with the start of the show. Work on the days before keeps its hours. */
export const movedTerms = (terms: StoredTerms, old: ShowFacts, next: ShowFacts) => {
  // With a start moved from 20:00 to 21:30 a shift on the night moves by 90 minutes, while a 14:00
  // call on the day before stays at 14:00. From 23:00 to 00:30 is also 90 and not -1350, because
  // the shorter way counts. Exactly twelve hours counts as twelve hours earlier.
  const minutes = terms.date < old.date ? 0 : minutesBetween(old.time, next.time);
  // An empty time stays empty, so a shift without a fixed end does not receive one by moving.
  const moved = (time: string) => time && onTheDial(minuteOf(time) + minutes);
  // The call decides the day. A 23:30 call moved by 90 minutes is at minute 1500, so the date goes
  // one day further and the call reads 01:00. A 00:30 call moved back an hour is at -30, which
  // rounds down to the day before at 23:30. A location other than the old venue's name was chosen
  // for the shift itself, so it stays.
  return {
    date: dayAfter(terms.date, daysMoved(old, next) + Math.floor((minuteOf(terms.call) + minutes) / 1440)),
    call: moved(terms.call),
    start: moved(terms.start),
    out: moved(terms.out),
    location: terms.location === old.venue ? next.venue : terms.location,
  };
};

/** The run of show with its set moved. Without a new end the set keeps its length. */
export const movedRows = (town: Town, show: string, { setRow, setTime, setEnd }: ChangeWish): Activity[] =>
  keptRunOfShow(town, show).rows.map((row) => {
    if (row.id !== setRow) return row;
    const { value } = row;
    // The start is counted on from the old one instead of being read from `setTime`, so that
    // midnight is noticed. A set moved from 23:30 to 00:15 goes from 1410 to 1455, which is past
    // 1440 and puts it on the next day.
    const start = startMinute(value) + minutesBetween(value.time, setTime);
    // A set from 22:00 to 22:45 that moves to 23:30 ends at 1410 + 45 = 1455, written as 00:15. A
    // new end in the wish wins over this, and a set that had no end still has none.
    const end = setEnd || (value.end && onTheDial(start + endMinute(value) - startMinute(value)));
    return { id: row.id, value: { ...value, time: setTime, end, dayOffset: start >= 1440 ? 1 : 0 } };
  });

/**
 * Shared by the count of crew shifts and the list of moved ones, so both leave out the same
 * settled and fallen-through shifts.
 */
const standingShifts = (town: Town, show: string): Shift[] =>
  shiftsOn(town, show).filter((shift) => !isSettled(shift) && !fellThrough(shift));

const openWorkOn = (town: Town, show: string): Opening[] =>
  [...town.openings.values()].filter(
    (opening) => opening.show === show && (isOpen(town, opening) || isDrafted(town, opening)),
  );

/** The shifts whose hours or place would change. */
const shiftsMoved = (town: Town, show: string, old: ShowFacts, next: ShowFacts): ChangeImpact['shifts'] => {
  // Shifts are compared by the text that the reader would see. The place is part of it when the
  // venue changes and is left out of both sides otherwise. A difference in another term, such as
  // the start alone, does not list a shift.
  const said = ({ date, call, out, location }: Pick<StoredTerms, 'date' | 'call' | 'out' | 'location'>) =>
    `${dayLabel(date)}, ${clockRange(call, out)}${old.venue === next.venue ? '' : `, ${location}`}`;
  return standingShifts(town, show).flatMap((shift) => {
    const { id, account, status } = shift;
    const terms = plannedTerms(shift);
    const planned = said(terms);
    const proposed = said(movedTerms(terms, old, next));
    if (planned === proposed) return [];
    // Say 18:00 is agreed and 19:00 is pending, and the show now moves back an hour. The proposal
    // equals the agreed 18:00, so showing that as the old time would look like no change, and the
    // pending 19:00 is shown instead.
    const agreed = said(shift.terms);
    // `relative` marks the shifts that move with the show without being chosen. When a proposal is
    // applied, the other ones move if their ids are sent along.
    return {
      id,
      title: `${crewRoleName(terms.role)} / ${account ? personName(town, account) : 'open'}`,
      // If the show returns to the agreed terms, only the pending ones are dropped, so compare with those.
      old: agreed === proposed ? planned : agreed,
      proposed,
      relative: status === 'needed',
      reconfirm: isHeld(shift),
    };
  });
};

/** Holds on the old date and venue. They stay reserved when the show moves. */
const keptRoom = (town: Town, show: ShowRecord): string[] => {
  const { date, venueId, venue } = showFactsOf(town, show);
  // This show's holds for other nights or rooms are not mentioned, since the move does not leave
  // them behind.
  return rowsOn(town.holds, show.id)
    .filter((hold) => isReserved(hold) && holdState(town, hold) !== 'expired')
    .filter((hold) => hold.date === date && hold.venueId === venueId)
    .map(
      ({ status }) => `${venue} stays ${status} for this show on ${dayLabel(date)} until an administrator releases it.`,
    );
};

/**
 * Entries are a text or false, and the last filter removes nothing but false. Conditions must
 * therefore give a real boolean, which is why empty texts are compared with '' here: a bare
 * `wish.drop &&` would let an empty warning through.
 */
const warningsOf = (
  town: Town,
  { show, moved }: Record<'show' | 'moved', ShowRecord>,
  wish: ChangeWish,
  { old, next }: Record<'old' | 'next', ShowFacts>,
): string[] => {
  // These rows already have the set at its new time, so conflicts are looked for in the proposed
  // evening. They are sorted again before that check, because a moved set may now come before or
  // after its neighbours.
  const rows = movedRows(town, show.id, wish).map(({ value }) => value);
  const isElsewhere = old.date !== next.date || old.venueId !== next.venueId;
  return [
    isElsewhere &&
      next.venueId !== '' &&
      isTaken(town, { ...next, show: show.id }) &&
      `${next.venue} has another show or hold on ${dayLabel(next.date)}.`,
    ...shiftsOn(town, show.id).map(
      ({ status, terms, account }) =>
        ['attended', 'completed'].includes(status) &&
        terms.date === old.date &&
        old.date !== next.date &&
        `${personName(town, account)} has worked their ${crewRoleName(terms.role)} shift of ${dayLabel(old.date)}. Offer them the new night as a shift of its own.`,
    ),
    ...(isElsewhere ? keptRoom(town, show) : []),
    old.time !== next.time &&
      rows.length > 0 &&
      `The run of show keeps its times. Check them against the new start at ${clockText(next.time)}.`,
    ...rows.map(
      ({ kind, activity, time }) =>
        kind === 'set' &&
        wish.drop !== '' &&
        sameName(activity, wish.drop) &&
        `${activity} keeps the ${clockText(time)} set in the run of show. Remove it there.`,
    ),
    ...(wish.setRow || old.doorsTime !== next.doorsTime
      ? conflictsOf(
          town,
          show.id,
          rows.toSorted((one, other) => startMinute(one) - startMinute(other)),
          moved,
        )
      : []),
  ].filter((text) => text !== false);
};

/**
 * Used for the preview, the saved proposal, the list of proposals and the applying alike. The
 * preview's signature covers this result, so it has to come out the same for the same wish and
 * records.
 */
export const impactOf = (town: Town, show: ShowRecord, wish: ChangeWish): ChangeImpact => {
  const { id } = show;
  const guided = guidedShow(town, id);
  const moved = movedShow(town, show, wish);
  const old = showFactsOf(town, show);
  // movedShow leaves the lineup alone, so the new one is put in here. The separator matters:
  // toReview splits the text at it, and isOvertaken builds the same text to compare.
  const next = { ...showFactsOf(town, moved), lineup: nextLineup(town, show, wish).join(' / ') };
  // The same guide with the moved listing, so that the deadline functions can be asked twice and
  // give the old and the new day.
  const after = { ...guided, show: moved };
  const days = daysMoved(old, next);
  // Undefined when no set is to be moved. `set` is then missing from the impact as well, which is
  // how changesNothing can tell.
  const entry = keptRunOfShow(town, id).rows.find((row) => row.id === wish.setRow)?.value;
  const counts: [label: string, section: string, records: unknown[]][] = [
    [
      'Venue holds',
      'booking',
      rowsOn(town.holds, id).filter((hold) => !['released', 'expired'].includes(holdState(town, hold))),
    ],
    ['Artist offers', 'booking', rowsOn(town.offers, id).filter((offer) => isOpenOffer(town, offer))],
    ['Crew shifts', 'crew', standingShifts(town, id)],
    ['Open work', 'crew', openWorkOn(town, id)],
    [
      'Partner offers',
      'partners',
      rowsOn(town.partners, id).filter((one) => isEngaged(one) || one.status === 'offered'),
    ],
    ['Flyer formats', 'flyers', artworkOf(town, id)],
    ['Promotion tasks', 'promotion', postingsOf(town, id)],
  ];
  // Phase and task deadlines are listed when the date moves, not for new times alone. From the
  // 10th to the 17th, a task due on the 3rd is proposed for the 10th. A phase with a deadline of
  // its own is listed even if it stays the same, marked as preserved. Tasks with a `dueOffset` are
  // `relative`, and applying the change does not edit them.
  return {
    old,
    next,
    cutoff: { label: guestlistDeadline(after).label },
    counts: counts.map(([label, section, { length: count }]) => ({ label, section, count })),
    set: entry && { entry: { activity: entry.activity, time: entry.time }, start: wish.setTime },
    scheduleWarnings: warningsOf(town, { show, moved }, wish, { old, next }),
    phaseDeadlines: (days ? phasePlans : [])
      .map(({ id: phase, title }) => ({
        title,
        old: dueOf(guided, phase),
        proposed: dueOf(after, phase),
        preserved: Boolean(keptPhase(guided.guide, phase).deadline),
      }))
      .filter((phase) => phase.preserved || phase.old !== phase.proposed),
    deadlines: tasksOn(town, id)
      .filter((task) => days && task.due && isOpenWork(task) && !task.commission)
      .map(({ id, title, due, dueOffset }) => ({
        id,
        title,
        old: due,
        proposed: dayAfter(due, days),
        relative: dueOffset !== undefined,
      })),
    shifts: shiftsMoved(town, id, old, next),
  };
};

/** The people and records that must be checked again, for the preview. */
export const toReview = (
  town: Town,
  show: ShowRecord,
  { old, next, shifts }: ChangeImpact,
): Pick<ShowChangePreview, 'impactedCalls' | 'touring' | 'affected'> => {
  // Compared as text, so the order of the keys counts. `next` is a copy of the same facts with its
  // lineup overwritten in place, which keeps that order. If a set alone moves, the facts are equal
  // and nothing is listed as affected.
  const isNews = JSON.stringify(old) !== JSON.stringify(next);
  const about = (kind: string, titles: string[]) => titles.map((title) => ({ kind, title }));
  // The call shown is the one in the agreed terms, even if newer ones are pending. A touring band
  // is looked up in the new lineup by its exact name, so a dropped band is not listed.
  return {
    impactedCalls: shiftsOn(town, show.id)
      .filter((shift) => isHeld(shift) && shifts.some(({ id }) => id === shift.id))
      .map(({ terms, account }) => ({
        role: crewRoleName(terms.role),
        call: terms.call,
        person: personName(town, account),
      })),
    touring: [...town.bands.values()].flatMap(({ name, local }) =>
      !local && next.lineup.split(' / ').includes(name) ? name : [],
    ),
    affected: isNews
      ? [
          ...about(
            'Partner offer',
            rowsOn(town.partners, show.id)
              .filter(isEngaged)
              .map(({ title }) => title),
          ),
          ...about(
            'Promotion',
            postingsOf(town, show.id).flatMap(({ approval, title }) => (approval ? title : [])),
          ),
          ...about(
            'Flyer',
            artworkOf(town, show.id).map(({ data }) => data.format),
          ),
          ...about(
            'Release pack',
            releasePacksOf(town, show).flatMap(({ current, data }) => (current ? `Pack ${data.version}` : [])),
          ),
        ]
      : [],
  };
};
