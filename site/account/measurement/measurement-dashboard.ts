/** What measurement found, in three views that are never added up: `#/work/measurements`. */
import { path } from '../../kit/answers.ts';
import { input, selectField } from '../../kit/forms/form-controls.ts';
import type { Sending } from '../../kit/forms/form-sender.ts';
import { html, type Markup } from '../../kit/markup.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type { MeasurementDashboard } from '../../records/measurement-records.ts';
import { communityResults } from './measured-community.ts';
import { showResults } from './measured-show.ts';
import { operatorFacts } from './operator-facts.ts';
import { createOperatorLedger } from './operator-ledger.ts';
import './measurement.css';

const views = ({ tab, productAllowed, full }: MeasurementDashboard): Markup => {
  const view = (key: MeasurementDashboard['tab'], label: string) =>
    html`<a href="${path`#/work/measurements?tab=${key}`}" ${key === tab && html`aria-current="page"`}>${label}</a>`;
  return html`<nav class="page-tabs" aria-label="Measurement views">${productAllowed && view('product', 'Product health')}${view('shows', 'My show results')}${
    full && view('support', 'Support & operator facts')
  }<a href="#/measurements/preferences">My measurement choice / feedback</a></nav>`;
};

const periodForm = ({ tab, window, cohort }: MeasurementDashboard, query: URLSearchParams): Markup =>
  html`<form class="measure-filters" data-measure-form="filters">
    ${selectField(
      'days',
      'Preset (leave From blank)',
      [7, 28, 90, 366].map((days) => [String(days), `${days} days`]),
      window.days,
    )}${input('from', 'From (optional override)', query.get('from'), 'date')}${input('to', 'Through', window.to, 'date')}${
      tab === 'product' &&
      selectField(
        'cohort',
        'Member cohort',
        [
          ['non_test', 'Accepted non-test accounts / not proven unique humans'],
          ['test', 'Explicitly marked test accounts'],
        ],
        cohort,
      )
    }<button class="pill">Apply period</button></form>`;

const draw = (dashboard: MeasurementDashboard, query: URLSearchParams, sheet: string): Markup => {
  const { tab } = dashboard;
  if (tab === 'shows') return showResults(dashboard, sheet);
  const period = periodForm(dashboard, query);
  return tab === 'support' ? operatorFacts(dashboard, period, query) : communityResults(dashboard, period);
};

export type MeasurementDashboardUI = ReturnType<typeof createMeasurementDashboard>;

export const createMeasurementDashboard = (
  shell: Pick<ScreenHelpers, 'api' | 'render' | 'toast' | 'go' | 'hasPage'>,
) => {
  const { api, go } = shell;
  let shown: MeasurementDashboard;

  return {
    async page({ query }: Visit): Promise<Markup> {
      shown = await api<MeasurementDashboard>(`/measurements/dashboard?${query}`);
      const sheet = shown.show ? path`#/work/show/${shown.show.event.id}/sheet` : '';
      const opens = sheet && (await shell.hasPage(sheet));
      return html`<section class="work-space"><section class="measure" data-measurement="dashboard"><h1>Measurement</h1>
        <p>Useful outcomes, separate sources. No combined engagement score or public reliability ranking.</p>
        ${views(shown)}${draw(shown, query, opens ? sheet : '')}
        <section class="panel measure-panel" data-measure-preview tabindex="-1" hidden></section></section></section>`;
    },

    filters: {
      passing: true,
      send(_, data) {
        const query = new URLSearchParams({ tab: shown.tab });
        for (const [name, value] of data) if (value) query.set(name, String(value));
        go(`#/work/measurements?${query}`);
      },
    } satisfies Sending<unknown>,

    ...createOperatorLedger(shell, () => shown.scene),
  };
};
