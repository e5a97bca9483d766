/** One item of My Work, and the notices that stand where there is none. */
import { promoMeaning } from '../../booking/shared/promo-states.ts';
import { path } from '../../kit/answers.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { type DatedRow, showsByMonth } from '../../kit/parts/dated-shows.ts';
import { dueWords, isPastDue } from '../../kit/parts/due-words.ts';
import { isGiven } from '../../kit/parts/extras.ts';
import { factLine } from '../../kit/parts/fact-columns.ts';
import { actions, hint, linkButton, recordList, recordRow, section } from '../../kit/parts.ts';
import { withReturn } from '../../kit/return-links.ts';
import { clockText, eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { sceneZone } from '../../kit/time/scene-clock.ts';
import { capitalised } from '../../kit/words.ts';
import type { MyWorkItem, MyWorkView } from '../../records/my-work-records.ts';
import { dateLabel, stateBadge } from '../shared/work-tools.ts';

export type Way = readonly [href: string, label: string] | false | undefined;

export const ways = (list: readonly Way[], small = false): Markup =>
  actions(list.map((way) => way && linkButton(way[0], way[1], { small })));

export const notice = (title: string, text: Value, ...list: Way[]): Markup =>
  html`<div class="stack tight my-work-notice"><h3>${title}</h3>${hint(text)}${list.some(Boolean) && ways(list)}</div>`;

/** What production asks of a band is open from the start, although its answer is kept as a draft. */
const meaningOf = ({ source, state }: MyWorkItem): string => {
  if (source === 'advance' && state === 'draft') return 'open';
  return source === 'campaign' ? promoMeaning(state) : state;
};

/** A shift's page leads back to this very view. */
export const assignmentLink = ({ href, source }: MyWorkItem, here: string): string =>
  source === 'shift' ? withReturn(href, here) : href;

export const roleWords = ({ roles }: MyWorkItem): string => roles.map(spaced).join(' / ');

/** A show that somebody runs, works or plays, and no task for one. */
export const isShow = ({ source }: MyWorkItem): boolean => source === 'show' || source === 'band';

/** What an item is known by, and what is said beside it: "Door shift" says little where one has three. */
export const namesOf = ({ source, title, event }: MyWorkItem): [name: string, beside: string] => {
  const show = event.title === title ? '' : event.title;
  return source === 'shift' && show ? [show, title] : [title, show];
};

/** What is finished is not late any more, and history is no warning. Copy that is approved has yet to go out. */
const isDone = ({ group, state, source }: MyWorkItem): boolean =>
  group === 'history' || (state === 'approved' && source !== 'campaign');

export const deadlineOf = ({ due, replyBy }: MyWorkItem): string | undefined => due || replyBy;

export const isOverdue = (item: MyWorkItem): boolean => {
  const due = deadlineOf(item);
  return Boolean(due && !isDone(item) && isPastDue(due, item.event.timeZone));
};

const dueLine = (item: MyWorkItem): Value => {
  const due = deadlineOf(item);
  if (!due) return undefined;
  const label = dateLabel(due);
  return isDone(item) ? `Due ${label}` : dueWords(due, { label, zone: item.event.timeZone });
};

const detail = (words: Value): Value => words && html`<span class="my-work-detail">${words}</span>`;

/** Nobody is told to turn to themselves. */
const contactWords = ({ contact }: MyWorkItem, reader: string): string | false => {
  if (!contact) return 'Contact not assigned · open the brief for help';
  return contact.name !== reader && `Contact: ${contact.name}`;
};

const furtherWays = (item: MyWorkItem): Value =>
  Object.entries({
    'Prepare / complete task': item.volunteerHref,
    'Security & care': item.safetyHref,
    'Technical packet': item.technicalHref,
    'Show sheet': item.sheetHref,
  }).map(([label, href]) => href && linkButton(href, label, { kind: 'text', small: true }));

const callWords = ({ call, out }: MyWorkItem): string =>
  call ? `${clockText(call)}${out ? ` – ${clockText(out)}` : ''}` : '';

/** What the items of one show may have in common. */
const commonFacts = (item: MyWorkItem, reader: string): string[] =>
  [dateLabel(item.date || item.event.date), item.event.venue, contactWords(item, reader)].filter(
    (words): words is string => Boolean(words),
  );

/** Below the name of its show, a card leaves out what was `said` there. */
const card = (item: MyWorkItem, here: string, reader: string, said?: readonly string[]): Markup => {
  const { key, group, state, event, call, source, responsibilities = [] } = item;
  const [name, beside] = said ? [item.title, ''] : namesOf(item);
  const unsaid = (words: string | false) => words && !said?.includes(words) && words;
  const role = (source !== 'shift' || !(beside || said)) && unsaid(roleWords(item));
  const when = [unsaid(dateLabel(item.date || event.date)), callWords(item)].filter(Boolean).join(' · ');
  const zone =
    call &&
    event.timeZone &&
    html`<span ${event.timeZone === sceneZone && html`hidden`}> · ${eventLocalTimeLabel(event.timeZone)}</span>`;
  const waits = state === 'accepted' && ['partner', 'shift'].includes(source) && 'Waiting for staff confirmation';
  const details = [unsaid(event.venue), unsaid(contactWords(item, reader)), responsibilities.map(spaced).join(' + ')];
  const line = [
    beside,
    beside ? detail(role) : role,
    when && html`<b>${when}</b>${zone}`,
    waits,
    ...details.map(detail),
  ];
  return recordRow({
    // A phone shows no further detail than these.
    className: beside || role || waits ? 'my-work-worded' : '',
    title: html`<span role="heading" aria-level="${said ? 5 : 4}">${name}</span>`,
    line: isGiven(line) && factLine(...line),
    due: dueLine(item),
    stamp: stateBadge(meaningOf(item), item.stateLabel, group),
    actions: [furtherWays(item), linkButton(assignmentLink(item, here), item.action, { small: true })],
    attributes: html`data-work-key="${key}"`,
  });
};

const cardList = (cards: Markup[]): Markup => recordList(cards, { className: 'my-work-cards whole-rows' });

/** A shift is named after its role. */
const roleOf = (item: MyWorkItem): string => (item.source === 'shift' ? '' : capitalised(roleWords(item)));

/** The tasks of one show. Unless most of them have a role to themselves, each role is named once above its tasks. */
const tasksOfShow = (tasks: readonly MyWorkItem[], here: string, reader: string, said: readonly string[]): Value => {
  const list = (some: readonly MyWorkItem[], known: readonly string[]) =>
    cardList(some.map((task) => card(task, here, reader, known)));
  const roles = Map.groupBy(tasks, roleOf);
  if (roles.size > 1 && roles.size * 2 > tasks.length) return list(tasks, said);
  return [...roles].map(([role, some]) => [
    role && html`<p class="my-work-role">${role}</p>`,
    list(some, [...said, ...some.map(roleWords)]),
  ]);
};

/** Tasks by their due date. Where a show has several, each show is named once, with all that they have in common. */
export const taskCards = (items: readonly MyWorkItem[], here: string, reader: string): Value => {
  const shows = Map.groupBy(items, ({ event }) => `${event.title} ${event.date}`);
  if (shows.size === items.length) return cardList(items.map((item) => card(item, here, reader)));
  return [...shows.values()].map((tasks) => {
    const [first = [], ...others] = tasks.map((task) => commonFacts(task, reader));
    const shared = first.filter((words) => others.every((facts) => facts.includes(words)));
    // Whoever has a task from themselves has the same contact for the rest.
    const contacts = tasks.map((task) => contactWords(task, reader)).filter((words) => words !== false);
    const said = new Set(contacts).size === 1 ? [...new Set([...shared, ...contacts])] : shared;
    const [date, venue, ...further] = said.map(capitalised);
    return section(tasks[0]?.event.title, tasksOfShow(tasks, here, reader, said), {
      level: 4,
      line: factLine(date, venue, ...further.map(detail)),
      className: 'my-work-show',
    });
  });
};

type Closeout = MyWorkView['management']['toClose'];

/** Whether this way leads to the closeout of the item's show. */
export const closes = ({ eventId }: MyWorkItem, toClose: Closeout): boolean =>
  toClose?.[0] === path`#/work/closeout/show/${eventId}`;

/** Shows that somebody runs, works or plays, as every desk lists them. */
export const showCards = (
  items: readonly MyWorkItem[],
  { here, reader, toClose }: { here: string; reader: string; toClose: Closeout },
): Value =>
  showsByMonth(
    items.map((item): DatedRow => {
      const { key, source, title, event, state, stateLabel, group, roles, responsibilities = [] } = item;
      const isBand = source === 'band';
      return {
        title: event.title,
        date: item.date || event.date,
        line: factLine(
          isBand && title !== event.title && title,
          event.venue,
          !isBand && !roles.includes('show_lead') && capitalised(roleWords(item)),
          capitalised(responsibilities.join(' + ')),
          isBand && (callWords(item) || 'Call not set yet'),
          detail(contactWords(item, reader)),
        ),
        open:
          closes(item, toClose) && toClose && html`<a href="${toClose[0]}" aria-label="${toClose[1]}">Close out</a>`,
        stamp: !['published', 'confirmed'].includes(state) && stateBadge(state, stateLabel, group),
        aside: furtherWays(item),
        way: [assignmentLink(item, here), item.action],
        attributes: html`data-work-key="${key}"`,
      };
    }),
    4,
  );
