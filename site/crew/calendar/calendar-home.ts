/** The first page of the work area: loads the calendar, stores its state between visits, and handles its controls. */
import { type Api, path } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { forgetTyping } from '../../kit/forms/typing.ts';
import { loadGuard } from '../../kit/load-guard.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { fromHere } from '../../kit/page/from-here.ts';
import { workSpace } from '../../kit/parts.ts';
import { redraw } from '../../kit/redraw.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { localToday } from '../../kit/time/scene-clock.ts';
import { changePriority } from '../../production/shared/show-priority.ts';
import { workNav } from '../../production/shared/work-nav.ts';
import type { CalendarView, PersonalEntries, StartedProduction } from '../../records/calendar-records.ts';
import { followDay } from '../shared/follow-day.ts';
import { farthest } from '../shared/rest-clear.ts';
import { calendarDays } from '../shared/workspace-calendar.ts';
import { mountWorkspaceFlyers } from '../shared/workspace-flyers.ts';
import type { CalendarPage } from './calendar-entries.ts';
import { calendarMarkup } from './calendar-markup.ts';
import {
  type CalendarState,
  type Fold,
  focusCalendar,
  inMode,
  jumpedTo,
  type Layers,
  layersFrom,
  type Mode,
  newCalendarState,
  noFilters,
  stepped,
  storedLayers,
} from './calendar-state.ts';
import { calendarTitle } from './calendar-toolbar.ts';
import { keepAim } from './moved-days.ts';

export type CalendarHome = ReturnType<typeof createCalendarHome>;

/** The calendar on the current page. */
interface ShownCalendar {
  slot: HTMLElement;
  view: CalendarPage;
  life: AbortController;
  /** Loads each private flyer once, however often the calendar is drawn. */
  files: Api;
}

const remembering = (api: Api): Api => {
  const answers = new Map<string, Promise<unknown>>();
  return <Answer>(route: string) => {
    if (!answers.has(route)) answers.set(route, api(route));
    return answers.get(route) as Promise<Answer>;
  };
};

const entriesRoute = (state: CalendarState): string => {
  const days = calendarDays(state);
  return `/workspace/personal-calendar/entries?from=${days[0]}&until=${days.at(-1)}`;
};

export const createCalendarHome = (shell: ScreenHelpers) => {
  const { api } = shell;
  let member: string | undefined;
  let state: CalendarState;
  /** The data of the page that was drawn last. It becomes current when that page is mounted. */
  let made: CalendarPage | undefined;
  let current: ShownCalendar | undefined;
  const loads = loadGuard();

  /* ---- Loading ---- */

  const fetchCalendarEntries = (route: string): Promise<Pick<CalendarPage, 'personalItems' | 'personalError'>> =>
    api<PersonalEntries>(route).then(
      ({ entries }) => ({ personalItems: entries }),
      () => ({ personalItems: [], personalError: true }),
    );

  /** Members who do not run every show get the scene's shows from the catalogue. */
  const loadView = async (): Promise<CalendarView> => {
    const runsAll = shell.state.session.user?.permissions.some(({ capability }) =>
      /^(admin|operations_lead)$/.test(capability),
    );
    const catalogue = () => shell.loadCatalog().catch(() => {});
    const early = runsAll ? undefined : catalogue();
    const view = await api<CalendarView>('/workspace/personal-calendar');
    if (view.global) return view;
    await (early ?? catalogue());
    return { ...view, events: shell.state.catalogue?.events ?? [] };
  };

  const page = async (visit: Visit): Promise<Markup> => {
    if (visit.actor !== member) state = newCalendarState(visit.actor);
    member = visit.actor;
    // The entries are requested together with the view, and again if the calendar turns out to show other days.
    let route = entriesRoute(state.month ? state : { ...state, ...focusCalendar(localToday()) });
    let [view, own] = await visit.fresh(Promise.all([loadView(), fetchCalendarEntries(route)]));
    if (!state.month) Object.assign(state, focusCalendar(view.today));
    while (route !== entriesRoute(state)) {
      route = entriesRoute(state);
      own = await visit.fresh(fetchCalendarEntries(route));
    }
    // A lead without shows is no longer in the list, so the filter would stay on invisibly.
    if (state.owner !== 'unassigned' && !view.projects.some(({ lead }) => lead?.id === state.owner)) state.owner = '';
    made = { ...view, ...own };
    return workSpace(
      html`${workNav(shell.state.session)}<div data-work-calendar>${calendarMarkup(made, state)}</div>`,
      {
        className: state.expanded ? 'work-calendar-focus' : undefined,
      },
    );
  };

  /* ---- Drawing again ---- */

  const find = (selector: string) => current?.slot.querySelector<HTMLElement>(selector);

  const paintCalendar = (change: Partial<CalendarState> = {}): void => {
    Object.assign(state, change);
    if (!current) return;
    const { slot, view, files, life } = current;
    slot.closest('.work-space')?.classList.toggle('work-calendar-focus', state.expanded);
    // The toolbar's values are in the state already, so they do not count as typing.
    forgetTyping(find('.kx-calendar-toolbar') as Element);
    redraw(slot, calendarMarkup(view, state));
    const title = find('[data-calendar-title]') as Element;
    const words = calendarTitle(state);
    if (title.textContent !== words) title.textContent = words;
    mountWorkspaceFlyers(slot, files, life.signal);
  };

  const updateCalendarRange = async (change: Partial<CalendarState> = {}): Promise<void> => {
    if (!current) return;
    const { view } = current;
    const isNewest = loads.begin();
    Object.assign(view, { personalItems: [], personalLoading: true, personalError: false });
    paintCalendar(change);
    const own = await fetchCalendarEntries(entriesRoute(state));
    if (!isNewest()) return;
    Object.assign(view, own, { personalLoading: false });
    keepAim(find('.month-grid'));
    paintCalendar();
  };

  /* ---- The controls ---- */

  /** The scroll position before the page made room for a day's panel, and after it. */
  let madeRoom = { from: 0, to: 0 };

  const gapAbovePanel = 8;

  /**
   * If the panel covers the pressed day at the bottom of the window, scrolls the day just above it, but not below the
   * toolbar.
   */
  const showBesidePanel = (day: HTMLElement, panel: HTMLElement): void => {
    const { position, bottom } = getComputedStyle(panel);
    if (position === 'sticky') {
      // The panel is placed from the bottom of the window, so it cannot be higher than this.
      const highest = innerHeight - Number.parseFloat(bottom) - panel.offsetHeight;
      const top = Math.min(panel.getBoundingClientRect().top, highest);
      scrollBy(0, Math.max(0, day.getBoundingClientRect().bottom + gapAbovePanel - top));
    }
    day.scrollIntoView({ block: 'nearest' });
    const toolbar = find('.kx-calendar-toolbar') as HTMLElement;
    scrollBy(0, Math.min(0, day.getBoundingClientRect().top - toolbar.getBoundingClientRect().bottom));
    // A panel below the days may be far from the pressed one. It has the focus, so bring it into view.
    if (position === 'static') panel.querySelector('h2')?.scrollIntoView({ block: 'nearest' });
  };

  const selectDay = (day: string): void => {
    const pressedAt = scrollY;
    const hasScrolled = !state.selectedDay || Math.abs(pressedAt - madeRoom.to) > farthest;
    const from = hasScrolled ? pressedAt : madeRoom.from;
    if (day === state.selectedDay) {
      paintCalendar({ selectedDay: '' });
      scrollTo(0, from);
      const opener = find(`[data-work-action="calendar-select-day"][data-date="${day}"]`);
      opener?.focus({ preventScroll: true });
      opener?.scrollIntoView({ block: 'nearest' });
      return;
    }
    paintCalendar({ selectedDay: day, cursor: day });
    // The browser may have scrolled to keep the content below the panel in place.
    scrollTo(0, pressedAt);
    const heading = find('#work-calendar-date');
    heading?.focus({ preventScroll: true });
    heading?.scrollIntoView({ block: 'nearest' });
    showBesidePanel(find('.selected') as HTMLElement, find('.kx-calendar-day') as HTMLElement);
    madeRoom = { from, to: scrollY };
  };

  const setLayers = (layers: Layers): void => {
    storedLayers.set(member ?? '', layers);
    paintCalendar({ layers });
  };

  const verbs: Record<string, (button: HTMLButtonElement, today: string) => unknown> = {
    'calendar-prev': () => updateCalendarRange(stepped(state, -1)),
    'calendar-next': () => updateCalendarRange(stepped(state, 1)),
    'calendar-today': (_, today) => updateCalendarRange({ ...focusCalendar(today), selectedDay: today }),
    'calendar-select-day': ({ dataset }) => selectDay(dataset.date ?? ''),
    'calendar-dismiss-day': () => selectDay(state.selectedDay),
    'calendar-reset-layers': () => setLayers(layersFrom()),
    'calendar-expand': () => paintCalendar({ expanded: !state.expanded }),
    'clear-calendar': () => paintCalendar(noFilters),
    'calendar-retry-personal'() {
      // Closing the line removes its button, so the focus moves to the mode buttons.
      find('[data-work-calendar-mode]')?.focus({ preventScroll: true });
      return updateCalendarRange();
    },
    'new-date'({ dataset }) {
      if (state.expanded) paintCalendar({ expanded: false });
      shell.go(path`#/work/new-show/${dataset.date ?? ''}`);
    },
    'start-calendar': (button) =>
      whileDisabled([button], async () => {
        const isHere = fromHere();
        const { eventId } = await api<StartedProduction>('/workspace/shows', 'POST', { eventId: button.dataset.id });
        if (current && isHere()) shell.go(path`#/production/${eventId}`);
      }),
    'discord-week': (button) =>
      whileDisabled([button], async () =>
        (await import('../../production/shared/crew-brief.ts')).openCrewBrief(shell, { week: state.week }),
      ),
  };

  const savePriority = (select: HTMLSelectElement): Promise<void> =>
    changePriority(select, shell, {
      saved(answer) {
        if (!current) return true;
        const project = current.view.projects.find(({ event }) => event.id === select.dataset.workPriority);
        // A running read began before this write, and would restore the old priority.
        if (!project || select.closest('main')?.ariaBusy === 'true') return drawAfterWrite(shell);
        Object.assign(project, answer);
        return paintCalendar();
      },
    });

  /** By the hook of the changed field. */
  const changes: Record<string, (field: HTMLInputElement & HTMLSelectElement) => unknown> = {
    '[data-work-calendar-mode]': ({ value }) => updateCalendarRange(inMode(state, value as Mode)),
    '[data-calendar-month]': ({ value }) => jumpedTo(value) && updateCalendarRange(jumpedTo(value)),
    '[data-calendar-layer]': ({ value, checked }) => setLayers({ ...state.layers, [value]: checked }),
    '[data-work-priority]': savePriority,
  };

  /** Escape closes the expanded calendar, or else the panel of a day. */
  const leave = ({ key, defaultPrevented, target }: KeyboardEvent): void => {
    if (key !== 'Escape' || defaultPrevented || document.querySelector('dialog[open]')) return;
    if (state.expanded) {
      paintCalendar({ expanded: false });
      const tools = state.toolsOpen ? '[data-work-action="calendar-expand"]' : '.kx-calendar-tool-menu > summary';
      find(tools)?.focus({ preventScroll: true });
    } else if (
      find('.kx-calendar-day') &&
      (target as Element).matches('body, [data-work-calendar] :not(input, select)')
    ) {
      selectDay(state.selectedDay);
    }
  };

  return {
    page,
    mount(root: HTMLElement): void {
      const slot = root.querySelector<HTMLElement>('[data-work-calendar]');
      if (!slot || !made) return;
      current = { slot, view: made, life: new AbortController(), files: remembering(api) };
      const { signal } = current.life;
      followDay(shell, made.today, signal);
      document.addEventListener('keydown', leave, { signal });
      mountWorkspaceFlyers(slot, current.files, signal);
    },
    stop(): void {
      current?.life.abort();
      current = undefined;
      loads.drop();
    },
    press: (button: HTMLElement) =>
      current && verbs[button.dataset.workAction ?? '']?.(button as HTMLButtonElement, current.view.today),
    pressCell: (cell: HTMLElement) => selectDay(cell.dataset.calendarCell ?? ''),
    change: (field: HTMLElement) => Object.entries(changes).find(([hook]) => field.matches(hook))?.[1](field as never),
    filter(form: HTMLElement): void {
      const data = new FormData(form as HTMLFormElement);
      paintCalendar({
        ...textsOf(data, 'q', 'priority', 'owner'),
        attention: data.has('attention'),
        filtersOpen: true,
      });
    },
    toggle(fold: HTMLElement): void {
      state[fold.dataset.calendarFold as Fold] = fold.hasAttribute('open');
    },
  };
};
