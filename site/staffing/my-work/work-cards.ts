/** One item of My Work, and the notices for empty lists. */
import { promoMeaning } from '../../booking/shared/promo-states.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { actions, hint, linkButton, recordList, recordRow } from '../../kit/parts.ts';
import { withReturn } from '../../kit/return-links.ts';
import { clockText, eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { capitalised } from '../../kit/words.ts';
import type { MyWorkItem } from '../../records/my-work-records.ts';
import { dateLabel, stateBadge } from '../shared/work-tools.ts';

/**
 * A link that may be absent. False and undefined are allowed so that callers can write a condition
 * in front of the pair.
 */
export type Way = readonly [href: string, label: string] | false | undefined;

export const ways = (list: readonly Way[], small = false): Markup =>
  actions(list.map((way) => way && linkButton(way[0], way[1], { small })));

/**
 * The row of links is left out when none of the ways applies, so the notice does not end in an
 * empty row.
 */
export const notice = (title: string, text: Value, ...list: Way[]): Markup =>
  html`<div class="stack tight"><h3>${title}</h3>${hint(text)}${list.some(Boolean) && ways(list)}</div>`;

/** A shift's page gets this view as its way back. */
export const assignmentLink = ({ href, source }: MyWorkItem, here: string): string =>
  source === 'shift' ? withReturn(href, here) : href;

export const roleWords = ({ roles }: MyWorkItem): string => capitalised(roles.join(' / '));

/** Production's request to a band counts as open from the start, although its answer is stored as a draft. */
const meaningOf = ({ source, state }: MyWorkItem): string => {
  if (source === 'advance' && state === 'draft') return 'open';
  // Campaign states have a vocabulary of their own and are translated first; other sources use
  // their state as it is.
  return source === 'campaign' ? promoMeaning(state) : state;
};

const card = (item: MyWorkItem, here: string): Markup => {
  const { key, group, state, title, event, call, out, due, source, contact, responsibilities = [] } = item;
  // An item's own date goes before the event's, as work may fall on another day than the show.
  const date = dateLabel(item.date || event.date);
  // The order written here is the order of the links. An item without one of these addresses gets
  // no link for it.
  const further = Object.entries({
    'Prepare / complete task': item.volunteerHref,
    'Security & care': item.safetyHref,
    'Technical packet': item.technicalHref,
    'Show sheet': item.sheetHref,
  }).map(([label, href]) => href && linkButton(href, label, { kind: 'text', small: true }));
  // An accepted shift or partner item still waits for staff, and the card says so. An accepted
  // task gets no such line.
  const details = [
    state === 'accepted' && ['partner', 'shift'].includes(source) && 'Waiting for staff confirmation',
    contact ? `Contact: ${contact.name}` : 'Contact not assigned · open the brief for help',
    responsibilities.map(spaced).join(' + '),
  ];
  // The end time is shown only behind a call time: 18:00 and 23:00 give a range, while an end
  // without a call shows neither. The time zone label also needs a call. `data-work-key` lets a
  // card be found by its item.
  return recordRow({
    title: html`<span role="heading" aria-level="3">${title}</span>`,
    line: [
      roleWords(item),
      event.title !== title && event.title,
      event.venue,
      html`<b>${date}${call && ` · ${clockText(call)}${out ? ` – ${clockText(out)}` : ''}`}</b>`,
      call && event.timeZone && eventLocalTimeLabel(event.timeZone),
      ...details,
    ],
    due: due && `Due ${dateLabel(due)}`,
    stamp: stateBadge(meaningOf(item), item.stateLabel, group),
    actions: [further, linkButton(assignmentLink(item, here), item.action, { small: true })],
    attributes: html`data-work-key="${key}"`,
  });
};

/**
 * `here` is passed on so that a shift's link can lead back to this same view.
 */
export const workCards = (items: readonly MyWorkItem[], here: string): Markup =>
  recordList(items.map((item) => card(item, here)));
