/** The staff desk: loads a tool's data, puts its page into the frame, binds it and sends its forms. */
import { messageOf, path, statusOf } from '../../kit/answers.ts';
import { entriesOf, pathForm } from '../../kit/forms/path-form.ts';
import { drawBeside } from '../../kit/forms/unplaced-typing.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { linkButton, workSpace } from '../../kit/parts.ts';
import { readAddress } from '../../kit/places.ts';
import { withQuery } from '../../kit/return-links.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import * as kit from '../shared/staff-ops-kit.ts';
import type { RoutingState, StaffPlace, StaffTool } from '../shared/staff-tool.ts';
import { formRules } from './form-rules.ts';

const base = '/workspace/staff';

/**
 * For show x the incidents tab reads /workspace/staff/show/x/incidents. Filters are added only in
 * the last line, so a show's pages and the two special addresses are read without them. An empty
 * tab adds nothing to the base, which is the desk's home.
 */
const routeOf = ({ show, tab, record, filters }: StaffPlace): string => {
  if (show) return tab === 'manage' ? path`/workspace/shows/${show}/manage` : base + path`/show/${show}/${tab}`;
  if (tab === 'reference-organization') return `${base}/reference/organization`;
  if (tab === 'venue-advance' && record) return base + path`/venue-advance/${record}`;
  return withQuery(base + (tab && path`/${tab}`), new URLSearchParams(filters));
};

const read = async (place: StaffPlace): Promise<unknown> => {
  const { api } = place.shell;
  const view = await api<{ edit?: boolean }>(routeOf(place));
  // Only those who may edit vendors need the list of shows, so the second request is left out for
  // the others.
  if (place.tab !== 'vendor-logistics' || !view.edit) return view;
  return { ...view, shows: (await api<{ shows: unknown }>(`${base}/vendors?picker=1`)).shows };
};

/** A show can only be saved as a plan after its debrief. */
const planNotReady = (failure: unknown, { show, tab }: StaffPlace): Value =>
  tab === 'save-plan' &&
  statusOf(failure) === 409 &&
  kit.top('Save reusable plan', messageOf(failure), linkButton(kit.showLink(show, 'debrief'), 'Open show debrief'));

interface Shown {
  tool: StaffTool;
  place: StaffPlace;
  view: unknown;
}

/**
 * The state lives in this closure and moves in one direction: `page` records what it has drawn,
 * `mount` accepts it as shown, and `filter` and `form` work on what is shown. A page that was
 * drawn but not mounted can therefore not be saved.
 */
export const createStaffOpsUI = (shell: ScreenHelpers) => {
  const fresh = () => ({
    member: shell.userId(),
    filters: new Map<string, Record<string, string>>(),
    routing: {} as RoutingState,
  });
  let kept = fresh();
  /** The page that was drawn last, and the one that is mounted. */
  let drawn: Shown | undefined;
  let shown: Shown | undefined;
  let mounted: AbortController | undefined;

  const placeOf = ({ segments, query }: Visit): StaffPlace => {
    // Filters and routing plans belong to one member, so they are dropped as soon as another user
    // id is seen.
    if (kept.member !== shell.userId()) kept = fresh();
    const atShow = readAddress('staff-show/:show/:tab?/:record?', segments)?.places;
    const atDesk = readAddress('work/staff/:tab?/:record?', segments)?.places;
    const { tab = atShow ? 'pilot' : '', record = '' } = atShow ?? atDesk ?? {};
    const show = atShow?.show ?? '';
    const filters = kept.filters.get(`${show}/${tab}`) ?? {};
    // The map and the place hold the same object, so a change made in `filter` is remembered for
    // the next visit without being stored again.
    kept.filters.set(`${show}/${tab}`, filters);
    return { shell, show, tab, record, query, filters, routing: kept.routing };
  };

  const stop = (): void => mounted?.abort();

  return {
    async page(visit: Visit, coming: Promise<StaffTool>): Promise<Markup> {
      const place = placeOf(visit);
      const tool = await visit.fresh(coming);
      const frame = (body: Value) =>
        workSpace(body, { className: 'agency-space staff-ops', attributes: html`data-ops-tab="${place.tab}"` });
      // A failure becomes a value here, so that the tool or `planNotReady` can draw a page for it.
      // If neither does, it is thrown again below.
      const answer = await visit.fresh(
        (tool.read ?? read)(place).then(
          (view) => ({ view }),
          (failure) => ({ failure }),
        ),
      );
      if ('failure' in answer) {
        const page = (tool.failed ?? planNotReady)(answer.failure, place);
        if (!page) throw answer.failure;
        // The page of a failure has no view to bind. Once this is cleared, `mount` finds no
        // matching tab and leaves `shown` undefined.
        drawn = undefined;
        return frame(page);
      }
      drawn = { tool, place, view: answer.view };
      return frame(tool.draw(answer.view, place));
    },
    mount(root: HTMLElement): void {
      // The listeners of the page before are ended first, or the same section could be bound
      // twice.
      stop();
      const section = root.querySelector<HTMLElement>('.staff-ops[data-ops-tab]');
      // The frame's tab must be that of the last drawing; after a mismatch nothing is bound.
      shown = section?.dataset.opsTab === drawn?.place.tab ? drawn : undefined;
      if (!section || !shown) return;
      mounted = new AbortController();
      const { signal } = mounted;
      shown.tool.mount?.(section, shown.view, shown.place, signal);
    },
    stop,
    async filter(data: FormData): Promise<void> {
      if (!shown) return;
      const { filters } = shown.place;
      // A copy is needed, because `set` empties the shared object in place. A new object would
      // lose its tie to the remembered filters.
      const before = { ...filters };
      const set = (values: Record<string, string>) => {
        for (const name of Object.keys(filters)) delete filters[name];
        Object.assign(filters, values);
      };
      set(entriesOf(data));
      // Restore the old filters after a refusal: invalid ones would make the tool fail on every visit.
      const forms = document.querySelectorAll<HTMLFormElement>('[data-staff-ops-form]');
      if ((await drawBeside(forms, () => shell.render({ again: 'read' }))) === false) set(before);
    },
    form: {
      ...pathForm(shell, {
        pathOf: (form) => form.dataset.staffOpsForm,
        rules() {
          if (!shown) throw new Error('Open this tool again before you save.');
          // The rules are built for the place that is mounted at this moment. The tool's own come
          // last, after the general ones.
          return [...formRules(shown.place), ...(shown.tool.rules?.(shown.place) ?? [])];
        },
      }),
      // The keys of `refusals` are pieces of the server's message, and the first that occurs in it
      // names the field. A message with "is not free" leads to `itemId` in a show's equipment.
      fieldOf: (message: string) =>
        Object.entries(shown?.tool.refusals ?? {}).find(([words]) => message.includes(words))?.[1],
    },
  };
};

export type StaffOpsUI = ReturnType<typeof createStaffOpsUI>;
