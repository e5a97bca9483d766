/** Mistakes that people found in a listing, and what became of their notes. */

import { Hono } from 'hono';
import type { Told } from '../../site/records/plain-answers.ts';
import type {
  CorrectionField,
  CorrectionForReview,
  CorrectionReceipt,
  CorrectionReviewed,
  CorrectionStatus,
  CorrectionsForReview,
} from '../../site/records/show-answers.ts';
import { publicLink } from '../../site/shows/shared/event-admission.ts';
import { body, type Call, type Env, member, once, oneOf, refuse, text } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import { openShow } from './guests.ts';
import { editableShow, memberShow } from './show-page.ts';
import type { ShowRecord } from './shows.ts';

export interface Correction {
  id: string;
  show: string;
  /** The member who sent it; a guest has no account. */
  account?: string;
  field: CorrectionField;
  body: string;
  sourceUrl: string;
  /** The listing it speaks of. */
  viewRevision: number;
  status: CorrectionStatus;
}

export const stores = () => ({ corrections: new Map<string, Correction>() });

const fields: CorrectionField[] = [
  'date',
  'doors',
  'show_time',
  'lineup',
  'venue',
  'age',
  'price',
  'access',
  'flyer_credit',
  'description',
  'other',
];

const receive = async (call: Call, show: ShowRecord): Promise<CorrectionReceipt> => {
  const { town, account } = call.var;
  const sent = await body(call);
  return once(town, account, sent.requestId, () => {
    const field = oneOf(fields, sent.field, 'Choose the detail to correct.');
    const words = text(sent.message, 3000) || refuse(400, 'Say what should change.');
    const sourceUrl = text(sent.sourceUrl, 2048);
    if (sourceUrl && !publicLink(sourceUrl)) refuse(400, 'Use a public link that begins with https.');
    const id = crypto.randomUUID();
    town.corrections.set(id, {
      id,
      show: show.id,
      ...(account && { account: account.id }),
      field,
      body: words,
      sourceUrl,
      viewRevision: show.viewRevision,
      status: 'new',
    });
    return { id, message: 'Thank you. K.X’s review team has your correction.' };
  });
};

const told: Record<CorrectionStatus, string> = {
  new: 'Received. Nobody has looked at it yet.',
  reviewing: 'K.X’s review team is checking your correction.',
  resolved: 'Resolved. The listing was checked against your correction.',
  closed: 'Closed without a change to the listing.',
};

const forReview = (town: Town, show: ShowRecord): CorrectionForReview[] =>
  [...town.corrections.values()]
    .filter((correction) => correction.show === show.id && ['new', 'reviewing'].includes(correction.status))
    .map(({ id, field, body, viewRevision, status }) => ({
      id,
      field,
      body,
      olderRevision: viewRevision < show.viewRevision,
      status,
    }));

export const routes = new Hono<Env>()
  .post('/entry/shows/:id/corrections', async (call) =>
    call.json(await receive(call, openShow(call.var.town, call.req.param('id')))),
  )
  .get('/entry/shows/:id/corrections/:receipt', (call) => {
    const { id, receipt } = call.req.param();
    const correction = call.var.town.corrections.get(receipt);
    if (correction?.show !== id) return refuse(404, 'This receipt is not known.');
    return call.json({ message: told[correction.status] } satisfies Told);
  })
  .post('/events/:id/corrections', async (call) => {
    const show = memberShow(call.var.town, member(call), call.req.param('id'));
    return call.json(await receive(call, show));
  })
  .get('/events/:id/correction-review', (call) =>
    call.json({ items: forReview(call.var.town, editableShow(call)) } satisfies CorrectionsForReview),
  )
  .post('/events/:id/correction-review/:receipt', async (call) => {
    const show = editableShow(call);
    const correction = call.var.town.corrections.get(call.req.param('receipt'));
    if (correction?.show !== show.id) return refuse(404, 'This correction is not known.');
    const { status, action } = await body(call);
    if (status !== correction.status) return refuse(409, 'Somebody else has reviewed this correction meanwhile.');
    correction.status = oneOf(['reviewing', 'resolved', 'closed'], action, 'Choose a review status.');
    return call.json({ status: correction.status, message: 'Receipt updated.' } satisfies CorrectionReviewed);
  });
