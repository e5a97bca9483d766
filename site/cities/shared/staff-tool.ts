/**
 * How a room brings a tool to the staff desk, or a tab to a show's staff tools: as a route of its own. The desk reads
 * `/workspace/staff/<tool>` (or `/workspace/staff/show/<show>/<tab>`), sends the tool's forms and remembers its
 * filters, so a tool is mostly what it draws.
 *
 *     routes: [staffToolRoute(shell, 'gear', async () => (await import('./gear.ts')).gearRoom)];
 *
 *     import * as kit from '../shared/staff-ops-kit.ts';
 *     export const gearRoom: StaffTool<GearView> = {
 *       draw: (view) => [kit.top('Gear room', view.scope), kit.form('/gear', kit.input('name', 'Name'), 'Add')],
 *     };
 */
import type { PathRule } from '../../kit/forms/path-form.ts';
import type { Value } from '../../kit/markup.ts';
import type { Route, ScreenHelpers } from '../../kit/room.ts';

/** The bands and dates that were compared last, and what came of it. */
export interface RoutingState {
  query?: Record<string, unknown>;
  plan?: unknown;
}

/** Where a tool is drawn. */
export interface StaffPlace {
  shell: ScreenHelpers;
  /** Empty at the production desk. */
  show: string;
  /** The key of the tool or tab. */
  tab: string;
  /** The one that the address names: a venue, an imported sheet, a vendor. */
  record: string;
  query: URLSearchParams;
  /** The tool's last filter values, which are the query of its read. They stay while other tools are visited. */
  filters: Record<string, string>;
  routing: RoutingState;
}

export interface StaffTool<View = unknown> {
  /** In place of the desk's own read. */
  read?(place: StaffPlace): Promise<View>;
  draw(view: View, place: StaffPlace): Value;
  /** The page for a read that failed; without one the usual notice is drawn. */
  failed?(failure: unknown, place: StaffPlace): Value;
  /** Binds the page; `signal` ends with it. */
  mount?(section: HTMLElement, view: View, place: StaffPlace, signal: AbortSignal): unknown;
  /** Rules for its forms, after the desk's own. */
  rules?(place: StaffPlace): readonly PathRule[];
  /** The name of the field that a refusal speaks of, by words of the refusal. */
  refusals?: Readonly<Record<string, string>>;
}

type Loading<View> = () => Promise<StaffTool<View>>;

/** `path` is `work/staff/<tool>` at the production desk, and `staff-show/:show/<tab>` among a show's staff tools. */
export const staffRoute = <View>({ screen }: ScreenHelpers, path: string, load: Loading<View>): Route => ({
  path,
  catalogue: 'none',
  screen: 'staffOps',
  draw: (visit) => screen('staffOps').call('page', visit, load() as Promise<StaffTool>),
});
