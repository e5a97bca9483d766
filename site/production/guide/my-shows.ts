/** "My shows": the shows of a promoter, each with its current step. */

import { path } from '../../kit/answers.ts';
import { input } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { showStamp } from '../../kit/parts/meanings.ts';
import { pager } from '../../kit/parts/pager.ts';
import { searchBar } from '../../kit/parts/search-bar.ts';
import { actions, cards, deskHead, emptyLine, linkButton, workSpace } from '../../kit/parts.ts';
import { queryOf } from '../../kit/return-links.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { MyShowsView } from '../../records/production-records.ts';
import { phaseShowLabels } from '../shared/phase-rules.ts';
import './my-shows.css';

/**
 * Draws one show. Labelled show states are treated as history, except for a past show whose
 * closeout still needs this person.
 */
const card = (show: MyShowsView['shows'][number]): Markup => {
  const { event, showState, next, passed, progress } = show;
  const label = phaseShowLabels[showState];
  // Needs all three: the show is past, the next phase is `postshow`, and action is needed. It
  // brings back the next step, which a labelled state would otherwise hide.
  const isCloseout = showState === 'past' && next?.id === 'postshow' && show.needsAction;
  // Closeout is tested first because a past show can have a label as well, and would then be
  // offered only its history. An unlabelled state means the phases are still in progress.
  const way = isCloseout ? 'Continue closeout' : label ? 'View phase history' : 'Continue phases';
  // The next step, if there is one, is also the target of the first link: with `promo` next it
  // ends in `/promo`, otherwise it opens the production without a phase. A show without a next
  // step reads as finished, but only where this block is drawn at all.
  return html`<article class="panel stack my-show" data-id="${event.id}">
    <header>
      <p class="eyebrow">${dayLabel(event.date, { empty: 'Not set' })} / ${eventLocalTimeLabel(event.timeZone)}</p>
      <h2>${event.title}</h2>
      ${label && showStamp(showState, label)}
    </header>
    <div>
      <p>${event.venue || 'Venue not confirmed'}</p>
      <p>${show.visibility}</p>
      <p>Owner: ${show.owner?.name || 'Not assigned'}</p>
      <p>${passed} / 9 phases passed · ${progress.done} / ${progress.total} requirements ready</p>
    </div>
    ${
      (!label || isCloseout) &&
      html`<div>${
        next
          ? html`<p><strong>${next.number}. ${next.title}</strong></p><p>${next.action}</p><p>Next: ${next.actor}</p>`
          : html`<p>All nine phases passed.</p>`
      }</div>`
    }
    ${actions([
      linkButton(path`#/production/${event.id}` + (next ? `/${next.id}` : ''), way, { small: true }),
      linkButton(path`#/work/show/${event.id}/sheet`, 'Show Sheet', { small: true }),
    ])}
  </article>`;
};

/**
 * Draws the page of shows with its search, its filter and its pager. The shows arrive already
 * chosen; nothing is filtered here.
 */
export const dashboardMarkup = ({ shows, canStart, q, page, more }: MyShowsView): Markup => {
  const { hash } = location;
  // The search text comes with the view, but the tick is read from the address, so it matches the
  // link that was opened. Only the value `1` counts as ticked.
  const wantsAction = queryOf(hash).get('attention') === '1';
  // An active search or filter may be the reason for an empty list, so the invitation to create a
  // draft appears only without either.
  const none =
    q || wantsAction
      ? 'No assigned shows match these filters.'
      : 'No assigned shows yet. Create a private draft to start a proposal.';
  // The pager receives the current hash, which carries the search and the filter.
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
    shows.length ? cards(shows.map(card)) : emptyLine(none),
    pager({ hash, page, more, next: 'More shows' }),
  ]);
};
