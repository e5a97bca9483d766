/** A show's booking board, and the writes of its panels. */
import { Hono } from 'hono';
import { deadlineLabel } from '../../../site/booking/shared/offer-terms.ts';
import type {
  AdvanceReadiness,
  BookingBoard,
  OfferListRow,
  WindowComparison,
} from '../../../site/records/booking-records.ts';
import { requestsTo } from '../../pages/advances.ts';
import { type ShowAtWork, workOn } from '../../production/productions.ts';
import { runOfShowView } from '../../production/run-of-show/schedule-routes.ts';
import { rowsOn } from '../../server/desk-records.ts';
import { body, type Env, once, text } from '../../server/http.ts';
import { matches, pageFrom } from '../../staff/paging.ts';
import { isAmending } from '../offer-answers.ts';
import { isFinancial } from '../offer-terms.ts';
import { agreedTermsOf, type Offer, offerName, offerTo, openCounter, versionOf } from '../offers.ts';
import { confirmedArtists, isExpired, packetOf } from '../packets.ts';
import { shownState, warningOf } from './exact-offers.ts';
import { lineupEntries, publicStateOf, reorderLineup } from './running-order.ts';
import { bookingShow, sharedRow } from './show-facts.ts';
import { compareWindows, holdsOn, requestHold, venuesOf } from './venue-dates.ts';

/**
 * Builds one line of the offer list. A member without financial rights still gets the row, but the
 * basis of financial terms is replaced by 'private terms'.
 */
const offerRow = (work: ShowAtWork, offer: Offer): OfferListRow => {
  const { town, show, rights } = work;
  const name = offerName(town, offer);
  const latest = offer.versions?.at(-1);
  const agreed = agreedTermsOf(show, offer);
  // The order matters: the newest version wins, then the terms agreed on the show, and the unsent
  // draft counts only when neither exists.
  const terms = latest?.terms ?? agreed ?? offer.draft?.terms;
  const isWithheld = terms && !rights.financial && isFinancial(terms);
  // Whichever terms wait for an answer set the deadline: the pending version first, otherwise an
  // open counterproposal. With neither, the deadline stays empty.
  const asked = versionOf(offer, offer.pendingVersionId) ?? openCounter(town, offer);
  return {
    id: offer.id,
    name,
    slot: offer.slot,
    status: shownState(town, offer),
    legacy: !offer.artistId,
    amendment: isAmending(town, offer),
    versionNumber: latest?.number,
    termsBasis: isWithheld ? 'private terms' : terms?.basis || 'no exact terms',
    deadline: asked ? deadlineLabel(asked.terms) : '',
    publicState: publicStateOf(work, name),
    warning: warningOf(work, offer),
  };
};

/** The offers, then the acts on the bill that never got one. */
const offerRows = (work: ShowAtWork): OfferListRow[] => [
  ...rowsOn(work.town.offers, work.show.id).map((offer) => offerRow(work, offer)),
  ...lineupEntries(work)
    .filter(({ name }) => !offerTo(work.town, work.show.id, name))
    .map(({ locality, ...entry }) => ({
      ...entry,
      slot: 'primary',
      amendment: false,
      termsBasis: 'no exact terms',
      deadline: '',
      warning: '',
      legacy: true,
    })),
];

/**
 * Sums up per confirmed act how far its advance has come. An act without an id yields an empty
 * array and so vanishes from the list, and only the status of each request is passed on.
 */
const readinessOf = ({ town, show }: ShowAtWork): AdvanceReadiness[] =>
  confirmedArtists(town, show).flatMap(({ id, name }) => {
    const packet = packetOf(town, show.id, id);
    const requests = requestsTo(town, id, [show.id]).map(({ status }) => ({ status }));
    // A withdrawn packet counts as not shared, while expired is worked out on its own and does not
    // look at the withdrawal.
    const shared = Boolean(packet && !packet.withdrawn);
    return id ? { id, name, requests, shared, expired: Boolean(packet && isExpired(town, packet)) } : [];
  });

export const routes = new Hono<Env>()
  .basePath('/workspace/booking/show/:id')
  .get('/', (call) => {
    const work = workOn(call, 'manage');
    const { town, show, production, rights } = work;
    const q = text(call.req.query('q'), 200);
    // Filtering comes before paging, so a search covers all rows of the show and not just the 20
    // on the current page.
    const offers = offerRows(work).filter(({ name, slot, status }) => matches(q, name, slot, status));
    const { entries, conflicts, gaps } = runOfShowView(work).schedule;
    // The revision sent here is the production's, which the running order hands back as
    // projectRevision. Schedule rows are the shared form with owner and notes added, because this
    // page is for those who manage the show. The right to reserve follows the admin right, not the
    // edit right.
    return call.json({
      q,
      event: bookingShow(show),
      revision: production.revision,
      rights: { edit: rights.edit, canReserve: rights.admin },
      holds: holdsOn(work),
      venues: venuesOf(town),
      offers: pageFrom(call, offers, 20),
      confirmed: lineupEntries(work),
      advance: readinessOf(work),
      schedule: {
        conflicts,
        gaps,
        entries: entries.map((row) => ({ ...sharedRow(row), owner: row.owner, notes: row.notes })),
      },
    } satisfies BookingBoard);
  })
  .post('/hold/:hold', async (call) => {
    // The hold segment is either an existing id or 'new', and requestHold receives it as it
    // stands. Its answer is reduced to the id, which a caller needs to address a hold that was
    // just created.
    const sent = await body(call);
    const work = workOn(call, 'edit');
    const id = await once(
      work.town,
      work.account,
      sent.requestId,
      () => requestHold(work, call.req.param('hold'), sent).id,
    );
    return call.json({ id });
  })
  .post('/compare', async (call) => {
    const { windows } = await body(call);
    // Comparing needs the edit right like the writes beside it, but it carries no requestId and
    // does not go through once.
    return call.json({ windows: compareWindows(workOn(call, 'edit'), windows) } satisfies WindowComparison);
  })
  .post('/lineup', async (call) => {
    const sent = await body(call);
    const work = workOn(call, 'edit');
    // The requestId goes to once along with the work, as in the hold route, and the order itself
    // is checked in reorderLineup against the revision that was sent.
    await once(work.town, work.account, sent.requestId, () => reorderLineup(work, sent));
    return call.json({ ok: true });
  });
