/** The shows whose positions a member may open, and the positions of one show. */
import { path } from '../../kit/answers.ts';
import { narrow } from '../../kit/forms/narrow.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import {
  button,
  deskHead,
  dotted,
  hint,
  linkButton,
  panel,
  recordList,
  recordRow,
  statusLine,
  workSpace,
} from '../../kit/parts.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { PositionList, PositionShow, ShowPosition, ShowPositions } from '../../records/position-records.ts';
import { createPositionDialog } from './position-dialog.ts';

/**
 * Derived from the factory, so a method added there is known to the room without a second
 * declaration.
 */
export type ShowPositionsUI = ReturnType<typeof createShowPositions>;

/**
 * Keeps the show that was loaded last, so that a click on a position can open the dialog without
 * another request. The dialog belongs to the same instance, which lets its form handler find the
 * state that `open` stored.
 */
export const createShowPositions = (shell: Pick<ScreenHelpers, 'api' | 'render' | 'toast' | 'modal' | 'dialog'>) => {
  const dialog = createPositionDialog(shell);
  // Empty until a show has loaded. It holds the revision that the dialog sends with a save, so it
  // must belong to the page on screen.
  let shown: ShowPositions | undefined;
  return {
    list: async (): Promise<Markup> => listPage(await shell.api<PositionList>('/workspace/positions')),
    async show({ params: { show }, fresh }: Visit<{ show: string }>): Promise<Markup> {
      // Stored before drawing, so the buttons on the new page find the positions they were drawn
      // from.
      shown = await fresh(shell.api<ShowPositions>(path`/workspace/positions/${show}`));
      return showPage(shown);
    },
    // Works inside the section around the field, so rows of other panels such as the member's own
    // positions are left alone. The message for no matches is hidden whenever `narrow` reports
    // that some row is left.
    filter(field: HTMLInputElement): void {
      const list = field.closest('section') as HTMLElement;
      const isAny = narrow(list.querySelectorAll<HTMLElement>('.record-row'), field.value);
      (list.querySelector('[data-position-empty]') as HTMLElement).hidden = isAny;
    },
    // Does nothing while no show is loaded, when the answer has no positions, or when the key is
    // unknown, as after a reload without that position.
    edit(key?: string): void {
      const slot = shown?.positions?.find((one) => one.key === key);
      if (shown && slot) dialog.open(shown, slot);
    },
    form: dialog.form,
  };
};

const positionsHref = (show: string): string => path`#/work/positions/${show}`;

/**
 * Shared by both lists and the head of a show, so a show is described the same way in each.
 */
const whenAndWhere = ({ date, time, venue }: PositionShow): Markup => dotted(dayLabel(date), clockText(time), venue);

/**
 * The choice of shows appears when there is at least one to open; the member's own positions are
 * shown in any case, with a message if there are none. The line for no matches starts hidden and
 * is switched by `filter`, so the search field and the rows have to stay in the same panel.
 */
const listPage = ({ shows, own }: PositionList): Markup => {
  const choice = panel('Choose a show', [
    html`<div class="filter-bar"><div class="filter-search"><label>Search shows<input type="search" data-position-search placeholder="Show name, date or venue" autocomplete="off"></label></div></div>`,
    recordList(
      shows.map((show) => recordRow({ title: show.title, href: positionsHref(show.id), line: whenAndWhere(show) })),
      { columns: true, className: 'many-rows' },
    ),
    statusLine('No matching shows', { attributes: html`data-position-empty hidden` }),
  ]);
  // The same show may appear more than once here, once for each position held, so the position's
  // label goes before the date.
  const mine = recordList(
    own.map((one) =>
      recordRow({ title: one.title, href: positionsHref(one.id), line: [one.label, whenAndWhere(one)] }),
    ),
    { empty: 'You have no assigned show positions.', columns: true },
  );
  return workSpace([deskHead({ title: 'Show positions' }), shows.length > 0 && choice, panel('My positions', mine)]);
};

/**
 * Translates a tool key from the server into a link for this show. The table is built per call
 * because most addresses contain the show's id. An unknown key yields undefined, and the position
 * is then listed without a button.
 */
const toolLink = (tool: string, { id, publicId }: ShowPositions['show']): Value => {
  // Media coordination, audit and finance share this address; their labels alone tell them apart.
  const roles = path`#/work/roles/show/${id}`;
  const tools = new Map<string, [label: string, href: string]>([
    ['lead', ['Lead Desk', path`#/work/lead/${id}`]],
    ['sheet', ['Show Sheet', path`#/work/show/${id}/sheet`]],
    ['staffing', ['Staffing desk', path`#/work/staff/staffing?show=${id}`]],
    ['door', ['Door', path`#/work/door?show=${publicId || id}`]],
    ['technical', ['Technical packet', path`#/work/technical/show/${id}`]],
    ['vendors', ['Vendor Desk', path`#/work/staff/vendors/${id}`]],
    ['marketing', ['Media coordination', roles]],
    ['photography', ['My photography', path`#/work/photography?eventId=${id}`]],
    ['video', ['My video work', path`#/work/video?show=${id}`]],
    ['flyers', ['My flyers', path`#/work/flyer-assignments?show=${id}`]],
    ['volunteer', ['My shifts', '#/work/shifts']],
    ['audit', ['Show audit', roles]],
    ['finance', ['Finance summary', roles]],
  ]);
  // The empty array stands in for an unknown key, so taking it apart gives two undefined values
  // and no error.
  const [label, href] = tools.get(tool) ?? [];
  return href && linkButton(href, label, { small: true });
};

/**
 * The key in the edit attribute is how a click finds its position again. The label is repeated in
 * the accessible name because the visible word, Edit or Assign, is the same on many rows. Without
 * `canEdit` a short text takes the button's place.
 */
const slotRow = ({ key, label, holders, canEdit }: ShowPosition): Markup => {
  const verb = holders.length ? 'Edit' : 'Assign';
  return recordRow({
    title: label,
    line: holders.map(({ name }) => name).join(', ') || 'Unassigned',
    actions: canEdit
      ? button(verb, { small: true, attributes: html`data-position-edit="${key}" aria-label="${verb} ${label}"` })
      : html`<span class="muted small">Admin only</span>`,
  });
};

/**
 * Both panels are optional and evaluate to false when they don't apply. The closing hint relies on
 * that: it appears when the member neither holds a position on the show nor may assign any.
 */
const showPage = ({ show, own, positions, canAssign }: ShowPositions): Markup => {
  const mine =
    own.length > 0 &&
    panel(
      'My positions on this show',
      recordList(own.map(({ label, tool }) => recordRow({ title: label, actions: toolLink(tool, show) }))),
    );
  // The right to assign decides about the panel, not the number of positions; a missing list is
  // drawn as an empty one.
  const slots =
    canAssign &&
    panel('Show positions', [
      hint(
        'Assignments give each member the tools for this show. Offers, pay and qualifications are managed separately.',
      ),
      recordList((positions ?? []).map(slotRow), { columns: true }),
    ]);
  return workSpace(
    [
      deskHead({
        title: show.title,
        show: whenAndWhere(show),
        ways: [
          linkButton('#/work/positions', 'All show positions'),
          show.publicId && linkButton(path`#/event/${show.publicId}`, 'Show listing'),
        ],
      }),
      mine,
      slots,
      !mine && !slots && hint('You have no assigned show positions.'),
    ],
    { className: 'one-button' },
  );
};
