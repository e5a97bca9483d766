/** The coverage and workload calendars as tools of the staff desk. */
import * as kit from '../../cities/shared/staff-ops-kit.ts';
import type { StaffTool } from '../../cities/shared/staff-tool.ts';
import { monthDays } from '../../crew/shared/workspace-calendar.ts';
import { messageOf, path } from '../../kit/answers.ts';
import { sendPress } from '../../kit/forms/after-write.ts';
import { narrow } from '../../kit/forms/narrow.ts';
import { pageBackLink } from '../../kit/return-links.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { localToday } from '../../kit/time/scene-clock.ts';
import type { CrewMonthView } from '../../records/open-work-records.ts';
import { crewMonth } from './crew-month.ts';

/** While the year is being typed, it begins with zeros. */
const isMonth = (text: string): boolean => /^[1-9]\d{3}-(?:0[1-9]|1[0-2])$/.test(text);

/**
 * The entries are narrowed first, because the loop reads which of them are hidden. A day with none
 * left loses `data-has-work`, and the empty line shows when no day has that mark.
 */
const find = (section: HTMLElement, text: string): void => {
  narrow(section.querySelectorAll<HTMLElement>('[data-crew-entry]'), text, ({ dataset }) => dataset.crewEntry);
  for (const day of section.querySelectorAll('[data-crew-calendar-day]'))
    day.toggleAttribute('data-has-work', day.querySelector('[data-crew-entry]:not([hidden])') !== null);
  section
    .querySelector('[data-crew-cal-empty]')
    ?.toggleAttribute('hidden', section.querySelector('[data-has-work]') !== null);
};

export const crewCalendar = (shell: ScreenHelpers): StaffTool<CrewMonthView & { month: string }> => ({
  async read({ tab, query, filters }) {
    // The month in the address only counts at first, then the one that was last chosen.
    const asked = query.get('month') ?? '';
    // With `month=2027-03` in the address, the first read takes March. After a press to April the
    // address still says March, which equals `routeMonth`, so April stays. Text that isn't a month
    // is passed over.
    if (asked !== filters.routeMonth && isMonth(asked)) filters.month = asked;
    const month = filters.month || localToday().slice(0, 7);
    Object.assign(filters, { routeMonth: asked, month });
    // The days of the whole grid, which can reach into the months on either side.
    const days = monthDays(month);
    const { role = '', scope = '' } = filters;
    // The flag counts in the coverage tab alone; workload sends it empty.
    const staffing = tab === 'coverage' && query.get('staffing') === '1' ? '1' : '';
    const range = new URLSearchParams({
      calendar: '1',
      from: days[0] ?? '',
      until: days.at(-1) ?? '',
      role,
      scope,
      staffing,
    });
    // The month goes along with the answer, as `draw` reads it from the view.
    return { ...(await shell.api<CrewMonthView>(`/workspace/staff/${tab}?${range}`)), month };
  },

  draw(view, { tab, query }) {
    const isStaffing = query.get('staffing') === '1';
    const top =
      tab === 'coverage'
        ? kit.top(
            isStaffing ? 'Staffing Calendar' : 'Crew coverage',
            'Open crew and photographer shifts.',
            isStaffing && pageBackLink('#/work', 'Back to My Calendar'),
          )
        : kit.top('Workload', view.scope);
    return [top, crewMonth(view, view.month, tab)];
  },

  mount(section, _, { filters }, signal) {
    // The filters change before the render, because `read` takes them from there. If the render
    // reports `false` while this section is still on the page, the values copied before are
    // written back.
    const choose = async (chosen: Record<string, string>) => {
      const before = { ...filters };
      Object.assign(filters, chosen);
      const drawn = await shell.render({ again: 'read' });
      if (drawn === false && section.isConnected) Object.assign(filters, before);
    };
    // The buttons have other labels once the month has changed, so the pressed one is found by its position.
    const turn = async (pressed: HTMLElement) => {
      const buttons = () => [...document.querySelectorAll<HTMLElement>('[data-crew-month]')];
      // Taken before the redraw replaces the button. The order is previous, next, today, footer: a
      // press on the upper next button finds index 1 again, and the footer button at index 3 hands
      // the focus to index 1.
      const at = buttons().indexOf(pressed);
      await choose({ month: pressed.dataset.crewMonth ?? '' });
      // After a press in the footer, the new month starts at its top.
      if (!pressed.isConnected) buttons()[pressed.matches('[data-crew-calendar-footer]') ? 1 : at]?.focus();
    };
    const search = (text: string): void => {
      filters.find = text;
      find(section, text);
    };
    const field = section.querySelector<HTMLInputElement>('[data-crew-calendar-query]');
    // A redraw brings an empty search field, so the kept text is put back. A scripted value fires
    // no input event, hence the direct call of `search`.
    if (field && filters.find) {
      field.value = filters.find;
      search(field.value);
    }
    const showInterest = (pressed: HTMLElement) => {
      const { crewInterest = '', withdraw } = pressed.dataset;
      // `data-withdraw` holds text, so it is compared with `'true'`; anything else sends a request
      // for the role.
      const action = withdraw === 'true' ? 'withdraw' : 'request';
      const send = () => shell.api(path`/workspace/agency/open-role/${crewInterest}`, 'POST', { action });
      return sendPress(pressed, shell, { send }).catch((failure) => shell.toast(messageOf(failure)));
    };
    // Pairs an event and a selector with what to run. The month is checked before it is used, as
    // the field reports a change while its value is still unfinished.
    const rows: [type: string, hook: string, run: (element: HTMLInputElement) => unknown][] = [
      ['click', '[data-crew-month]', turn],
      ['click', '[data-crew-interest]', showInterest],
      ['change', '[data-crew-month-input]', ({ value }) => isMonth(value) && choose({ month: value })],
      ['change', '[data-crew-role]', ({ value }) => choose({ role: value })],
      ['change', '[data-workload-scope]', ({ value }) => choose({ scope: value })],
      ['input', '[data-crew-calendar-query]', ({ value }) => search(value)],
    ];
    // The listeners sit on the section and end with `signal`. `closest` also finds the control
    // when the press hit something inside it.
    for (const [type, hook, run] of rows)
      section.addEventListener(
        type,
        ({ target }) => {
          const element = (target as Element).closest<HTMLInputElement>(hook);
          if (element) void run(element);
        },
        { signal },
      );
  },
});
