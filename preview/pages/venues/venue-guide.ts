/** The page of a venue, and the corrections that members send about it. */

import { Hono } from 'hono';
import { correctableFacts, mapLink } from '../../../site/pages/shared/venue-facts.ts';
import type { VenueRecord } from '../../../site/records/page-records.ts';
import type { Told } from '../../../site/records/plain-answers.ts';
import type { VenueEditing, VenueGuideView, VenuePage } from '../../../site/records/venue-records.ts';
import { type Account, cardOf } from '../../account/people.ts';
import { pagePhotos } from '../../posts/page-photos.ts';
import { body, type Env, keyOf, member, once, oneOf, refuse, text } from '../../server/http.ts';
import { isAdministrator, pageRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { withoutEmpty } from '../../server/without-empty.ts';
import { openCase } from '../../staff/cases.ts';
import { openClaimOf } from '../access/claims.ts';
import { linkIn } from '../drafted-page.ts';
import { lookOf } from '../page-looks.ts';
import { datedShows, pageShow } from '../page-shows.ts';
import { publishedRevision } from '../shared-drafts.ts';
import { shownTeam } from '../teams.ts';
import { experiencesOf } from './experiences.ts';
import { venueOf, zoneOfVenue } from './venues.ts';

/**
 * Turns a stored record into what the page may show. The fields named here and not used below,
 * such as sceneId and archived, are held back; everything else falls into words and is sent. A new
 * field on VenueRecord therefore goes out unless it is named here.
 */
const pageOf = (town: Town, viewer: Account, venue: VenueRecord): VenuePage => {
  const { id, name, location, guide, sceneId, siteId, aliases, archived, ...words } = venue;
  return {
    id,
    name,
    ...withoutEmpty({ ...words, timeZone: zoneOfVenue(town, venue) }),
    ...(Object.values(location).some(Boolean) && { location: withoutEmpty(location) }),
    ...(Object.keys(guide).length && { guide }),
    ...lookOf(town, viewer, `venue:${id}`),
  };
};

/**
 * Shared by the editing answer and the full guide, so both agree on the venue's shape and on who
 * may edit.
 */
const frameOf = (town: Town, viewer: Account, venue: VenueRecord) => ({
  venue: pageOf(town, viewer, venue),
  canEdit: pageRights(town, viewer, `venue:${venue.id}`).edit,
});

/**
 * Gathers the whole venue page for one viewer. The viewer is passed on to nearly every part, since
 * the role, open claim, team, photos and experiences can differ from one person to the next.
 */
const guideOf = (town: Town, viewer: Account, venue: VenueRecord, asked?: string): VenueGuideView => {
  const page = `venue:${venue.id}`;
  const role = town.memberships.get(keyOf(viewer.id, page))?.role;
  const claim = openClaimOf(town, viewer.id, page);
  // Parts that do not apply are left out rather than sent empty. The map link joins the address
  // and the municipality, skipping a missing municipality. Shows run from the latest date to the
  // earliest. In rooms, the first siteId check stops venues without a site from matching one
  // another, and the venue itself is excluded.
  return {
    ...frameOf(town, viewer, venue),
    ...pagePhotos(town, viewer, page),
    ...(role && { role }),
    ...(claim && { request: { status: claim.status } }),
    members: shownTeam(town, viewer, page).map(({ account }) => {
      // The cast relies on each team member having an account. Just these two fields of the card
      // are passed on.
      const { username, display_name } = cardOf(town, town.accounts.get(account) as Account);
      return { username, display_name };
    }),
    ...(venue.address && {
      mapUrl: mapLink([venue.address, venue.location.municipality].filter(Boolean).join(', ')),
    }),
    shows: datedShows(town)
      .filter(({ venueId }) => venueId === venue.id)
      .sort((one, other) => other.date.localeCompare(one.date))
      .map((show) => ({ ...pageShow(show), ...withoutEmpty({ age: show.age }) })),
    rooms: [...town.venues.values()]
      .filter(({ id, siteId }) => siteId && siteId === venue.siteId && id !== venue.id)
      .map(({ id, name, room }) => ({ id, name, ...withoutEmpty({ room }) })),
    experiences: experiencesOf(town, viewer, venue.id, asked),
    canModerate: isAdministrator(viewer),
  };
};

export const routes = new Hono<Env>()
  .get('/venues/:id', (call) => {
    const { town } = call.var;
    const viewer = member(call);
    const venue = venueOf(call);
    // Sent with the venue so that an editor can say which published state the changes started
    // from.
    const revision = publishedRevision(town, `venue:${venue.id}`);
    return call.json({ ...frameOf(town, viewer, venue), revision } satisfies VenueEditing);
  })
  .get('/venues/:id/guide', (call) =>
    call.json(guideOf(call.var.town, member(call), venueOf(call), call.req.query('page'))),
  )
  .post('/venues/:id/correction', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const venue = venueOf(call);
    const sent = await body(call);
    // Checking and opening the case form one function, because once is given the account and
    // requestId to settle whether it runs for this request.
    const open = (): Told => {
      // The field must be a key of correctableFacts, so the lookup for the subject below finds a
      // label.
      const field = oneOf(Object.keys(correctableFacts), sent.field, 'Choose the fact that needs correcting.');
      const proposal = text(sent.proposal, 1500) || refuse(400, 'Say what needs correcting.');
      const source = text(sent.source, 300);
      const sourceUrl = linkIn(sent.sourceUrl, 'The source link');
      // The case has no separate place for a written source, so it is added under the proposal:
      // 'Open at 7' with source 'Poster' becomes 'Open at 7', a blank line and 'Source: Poster'. A
      // link goes into links instead.
      openCase(town, {
        account: account.id,
        category: 'information',
        subject: `${venue.name}: ${correctableFacts[field]}`,
        body: source ? `${proposal}\n\nSource: ${source}` : proposal,
        links: sourceUrl ? [sourceUrl] : [],
        routing: [{ href: `#/venue/${venue.id}`, label: venue.name }],
      });
      return { message: 'Correction sent privately to staff.' };
    };
    return call.json(await once(town, account, sent.requestId, open));
  });
