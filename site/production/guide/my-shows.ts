/** "My shows": a promoter's assigned shows, each with the step that it stands at. */
import { path } from '../../kit/answers.ts';
import { input } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { searchBar } from '../../kit/parts/search-bar.ts';
import {
  actions,
  cards,
  deskHead,
  emptyLine,
  hint,
  linkButton,
  meter,
  pager,
  stamp,
  workSpace,
} from '../../kit/parts.ts';
import { queryOf } from '../../kit/return-links.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { MyShowsView } from '../../records/production-records.ts';
import { phaseShowLabels } from '../shared/phase-rules.ts';
import './my-shows.css';

const card = (show: MyShowsView['shows'][number], canStart: boolean): Markup => {
  const { event, showState, next, passed, progress } = show;
  const label = phaseShowLabels[showState];
  const isCloseout = showState === 'past' && next?.id === 'postshow' && show.needsAction;
  const step = next
    ? html`<strong>${next.number}. ${next.title}</strong> <span>${next.action}</span> <small>Next: ${next.actor}</small>`
    : 'All nine phases passed.';
  return html`<article class="panel my-show" data-id="${event.id}">
    <header>
      ${hint(`${dayLabel(event.date, { empty: 'Not set' })} / ${eventLocalTimeLabel(event.timeZone)}`)}
      <h2>${event.title}</h2>
      ${label && stamp(showState, label)}
    </header>
    <div>
      <p>${event.venue || 'Venue not confirmed'}</p>
      ${hint(show.visibility)}${hint(`Owner: ${show.owner?.name || 'Not assigned'}`)}
    </div>
    ${meter({ label: `${passed} / 9 phases passed · ${progress.done} / ${progress.total} requirements ready`, text: '', value: passed, max: 9 })}
    ${(!label || isCloseout) && html`<p class="my-show-next">${step}</p>`}
    ${actions([
      linkButton(
        path`#/production/${event.id}` + (next ? `/${next.id}` : ''),
        isCloseout ? 'Continue closeout' : label ? 'View phase history' : 'Continue phases',
        { small: true },
      ),
      linkButton(path`#/work/show/${event.id}/sheet`, 'Show Sheet', { small: true }),
      showState === 'past' &&
        canStart &&
        linkButton(path`#/work/new-show?template=${event.id}`, 'Reuse for a new show', { small: true }),
    ])}
  </article>`;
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
    shows.length ? cards(shows.map((show) => card(show, canStart))) : emptyLine(none),
    pager({ hash, page, more, next: 'More shows' }),
  ]);
};
