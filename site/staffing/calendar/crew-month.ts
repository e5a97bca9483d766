/** A month of crew work: the open shifts (coverage), or shifts and task deadlines (workload). */
import { addDays, monthDays, shiftMonth } from '../../crew/shared/workspace-calendar.ts';
import { input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { monthGrid } from '../../kit/parts/month-grid.ts';
import { actions, button, cluster, emptyLine, iconButton } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { counted } from '../../kit/words.ts';
import type { CrewMonthEntry, CrewMonthView } from '../../records/open-work-records.ts';
import { crewRoleMark, crewRoleName } from '../shared/crew-roles.ts';
import './crew-month.css';

const kinds = {
  open: { type: '', key: 'Available shift', tone: 'attention', count: (many: number) => `${many} open` },
  shift: { type: 'Shift', key: 'Crew shift', tone: 'good', count: (many: number) => counted(many, 'shift') },
  task: { type: 'Due', key: 'Task due', tone: 'waiting', count: (many: number) => counted(many, 'task') },
};

const hrefOf = ({ id, path, canOffer }: CrewMonthEntry): string => {
  if (canOffer) return `${path}/shift-${encodeURIComponent(id)}`;
  return path.startsWith('#') ? path : `#/staff-show/${encodeURIComponent(id)}${path}`;
};

const roleOf = (role: string): Markup => html`${crewRoleMark(role)}<strong>${crewRoleName(role)}</strong>`;

const openRole = (entry: CrewMonthEntry): Markup => {
  const { id, label, detail, path, interested } = entry;
  const role = html`${roleOf(label)} <small>${clockText(detail)}</small>`;
  if (path !== '#/work/partners/roles')
    return html`<a href="${hrefOf(entry)}">${role}<span class="sr-only"> View shift</span></a>`;
  const interest = button(interested ? 'Withdraw interest' : 'I’m interested', {
    kind: 'text',
    attributes: html`data-crew-interest="${id}" data-withdraw="${String(interested)}"`,
  });
  return html`<div>${role} ${interest}</div>`;
};

const work = (entry: CrewMonthEntry): Markup => {
  const { kind, label, owner } = entry;
  return html`<a href="${hrefOf(entry)}">
    <span class="sr-only">${kinds[kind].type}</span>
    ${kind === 'shift' ? roleOf(label) : html`<strong>${label}</strong>`}
    ${owner && html`<small>${owner}</small>`}
  </a>`;
};

const lines = (entries: readonly CrewMonthEntry[]): Markup =>
  html`<ul>${entries.map((entry) => {
    const { kind, label, show, owner } = entry;
    const words = [kind === 'task' ? label : crewRoleName(label), show, owner].join(' ').toLowerCase();
    return html`<li class="crew-cal-item" data-crew-entry="${words}" data-kind="${kind}">${kind === 'open' ? openRole(entry) : work(entry)}</li>`;
  })}</ul>`;

/** Shifts of the same hours stand together under them. */
const shiftsByHours = (entries: readonly CrewMonthEntry[]): Markup[] =>
  [...Map.groupBy(entries, ({ detail }) => detail)].map(
    ([hours, shifts]) =>
      html`${hours && html`<small class="crew-cal-hours">${clockText(hours)}</small>`}${lines(shifts)}`,
  );

/** How many tasks of a show a day of the grid has room for. */
const mostTasks = 4;

/**
 * What a day holds of one kind stands together under its show. In the list of a narrow window a show folds, and only
 * those of the next days begin open; very many tasks fold in every window. Nobody's own work is folded away.
 */
const showsOf = (entries: readonly CrewMonthEntry[], { today, all }: CrewMonthView): Markup[] =>
  [...Map.groupBy(entries, ({ kind, show }) => `${kind} ${show}`)].map(([key, ofShow]) => {
    const { kind, show, day } = ofShow[0] as CrewMonthEntry;
    const { tone, count } = kinds[kind];
    const folds = ofShow.length > 1 && (all || kind === 'open');
    const hasMany = folds && kind === 'task' && ofShow.length > mostTasks;
    const isSoon = today <= day && day <= addDays(today, 3);
    return html`<div class="day-item crew-cal-show" data-tone="${tone}" ${hasMany && html`data-many`}>
      <strong>${show}</strong>
      ${
        folds &&
        html`<details data-key="${day} ${key}" ${isSoon && !hasMany && html`open`}>
          <summary><strong>${show}</strong> <small>${count(ofShow.length)}</small></summary>
        </details>`
      }
      ${kind === 'shift' ? shiftsByHours(ofShow) : lines(ofShow)}
    </div>`;
  });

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
  const kindOf = ({ kind }: CrewMonthEntry) => (isCoverage ? 'open' : kind === 'shift' ? 'shift' : 'task');
  const entries = view.entries.map((entry): CrewMonthEntry => {
    const kind = kindOf(entry);
    return { ...entry, kind, owner: entry.owner || (kind === 'task' ? 'Unassigned' : '') };
  });
  const byDay = Map.groupBy(entries, ({ day }) => day);
  const days = monthDays(month).map((date) => ({
    date,
    outside: !date.startsWith(month),
    items: showsOf(byDay.get(date) ?? [], view),
    attributes: html`data-crew-calendar-day ${byDay.has(date) && html`data-has-work`}`,
  }));
  const key = (isCoverage ? (['open'] as const) : (['shift', 'task'] as const)).map(
    (kind) => html`<li data-kind="${kind}" data-tone="${kinds[kind].tone}">${kinds[kind].key}</li>`,
  );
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
    ${monthGrid(days, { label: title, today: view.today, listUpTo: 820, foldsPast: true })}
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
