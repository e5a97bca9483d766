/** A month of crew work: the open shifts (coverage), or shifts and task deadlines (workload). */
import { monthDays, shiftMonth } from '../../crew/shared/workspace-calendar.ts';
import { input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { monthGrid } from '../../kit/parts/month-grid.ts';
import { actions, button, cluster, dotted, emptyLine, iconButton } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { CrewMonthEntry, CrewMonthView } from '../../records/open-work-records.ts';
import { crewRoleMarkup, crewRoleName } from '../shared/crew-roles.ts';
import './crew-month.css';

/**
 * `type` stands on an entry and `key` in the legend; both use the same tone.
 */
const kinds = {
  open: { type: 'Open shift', key: 'Available shift', tone: 'attention' },
  shift: { type: 'Shift', key: 'Crew shift', tone: 'good' },
  task: { type: 'Due', key: 'Task due', tone: 'waiting' },
};

const hrefOf = ({ id, path, canOffer }: CrewMonthEntry): string => {
  // Comes first, as such a path may begin with `#` too: `#/desk` with id `s` becomes
  // `#/desk/shift-s`.
  if (canOffer) return `${path}/shift-${encodeURIComponent(id)}`;
  // A path without `#` goes behind the id: `a b` and `/crew` give `#/staff-show/a%20b/crew`.
  return path.startsWith('#') ? path : `#/staff-show/${encodeURIComponent(id)}${path}`;
};

const entryMarkup = (entry: CrewMonthEntry, isCoverage: boolean): Markup => {
  const { id, kind, label, show, owner, detail, path, interested } = entry;
  // Coverage shows an entry as an open shift whatever its kind; in workload, what isn't a shift is
  // a task.
  const { type, tone } = kinds[isCoverage ? 'open' : kind === 'shift' ? 'shift' : 'task'];
  const isRole = isCoverage || kind === 'shift';
  // The text that the search goes through, with the role by its shown name: a door shift of Bea
  // Ortiz at Exit Sign gives `door exit sign bea ortiz`. A task's label is its own title, so it
  // isn't looked up as a role.
  const words = [isRole ? crewRoleName(label) : label, show, owner].join(' ').toLowerCase();
  // This one path gets a button in place of a link. Its attributes carry the id and whether a
  // press withdraws, which `showInterest` in crew-calendars.ts reads.
  const control =
    isCoverage && path === '#/work/partners/roles'
      ? button(interested ? 'Withdraw interest' : 'I’m interested', {
          kind: 'text',
          attributes: html`data-crew-interest="${id}" data-withdraw="${String(interested)}"`,
        })
      : html`<a href="${hrefOf(entry)}">${isCoverage ? 'View shift' : 'Open'}</a>`;
  return html`<div class="day-item crew-cal-item" data-crew-entry="${words}" data-kind="${kind}" data-tone="${tone}">
    <small>${type}</small>
    <strong>${isRole ? crewRoleMarkup(label) : label}</strong>
    <small>${show}</small>
    ${(owner || detail) && html`<small>${dotted(owner, clockText(detail))}</small>`}
    ${control}
  </div>`;
};

/**
 * Coverage is filtered by role, workload by scope and text, and the scope is offered just to those
 * who can see everyone's work. crew-calendars.ts listens for these controls by their data
 * attributes.
 */
const choices = ({ roles, role, canSeeAll, all }: CrewMonthView, isCoverage: boolean): Value =>
  isCoverage
    ? selectField('role', 'Role', [['', 'All roles'], ...roles.map((key) => [key, crewRoleName(key)] as const)], role, {
        attributes: html`data-crew-role`,
      })
    : [
        canSeeAll &&
          selectField(
            'scope',
            'Workload',
            Object.entries({ '': 'My work', all: 'Everyone’s work' }),
            all ? 'all' : '',
            {
              attributes: html`data-workload-scope`,
            },
          ),
        input('q', 'Find work', '', 'search', html`placeholder="Show, task or person" data-crew-calendar-query`),
      ];

export const crewMonth = (view: CrewMonthView, month: string, mode: string): Markup => {
  const isCoverage = mode === 'coverage';
  const title = dayLabel(`${month}-01`, { as: 'March 2027' });
  const to = (other: string) => ({ attributes: html`data-crew-month="${other}"` });
  // Entries are looked up by the dates of the grid, so one for a day outside it isn't drawn.
  // Within a day they keep the order of the view.
  const byDay = Map.groupBy(view.entries, ({ day }) => day);
  // Days of neighbouring months are marked `outside`. `data-has-work` starts with the same meaning
  // that `find` later gives it, a day with an entry to show.
  const days = monthDays(month).map((date) => ({
    date,
    outside: !date.startsWith(month),
    named: true,
    head: html`<time class="day-mark" datetime="${date}"><span>${dayLabel(date, { as: 'Fri, Mar 5' })}</span> <b>${Number(date.slice(8))}</b></time>`,
    items: byDay.get(date)?.map((entry) => entryMarkup(entry, isCoverage)),
    attributes: html`data-crew-calendar-day ${byDay.has(date) && html`data-has-work`}`,
  }));
  // The legend names just the kinds that this calendar can show.
  const key = (isCoverage ? (['open'] as const) : (['shift', 'task'] as const)).map(
    (kind) => html`<li data-kind="${kind}" data-tone="${kinds[kind].tone}">${kinds[kind].key}</li>`,
  );
  // The order of the month buttons matters: after a press in the footer, crew-calendars.ts focuses
  // the second one. The empty line is in the markup even when there are entries, then hidden,
  // because a search without a match has to reveal it.
  return html`<section class="stack crew-month" aria-label="${isCoverage ? 'Coverage calendar' : 'Workload calendar'}">
    <div class="crew-month-tools">
      ${cluster([
        iconButton('‹', 'Previous month', to(shiftMonth(month, -1))),
        html`<h2>${title}</h2>`,
        iconButton('›', 'Next month', to(shiftMonth(month, 1))),
        button('Today', to(view.today.slice(0, 7))),
      ])}
      ${input('month', 'Jump to month', month, 'month', html`data-crew-month-input`)}
      ${choices(view, isCoverage)}
    </div>
    <ul class="crew-month-key">${key}</ul>
    ${monthGrid(days, { label: title, today: view.today, listUpTo: 820 })}
    ${emptyLine(isCoverage ? 'No available shifts this month.' : 'No shifts or task deadlines this month.', {
      attributes: html`data-crew-cal-empty ${view.entries.length > 0 && html`hidden`}`,
    })}
    ${actions(
      button(html`Next month <span aria-hidden="true">→</span>`, {
        attributes: html`data-crew-month="${shiftMonth(month, 1)}" data-crew-calendar-footer`,
      }),
    )}
  </section>`;
};
