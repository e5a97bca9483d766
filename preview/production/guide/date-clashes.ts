/** What else is on when a show would be: in the rooms that it might take, for whoever leads it, and for its bands. */
import { Hono } from 'hono';
import { dayLabel } from '../../../site/kit/time/labels.ts';
import type { DateClashes } from '../../../site/records/production-records.ts';
import type { Account } from '../../account/people.ts';
import { doubleBookings } from '../../booking/double-bookings.ts';
import { isSettledOn, rivalOf, venueName } from '../../booking/holds.ts';
import { personName } from '../../crew/crew-members.ts';
import { crewMember } from '../../crew/workspace.ts';
import type { Env } from '../../server/http.ts';
import { opensShow, runsShow } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { isOff } from '../../staffing/shifts/shifts.ts';

interface Wish {
  /** Empty for a show that is still to be requested. */
  show: string;
  /**
   * An account id. It is empty when the wished show has no lead, and then no other show counts as
   * led by the same person.
   */
  lead: string;
  date: string;
  venueIds: string[];
}

/** Where a show is on that day, or would be if its request were granted. */
const placesOn = (town: Town, { id, venueId = '' }: ShowRecord, isSettled: boolean): string[] =>
  isSettled ? [venueId] : [venueId, ...(town.productions.get(id)?.dateRequest.venueIds ?? [])];

/** One line about another show, which is called by its name only for those who may know where it is. */
const clashWith = (town: Town, account: Account, other: ShowRecord, wish: Wish): string => {
  const { dateRequest, lead } = town.productions.get(other.id) ?? {};
  const isSettled = isSettledOn(town, other, wish.date);
  const isAsked = dateRequest?.status === 'requested' && dateRequest.dates.includes(wish.date);
  const isOwn = runsShow(town, account, other.id);
  // A show settled on that day is considered for everybody. One that merely asks for the day, or
  // has it as its own date, is mentioned only to those who run it, so others do not learn of open
  // plans.
  if (!isSettled && !(isOwn && (isAsked || other.date === wish.date))) return '';
  const room = placesOn(town, other, isSettled).find((id) => id && wish.venueIds.includes(id));
  const isTold = isOwn || (opensShow(town, account, other) && !other.teaser && !other.addressPrivate);
  // Naming the lead would give away which show it is, so this fact needs `isTold` as well. An
  // untold show can therefore yield only its room, as in “Another show is at Dry Dock 4”.
  const isLed = isTold && Boolean(lead) && lead === wish.lead;
  const facts = [
    room && `${isSettled ? 'is at' : 'asks for'} ${venueName(town, room)}`,
    isLed && (lead === account.id ? 'is yours to lead' : `is led by ${personName(town, wish.lead)} as well`),
  ].filter(Boolean);
  return facts.length ? `${isTold ? other.title : 'Another show'} ${facts.join(' and ')}` : '';
};

const clashesOn = (town: Town, account: Account, wish: Wish): string[] => {
  const others = [...town.shows.values()].filter(
    ({ id, mergedInto }) => id !== wish.show && !mergedInto && !isOff(town, id),
  );
  const shows = others.map((other) => clashWith(town, account, other, wish)).filter(Boolean);
  const held = wish.venueIds.flatMap((venueId) => {
    const rival = rivalOf(town, { show: wish.show, venueId, date: wish.date });
    // If the holder is one of the other shows and has this room as its venue, it is left to
    // `clashWith`, so that it does not get a second line here.
    const isNamed = rival && others.some(({ id, venueId: at }) => id === rival.show && at === venueId);
    return rival && !isNamed ? `${venueName(town, venueId)} is held for somebody else` : [];
  });
  const show = town.shows.get(wish.show);
  // Double bookings of bands need a show that exists, and only those who run it are told.
  const bands = show && runsShow(town, account, show.id) ? doubleBookings({ town, account, show }, wish.date) : [];
  return [...shows, ...held, ...bands].map((line) => `${dayLabel(wish.date)}: ${line}.`);
};

/**
 * Splits a comma-separated query value: “a,,b,a” gives a and b, and a missing value gives none.
 * The limit of 20 keeps one call to at most 20 days with 20 rooms each.
 */
const listed = (value = ''): string[] => [...new Set(value.split(',').filter(Boolean))].slice(0, 20);

export const routes = new Hono<Env>().get('/workspace/date-clashes', (call) => {
  const { town } = call.var;
  const account = crewMember(call);
  const { show = '', dates, venues } = call.req.query();
  // Whoever runs the show asks on behalf of its lead. Otherwise the asker's own id is compared, as
  // for a new show.
  const lead = runsShow(town, account, show) ? (town.productions.get(show)?.lead ?? '') : account.id;
  const clashes = listed(dates).flatMap((date) =>
    clashesOn(town, account, { show, lead, date, venueIds: listed(venues) }),
  );
  return call.json({ clashes } satisfies DateClashes);
});
