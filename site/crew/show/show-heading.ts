/** The title block of a show's workspace, with the facts of the show. */
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { button, dotted, fold } from '../../kit/parts.ts';
import { occurrenceControls } from '../../money/shared/show-occurrence.ts';
import type { DeskShowView } from '../../records/desk-records.ts';
import { dateLabel } from '../shared/desk-markup.ts';
import { priorityName } from '../shared/priorities.ts';
import { eventStates, type StatusFact, statusGroups } from '../shared/state-vocabulary.ts';

/**
 * Exported so that the same two wordings can be used wherever the pin button changes its state.
 */
export const pinLabel = (pinned: boolean): string => (pinned ? 'Unpin show' : 'Pin show');

/**
 * Judges staffing by the labels of the readiness items, as it has no key to go by. An open item
 * labelled "Confirm crew" gives "Needs coverage". When no such item is open the state is "unknown"
 * and not "covered", since that alone does not prove that the crew is complete. Rewording those
 * labels can change this result.
 */
const staffingFact = ({ ready }: DeskShowView): StatusFact =>
  ready.some(({ label, done }) => !done && /crew|staff|coverage/i.test(label))
    ? { domain: 'staffing', state: 'open', label: 'Needs coverage' }
    : { domain: 'staffing', state: 'unknown', label: 'Review crew coverage' };

/** `extras` are for the overview: the next step, and the artwork. */
export const showHeading = (view: DeskShowView, tab: string, extras?: { next: Value; artwork: Value }): Markup => {
  const { show } = view;
  // Built once for both layouts: the sheet tab folds it away, the others show it openly.
  const status = html`${statusGroups([...eventStates(show), staffingFact(view)])}${occurrenceControls(view.occurrence, show.id)}`;
  // The show's id in `data-desk-pin` is the hook for the room's click listener.
  const pin = button(pinLabel(view.pinned), { small: true, attributes: html`data-desk-pin="${show.id}"` });
  // The Show Sheet has a title of its own.
  if (tab === 'sheet')
    return html`<header class="production-show-heading" data-tab="sheet">
      <h1 class="sr-only">${show.title}</h1>
      ${fold(html`Show status<span class="sr-only"> and occurrence</span>`, status)}
      ${pin}
    </header>`;
  return html`<header class="production-show-heading" data-tab="${tab}">
    <div class="stack tight">
      <div class="desk-heading">
        <div class="head-words">
          <p class="eyebrow">Show workspace</p>
          <h1 class="page-heading">${show.title}</h1>
          <p class="head-line">${dotted(dateLabel(show.date), show.venue, priorityName(show.priority))}</p>
        </div>
        ${pin}
      </div>
      ${status}${extras?.next}
    </div>
    ${extras?.artwork}
  </header>`;
};
