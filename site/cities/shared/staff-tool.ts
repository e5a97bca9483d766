/**
 * How a room brings a tool to the staff desk, or a tab to a show's staff tools: as a route of its own. The desk reads
 * `/workspace/staff/<tool>` (or `/workspace/staff/show/<show>/<tab>`), sends the tool's forms and remembers its
 * filters, so a tool is mostly what it draws.
 *
 *     routes: [staffRoute(shell, 'work/staff/gear', async () => (await import('./gear.ts')).gearRoom)];
 *
 *     import * as kit from '../shared/staff-ops-kit.ts';
 *     export const gearRoom: StaffTool<GearView> = {
 *       draw: (view) => [kit.top('Gear room', view.scope), kit.form('/gear', kit.input('name', 'Name'), 'Add')],
 *     };
 */
import type { PathRule } from '../../kit/forms/path-form.ts';
import type { Value } from '../../kit/markup.ts';
import type { Route, ScreenHelpers } from '../../kit/room.ts';

/** The bands and dates of the last comparison, and its result. */
export interface RoutingState {
  query?: Record<string, unknown>;
  plan?: unknown;
}

/** The place of a tool on the site. */
export interface StaffPlace {
  shell: ScreenHelpers;
  /** Empty on the production desk. */
  show: string;
  /** The key of the tool or tab. */
  tab: string;
  /** The id in the address, for a venue, an imported sheet or a vendor. */
  record: string;
  query: URLSearchParams;
  /** The tool's last filters, which are the query of its request. They are kept while other tools are open. */
  filters: Record<string, string>;
  routing: RoutingState;
}

export interface StaffTool<View = unknown> {
  /** Replaces the desk's own request. */
  read?(place: StaffPlace): Promise<View>;
  draw(view: View, place: StaffPlace): Value;
  /** The page after a failed request. The default is the usual notice. */
  failed?(failure: unknown, place: StaffPlace): Value;
  /** Binds the page. `signal` ends when the page is left. */
  mount?(section: HTMLElement, view: View, place: StaffPlace, signal: AbortSignal): unknown;
  /** Rules for its forms, in addition to the desk's own. */
  rules?(place: StaffPlace): readonly PathRule[];
  /** The name of the field that a refusal is about, by a part of the refusal's text. */
  refusals?: Readonly<Record<string, string>>;
}

type Loading<View> = () => Promise<StaffTool<View>>;

/** `path` is `work/staff/<tool>` on the production desk, and `staff-show/:show/<tab>` for a show's staff tools. */
export const staffRoute = <View>({ screen }: ScreenHelpers, path: string, load: Loading<View>): Route => ({
  path,
  catalogue: 'none',
  screen: 'staffOps',
  draw: (visit) => screen('staffOps').call('page', visit, load() as Promise<StaffTool>),
});
