/** What the pages of promotion are made of. */
import { path } from '../../kit/answers.ts';
import { area } from '../../kit/forms/form-controls.ts';
import { html, type Markup, nothing, spaced, type Value } from '../../kit/markup.ts';
import { outsideLink } from '../../kit/outside-link.ts';
import { actionForms } from '../../kit/parts/action-forms.ts';
import { pager } from '../../kit/parts/pager.ts';
import { unbroken } from '../../kit/parts/parted.ts';
import { badge, deskHead, dotted, factName, facts, fold, recordList, recordRow, toned } from '../../kit/parts.ts';
import type { WayBack } from '../../kit/return-links.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { dayLabel, deviceLabel } from '../../kit/time/labels.ts';
import { localToday } from '../../kit/time/scene-clock.ts';
import { capitalised } from '../../kit/words.ts';
import type { Paged, PromoItem } from '../../records/promotion-records.ts';
import { isLate, isOutdated, isUnrecorded, promoMeaning } from '../shared/promo-states.ts';
import './promotion.css';

export const home = '#/work/marketing';

export const showHref = (show: string): string => home + path`/show/${show}`;

export const backToPromotion: WayBack = { href: home, label: 'Back to Promotion' };

export const backToShow = (show: string): WayBack => ({ href: showHref(show), label: 'Back to Show promotion' });

export const kitsHref = (band: string): string => home + path`/artist/${band}`;

export const backToKits = (band: string): WayBack => ({ href: kitsHref(band), label: 'Back to Promo kits' });

export const storiesHref = `${home}/editorial`;

export const backToStories: WayBack = { href: storiesHref, label: 'Back to Editorial' };

export const itemHref = ({ eventId, id }: Pick<PromoItem, 'eventId' | 'id'>): string =>
  showHref(eventId) + path`/item/${id}`;

export const safeLink = (value: string): Value => (value ? outsideLink(value) : 'Not recorded');

export const captionText = (copy: string): Markup => html`<pre class="marketing-copy">${'\n'}${copy}</pre>`;

interface Heading {
  back?: WayBack;
  show?: { title: string; date: string; timeZone: string };
  actions?: Value;
}

export const heading = (title: string, { back = backToPromotion, show, actions }: Heading = {}): Markup =>
  deskHead({
    title,
    actions,
    back,
    eyebrow: html`<span class="sr-only">Crew HQ / Promotion</span>`,
    show: show && dotted(show.title, deviceLabel(show.date)),
    line: dotted(
      show && (show.timeZone ? eventLocalTimeLabel(show.timeZone) : 'Time zone not recorded'),
      'Copy or download the materials to share them.',
    ),
  });

/* ---- Forms ---- */

export const textArea = (name: string, label: string, value = '', extra = nothing): Markup =>
  area(name, label, value, html`maxlength="${name === 'copy' ? 6000 : 15_000}" ${extra}`);

export const form = actionForms('marketing');

export const pageLine = ({ total, page }: Paged<unknown>): string => `${total} items / page ${page}`;

export const paging = (list: Paged<unknown>, hash: string): Markup =>
  pager({
    hash,
    page: list.page,
    more: list.more,
    next: 'More items',
    label: 'More promotion records',
    line: pageLine(list),
  });

/* ---- Items ---- */

export const stateBadge = (item: PromoItem): Markup =>
  badge(item.state, item.label, isUnrecorded(item, localToday()) ? 'unverified' : promoMeaning(item.state));

export const changedWarning = (item: PromoItem): string => (isOutdated(item) ? 'Review changed facts / artwork' : '');

const dateOf = ({ calendarTime, due }: PromoItem): string => calendarTime || deviceLabel(due);

/** What the page says above its items, they do not say again. */
interface ItemPlace {
  ofShow?: boolean;
  ofDay?: boolean;
}

/** Under the heading of its day, only the hour is left to say. */
const hourOf = (item: PromoItem): string => {
  const day = dayLabel(item.calendarDate);
  const when = dateOf(item);
  return when.startsWith(day) ? when.slice(`${day}, `.length) : when;
};

interface ItemLines {
  where: string;
  owner: string;
  when: string;
}

export const itemLines = (item: PromoItem, { ofShow, ofDay }: ItemPlace = {}): ItemLines => ({
  where: ofShow ? item.channel : `${item.event.title} / ${item.channel}`,
  owner: item.owner?.name ?? 'Not assigned',
  when: ofDay ? hourOf(item) : dateOf(item),
});

const authorAndApprover = ({ author, approver }: PromoItem, unknown: string): string =>
  `${author?.name ?? unknown} / approver: ${approver?.name ?? 'Not approved'}`;

export const credited = (item: PromoItem, unknown: string): string => `Author: ${authorAndApprover(item, unknown)}`;

/** What an item is for, the artwork that goes with it, and when it is sent. */
export const sourceFacts = ({ purpose, asset, scheduledAt, event }: PromoItem) =>
  [
    ['Purpose', capitalised(spaced(purpose))],
    [factName('Asset'), asset ? `${asset.format} / ${asset.versionLabel || 'Current version'}` : 'Not selected'],
    [factName('Scheduled'), deviceLabel(scheduledAt, event.timeZone)],
  ] as const;

const itemCard = (item: PromoItem, place?: ItemPlace): Markup => {
  const { proof, evidence } = item;
  const [purpose, asset, scheduled] = sourceFacts(item);
  const { where, owner, when } = itemLines(item, place);
  const more = facts([
    purpose,
    asset,
    [factName('Author'), authorAndApprover(item, 'Legacy / not recorded')],
    scheduled,
    ['Publication link', safeLink(proof)],
    ['Evidence', evidence && html`<span class="as-typed">${evidence}</span>`],
  ]);
  return recordRow({
    title: item.title,
    href: itemHref(item),
    line: [
      where,
      isLate(item, localToday())
        ? html`${unbroken(owner)} / ${toned('stopped', unbroken(when ? `Overdue · ${when}` : 'Overdue'))}`
        : // Who sees to it and when stay on one line.
          unbroken(when ? `${owner} / ${when}` : owner),
    ],
    attributes: html`data-key="${item.id}"`,
    stamp: html`${stateBadge(item)} ${changedWarning(item) && badge('warning', changedWarning(item))}`,
    more: fold(html`Details<span class="sr-only">: Purpose, asset & evidence</span>`, more, {
      className: 'marketing-more',
    }),
  });
};

export const itemList = (items: PromoItem[], empty: string, place?: ItemPlace): Markup =>
  recordList(
    items.map((item) => itemCard(item, place)),
    { empty, className: 'titled-rows' },
  );

export const datedTitle = ({ title, date }: { title: string; date: string }): string =>
  `${title} / ${dayLabel(date, { empty: 'Not recorded' })}`;
