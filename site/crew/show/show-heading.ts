/** The title block of a show's workspace, with what is known of the show. */
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { actions, button, deskHead, dotted, fold, titleOfShow } from '../../kit/parts.ts';
import { occurrenceControls } from '../../money/shared/show-occurrence.ts';
import type { DeskShowView } from '../../records/desk-records.ts';
import { dateLabel } from '../shared/desk-markup.ts';
import { priorityName } from '../shared/priorities.ts';
import { eventStates, type StatusFact, statusGroups } from '../shared/state-vocabulary.ts';

/** A night that is over, or called off, is not prepared any more. */
export const isAhead = ({ show: { date, status }, today }: DeskShowView): boolean =>
  status !== 'cancelled' && !(date && date < today);

export const pinLabel = (pinned: boolean): string => (pinned ? 'Unpin show' : 'Pin show');

const staffingFact = ({ ready }: DeskShowView): StatusFact => {
  const isStaffing = ({ label }: { label: string }) => /crew|staff|coverage/i.test(label);
  const open = ready.find((item) => !item.done && isStaffing(item));
  return open
    ? { domain: 'staffing', state: 'open', label: 'Needs coverage', href: open.href }
    : { domain: 'staffing', state: 'unknown', label: 'Review crew coverage', href: ready.find(isStaffing)?.href };
};

/** Until its night has come, that a show took place cannot be verified. */
export const isVerifiable = ({ occurrence }: DeskShowView): boolean =>
  Boolean(occurrence?.completed || occurrence?.canComplete);

interface HeadingExtras {
  /** What comes next, and the flyer, of the overview. */
  next?: Value;
  artwork?: Value;
  /** The main action of any other tab. */
  action?: Value;
}

/** Tabs that no link in the header is called after bring their own name. */
const unlistedTabs: Readonly<Record<string, string>> = { access: 'Show access', closeout: 'Closeout' };

export const showHeading = (view: DeskShowView, tab: string, extras?: HeadingExtras): Markup => {
  const { show } = view;
  const status = statusGroups([...eventStates(show), ...(isAhead(view) ? [staffingFact(view)] : [])]);
  const occurrence = occurrenceControls(view.occurrence, show.id, { boxed: tab === 'overview' });
  const pin = button(pinLabel(view.pinned), { kind: 'text', attributes: html`data-desk-pin="${show.id}"` });
  const day = dateLabel(show.date);
  const ownName = unlistedTabs[tab];
  const title = ownName ? titleOfShow(show.title ?? '', ownName) : show.title;
  if (tab !== 'overview')
    return html`<header class="production-show-heading stack tight" data-tab="${tab}">
      ${deskHead({ title, show: dotted(day, show.venue), line: priorityName(show.priority), actions: extras?.action })}
      ${fold(html`Show status<span class="sr-only"> and occurrence</span>`, [status, occurrence, actions(pin)])}
    </header>`;
  return html`<header class="production-show-heading" data-tab="${tab}">
    <div class="stack">
      <div class="desk-heading">
        <div class="head-words">
          <p class="sr-only">Show workspace</p>
          <h1 class="page-heading">${show.title}</h1>
          <p class="head-line">${dotted(day, show.venue, priorityName(show.priority))} ${pin}</p>
        </div>
      </div>
      ${status}${extras?.next}${isVerifiable(view) && occurrence}
    </div>
    ${extras?.artwork}
  </header>`;
};
