/** A request for a new show makes a private draft, which its sender leads. */

import { Hono } from 'hono';
import { validDay } from '../../../site/kit/time/show-days.ts';
import type { StartedProduction } from '../../../site/records/calendar-records.ts';
import type { ShowDraftRequest } from '../../../site/records/work-page-records.ts';
import type { Account } from '../../account/people.ts';
import { cityRights } from '../../cities/pilots/rights.ts';
import { workspaceOf } from '../../crew/workspace.ts';
import { lessonsFor } from '../../money/closeouts.ts';
import { homeScene } from '../../sample/places.ts';
import { slug } from '../../sample/roster.ts';
import { body, type Env, member, once, refuse, secret, text, texts } from '../../server/http.ts';
import { opensShow } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { shiftsOn } from '../../staffing/shifts/shifts.ts';
import { venueChoices } from '../guide/guide-view.ts';
import { startGuide } from '../guide/guides.ts';
import { changeProduction, showAtWork } from '../productions.ts';

type Sent = Partial<ShowDraftRequest>;

/**
 * For comparing titles only: case and the length of gaps do not matter, so 'Night  Fest' equals
 * 'night fest'.
 */
const plain = (title: string): string => title.toLowerCase().replace(/\s+/g, ' ');

/**
 * Repeated days are dropped and the order is kept, as `createDraft` makes the first one the show's
 * date.
 */
const datesFrom = (town: Town, sent: Sent): string[] => {
  const dates = [...new Set(texts(sent.preferredDates))];
  // A city's own form leaves the date open.
  const isNeeded = !town.cityPilots.has(text(sent.sceneId));
  // `every` is true for an empty list, so a city's request without dates passes, but any day that
  // is sent has to be valid.
  if ((isNeeded && !dates.length) || !dates.every(validDay)) refuse(400, 'Choose a date for the show.');
  // Today still counts as upcoming. One past day refuses the whole request, even if the others lie
  // ahead.
  return dates.some((date) => date < town.clock.day())
    ? refuse(400, 'This date has passed. Choose an upcoming one.')
    : dates;
};

/** What the sender chose to take over from a show that they ran. */
const reused = (town: Town, account: Account, { templateShow, reuseVenue, reuseCrew }: Sent) => {
  // With no show named, or nothing chosen to take over, this ends before `showAtWork` is asked
  // about the sender's access to it.
  if (!templateShow || !(reuseVenue || reuseCrew)) return { venueIds: [], roles: [] };
  const { show } = showAtWork(town, account, text(templateShow), 'manage');
  // The old venue is taken over only if it is still among `venueChoices`; otherwise it is left out
  // without a refusal, unlike a venue that was asked for by id.
  return {
    venueIds: venueChoices(town).flatMap(({ id }) => (reuseVenue && id === show.venueId ? id : [])),
    roles: reuseCrew ? shiftsOn(town, show.id).map(({ terms }) => terms.role) : [],
  };
};

/**
 * Every check comes before the first write, so a refused request leaves no half-made show behind.
 * After that the order is show, production, guide, all under the same id.
 */
export const createDraft = (town: Town, account: Account, sent: Sent): StartedProduction => {
  const title = text(sent.title, 140) || refuse(400, 'Give the show a name.');
  const kind = text(sent.preset) || 'normal';
  const preset = town.showPresets.get(kind) ?? refuse(400, 'Choose a show preset from the list.');
  const scene = town.scenes.get(text(sent.sceneId) || homeScene) ?? refuse(400, 'Choose a city from the list.');
  const dates = datesFrom(town, sent);
  const startDate = text(sent.startDate);
  const asked = texts(sent.requestedVenueIds);
  const [date = ''] = dates;
  // Without a show date, `date` is '' and no start day sorts at or before it, so a start day can
  // only be sent together with a date.
  if (startDate && !(validDay(startDate) && startDate <= date))
    refuse(400, 'Start the workflow on or before the show date.');
  // Requested venues have to belong to the chosen city, so its id is passed along here.
  const venues = venueChoices(town, scene.id).map(({ id }) => id);
  if (!asked.every((id) => venues.includes(id))) refuse(400, 'A requested venue is no longer available.');
  const { venueIds, roles } = reused(town, account, sent);
  // Only shows that the member can open count, so that nobody learns the name of a private draft.
  const hasTwin = [...town.shows.values()].some(
    (show) => plain(show.title) === plain(title) && opensShow(town, account, show),
  );
  // The twin stops the request only if the sender asked for the check, and only a literal `true`
  // confirms the name.
  if (hasTwin && sent.checkDuplicate && sent.confirmDuplicate !== true)
    refuse(409, 'A show with this name already exists. Change the name, or confirm that this is another show.');

  // The Show Sheet gets the first requested venue, as it gets the first date.
  const wishes = [...new Set([...asked, ...venueIds])];
  // Requested venues stand before the reused one. With 'b' requested and 'a' reused, the show gets
  // 'b', and 'a' stays a second wish.
  const venue = town.venues.get(wishes[0] ?? '');
  // The tail from `secret` keeps shows with the same title apart, and 'show' stands in when the
  // title leaves no usable slug.
  const id = `${slug(title).slice(0, 40) || 'show'}-${secret().slice(0, 6)}`;
  town.shows.set(id, {
    id,
    title,
    date,
    venueId: venue?.id ?? '',
    venue: venue?.name ?? '',
    addressPrivate: venue?.addressPrivate ?? false,
    sceneId: scene.id,
    timeZone: scene.timeZone,
    artistIds: [],
    organizerIds: [],
    genres: [],
    edits: [],
    viewRevision: 1,
    published: false,
    publication: 'draft',
  });
  // Roles of the preset and of the reused show are merged, so a role found in both, or on several
  // shifts, is listed once.
  changeProduction(town, id, account.id, 'Draft created', {
    lead: account.id,
    notes: lessonsFor(town, kind),
    crewRoles: [...new Set([...preset.roles, ...roles])],
    dateRequest: {
      status: 'draft',
      dates,
      venueIds: wishes,
      requestedVenue: '',
      note: '',
    },
  });
  // The guide gets a copy of the offsets, so a later change to them cannot reach the preset that
  // other drafts start from.
  startGuide(town, id, { preset: kind, startDate, offsets: { ...preset.offsets } });
  return { eventId: id };
};

export const routes = new Hono<Env>().post('/workspace/drafts', async (call) => {
  const { town } = call.var;
  const account = member(call);
  const sent = await body<ShowDraftRequest>(call);
  const city = town.cityPilots.get(text(sent.sceneId));
  // A city with a pilot decides by its own `showCreate` right, and `canStart` is not consulted
  // there. Elsewhere `canStart` decides.
  if (!(city ? cityRights(town, account, city).showCreate : workspaceOf(town, account).canStart))
    refuse(403, 'Show creation access required.');
  // The draft is handed over as a function, so `once` can tie making it to the `requestId`.
  return call.json(await once(town, account, sent.requestId, () => createDraft(town, account, sent)));
});
