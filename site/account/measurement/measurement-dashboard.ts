/** The results of the measurements, in three views that are never added up: `#/work/measurements`. */

import { path } from '../../kit/answers.ts';
import { hiddenField, input, selectField } from '../../kit/forms/form-controls.ts';
import type { Sending } from '../../kit/forms/form-sender.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { button, deskHead, formFrame, formGrid, tabs, wide, workSpace } from '../../kit/parts.ts';
import { withReturn } from '../../kit/return-links.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type { MeasurementDashboard } from '../../records/measurement-records.ts';
import { measuredPeriods } from '../shared/measured-days.ts';
import { communityResults } from './measured-community.ts';
import { showResults } from './measured-show.ts';
import { operatorFacts } from './operator-facts.ts';
import { createOperatorLedger } from './operator-ledger.ts';

const views = ({ tab, productAllowed, full }: MeasurementDashboard): Markup => {
  // Gives a list of one tab or none, so that a view which is not offered spreads into nothing.
  const view = (key: MeasurementDashboard['tab'], label: string, offered = true) =>
    offered ? [{ href: path`#/work/measurements?tab=${key}`, label, current: key === tab }] : [];
  // The last tab leads away from the results. Its address carries the current view as the way
  // back, so a member who came from `shows` returns to `shows`.
  return tabs('Measurement views', [
    ...view('product', 'Product health', Boolean(productAllowed)),
    ...view('shows', 'My show results'),
    ...view('support', 'Support & operator facts', Boolean(full)),
    {
      href: withReturn('#/measurements/preferences', path`#/work/measurements?tab=${tab}`),
      label: 'My measurement choice / feedback',
      attributes: html`class="tab-away"`,
    },
  ]);
};

const cohorts: [string, string][] = [
  ['non_test', 'Accepted non-test accounts / not proven unique humans'],
  ['test', 'Explicitly marked test accounts'],
];

/**
 * The fields show the window the server answered with, not what was asked for, except for From,
 * which is known only from the address. A scene in the address travels on as a hidden field, since
 * `send` builds the new address from the form and would otherwise lose it.
 */
const periodForm = ({ tab, window, cohort }: MeasurementDashboard, query: URLSearchParams): Markup => {
  // Dates written as year-month-day sort as text in the order of time. With a window ending
  // 2026-06-05, a first day of 2026-06-10 is left blank, while 2026-05-20 is kept.
  const first = query.get('from') ?? '';
  return formFrame({
    attributes: html`role="search" data-measure-form="filters"`,
    body: formGrid(
      [
        selectField('days', 'Preset (leave From blank)', measuredPeriods, window.days),
        input('from', 'From (optional override)', first <= window.to ? first : '', 'date'),
        input('to', 'Through', window.to, 'date'),
        query.has('scene') && hiddenField('scene', query.get('scene')),
        tab === 'product' && wide(selectField('cohort', 'Member cohort', cohorts, cohort)),
      ],
      { columns: 3 },
    ),
    actions: button('Apply period', { submit: true }),
  });
};

const draw = (dashboard: MeasurementDashboard, query: URLSearchParams): Markup => {
  const { tab } = dashboard;
  // Returns before the period form is made, because the view of a show takes the dashboard alone.
  if (tab === 'shows') return showResults(dashboard);
  const period = periodForm(dashboard, query);
  return tab === 'support' ? operatorFacts(dashboard, period, query) : communityResults(dashboard, period);
};

export type MeasurementDashboardUI = ReturnType<typeof createMeasurementDashboard>;

export const createMeasurementDashboard = (shell: Pick<ScreenHelpers, 'api' | 'render' | 'toast' | 'go'>) => {
  const { api, go } = shell;
  // The dashboard last fetched. `page` must have run before the filters or the ledger are used,
  // since they read the tab and the scene from here.
  let shown: MeasurementDashboard;

  return {
    async page({ query }: Visit): Promise<Markup> {
      // Assigned only once the answer is there, so a failed load leaves the earlier dashboard in
      // place.
      shown = await api<MeasurementDashboard>(`/measurements/dashboard?${query}`);
      return workSpace(
        [
          deskHead({
            title: 'Measurement',
            line: 'Useful outcomes, separate sources. No combined engagement score or public reliability ranking.',
          }),
          views(shown),
          draw(shown, query),
        ],
        { attributes: html`data-measurement="dashboard"` },
      );
    },

    filters: {
      staysUnsaved: true,
      // The only possible mistake is a first day after the last.
      fieldOf: () => 'from',
      // Nothing is written to the server: applying a period means going to a new address, which
      // holds the whole choice and can be reloaded or linked to.
      send(_, data) {
        const from = String(data.get('from') ?? '');
        const to = String(data.get('to') ?? '');
        // An empty side is not compared, and equal days pass, so a report over a single day is
        // possible. The text comparison relies on the year-month-day form that date fields give.
        if (from && to && from > to) throw new Error('The report cannot end before it starts.');
        // The form has no field for the view, so it is taken from the dashboard on the page.
        const query = new URLSearchParams({ tab: shown.tab });
        // Empty fields are dropped, so clearing From removes it from the address and the preset
        // counts again. Starting from a fresh query also leaves the old `page` behind: a new
        // period need not have as many pages.
        for (const [name, value] of data) if (value) query.set(name, String(value));
        go(`#/work/measurements?${query}`);
      },
    } satisfies Sending<unknown>,

    ...createOperatorLedger(shell, () => shown.scene),
  };
};
