/** The paths of a show's operations desk: its view, a write for each kind of record, and their private files. */

import { Hono } from 'hono';
import type { AgencyFile, AgencySaved } from '../../../site/records/operations-records.ts';
import type { ShowRight } from '../../../site/records/production-store-records.ts';
import { addDeskOffers, saveDeskOffer } from '../../booking/desk-offers.ts';
import { decideGap } from '../../booking/gaps.ts';
import { saveHold } from '../../booking/holds.ts';
import { addStandardSchedule, saveCampaignTask } from '../../booking/promo-items.ts';
import { saveFollowup, saveOutcome } from '../../money/closeouts.ts';
import { financeRights } from '../../money/finance/rights.ts';
import { attachReceipt, reconcileSales, saveCost } from '../../money/pay-lines.ts';
import { saveBudget } from '../../money/sales.ts';
import { checkProduction, type ShowAtWork, workOn } from '../../production/productions.ts';
import { namedRow, type Sent, type ShowRow } from '../../server/desk-records.ts';
import { body, type Call, type Env, member, once, refuse } from '../../server/http.ts';
import { privateFileAnswer } from '../../server/private-files.ts';
import type { Town } from '../../server/town.ts';
import { acknowledgeChange } from '../changes/changes.ts';
import { previewChange, saveChange } from '../changes/proposals.ts';
import { replyToPartner, savePartner } from '../partners.ts';
import { assetFor, commission, uploadFlyer } from './artwork.ts';
import { decideAnnouncement } from './booking-status.ts';
import { checkNotClosed, saveAudit, savePilot } from './closeout.ts';
import { saveShift, shiftOn, shortlistFor } from './desk-shifts.ts';
import { deskView } from './desk-view.ts';
import { savePack } from './release-packs.ts';

/**
 * The common shape that lets one loop at the end of the file serve every entry of the table. A
 * write gets the show with the rights checked, and returns what was saved.
 */
type Write = (work: ShowAtWork, sent: Sent) => AgencySaved;

/** A write to the record that the form names, or to a new one. */
const toRow =
  <Row extends ShowRow>(
    store: (town: Town) => Map<string, Row>,
    save: (work: ShowAtWork, before: Row | undefined, sent: Sent) => Row,
  ): Write =>
  (work, sent) =>
    save(work, namedRow(store(work.town), work.show.id, sent), sent);

/**
 * Wraps a write so that a closed show refuses it before anything is changed. Entries without this
 * wrapper, such as receipts and follow-ups, do not get this check from the table.
 */
const whileOpen =
  (write: Write): Write =>
  (work, sent) => {
    checkNotClosed(work);
    return write(work, sent);
  };

/**
 * Turns a missing row into a 404 and narrows the type, so callers can go on without a check of
 * their own.
 */
const named = <Row>(row: Row | undefined): Row => row ?? refuse(404, 'This record is no longer on this show.');

/**
 * Adds several offers in one go. It checks the production's revision because there is no single
 * offer row to compare with.
 */
const addBatch: Write = (work, sent) => {
  checkProduction(work.production, sent.revision);
  // Whatever is not an array counts as an empty list. `Object` turns `null` into an empty object,
  // so reading the fields of a broken item does not throw.
  const items = Array.isArray(sent.items) ? sent.items.map((item): Sent => Object(item)) : [];
  const offers = addDeskOffers(work, items, sent.localsOnly === true);
  // The count under `added` also tells the route below to answer with this whole result instead of
  // an id.
  return { added: offers.length, event: work.show.title };
};

/**
 * Whoever writes to the money records needs both rights, as `withAll` goes through the entire
 * list.
 */
const money: ShowRight[] = ['financial', 'edit'];

/** By the last part of the path: the rights, all of which are needed, and the write. */
// biome-ignore format: a table
const writes: Record<string, [ShowRight[], Write]> = {
  hold: [['edit'], toRow((town) => town.holds, saveHold)],
  offer: [['edit'], toRow((town) => town.offers, saveDeskOffer)],
  offers: [['edit'], addBatch],
  announcement: [['edit'], decideAnnouncement],
  'booking-gap': [['dateReview'], decideGap],
  budget: [money, whileOpen(saveBudget)],
  cost: [money, whileOpen(toRow((town) => town.payLines, saveCost))],
  'receipt/:record': [money, toRow((town) => town.payLines, ({ town }, line, sent) => attachReceipt(town, named(line), sent))],
  sales: [['admin'], whileOpen(reconcileSales)],
  closeout: [money, saveAudit],
  outcome: [money, toRow((town) => town.outcomes, saveOutcome)],
  closeout_followup: [money, toRow((town) => town.followups, saveFollowup)],
  production_pilot: [money, savePilot],
  commission: [['assign'], commission],
  campaign: [['assign', 'edit'], toRow((town) => town.promoItems, saveCampaignTask)],
  'campaign-template': [['assign'], (work, sent) => named(addStandardSchedule(work, sent)[0])],
  partner: [['assign'], toRow((town) => town.partners, savePartner)],
  'partner-reply': [['assign'], toRow((town) => town.partners, (work, partner, sent) => replyToPartner(work, named(partner), sent))],
  shift: [['assignShifts'], saveShift],
  change: [['edit'], saveChange],
  'publishing-pack': [['edit'], savePack],
};

/**
 * Runs `workOn` once for each right, so the first one that is refused ends the call. All results
 * are about the same show, so the first is enough. An empty list would end in a 404.
 */
const withAll = (call: Call, rights: ShowRight[]): ShowAtWork => named(rights.map((right) => workOn(call, right))[0]);

/**
 * Looks up the record of the path in each given store and accepts it only if it belongs to this
 * show. A record of another show gets the same 404 as an unknown id, so the answer does not reveal
 * that it exists.
 */
const onShow = <Row extends { show: string }>(call: Call, { show }: ShowAtWork, ...stores: Map<string, Row>[]): Row =>
  named(stores.map((store) => store.get(call.req.param('record') ?? '')).find((row) => row?.show === show.id));

/** Refuses everybody but finance readers and those with one of these rights. */
const readerOn = (call: Call, ...others: ShowRight[]): ShowAtWork => {
  // The first call names no right, because the account and the show are needed before the finance
  // rights can be looked up. Only those who cannot read finance go on to the check of the other
  // rights.
  const work = workOn(call);
  return financeRights(work.town, work.account, work.show.id).read ? work : workOn(call, ...others);
};

const desk = '/workspace/agency/show/:id';

export const routes = new Hono<Env>()
  .get(desk, (call) => call.json(deskView(readerOn(call, 'manage', 'assignShifts'))))
  .post(`${desk}/change-preview`, async (call) => {
    const sent = await body(call);
    return call.json(previewChange(workOn(call, 'edit'), sent));
  })
  .get(`${desk}/confirmation/:record`, async (call) => {
    const { town } = call.var;
    // Holds, offers and shifts share this path, so the right depends on the record: confirmations
    // of shifts need `assignShifts`, the others `manage`. `onShow` then checks that the record is
    // on this show.
    const work = workOn(call, town.shifts.has(call.req.param('record')) ? 'assignShifts' : 'manage');
    const { confirmation } = onShow<{ show: string; confirmation?: { id: string } | undefined }>(
      call,
      work,
      town.holds,
      town.offers,
      town.shifts,
    );
    // A record without a confirmation passes `undefined` on, and the answer is left to
    // `privateFileAnswer`. `satisfies` is a check of types only and does nothing while running.
    return call.json((await privateFileAnswer(town, confirmation?.id)) satisfies AgencyFile);
  })
  .get(`${desk}/receipt/:record`, async (call) => {
    // Finance readers get in through `readerOn` already, and everybody else needs the `financial`
    // right.
    const { receipt } = onShow(call, readerOn(call, 'financial'), call.var.town.payLines);
    return call.json((await privateFileAnswer(call.var.town, receipt?.id)) satisfies AgencyFile);
  })
  .get('/workspace/agency/asset/:id', async (call) =>
    call.json(await assetFor(call.var.town, member(call), call.req.param('id'))),
  )
  .post('/workspace/agency/change-ack/:id', (call) => {
    acknowledgeChange(call.var.town, member(call).id, call.req.param('id'));
    return call.json({ id: call.req.param('id') } satisfies AgencySaved);
  })
  .post('/workspace/shows/:id/upload-flyer', async (call) => {
    const sent = await body(call);
    const work = workOn(call, 'assign');
    // The upload runs as a callback of `once`, together with the form's `operationId`, like the
    // writes of the table below. Calling `uploadFlyer` directly would bypass that.
    const taskId = await once(work.town, work.account, sent.operationId, () => uploadFlyer(work, sent).id);
    return call.json({ taskId } satisfies AgencySaved);
  })
  .get('/workspace/staff/show/:id/coverage', (call) => {
    const work = workOn(call, 'assignShifts');
    // The shift comes from the query and not from the path. `shiftOn` refuses one that is missing
    // or on another show, so the shortlist is never made for a stranger's shift.
    return call.json(shortlistFor(work, shiftOn(work.town, work.show.id, call.req.query('id'))));
  });

// Registers one POST path for each entry of the table. A new kind of write needs only a line
// there, and it gets the rights, `once` and the answer from here.
for (const [end, [rights, write]] of Object.entries(writes))
  routes.post(`${desk}/${end}`, async (call) => {
    const sent = await body(call);
    // The rights are checked after the body has arrived, so nothing waits on the network between
    // this check and the handover to `once`.
    const work = withAll(call, rights);
    // An id in the path wins over one in the form. Only paths with `:record`, such as the receipt,
    // have one, and the others use the `id` that was sent.
    const save = () => write(work, { ...sent, id: call.req.param('record') ?? sent.id });
    const { id, ...batch } = await once(work.town, work.account, sent.operationId, save);
    // Writes return whole rows, but the answer holds just the id, so the other fields stay on the
    // server. A batch of three offers answers with `added: 3` and the title of the show instead.
    return call.json(batch.added ? batch : { id });
  });
