/** One show for those who coordinate a part of it, and the visit instructions that its producers share. */
import { Hono } from 'hono';
import { path } from '../../../site/kit/answers.ts';
import { clockText } from '../../../site/kit/time/clock-display.ts';
import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import type { VenueFactKey } from '../../../site/records/page-records.ts';
import type {
  CoordinationRights,
  ReadOnlyLedger,
  ShowCoordinationView,
  VisitInstructionsEditor,
} from '../../../site/records/role-records.ts';
import type { Account } from '../../account/people.ts';
import { holdRecord } from '../../booking/holds.ts';
import { payInWords } from '../../booking/offer-terms.ts';
import { offerName, standingTermsOf } from '../../booking/offers.ts';
import { confirmedArtist, confirmedArtists, isExpired, packetOf, savePacket } from '../../booking/packets.ts';
import { calculate } from '../../money/line-amounts.ts';
import { paidSoFar, remainingOf } from '../../money/pay-lines.ts';
import { netRevenue, poolsOf } from '../../money/sales.ts';
import { effectiveFact } from '../../pages/venues/venues.ts';
import { showStateOf } from '../../production/guide/guides.ts';
import { type ShowAtWork, workOn } from '../../production/productions.ts';
import { curfewOf } from '../../production/run-of-show/warnings.ts';
import { rowsOn } from '../../server/desk-records.ts';
import { body, type Call, type Env, once, refuse } from '../../server/http.ts';
import { showRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { postingsOf } from '../desk/release-packs.ts';
import { mediaOf } from '../lead/show-view.ts';
import { named } from '../lead/team.ts';
import { isEngaged } from '../partners.ts';
import { recordAction } from './history.ts';

/**
 * Decides which parts of a show somebody sees. The list in overview.ts filters by the same result
 * that viewOf checks here, so a show listed there for coordination opens here under the same
 * rights.
 */
export const coordinationRights = (town: Town, account: Account, show: string): CoordinationRights => {
  const { manage, edit, financial, audit } = showRights(town, account, show, []);
  // A show without a production, or a production without that position, gives false.
  const holds = (position: string) => Boolean(town.productions.get(show)?.positions[position]?.includes(account.id));
  // A position opens its own part alone: somebody who merely holds "finance" gets the ledger, but
  // not the media work or the venue. Production and audit have no position behind them here and
  // come straight from the show's rights.
  return {
    media: manage || holds('marketing'),
    venue: manage || holds('technical'),
    finance: financial || holds('finance'),
    production: edit,
    audit,
  };
};

const venueOf = ({ town, show, production }: ShowAtWork): ShowCoordinationView['venue'] => {
  // A show without a venue, or with an id that is not found, gives empty texts. The empty id then
  // also leaves publicHref empty instead of linking nowhere.
  const { id = '', name = '', address = '' } = town.venues.get(show.venueId ?? '') ?? {};
  const keys: VenueFactKey[] = ['parkingTransit', 'entranceAccess', 'curfew'];
  // Unpacked by position, so the names must keep the order of the keys above.
  const [parking, entrance, curfew] = keys.map((key) => effectiveFact(town, show, key));
  // The three confirmation marks are sorted as text and the last is taken; a missing one is empty
  // and sorts first. For example "", "2030-01-05" and "2030-02-01" give "2030-02-01". One
  // confirmed fact is therefore enough to fill this. The curfew fact serves only this mark, as the
  // curfew details come from curfewOf.
  return {
    name,
    publicHref: id && path`#/venue/${id}`,
    verified: [parking, entrance, curfew].map((fact) => fact?.confirmed ?? '').sort()[2] ?? '',
    logistics: {
      address,
      loadIn: clockText(production.loadIn),
      ...curfewOf(town, show.id),
      parking: parking?.detail ?? '',
      entrance: entrance?.detail ?? '',
    },
    holds: rowsOn(town.holds, show.id).map((hold) => {
      // The hold's own status is used when holdRecord gives no separate one for display.
      const { data, displayStatus = data.status } = holdRecord(town, hold);
      return { venue: data.venue, date: data.date, status: displayStatus };
    }),
  };
};

/**
 * Deals hold confirmed offers and engaged partners only, so open negotiations stay out of the
 * ledger. A reader who is here through the finance position alone sees the same lines, but
 * canOpenSource follows the financial right.
 */
const financesOf = ({ town, show, rights }: ShowAtWork): ReadOnlyLedger => ({
  notice: 'Private records, read only. Nothing here moves money.',
  net: netRevenue(town, show.id),
  netAfterCommitments: remainingOf(town, show.id),
  canOpenSource: rights.financial,
  lines: rowsOn(town.payLines, show.id).map((line) => {
    // The share is kept in hundredths of a percent: 1250 becomes 12.5. Null means that the line
    // has no percentage and stays null, which keeps it apart from a real 0.
    const { payee, basis, percentBps, category, due } = line.terms;
    // Worked out from the show's present pools on each reading. The settled amount is a separate
    // figure, and it is null until the line is paid.
    const { amount } = calculate(line, poolsOf(town, show.id));
    return {
      payee,
      basis,
      amount,
      category,
      due,
      status: line.status,
      paidOn: line.paidOn,
      percent: percentBps === null ? null : percentBps / 100,
      settledAmount: line.status === 'paid' ? paidSoFar(line) : null,
    };
  }),
  deals: [
    ...rowsOn(town.offers, show.id)
      .filter(({ status }) => status === 'confirmed')
      .map((offer) => ({
        title: offerName(town, offer),
        status: offer.status,
        brief: payInWords(standingTermsOf(show, offer)),
      })),
    ...rowsOn(town.partners, show.id)
      .filter(isEngaged)
      .map(({ title, status, brief }) => ({ title, status, brief })),
  ],
});

const viewOf = (work: ShowAtWork): ShowCoordinationView => {
  const { town, account, show, production } = work;
  const { id, title, date, venue = '', timeZone = sceneZone, flyer, flyerCredit } = show;
  const rights = coordinationRights(town, account, id);
  // Stops before any section is built. One right of the five is enough to pass, and each section
  // below then checks its own.
  if (!Object.values(rights).includes(true)) refuse(403, 'You coordinate no part of this show.');
  // An empty name in flyerCredit counts as missing, so the flyer's own credit is tried next.
  const credit = flyerCredit?.name || flyer?.credit;
  // A section without its right is left out or undefined, and JSON drops undefined fields, so the
  // reader receives neither form. Artwork also needs a published show with a flyer. Confirmed
  // artists without an id are left off the list.
  return {
    rights,
    event: { title, date, venue, timeZone, status: showStateOf(town, show) },
    productionOwner: named(town, production.lead),
    ...(rights.media && {
      tasks: mediaOf(work).map((task) => ({ ...task, canOpen: Boolean(task.href) })),
      publication: postingsOf(town, id).map(({ title, state: status, channel, due }) => ({
        title,
        status,
        channel,
        due,
      })),
      artwork:
        show.published && flyer
          ? {
              image: { src: flyer.src },
              rights: `${credit ? `Artwork by ${credit}. ` : ''}For promoting this show; other use needs its maker’s permission.`,
            }
          : undefined,
    }),
    venue: rights.venue ? venueOf(work) : undefined,
    finances: rights.finance ? financesOf(work) : undefined,
    ...(rights.production && { artists: confirmedArtists(town, show).filter((artist) => artist.id) }),
    ...(rights.audit && { auditHref: path`#/staff-show/${id}/audit` }),
  };
};

const editorOf = (call: Call): VisitInstructionsEditor => {
  const { town, show, production } = workOn(call, 'edit');
  // From here on the id of the confirmed artist is used, not the text of the query.
  const { id: artistId } = confirmedArtist(town, show, call.req.query('artistId'));
  const kept = packetOf(town, show.id, artistId);
  const { revision: projectRevision } = production;
  // Revision 0 tells the editor that nothing is kept yet for this artist.
  if (!kept) return { artistId, revision: 0, projectRevision };
  const { revision, reportTo, loadInNote, travelNotes, resources, withdrawn } = kept;
  // Instructions that were withdrawn or have expired are hidden from the artist.
  const isShared = !withdrawn && !isExpired(town, kept);
  const packet = { reportTo, loadInNote, travelNotes, resources };
  // The revision goes out even when the packet itself is held back, so withdrawn or expired
  // instructions still differ from none at all.
  return { artistId, revision, projectRevision, ...(isShared && { packet }) };
};

/**
 * Reading the show asks for no particular right here, because viewOf decides what is visible. Both
 * visit routes ask for the edit right.
 */
export const routes = new Hono<Env>()
  .basePath('/workspace/roles/show/:id')
  .get('/', (call) => call.json(viewOf(workOn(call))))
  .get('/visit', (call) => call.json(editorOf(call)))
  .post('/visit', async (call) => {
    const sent = await body(call);
    const work = workOn(call, 'edit');
    const { town, account, show } = work;
    await once(town, account, sent.requestId, () => {
      // One route both shares and withdraws. The wording of the history line follows the packet as
      // it was saved, not what the request asked for.
      const { withdrawn, artistId } = savePacket(work, sent.artistId, sent);
      const action = `Visit instructions ${withdrawn ? 'withdrawn' : 'shared'}`;
      recordAction(town, account, action, `${town.bands.get(artistId)?.name} / ${show.title}`);
    });
    return call.json({ ok: true });
  });
