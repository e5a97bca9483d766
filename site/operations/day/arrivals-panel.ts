/** Which of the crew are here, and which arrivals are still stored on this device. */

import { path } from '../../kit/answers.ts';
import { hiddenField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { button, note, panel, recordList, recordRow, stamp } from '../../kit/parts.ts';
import { clockRange } from '../../kit/time/clock-display.ts';
import { crewRoleMark, crewRoleName } from '../../staffing/shared/crew-roles.ts';
import { joined, lines } from '../shared/desk-parts.ts';
import type { ArrivalQueue } from './arrivals.ts';
import type { ShownDay } from './day-copy.ts';
import { arrivedMark } from './day-panels.ts';

/**
 * Lists the crew with an arrival mark, a form or nothing beside each shift, combining the day's
 * copy with the arrivals queued on this device.
 */
export const crewPanel = ({ crew, access, event, briefing }: ShownDay, show: string, queue: ArrivalQueue): Markup => {
  // Collected once as a set, since every shift is checked against it.
  const queued = new Set(queue.items().map(({ id }) => id));
  const arrival = ({ id = '', revision, status, mine, arrivedAt }: ShownDay['crew'][number]) => {
    // Comes first, so that an arrival is never offered twice. The queue may know that an arrival
    // was accepted while this copy of the day still has no time for it; the mark is then drawn
    // without one.
    if (arrivedAt || queue.isAccepted(id)) return arrivedMark(arrivedAt);
    // Three conditions must hold: the day is today, the shift is confirmed, and it is the viewer's
    // own or the viewer may record progress for others. Otherwise the row has no action.
    if (!(access.today && status === 'confirmed' && (mine || access.canProgress))) return undefined;
    // Being queued outranks ownership: the viewer's own shift reads 'Arrival queued' once it is
    // stored, and its button is disabled, which prevents a second entry.
    const label = queued.has(id) ? 'Arrival queued' : mine ? 'I’m here' : 'Log arrival';
    // The shift's revision and the day travel with the form, so the request names the state of the
    // shift that the person was looking at.
    return html`<form data-agency-form="${path`/show/${show}/day-progress`}" data-own-post data-day-arrival data-key="arrival ${id}">
      ${[hiddenField('type', 'arrival'), hiddenField('id', id), hiddenField('shiftRevision', revision), hiddenField('day', event.date)]}
      ${button(label, { submit: true, disabled: queued.has(id), ...(mine && { kind: 'primary' }) })}
    </form>`;
  };
  const rows = crew.map((shift) =>
    recordRow({
      lead: crewRoleMark(shift.role),
      title: joined(shift.name, crewRoleName(shift.role)),
      line: joined(clockRange(shift.call, shift.out), shift.briefing),
      stamp: stamp(shift.status),
      actions: arrival(shift),
      attributes: html`data-key="shift ${shift.id}"`,
    }),
  );
  return panel('Crew arrivals', [
    lines(['Show Sheet staffing notes', briefing?.staffing]),
    recordList(rows, { oneButton: true, empty: 'No visible crew shifts.' }),
  ]);
};

/** Beside an offline copy, it only says that nothing is lost. */
export const waitingArrivals = ({ crew, offline }: ShownDay, queue: ArrivalQueue): Markup => {
  const items = queue.items();
  // An empty queue draws nothing at all, not even a heading.
  if (!items.length) return nothing;
  const title = `${items.length} ${items.length === 1 ? 'arrival' : 'arrivals'} waiting to sync`;
  // Returns before the buttons are built, so an offline copy offers neither retry nor discard.
  if (offline) return note('warning', '', { title });
  // The verb goes into data-day and the shift's id becomes the button's id, which ties a discard
  // to its shift. Retry has no id, as it concerns the whole queue.
  const press = (label: string, verb: string, id = '') => button(label, { id, attributes: html`data-day="${verb}"` });
  // Keeps just the entries that came back with an error. With three queued and one refused, the
  // title says '3 arrivals waiting to sync' and a single row is listed. A shift that is no longer
  // in the crew leaves the name out, but its entry can still be discarded.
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
