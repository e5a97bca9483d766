/** One item of My Work, and the notices that stand where there is none. */
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { dueWords, isPastDue } from '../../kit/parts/due-words.ts';
import { factLine } from '../../kit/parts/fact-columns.ts';
import { actions, hint, linkButton, recordList, recordRow } from '../../kit/parts.ts';
import { withReturn } from '../../kit/return-links.ts';
import { clockText, eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { sceneZone } from '../../kit/time/scene-clock.ts';
import type { MyWorkItem } from '../../records/my-work-records.ts';
import { dateLabel, stateBadge } from '../shared/work-tools.ts';

export type Way = readonly [href: string, label: string] | false | undefined;

export const ways = (list: readonly Way[], small = false): Markup =>
  actions(list.map((way) => way && linkButton(way[0], way[1], { small })));

export const notice = (title: string, text: Value, ...list: Way[]): Markup =>
  html`<div class="stack tight my-work-notice"><h3>${title}</h3>${hint(text)}${list.some(Boolean) && ways(list)}</div>`;

/** A shift's page leads back to this very view. */
export const assignmentLink = ({ href, source }: MyWorkItem, here: string): string =>
  source === 'shift' ? withReturn(href, here) : href;

export const roleWords = ({ roles }: MyWorkItem): string => roles.map(spaced).join(' / ');

/** What an item is known by, and what is said beside it: "Door shift" says little where one has three. */
export const namesOf = ({ source, title, event }: MyWorkItem): [name: string, beside: string] => {
  const show = event.title === title ? '' : event.title;
  return source === 'shift' && show ? [show, title] : [title, show];
};

/** What is finished is not late any more, and history is no warning. Copy that is approved has yet to go out. */
const isDone = ({ group, state, source }: MyWorkItem): boolean =>
  group === 'history' || (state === 'approved' && source !== 'campaign');

export const isOverdue = (item: MyWorkItem): boolean =>
  Boolean(item.due && !isDone(item) && isPastDue(item.due, item.event.timeZone));

const dueLine = (item: MyWorkItem): Value => {
  const { due, event } = item;
  if (!due) return undefined;
  const label = dateLabel(due);
  return isDone(item) ? `Due ${label}` : dueWords(due, { label, zone: event.timeZone });
};

const detail = (words: Value): Value => words && html`<span class="my-work-detail">${words}</span>`;

/** Nobody is told to turn to themselves. */
const contactWords = ({ contact }: MyWorkItem, reader: string): string | false => {
  if (!contact) return 'Contact not assigned · open the brief for help';
  return contact.name !== reader && `Contact: ${contact.name}`;
};

const card = (item: MyWorkItem, here: string, reader: string): Markup => {
  const { key, group, state, event, call, out, source, responsibilities = [] } = item;
  const [name, beside] = namesOf(item);
  const date = dateLabel(item.date || event.date);
  const further = Object.entries({
    'Prepare / complete task': item.volunteerHref,
    'Security & care': item.safetyHref,
    'Technical packet': item.technicalHref,
    'Show sheet': item.sheetHref,
  }).map(([label, href]) => href && linkButton(href, label, { kind: 'text', small: true }));
  const zone =
    call &&
    event.timeZone &&
    html`<span ${event.timeZone === sceneZone && html`hidden`}> · ${eventLocalTimeLabel(event.timeZone)}</span>`;
  const details = [event.venue, contactWords(item, reader), responsibilities.map(spaced).join(' + ')].map(detail);
  return recordRow({
    title: html`<span role="heading" aria-level="3">${name}</span>`,
    line: factLine(
      beside,
      beside ? source !== 'shift' && detail(roleWords(item)) : roleWords(item),
      html`<b>${date}${call && ` · ${clockText(call)}${out ? ` – ${clockText(out)}` : ''}`}</b>${zone}`,
      source === 'band' && !call && 'Call not set yet',
      state === 'accepted' && ['partner', 'shift'].includes(source) && 'Waiting for staff confirmation',
      ...details,
    ),
    due: dueLine(item),
    stamp: stateBadge(state, item.stateLabel, group),
    actions: [further, linkButton(assignmentLink(item, here), item.action, { small: true })],
    attributes: html`data-work-key="${key}"`,
  });
};

/** `reader` is the name of the member whose work it is. */
export const workCards = (items: readonly MyWorkItem[], here: string, reader: string): Markup =>
  recordList(
    items.map((item) => card(item, here, reader)),
    { className: 'my-work-cards whole-rows' },
  );
