/** Who of the crew is here, and which arrivals still wait on this device. */

import { path } from '../../kit/answers.ts';
import { hiddenField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { button, note, recordList, recordRow, stamp, toned } from '../../kit/parts.ts';
import { morvaneStartInstant } from '../../kit/time/show-clock.ts';
import { crewRoleMark, crewRoleName } from '../../staffing/shared/crew-roles.ts';
import { joined, lines, panel } from '../shared/agency-markup.ts';
import { isLate, lateWords } from '../shared/lateness.ts';
import type { ArrivalQueue } from './arrivals.ts';
import type { ShownDay } from './day-copy.ts';
import { shiftHours } from './day-lines.ts';
import { arrivedMark } from './day-panels.ts';

type CrewRow = ShownDay['crew'][number];

interface Arrivals {
  day: ShownDay;
  show: string;
  arrivals: ArrivalQueue;
  now: number;
  /** The order of the crew is that of this moment. */
  orderedAt: number;
}

/** Until somebody is here, the time since their call; then that by which they missed it. */
const lateBy = ({ event, access }: ShownDay, shift: CrewRow, now: number): number => {
  const { date = event.date, call, status, arrivedAt } = shift;
  const isExpected = access.today && access.canProgress && (arrivedAt || status === 'confirmed');
  const due = isExpected ? morvaneStartInstant(date, call) : undefined;
  const here = arrivedAt ? Math.min(Date.parse(arrivedAt), now) : now;
  return due === undefined ? 0 : here - due;
};

const arrivalAction = ({ day, show, arrivals: queue, now }: Arrivals, shift: CrewRow): Markup | undefined => {
  const { access, event } = day;
  const { id = '', revision, status, mine, arrivedAt } = shift;
  const isQueued = queue.items().some((item) => item.id === id);
  const late = lateBy(day, shift, now);
  const lateness = !isQueued && !mine && isLate(late) && toned('attention', lateWords(late));
  // As high as the button was: the rows below stay where they are.
  if (arrivedAt || queue.isAccepted(id))
    return html`<div class="day-arrival">${lateness}${arrivedMark(arrivedAt)}</div>`;
  if (!(access.today && status === 'confirmed' && (mine || access.canProgress))) return undefined;
  const label = isQueued ? 'Arrival queued' : mine ? 'I’m here' : 'Log arrival';
  return html`<form data-agency-form="${path`/show/${show}/day-progress`}" data-own-post class="day-arrival" data-day-arrival data-key="arrival ${id}">
    ${[hiddenField('type', 'arrival'), hiddenField('id', id), hiddenField('shiftRevision', revision), hiddenField('day', event.date)]}
    ${lateness}
    ${button(label, { submit: true, disabled: isQueued, ...(mine && { kind: 'primary' }) })}
  </form>`;
};

/** The terms in force stand on the row until the worker has agreed to the new ones. */
const newTermsLink = ({ id = '' }: CrewRow, whose: string): Markup =>
  html`<a href="${path`#/work/shifts/${id}`}">New terms wait for ${whose} reply</a>`;

/** The reader's own stand above the whole page. */
export const ownNewTerms = ({ crew }: ShownDay): Markup[] =>
  crew.filter(({ mine, newTerms }) => mine && newTerms).map((shift) => note('warning', newTermsLink(shift, 'your')));

/** Everybody reads their own briefing; of the others', the hours are enough until it is asked for. */
const hoursAndBriefing = (day: ShownDay, shift: CrewRow): Value => {
  const { id, mine, briefing } = shift;
  const hours = shiftHours(day, shift);
  if (mine || !briefing) return joined(hours, briefing);
  return html`<details class="day-told" data-key="told ${id}"><summary>${hours || 'Briefing'}</summary>${briefing}</details>`;
};

/** Whoever came or may be logged as here is known by that: only a confirmed shift can have come. */
const crewRow = (page: Arrivals, shift: CrewRow): Markup => {
  const arrival = arrivalAction(page, shift);
  return recordRow({
    lead: crewRoleMark(shift.role),
    title: joined(shift.name, crewRoleName(shift.role)),
    line: hoursAndBriefing(page.day, shift),
    stamp: !arrival && (shift.newTerms ? stamp('changed', 'New terms') : stamp(shift.status)),
    actions: arrival,
    body: shift.newTerms && !shift.mine && toned('attention', newTermsLink(shift, 'their')),
    attributes: html`data-key="shift ${shift.id}"`,
  });
};

const crewList = (rows: readonly Markup[]): Markup =>
  recordList(rows, { className: 'one-button', empty: 'No visible crew shifts.' });

/** Until the reader has come, their own shift stands under the clock and not among the crew's. */
export const awaitedShifts = ({ crew, access }: ShownDay, queue: ArrivalQueue): CrewRow[] =>
  crew.filter(
    ({ id = '', mine, status, arrivedAt }) =>
      access.today && mine && status === 'confirmed' && !arrivedAt && !queue.isAccepted(id),
  );

export const ownArrival = (page: Arrivals): Markup => {
  const awaited = awaitedShifts(page.day, page.arrivals);
  if (awaited.length) return crewList(awaited.map((shift) => crewRow(page, shift)));
  return nothing;
};

/** Stands where the way to say so stood before. */
export const arrivedLine = ({ crew }: ShownDay): Value => {
  const arrived = crew.filter(({ mine, arrivedAt }) => mine && arrivedAt);
  return (
    arrived.length > 0 &&
    html`<p class="muted">${arrived.map(({ role, arrivedAt }, at) => html`${at > 0 && html`<br>`}You · ${crewRoleName(role)} · ${arrivedMark(arrivedAt)}`)}</p>`
  );
};

/** Whoever comes late keeps their place when they have come: no row moves while arrivals are logged one after the other. */
export const crewPanel = (page: Arrivals): Markup => {
  const { day, arrivals, orderedAt } = page;
  const awaited = awaitedShifts(day, arrivals);
  const lateness = (shift: CrewRow) => Number(isLate(lateBy(day, shift, orderedAt)));
  const rows = day.crew
    .filter((shift) => !awaited.includes(shift))
    .sort((one, other) => lateness(other) - lateness(one))
    .map((shift) => crewRow(page, shift));
  return panel('Crew arrivals', [
    lines(['Show Sheet staffing notes', day.briefing?.staffing]),
    (rows.length > 0 || !awaited.length) && crewList(rows),
  ]);
};

/** Beside a copy it only tells that nothing is lost. */
export const waitingArrivals = ({ crew, offline }: ShownDay, queue: ArrivalQueue): Markup => {
  const items = queue.items();
  if (!items.length) return nothing;
  const title = `${items.length} ${items.length === 1 ? 'arrival' : 'arrivals'} waiting to sync`;
  if (offline) return note('warning', '', { title });
  const press = (label: string, verb: string, id = '') => button(label, { id, attributes: html`data-day="${verb}"` });
  const refused = items.flatMap(({ id, error }) =>
    error
      ? recordRow({
          title: error,
          line: crew.find((shift) => shift.id === id)?.name,
          actions: press('Discard and review current shift', 'discard', id),
        })
      : [],
  );
  return html`<section class="panel stack day-waiting">
    <h2>${title}</h2>
    ${queue.trouble() && html`<p class="muted">${queue.trouble()}</p>`}
    ${recordList(refused)}
    ${press('Retry sync', 'retry')}
  </section>`;
};
