/** A city's recorded hours and recurring money, and the form that records one more fact. */
import { measuredPeriods } from '../../account/shared/measured-days.ts';
import { figure, money } from '../../account/shared/operator-amounts.ts';
import { checked, input, longChoice } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { figures } from '../../kit/parts/figures.ts';
import { button, dotted, fold, formGrid, hint, panel, section } from '../../kit/parts.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import type { CityReport } from '../../records/city-records.ts';
import { cityForm, intentButton, inWords, line, passage } from './city-parts.ts';

/**
 * Shows a city's measured hours and recurring money for a chosen window, and offers a form for
 * adding an actual fact. `reportPage` formats figures that arrive ready in the `CityReport`; net
 * income, for one, is not calculated here. Where the report allows recording, it folds in
 * `ledgerForm`, which offers the categories below and starts at the window's last date.
 */
const categories = Object.entries({
  support_minutes: 'Support minutes',
  onboarding_minutes: 'Onboarding minutes',
  correction_minutes: 'Correction minutes',
  recurring_revenue: 'Recurring revenue / USD',
  recurring_cost: 'Recurring cost / USD',
});

/**
 * A single text field takes the value for both kinds of category, so the chosen category decides
 * whether 45 means minutes or dollars. `today` merely prefills the date, which can be changed.
 */
const ledgerForm = (today: string): Markup =>
  cityForm(
    'ledger',
    [
      formGrid([
        longChoice('category', 'Actual fact type', categories),
        input('date', 'Actual local date', today, 'date'),
        line('value', 'Whole minutes or USD / up to 2 decimals'),
        line('reference', 'Short source reference / no contacts or private contents'),
        passage('reason', 'Why this actual fact is being recorded'),
      ]),
      checked('actual', 'This is a recorded actual fact, not a forecast, contract or payment.'),
    ],
    intentButton('record', 'Review actual fact'),
  );

/**
 * A `null` count of minutes means that nothing is known and reads "Unknown", whereas a recorded 0
 * reads "0.0"; 90 minutes read "1.5". Keep the test against `null`, as a plain truth test would
 * merge the two cases. The window form's key ends in `_filters`, which is the ending that the
 * room's filter selector looks for.
 */
export const reportPage = ({ notice, window, operations, shows }: CityReport): Value => {
  const { revenueCents, costCents, netCents } = operations.recurring;
  return section(
    'City reporting',
    [
      html`<p>${dotted(window.label, eventLocalTimeLabel(window.timeZone))}</p>`,
      cityForm(
        'report_filters',
        longChoice('days', 'Report window', measuredPeriods, String(window.days)),
        button('Apply window', { submit: true }),
      ),
      figures([
        ...Object.entries(operations.minutes).map(([kind, minutes]) => ({
          label: `${inWords(kind)} hours`,
          value: minutes === null ? 'Unknown' : (minutes / 60).toFixed(1),
          line: 'Recorded actual minutes / 60. Missing time is not zero.',
        })),
        {
          label: 'Actual recurring USD',
          value: `Revenue: ${money(revenueCents)}`,
          line: `Cost: ${money(costCents)} · Net: ${money(netCents)}`,
        },
      ]),
      operations.canRecord &&
        fold('Record an actual operator fact / platform admin', ledgerForm(window.to), { boxed: true }),
      panel(
        'Scope & coverage',
        [
          hint(operations.notice),
          html`<p>${figure(shows.listed)} listed pilot ${shows.listed === 1 ? 'show' : 'shows'}; ${figure(shows.authorizedWorkspaces)} ${shows.authorizedWorkspaces === 1 ? 'workspace' : 'workspaces'} within your current authority.</p>
          <p>${operations.totalRows} actual source ${operations.totalRows === 1 ? 'entry' : 'entries'} in this period. No member behavior or private attendee breakdown.</p>`,
        ],
        { level: 3 },
      ),
    ],
    { line: notice },
  );
};
