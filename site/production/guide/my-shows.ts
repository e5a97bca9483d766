/** "My shows": a promoter's assigned shows, each with the step that it stands at. */

import { path } from '../../kit/answers.ts';
import { input } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { type DatedRow, datedShows } from '../../kit/parts/dated-shows.ts';
import { showStamp } from '../../kit/parts/meanings.ts';
import { pager } from '../../kit/parts/pager.ts';
import { searchBar } from '../../kit/parts/search-bar.ts';
import { deskHead, fold, hint, linkButton, workSpace } from '../../kit/parts.ts';
import { queryOf } from '../../kit/return-links.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import type { MyShowsView } from '../../records/production-records.ts';
import { phaseHistoryLocked, phaseShowLabels } from '../shared/phase-rules.ts';
import './my-shows.css';

const rowOf = (show: MyShowsView['shows'][number], canStart: boolean): DatedRow => {
  const { event, showState, next, passed, progress } = show;
  const label = phaseShowLabels[showState];
  const isCloseout = showState === 'past' && next?.id === 'postshow' && show.needsAction;
  const step = next
    ? html`<strong>${next.number}. ${next.title}</strong> ${next.action}`
    : html`<strong>All nine phases passed.</strong>`;
  const readiness = `${passed} / 9 phases passed · ${progress.done} / ${progress.total} requirements ready`;
  return {
    className: phaseHistoryLocked(show) ? 'my-show called-off' : 'my-show',
    attributes: html`data-id="${event.id}"`,
    title: event.title,
    date: event.date,
    line: event.venue || 'Venue not confirmed',
    open: [
      (!label || isCloseout) && html`<span class="my-show-next">${step}</span>`,
      html`<span class="meter"><progress value="${progress.done}" max="${progress.total || 1}" aria-label="${readiness}"></progress></span>`,
    ],
    stamp: label && showStamp(showState, label),
    actions: [
      showState === 'past' &&
        canStart &&
        linkButton(path`#/work/new-show?template=${event.id}`, 'Reuse for a new show', { kind: 'text', small: true }),
      linkButton(path`#/work/show/${event.id}/sheet`, 'Show Sheet', { kind: 'text', small: true }),
    ],
    way: [
      path`#/production/${event.id}` + (next ? `/${next.id}` : ''),
      isCloseout ? 'Continue closeout' : label ? 'View phase history' : 'Continue phases',
    ],
    more: fold('Details', [
      hint(readiness),
      next && hint(`Next: ${next.actor}`),
      hint(`Owner: ${show.owner?.name || 'Not assigned'}`),
      hint(show.visibility),
      hint(eventLocalTimeLabel(event.timeZone)),
    ]),
  };
};

export const dashboardMarkup = ({ shows, canStart, q, page, more }: MyShowsView): Markup => {
  const { hash } = location;
  const wantsAction = queryOf(hash).get('attention') === '1';
  const none =
    q || wantsAction
      ? 'No assigned shows match these filters.'
      : 'No assigned shows yet. Create a private draft to start a proposal.';
  return workSpace([
    deskHead({
      title: 'My shows',
      actions: canStart && linkButton('#/work/new-show', 'Create private draft', { kind: 'primary' }),
    }),
    searchBar({
      search: input('q', 'Find an assigned show', q, 'search', html`maxlength="200"`),
      filters: html`<label class="checkbox-line"><input type="checkbox" name="attention" ${wantsAction && html`checked`}>Needs my action</label>`,
      apply: 'Search shows',
      attributes: html`data-phase-dashboard`,
    }),
    datedShows(
      shows.map((show) => rowOf(show, canStart)),
      { empty: none, unfolded: Boolean(q) || wantsAction },
    ),
    !shows.length && !canStart && linkButton('#/work/opportunities', 'Open work'),
    pager({ hash, page, more, next: 'More shows' }),
  ]);
};
