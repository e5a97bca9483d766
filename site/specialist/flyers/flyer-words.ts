/** Texts for amounts, deadlines and stages on the flyer pages, and the layout of their forms. */
import { path } from '../../kit/answers.ts';
import { area } from '../../kit/forms/form-controls.ts';
import { moneyLabel } from '../../kit/forms/money.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { actionForms } from '../../kit/parts/action-forms.ts';
import { cluster, linkButton, stamp, tabs } from '../../kit/parts.ts';
import { returnFrom, scopedReturn, type WayBack } from '../../kit/return-links.ts';
import { instantLabel } from '../../kit/time/labels.ts';
import { payoutLabel } from '../../money/shared/payout-terms.ts';
import { taskStatusName } from '../../production/shared/task-words.ts';
import type { FlyerRights, FlyerRow, LegacyTerms, TermsAnswer } from '../../records/flyer-records.ts';
import { personLabel } from '../shared/desk-words.ts';
import { currentDelivery } from './flyer-rules.ts';

export const base = '/workspace/flyers';
export const boardPath = '#/work/flyers/board';
export const toBoard: WayBack = { href: boardPath, label: 'Back to open commissions' };

/**
 * Without a zone the label is left to `instantLabel`, so callers that know the show pass its zone.
 * A missing instant reads "Unconfirmed".
 */
export const when = (instant: string | undefined, zone?: string): string =>
  instantLabel(instant, { zone, empty: 'Unconfirmed' });

/**
 * The loose `== null` catches missing terms as well as an unset fee, while a fee of 0 goes on and
 * is shown as an amount. Fees are counted in hundredths: 12550 without a three-letter currency
 * code reads "125.50 · currency unconfirmed".
 */
export const amountOf = (terms?: TermsAnswer | LegacyTerms): string => {
  if (terms?.fee == null) return 'Fee unconfirmed';
  const { fee, currency } = terms;
  if (!/^[a-z]{3}$/i.test(currency ?? '')) return `${(fee / 100).toFixed(2)} · currency unconfirmed`;
  // `payoutLabel` takes the amount as `expectedPayout` and `payoutCurrency`, so an hourly fee is
  // handed over under those names. Other bases are labelled as flat.
  return terms.payoutBasis === 'hourly'
    ? payoutLabel({ ...terms, expectedPayout: fee, payoutCurrency: currency })
    : `${moneyLabel(fee, { currency })} flat`;
};

/**
 * The legacy terms count only while the commission has no terms of its own. The two are not merged
 * field by field.
 */
export const termsOf = ({ commission, legacyTerms }: FlyerRow) => commission?.terms ?? legacyTerms;

/**
 * `||` instead of `??`, because `wholeTerms` fills a missing time zone with an empty string, which
 * must also fall back to the zone of the show.
 */
export const zoneOf = (job: FlyerRow): string => termsOf(job)?.timeZone || job.event.timeZone;

/**
 * The deadline of the current claim on an open commission goes before the one in the terms, and
 * the legacy date comes last. Empty strings are skipped like missing values, since completed terms
 * hold '' for an unknown date.
 */
export const draftDueOf = (job: FlyerRow): string | undefined =>
  job.open?.current?.deadline || termsOf(job)?.draftDue || job.legacyTerms?.due;

export const ownerOf = ({ reviewer }: FlyerRow): string => (reviewer ? personLabel(reviewer) : 'Unconfirmed');

const statusStamp = (job: FlyerRow): Markup => {
  const { status, commission, deliveries } = job;
  // Falls back to the last delivery in the list if the commission names none, or names one that is
  // not in the list.
  const submitted = deliveries.find(({ id }) => id === commission?.submittedDeliveryId) ?? deliveries.at(-1);
  // These words replace the general status name only where the deliveries say more. With
  // `final_ready` and no current delivery the entry is undefined, so the stamp shows the name from
  // `taskStatusName` and does not claim "Delivered".
  const words: Record<string, string | undefined> = {
    draft_submitted: submitted?.stage === 'final' ? 'Final submitted' : 'Draft submitted',
    final_ready: currentDelivery(job) && 'Delivered',
  };
  return stamp(status, words[status] || taskStatusName(status) || 'unconfirmed');
};

/**
 * Undefined without a publication, which lets `stageSummary` put its "Not published" stamp in the
 * same place.
 */
const publicationStamp = ({ commission }: FlyerRow): Markup | undefined =>
  commission?.publication && stamp('published', `Publication recorded · v${commission.publication.version}`);

/**
 * Status, handoff and publication are judged separately. A handoff for an earlier version of the
 * terms does not pass `currentDelivery`, so the second stamp goes back to "Not delivered" after
 * the terms change.
 */
export const stageSummary = (job: FlyerRow): Markup => {
  const delivery = currentDelivery(job);
  return cluster([
    statusStamp(job),
    delivery ? stamp('done', `Final handoff · terms v${delivery.termsVersion}`) : stamp('unknown', 'Not delivered'),
    publicationStamp(job) ?? stamp('unknown', 'Not published'),
  ]);
};

/**
 * Gives false for an empty list, so pages can place the result among their parts without a check
 * of their own.
 */
export const waitingOn = (missing: string[]): Value =>
  missing.length > 0 && html`<p class="toned" data-tone="attention">Waiting on K.X: ${missing.join(', ')}</p>`;

const reviewPath = '#/work/flyers?scope=manage';

export const mayReview = ({ manage, canManage, canReview }: FlyerRights): boolean =>
  Boolean(manage || canManage || canReview);

/**
 * `current` is compared with the visible label, so callers must pass the exact text, such as
 * "Commission review". With the default '' no tab is marked. The Show Sheet needs both an event id
 * and `manage`; its address with an empty id is built but not offered.
 */
export const flyerNavigation = (rights: FlyerRights & { event?: { id?: string } }, current = ''): Markup => {
  const { manage, event } = rights;
  const ways = [
    ['#/work/home', 'My work', true],
    ['#/work/flyers', 'My flyers', true],
    [boardPath, 'Open commissions', true],
    [reviewPath, 'Commission review', mayReview(rights)],
    [path`#/work/show/${event?.id ?? ''}/sheet`, 'Show Sheet', event?.id && manage],
  ] as const;
  const items = ways.flatMap(([href, label, offered]) => (offered ? { href, label, current: label === current } : []));
  return tabs('Flyer work', items, { level: 2, attributes: html`data-specialist-nav` });
};

/** The link to the page on which an assignment without a commission is done. */
export const olderWorkflow = (id: string): Markup =>
  linkButton(path`#/work/task/${id}`, 'Use existing assignment workflow');

/** The list that a page was opened from. */
export const listReturn = (hash: string): string =>
  scopedReturn(returnFrom(hash), '#/work/flyers', '#/work/flyer-assignments');

/**
 * The pattern matches `scope=manage` only as a whole parameter: `?scope=manage&page=2` leads back
 * to the commissions, `?scope=managed` to My flyers.
 */
export const backToList = (hash: string): WayBack => {
  const href = listReturn(hash) || '#/work/flyers';
  return { href, label: /[?&]scope=manage(&|$)/.test(href) ? 'Back to commissions' : 'Back to My flyers' };
};

export const noteField = (label: string, longest: number, { name = 'note', required = true } = {}): Markup =>
  area(name, label, '', html`maxlength="${longest}" rows="3" ${required && html`required`}`);

export const actionForm = actionForms('flyer');
export const boardForm = actionForms('open');
