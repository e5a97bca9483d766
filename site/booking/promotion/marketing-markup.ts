/** Shared markup for the pages of promotion. */
import { path } from '../../kit/answers.ts';
import { area } from '../../kit/forms/form-controls.ts';
import { html, type Markup, nothing, spaced, type Value } from '../../kit/markup.ts';
import { outsideLink } from '../../kit/outside-link.ts';
import { actionForms } from '../../kit/parts/action-forms.ts';
import { pager } from '../../kit/parts/pager.ts';
import { badge, deskHead, dotted, facts, fold, recordList, recordRow } from '../../kit/parts.ts';
import type { WayBack } from '../../kit/return-links.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { dayLabel, deviceLabel } from '../../kit/time/labels.ts';
import { capitalised } from '../../kit/words.ts';
import type { Paged, PromoItem } from '../../records/promotion-records.ts';
import { isOutdated, promoMeaning } from '../shared/promo-states.ts';
import './promotion.css';

/**
 * Holds the addresses, ways back, headings and item rows that the pages of promotion share. The
 * addresses build on each other, starting from `home`, and variable parts go through `path`.
 * `home` must stay in step with the server root `/workspace/marketing`, because marketing-forms.ts
 * gets the address of a new record by swapping `/workspace` for `#/work`. Item rows are put
 * together from the badges, lines and links defined here.
 */
export const home = '#/work/marketing';

export const showHref = (show: string): string => home + path`/show/${show}`;

export const backToPromotion: WayBack = { href: home, label: 'Back to Promotion' };

export const backToShow = (show: string): WayBack => ({ href: showHref(show), label: 'Back to Show promotion' });

export const kitsHref = (band: string): string => home + path`/artist/${band}`;

export const backToKits = (band: string): WayBack => ({ href: kitsHref(band), label: 'Back to Promo kits' });

export const storiesHref = `${home}/editorial`;

export const backToStories: WayBack = { href: storiesHref, label: 'Back to Editorial' };

/**
 * An item lives below its show: eventId a and id b give `#/work/marketing/show/a/item/b`.
 */
export const itemHref = ({ eventId, id }: Pick<PromoItem, 'eventId' | 'id'>): string =>
  showHref(eventId) + path`/item/${id}`;

/**
 * An empty value becomes plain text, so no link without a target is drawn.
 */
export const safeLink = (value: string): Value => (value ? outsideLink(value) : 'Not recorded');

/**
 * An HTML parser drops one newline directly after `<pre>`. The added newline is the one that gets
 * dropped, so a blank first line in the copy survives.
 */
export const captionText = (copy: string): Markup => html`<pre class="marketing-copy">${'\n'}${copy}</pre>`;

/**
 * All parts are optional. Without `back` the heading leads to the promotion overview, and without
 * `show` the line has neither date nor time zone.
 */
interface Heading {
  back?: WayBack;
  show?: { date: string; timeZone: string };
  ways?: Value;
  actions?: Value;
}

/**
 * `deviceLabel` gets no zone here, so the line names the show's own zone separately, or says that
 * none is recorded. `ways` and `actions` pass through `head` unchanged.
 */
export const heading = (title: string, { back = backToPromotion, show, ...head }: Heading = {}): Markup =>
  deskHead({
    ...head,
    title,
    back,
    eyebrow: 'Crew HQ / Promotion',
    line: dotted(
      show && deviceLabel(show.date),
      show && (show.timeZone ? eventLocalTimeLabel(show.timeZone) : 'Time zone not recorded'),
      'Copy or download the materials to share them.',
    ),
  });

/* ---- Forms ---- */

export const textArea = (name: string, label: string, value = '', extra = nothing): Markup =>
  area(name, label, value, html`maxlength="${name === 'copy' ? 6000 : 15_000}" ${extra}`);

export const form = actionForms('marketing');

export const paging = (list: Paged<unknown>, hash: string): Markup =>
  pager({
    hash,
    page: list.page,
    more: list.more,
    next: 'More items',
    label: 'More promotion records',
    line: `${list.total} items / page ${list.page}`,
  });

/* ---- Items ---- */

export const itemBadges = (item: PromoItem): Value => [
  badge(item.state, item.label, promoMeaning(item.state)),
  isOutdated(item) && badge('warning', 'Review changed facts / artwork'),
];

/**
 * Gives exactly two lines. An empty `calendarTime` also falls back to the due date, since `||` is
 * used and not `??`.
 */
export const itemLines = ({ event, channel, owner, calendarTime, due }: PromoItem): string[] => [
  `${event.title} / ${channel}`,
  `${owner?.name ?? 'Not assigned'} / ${calendarTime || deviceLabel(due)}`,
];

/**
 * The row shows state and timing, and the fold holds the rest. The scheduled time is labelled in
 * the event's zone, unlike the due date in `itemLines`, which is given no zone. Missing people and
 * assets get a wording of their own, so a gap reads as a known fact.
 */
const itemCard = (item: PromoItem): Markup => {
  const { title, purpose, asset, author, approver, scheduledAt, event, proof, evidence } = item;
  return recordRow({
    title,
    href: itemHref(item),
    line: itemLines(item),
    attributes: html`data-key="${item.id}"`,
    stamp: itemBadges(item),
    more: fold(
      'Purpose, asset & evidence',
      facts([
        ['Purpose', capitalised(spaced(purpose))],
        ['Asset', asset ? `${asset.format} / ${asset.versionLabel || 'Current version'}` : 'Not selected'],
        ['Author', `${author?.name ?? 'Legacy / not recorded'} / approver: ${approver?.name ?? 'Not approved'}`],
        ['Scheduled', deviceLabel(scheduledAt, event.timeZone)],
        ['Publication link', safeLink(proof)],
        ['Evidence', evidence && html`<span class="as-typed">${evidence}</span>`],
      ]),
    ),
  });
};

/**
 * `empty` is the text for a list without items; by default it is blank.
 */
export const itemList = (items: PromoItem[], empty = ''): Markup => recordList(items.map(itemCard), { empty });

/**
 * A show without a date reads like 'Title / Not recorded'.
 */
export const datedTitle = ({ title, date }: { title: string; date: string }): string =>
  `${title} / ${dayLabel(date, { empty: 'Not recorded' })}`;
