/** Saving the Show Sheet: all of an edit, or none of it. */
import { Hono } from 'hono';
import { clockValue } from '../../../site/kit/time/clock-display.ts';
import { validDay } from '../../../site/kit/time/show-days.ts';
import type { SheetTexts, ShowSheetEdit } from '../../../site/records/show-sheet-records.ts';
import { showAgeOptions } from '../../../site/shows/shared/show-age.ts';
import { tellBandsOfMove } from '../../operations/moved-shows.ts';
import { comingDay } from '../../server/clock.ts';
import { body, checkRevision, type Env, oneOf, refuse, text } from '../../server/http.ts';
import { checkForFeed, checkYear, recordEdit, revisionOf } from '../../shows/show-edits.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { requestDate } from '../guide/date-requests.ts';
import { guidedShow, openGuide, showStateOf } from '../guide/guides.ts';
import { setLineup } from '../guide/lineup.ts';
import { checkSneakPeek, publishListing } from '../guide/public-listing.ts';
import { changeProduction, checkProduction, type ShowAtWork, workOn } from '../productions.ts';
import { sheetFacts } from './sheet-facts.ts';
import { withPrice } from './sheet-price.ts';

type Fields = ShowSheetEdit['fields'];
/**
 * Gets the show as the earlier setters left it and returns the edited one. `work` still holds the
 * stored show, and through it a setter may also change the date request or the lineup's bill,
 * which `applySheet` can put back.
 */
type Setter = (show: ShowRecord, sent: string, work: ShowAtWork) => ShowRecord;

/**
 * An empty time passes through and clears the field; only text that cannot be read as a time is
 * refused.
 */
const timeFrom = (sent: string): string => sent && (clockValue(sent) || refuse(400, 'Enter a time like 7:00 PM.'));

/**
 * The condition is tested at each save, not when the table of setters is built, so an approval
 * counts from the next edit on.
 */
const unlessSettled =
  (isSettled: (work: ShowAtWork) => boolean, set: Setter): Setter =>
  (show, sent, work) =>
    isSettled(work)
      ? refuse(400, 'The date is approved. For a different date, time or venue, use Show operations → Changes.')
      : set(show, sent, work);

const untilApproved = (set: Setter): Setter =>
  unlessSettled(({ production }) => production.dateRequest.status === 'approved', set);

/**
 * Reads the stored show, not the edited copy. Otherwise doors entered in an edit would lock the
 * start time sent with them.
 */
const untilLocked = (set: Setter): Setter =>
  unlessSettled(({ town, show }) => sheetFacts(guidedShow(town, show.id)).scheduleLocked, set);

/** The listing's own facts are left to `publishListing`. */
const setters: Partial<Record<keyof SheetTexts, Setter>> = {
  title: (show, sent) => ({ ...show, title: text(sent, 140) || refuse(400, 'Enter the show’s name.') }),
  description: (show, sent) => ({ ...show, description: text(sent, 8000).replaceAll('\r\n', '\n') }),
  age: (show, sent) => ({ ...show, age: oneOf(['', ...showAgeOptions], sent, 'Choose All ages, 18+ or 21+.') }),
  price: (show, sent) => withPrice(show, text(sent, 100)),
  doorsTime: untilLocked(({ doors: _, ...show }, sent) => ({ ...show, doorsTime: timeFrom(sent) })),
  startTime: untilLocked(({ time: _, ...show }, sent) => ({ ...show, showTime: timeFrom(sent) })),

  // Replaces the first preferred date; the alternatives stay.
  date: untilApproved((show, date, { town, production: { dateRequest } }) => {
    if (!validDay(date)) refuse(400, 'Enter a real date.');
    checkYear(town, date);
    comingDay(town.clock, date, show.date);
    const { dates } = dateRequest;
    // With wishes A, B and C, a new date D gives D, B, C, while picking C gives C, A, B: a date
    // that is already listed moves to the front and pushes none out.
    dateRequest.dates = [...new Set([date, ...(dates.includes(date) ? dates : dates.slice(1))])];
    return { ...show, date };
  }),

  venueId: untilApproved((show, venueId, { town, production: { dateRequest } }) => {
    // An empty id clears the venue on the show but leaves the wishes alone. Name and address
    // privacy are copied from the venue, so they have to change together with the id.
    const venue = venueId ? (town.venues.get(venueId) ?? refuse(400, 'This venue is no longer available.')) : undefined;
    if (venue) dateRequest.venueIds = [...new Set([venueId, ...dateRequest.venueIds])];
    return { ...show, venueId, venue: venue?.name ?? '', addressPrivate: venue?.addressPrivate ?? false };
  }),

  lineup(show, sent, { town, production }) {
    if (production.bookingManaged) refuse(400, 'This lineup follows its offers. Change it under Booking.');
    // Blank lines are dropped before counting. Names are then compared without regard to case, so
    // Marrow and marrow count as the same band twice.
    const names = sent.split('\n').flatMap((line) => text(line, 120) || []);
    if (names.length > 20) refuse(400, 'A lineup holds up to 20 bands.');
    if (new Set(names.map((name) => name.toLowerCase())).size < names.length) refuse(400, 'Name each band once.');
    return setLineup(town, show, names);
  },
};

/**
 * One of these in an edit, even if empty, sends the whole save through `publishListing`.
 */
const listingFields = ['url', 'sneakPeek', 'livestreamUrl', 'endTime'];

/**
 * Runs the setters in the order of the table, whatever order the fields were sent in. A field that
 * is absent is left alone; one that is present but empty reaches its setter, which may clear the
 * value or refuse.
 */
const saveSheet = (work: ShowAtWork, fields: Fields, asksForDate: boolean): void => {
  const { town, account, show, production } = work;
  const next = Object.entries(setters).reduce(
    (edited, [name, set]) => (name in fields ? set(edited, text(fields[name as keyof Fields], 20_000), work) : edited),
    show,
  );
  checkSneakPeek(show, fields);
  // Asks with the edited show, so that a date and venue from this same edit go out with the
  // request. Without wishes, the show's own date becomes the only one.
  if (asksForDate) {
    if (!production.dateRequest.dates.length) production.dateRequest.dates = [next.date];
    requestDate({ ...work, show: next });
  }
  if (listingFields.some((name) => name in fields)) publishListing(work, next, fields);
  else if (next === show) return;
  else {
    // A published show has to meet the feed's rules before the edit is recorded; a draft may still
    // be incomplete.
    if (next.published) checkForFeed(next);
    // The new date stands in for the old one: a draft with another wish is not a rescheduled show.
    recordEdit(town, { ...show, date: next.date }, next, account.id);
  }
  changeProduction(town, show.id, account.id, 'Show Sheet saved');
};

/** A refusal leaves the guide and the date request as they were. */
export const applySheet = (work: ShowAtWork, fields: Fields, asksForDate = false): void => {
  // Keeps the bill and a shallow copy of the date request to put back. The copy shares its lists
  // with the original, so setters must assign new lists, as they do for dates and venues; pushing
  // into the old ones would change the copy too. An edit already recorded on the show is not
  // undone here, so checks belong before that step.
  const { town, show, production } = work;
  const guide = openGuide(town, show.id);
  const { bill } = guide;
  const dateRequest = { ...production.dateRequest };
  try {
    saveSheet(work, fields, asksForDate);
  } catch (refusal) {
    Object.assign(guide, { bill });
    Object.assign(production, { dateRequest });
    throw refusal;
  }
};

export const routes = new Hono<Env>().put('/workspace/shows/:id/guide/sheet', async (call) => {
  // The body is awaited before the show is looked up. From there to the answer nothing waits, so
  // no other request can slip in between the revision checks and the save.
  const sent = await body<ShowSheetEdit>(call);
  const work = workOn(call, 'edit');
  const { town, show, production } = work;
  if (['past', 'cancelled', 'removed'].includes(showStateOf(town, show)))
    refuse(400, 'This show is over or called off; its sheet stays as it is.');
  checkProduction(production, sent.revision);
  checkRevision(sent.listingRevision, revisionOf(show), 'The public listing changed since you opened this sheet.');

  // The spread turns missing fields into an empty edit.
  applySheet(work, { ...sent.fields }, sent.requestDate === true);
  // `show` was picked up before the save, which gives the comparison its former times.
  tellBandsOfMove(work, show);
  return call.json({ ok: true, revision: production.revision });
});
