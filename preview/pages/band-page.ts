/** A band's page, as members see it and as its editors open it. */
import { Hono } from 'hono';
import { sceneZone } from '../../site/kit/time/scene-clock.ts';
import type {
  BandDetail,
  BandFeature,
  BandKit,
  BandPage,
  BandShow,
  PublicKit,
  RosterStatus,
} from '../../site/records/band-records.ts';
import { type Account, cardOf } from '../account/people.ts';
import { attendanceOf } from '../book/attendance.ts';
import { setRosterStatus } from '../booking/roster-status.ts';
import { pagePhotos } from '../posts/page-photos.ts';
import { homeScene } from '../sample/places.ts';
import type { BandRecord } from '../sample/roster.ts';
import { body, type Env, yesOrNo } from '../server/http.ts';
import { administrator, holds, isAdministrator, opensPage, seesSection } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { withoutEmpty } from '../server/without-empty.ts';
import { performersOf } from './advances.ts';
import { recipientsOf } from './band-inquiries.ts';
import { aboutBand } from './band-team.ts';
import { detailsOf, isPressImage, purposes } from './kits.ts';
import { lookOf } from './page-looks.ts';
import { datedShows } from './page-shows.ts';
import { publishedRevision } from './shared-drafts.ts';
import { shownTeam } from './teams.ts';

const mostFans = 5;

/**
 * The public part of the page, used by both the page and the kit routes. History and past members
 * are left out entirely while hidden, for editors too; the page route hands those to editors
 * separately.
 */
const pageOf = (town: Town, viewer: Account, band: BandRecord): BandPage => {
  const { id, name, hometown, genres, bio, links, local } = band;
  const { instagramUrl, history, pastMembers, historyVisible } = detailsOf(town, id);
  return {
    id,
    name,
    ...withoutEmpty({ hometown, genres, bio, links, instagramUrl, homeSceneId: local ? homeScene : '' }),
    ...lookOf(town, viewer, `artist:${id}`),
    historyVisible,
    ...(historyVisible && { history, pastMembers }),
  };
};

/**
 * The window includes its start and excludes its end: a link from 10:00 to 12:00 shows at 10:00
 * and is gone at 12:00. Without a saved window the empty defaults parse to NaN, both comparisons
 * are false and the answer is an empty object.
 */
const featureOf = (town: Town, band: string): BandFeature => {
  const { featureTitle = '', featureUrl, featureStart = '', featureEnd = '' } = town.bandKits.get(band) ?? {};
  const isOn = Date.parse(featureStart) <= town.clock.now() && town.clock.now() < Date.parse(featureEnd);
  return featureUrl && isOn ? { feature: { title: featureTitle, url: featureUrl } } : {};
};

/**
 * The four feature fields are taken out by name so that a link outside its window does not slip
 * into the answer; featureOf adds it back while it is on. The other kit fields pass through as
 * stored, so a new private one has to be taken out here too.
 */
const kitOf = (town: Town, band: string): PublicKit => {
  const {
    featureTitle,
    featureUrl,
    featureStart,
    featureEnd,
    pressPhotos = [],
    ...kit
  } = town.bandKits.get(band) ?? {};
  // Press photos are filtered at each reading, so one that no longer passes isPressImage vanishes
  // from the kit without the band publishing again.
  return {
    ...kit,
    ...featureOf(town, band),
    pressPhotos: pressPhotos.filter(({ id }) => isPressImage(town, band, id)),
  };
};

/**
 * Takes the shows that list the band among their artists and fills in defaults for those without a
 * time zone or venue.
 */
const showsOf = (town: Town, band: string): BandShow[] =>
  datedShows(town)
    .filter(({ artistIds }) => artistIds.includes(band))
    .map(
      ({ id, title, date, showTime, timeZone = sceneZone, venue = '', venueId = '', sceneId, status, occurrence }) => {
        const municipality = town.venues.get(venueId)?.location.municipality;
        // 'completed' comes from the occurrence, not from the date, so a past show without a
        // completed occurrence stays incomplete and unverified.
        const completed = occurrence?.state === 'completed';
        // A cancelled occurrence overrides the show's own status. 'verified' asks for more than
        // being listed: the show has to be completed and performersOf has to name the band.
        return {
          id,
          title,
          date,
          time: showTime,
          timeZone,
          venue,
          sceneId,
          completed,
          ...(municipality && { location: { municipality } }),
          status: occurrence?.state === 'cancelled' ? 'cancelled' : status,
          verified: completed && performersOf(town, id).includes(band),
        };
      },
    );

/**
 * shownTeam decides whom this viewer may see. The cast below expects each account it returns to
 * exist.
 */
const membersOf = (town: Town, viewer: Account, page: string): BandKit['members'] =>
  shownTeam(town, viewer, page).flatMap(({ account, positions, role }) => {
    const person = town.accounts.get(account);
    const { username, display_name, photoUrl } = cardOf(town, person as Account);
    return { username, display_name, ...(photoUrl && { photoUrl }), positions, role };
  });

/** Only those who show their attendance to everybody are ranked. */
const fansOf = (town: Town, viewer: Account, shows: readonly BandShow[]): BandKit['fans'] =>
  [...town.accounts.values()]
    .filter((fan) => opensPage(town, undefined, fan) && opensPage(town, viewer, fan))
    .filter((fan) => seesSection(town, undefined, fan, 'attendance'))
    .map((fan) => {
      const { username, display_name } = cardOf(town, fan);
      // Counts only attendance at the shows passed in, which are this band's own. Whoever has none
      // is dropped below, before the list is cut to five.
      const seen = attendanceOf(town, fan.id).filter(({ show }) => shows.some(({ id }) => id === show));
      return { username, display_name, count: seen.length };
    })
    .filter(({ count }) => count)
    .sort((one, other) => other.count - one.count)
    .slice(0, mostFans);

/**
 * Collects the performers of verified shows only. The Set keeps a band met at three shows from
 * appearing three times, and the band itself and ids without a band record are left out.
 */
const playedWith = (town: Town, band: string, shows: readonly BandShow[]): BandKit['playedWith'] =>
  [...new Set(shows.flatMap(({ id, verified }) => (verified ? performersOf(town, id) : [])))].flatMap((id) => {
    const name = id !== band && town.bands.get(id)?.name;
    return name ? { id, name } : [];
  });

export const routes = new Hono<Env>()
  .basePath('/bands/:id')
  .get('/', (call) => {
    const { town, account, band, page, role, rights } = aboutBand(call);
    const { history, pastMembers, historyVisible, rosterInactive } = detailsOf(town, band.id);
    // Editors get the history even while it is hidden, so they can work on it. The roster flag is
    // added for administrators only; for others the field is absent, not false.
    return call.json({
      band: pageOf(town, account, band),
      ...(rights.edit && { editableHistory: { history, pastMembers, historyVisible } }),
      ...(isAdministrator(account) && { rosterInactive }),
      canEdit: rights.edit,
      role,
      revision: publishedRevision(town, page),
    } satisfies BandDetail);
  })
  .get('/kit', (call) => {
    const { town, account, band, page, rights } = aboutBand(call);
    // Worked out once and shared, so that the fans and the bands played with are drawn from
    // exactly the shows that the kit lists.
    const events = showsOf(town, band.id);
    // For contacts the answer says only whether a purpose has a recipient, not who it is. This is
    // the same test that sending an inquiry makes.
    return call.json({
      band: pageOf(town, account, band),
      kit: kitOf(town, band.id),
      events,
      contacts: purposes.map((purpose) => ({ purpose, available: recipientsOf(town, band.id, purpose).length > 0 })),
      members: membersOf(town, account, page),
      fans: fansOf(town, account, events),
      playedWith: playedWith(town, band.id, events),
      ...pagePhotos(town, account, page),
      canWorkspace: rights.workspace,
      canEdit: rights.edit,
      canViewBooking: holds(account, 'operations_lead'),
    } satisfies BandKit);
  })
  .get('/feature', (call) => {
    const { town, band } = aboutBand(call);
    return call.json(featureOf(town, band.id));
  })
  .put('/roster-status', async (call) => {
    const actor = administrator(call);
    const { town, band } = aboutBand(call);
    const sent = await body(call);
    // Checked before setRosterStatus gets the whole body, so an unclear answer is refused before
    // the status is touched.
    const inactive = yesOrNo(sent.inactive, 'Say whether the band is active.');
    setRosterStatus(town, actor, band, sent);
    return call.json({ inactive } satisfies RosterStatus);
  });
