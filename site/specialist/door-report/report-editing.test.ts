/*
 * Checks that saved figures survive the way through the form and back, and that the totals follow
 * what is typed. `open` fills a report up with zeros, draws the page with it, binds the editing
 * and returns the form. The tests then press a button or type into a field, and look at the result
 * of `read` or at the words on the page. They share one section, which leaves the document after
 * each test.
 */
import { afterEach, expect, test } from 'vitest';
import { madeUpShell } from '../../../testing/made-up-shell.ts';
import type { StaffPlace } from '../../cities/shared/staff-tool.ts';
import { fill, html } from '../../kit/markup.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { DoorReport, DoorReportData } from '../../records/door-report-records.ts';
import { amountLabels, costLabels, eachOf, positionLabels, ticketLabels } from '../shared/door-report-fields.ts';
import { doorReportMath } from '../shared/door-report-math.ts';
import { bindEditing, partOf } from './report-editing.ts';
import { reportPage } from './report-page.ts';
import { read } from './report-values.ts';

const page = document.createElement('section');
afterEach(() => page.remove());

/**
 * `saved` overrides the figures and `more` the rest of the view, such as `editable`. The totals
 * are worked out from the merged figures, so both agree from the start.
 */
const open = (saved: Partial<DoorReportData>, more: Partial<DoorReport> = {}) => {
  const data: DoorReportData = {
    status: 'draft',
    capacity: 100,
    venuePercent: 0,
    hourly: [],
    staff: [],
    merch: [],
    notes: '',
    ...eachOf({ ...amountLabels, ...ticketLabels }, () => 0),
    costs: eachOf(costLabels, () => 0),
    rates: eachOf(positionLabels, () => 0),
    ...saved,
  };
  const view: DoorReport = {
    title: 'Show',
    day: '2027-01-05',
    data,
    totals: doorReportMath(data),
    editable: true,
    canSubmit: false,
    tally: { firstEntries: 0, cash: 0, paid: 0 },
    guarantees: { total: 0, override: false, artists: [] },
    people: [],
    callTimes: {},
    ...more,
  };
  // Appending the section again only moves it, so a test can open one report after another.
  document.body.append(page);
  fill(page, html`${reportPage(view, { shell: madeUpShell({}).shell as ScreenHelpers, show: 'show' } as StaffPlace)}`);
  const form = partOf<HTMLFormElement>(page, 'form');
  bindEditing(page, form, view, new AbortController().signal);
  return form;
};

test('what was saved goes back as it came: a shift by name only, dollars as text, and more rows than can be added', () => {
  // With a name but no member id, the row gets the picker's entry for a saved name. Without a time
  // out there are no minutes to pay, hence the dash.
  const shift = { role: 'sound', memberId: '', name: 'Wen', call: '', in: '17:00', out: '', notes: '' } as const;
  // 1 + 2 = 3 sold at 750 cents each make 2250 cents, or $22.50.
  const item = { name: 'Tape', price: 750, venmo: 1, cashapp: 0, zelle: 0, cash: 2, card: 0 };
  const form = open({ doorRate: 1500, staff: [shift], merch: Array(31).fill(item) });
  partOf(form, '[data-door-group=merch] [data-door-add]').click();
  const { doorRate, staff, merch } = read(form, 'draft');
  expect([doorRate, staff, merch.length]).toEqual(['$15.00', [shift], 31]);
  expect(form.textContent).toContain('Wen · saved on this report');
  expect(form.textContent).toContain('3 sold · $22.50');
  expect(partOf(form, '[data-door-group=staff] [data-door-row-total]').textContent).toBe('—');
  expect(form.textContent).not.toContain('Submit final report');
});

test('a locked report is settled like any other, and a text that is no amount gives dashes', () => {
  // 123450 cents of costs and no income leave the show down by $1,234.50.
  const costs = { ...eachOf(costLabels, () => 0), guarantee: 123_450 };
  const form = open({ costs }, { editable: false });
  const summary = () => partOf(page, '[data-door-report-summary]').textContent;
  expect(form.querySelector(':is(input, button, select, textarea):enabled')).toBeNull();
  expect(summary()).toContain('After expenses the show is down $1,234.50. The promoter payout floor is $0.00.');

  const drawer = partOf(open({ doorRate: 1500 }), '[name=drawer]');
  drawer.value = 'lots';
  // Must bubble, because the listener is on the form.
  drawer.dispatchEvent(new Event('input', { bubbles: true }));
  expect(summary()).toContain('Gross box office —');
  expect(summary()).not.toContain('NaN');
});
