/** The state of the calendar, and how its controls change it. Plain logic; the state is kept between pages. */
import { deviceStore } from '../../kit/sync/device-store.ts';
import { addDays, shiftMonth, weekBounds } from '../shared/workspace-calendar.ts';

export const layerNames = { show: 'Shows', shift: 'Shifts', task: 'Due dates', rehearsal: 'Rehearsals' };
export type Layer = keyof typeof layerNames;
export type Layers = Record<Layer, boolean>;

export const modeNames = { day: 'Day', week: 'Week', month: 'Month', agenda: 'Agenda' };
export type Mode = keyof typeof modeNames;

export interface ShowFilters {
  q: string;
  priority: string;
  /** A lead's id, or `unassigned`. */
  owner: string;
  attention: boolean;
}

export const noFilters: ShowFilters = { q: '', priority: '', owner: '', attention: false };

/** The folds whose state is remembered. */
export type Fold = 'filtersOpen' | 'layersOpen' | 'toolsOpen' | 'agendaOpen';

export interface CalendarState extends ShowFilters, Partial<Record<Fold, boolean>> {
  month: string;
  /** The Monday of the week shown. */
  week: string;
  cursor: string;
  mode: Mode;
  /** The day whose panel is open. */
  selectedDay: string;
  /** The calendar fills the window. */
  expanded: boolean;
  layers: Layers;
}

/** Every layer is on, except those that are stored as off. */
export const layersFrom = (stored?: Partial<Record<Layer, unknown>>): Layers =>
  Object.fromEntries(Object.keys(layerNames).map((layer) => [layer, stored?.[layer as Layer] !== false])) as Layers;

export const storedLayers = deviceStore<Partial<Record<Layer, unknown>>>('kx-calendar-layers');

export const newCalendarState = (member: string): CalendarState => ({
  month: '',
  week: '',
  cursor: '',
  mode: 'month',
  selectedDay: '',
  expanded: false,
  ...noFilters,
  layers: layersFrom(storedLayers.get(member)),
});

export const focusCalendar = (day: string): Pick<CalendarState, 'cursor' | 'month' | 'week'> => ({
  cursor: day,
  month: day.slice(0, 7),
  week: weekBounds(day).start,
});

export const unitOf = (mode: Mode): Mode => (mode === 'agenda' ? 'month' : mode);

/** A week always has the panel of one day open. */
const arrivingAt = (day: string, mode: Mode) => ({
  ...focusCalendar(day),
  selectedDay: mode === 'week' ? day : '',
});

export const stepped = ({ mode, cursor, month }: CalendarState, step: 1 | -1): Partial<CalendarState> =>
  arrivingAt(
    unitOf(mode) === 'month' ? `${shiftMonth(month, step)}-01` : addDays(cursor, step * (mode === 'week' ? 7 : 1)),
    mode,
  );

export const inMode = ({ selectedDay, cursor }: CalendarState, mode: Mode): Partial<CalendarState> => ({
  ...arrivingAt(selectedDay || cursor, mode),
  mode,
  agendaOpen: false,
});

/** Returns nothing while the year is still being typed: on the way to 2027, a month field contains "0020-03". */
export const jumpedTo = (month: string): Partial<CalendarState> | undefined =>
  /^(19|2\d)\d\d-(0[1-9]|1[0-2])$/.test(month) ? { ...focusCalendar(`${month}-01`), selectedDay: '' } : undefined;
