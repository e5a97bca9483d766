/** Staff Redemptions: finding a reservation by its code, its QR or the list. */
import { path } from '../../kit/answers.ts';
import { input, selectField } from '../../kit/forms/form-controls.ts';
import { goOn } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { formSaved } from '../../kit/forms/typing.ts';
import { html, type Markup } from '../../kit/markup.ts';
import {
  button,
  cluster,
  deskHead,
  fold,
  foldList,
  formGrid,
  hint,
  linkButton,
  panel,
  recordList,
  recordRow,
  section,
  workSpace,
} from '../../kit/parts.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { empty } from '../../kit/small-markup.ts';
import type { BenefitReservation, StaffBenefits } from '../../records/benefit-records.ts';
import { benefitForm, benefitSending } from './benefit-form.ts';
import {
  confirmBy,
  holderLabel,
  quantityLabel,
  redemptionsHref,
  reservationStates,
  showLabel,
  stateChip,
} from './benefit-words.ts';
import { createDefinitionEditor } from './definition-editor.ts';
import './benefits.css';

/**
 * Draws the staff list of reservations and handles its filters, code lookup and scanner.
 * Filtering, lookup and scanning each end in a new address, and the list is read again from the
 * server on each drawing, so no reservations are held here. `deskPage` runs the loaded items
 * through the tests in `groups`. These can overlap: a reserved item that needs help is listed
 * under both headings, while an expired one that needs help is kept out of the history.
 */
const groups: [title: string, holds: (held: BenefitReservation) => boolean][] = [
  ['Needs help', ({ needsHelp }) => needsHelp],
  ['Reserved / waiting', ({ state }) => state === 'reserved' || state === 'pending_approval'],
  ['Ready to redeem', ({ ready }) => ready],
  ['Confirmed for later', ({ state, ready }) => state === 'confirmed' && !ready],
  ['Redeemed', ({ state }) => state === 'redeemed'],
  ['Other history', ({ state, needsHelp }) => ['expired', 'cancelled', 'returned'].includes(state) && !needsHelp],
];

/**
 * List rows, lookups and scans all take the address from here, so they lead to the same page.
 */
const pageOfCode = (id: string): string => redemptionsHref() + path`/reservation/${id}`;
/**
 * This text also identifies the error: `fieldOf` in the lookup form compares messages with it.
 * Keep both uses on this constant.
 */
const notACode = 'Paste a reservation code, or search the member and show below.';
/**
 * Trimming comes first because the pattern matches only at the start: ` KX:benefit:abc ` becomes
 * `abc`. A code without the prefix is only trimmed.
 */
const withoutPrefix = (code: string): string => code.trim().replace(/^kx:benefit:/i, '');

/**
 * Passed directly to `map`, which also hands over an index, so an optional second parameter here
 * would receive that number.
 */
const row = (held: BenefitReservation): Markup =>
  recordRow({
    title: held.name,
    href: pageOfCode(held.id),
    line: [holderLabel(held), showLabel(held.event), quantityLabel(held), confirmBy(held), held.reason],
    stamp: stateChip(held.state, true),
    actions: linkButton(pageOfCode(held.id), 'Review / fulfill', { small: true }),
  });

/**
 * Tells apart the reasons for an empty list. With no items but a total of 12, the title says that
 * this page has no results; with a total of 0 it says that nothing matches. The hint then depends
 * on whether the address has any query.
 */
const nothingFound = ({ configured, total }: StaffBenefits, query: URLSearchParams): Markup => {
  // Tested before the totals, because without a configured benefit no change of the filters could
  // help.
  if (!configured)
    return empty(
      'No benefits configured',
      'An administrator must configure the benefit, allocation and handoff first.',
    );
  return empty(
    total > 0 ? 'No results on this page' : 'No reservations match',
    `${query}`
      ? 'Change the filters to see other authorized reservations.'
      : 'Configured benefits have no reservations awaiting this view.',
  );
};

/**
 * The fields start from the query of the address, so the form shows the filters the list was
 * loaded with. A missing value becomes an empty string, which selects the "All" option.
 */
const filters = ({ events }: StaffBenefits, query: URLSearchParams): Markup =>
  benefitForm(
    'filters',
    formGrid(
      [
        input('q', 'Member, username, benefit or code', query.get('q') ?? '', 'search'),
        selectField(
          'status',
          'Status',
          [['', 'All states'], ['ready', 'Ready to redeem'], ...reservationStates],
          query.get('status') ?? '',
        ),
        selectField(
          'eventId',
          'Show',
          [['', 'All authorized shows'], ...events.map((show) => [show.id, showLabel(show)] as const)],
          query.get('eventId') ?? '',
        ),
      ],
      { columns: 3 },
    ),
    'Apply filters',
  );

/**
 * The figures come from the definitions and are not counted from the reservations on the page.
 */
const capacity = ({ definitions }: StaffBenefits): Markup =>
  recordList(
    definitions.map(({ name, remaining, allocation, details }) =>
      recordRow({
        title: name,
        line: [`${remaining} / ${allocation} remaining`, details.fulfillment || 'Handoff not recorded'],
      }),
    ),
  );

/** In the Admin Desk the frame already has the heading. */
const deskPage = (list: StaffBenefits, query: URLSearchParams, isFramed: boolean): Markup => {
  const line =
    'Verify the current holder, show and exact guest rule before recording admission or handing over an item.';
  const configure = list.canConfigure && linkButton(`${redemptionsHref()}/config`, 'Configure benefit');
  const { items, next } = list;
  // A copy, because the visit's own query is still read below for the filters and the empty
  // message. The filters carry over and only the offset is replaced: `status=ready&offset=50` with
  // a `next` of 100 becomes `status=ready&offset=100`.
  const onward = new URLSearchParams(query);
  // On the last page `next` is null and this writes the text "null", but the link that uses it is
  // then not drawn.
  onward.set('offset', String(next));
  return workSpace([
    isFramed
      ? cluster([hint(line), configure], { apart: true })
      : deskHead({ title: 'Staff Redemptions', line, actions: configure }),
    panel(
      '',
      benefitForm(
        'lookup',
        input(
          'code',
          'Reservation code / scan or paste',
          '',
          'text',
          html`required autocomplete="off" autocapitalize="off" spellcheck="false"`,
        ),
        'Look up reservation',
        button('Scan benefit QR', { attributes: html`data-benefit-scan` }),
      ),
    ),
    foldList([
      fold('Search and filters', filters(list, query), { open: true }),
      fold('Capacity and physical stock', capacity(list)),
    ]),
    items.length
      ? groups.map(([title, holds]) => {
          // Filters only the items of this page, so the number in a heading is not a total over
          // all pages.
          const rows = items.filter(holds).map(row);
          // A group without rows gives `false` in place of a section, so it has no heading.
          return rows.length > 0 && section(`${title} · ${rows.length}`, recordList(rows));
        })
      : nothingFound(list, query),
    next !== null &&
      html`<nav class="pager" aria-label="Pages">${linkButton(`${redemptionsHref()}?${onward}`, 'Next reservations')}</nav>`,
  ]);
};

/**
 * One definition editor is made per desk, and its page and form are handed out as the desk's own,
 * so the routes and forms need to know only this screen.
 */
export const createBenefitsDesk = (shell: ScreenHelpers) => {
  const { api, go } = shell;
  const editor = createDefinitionEditor(shell);
  return {
    // The query goes to the server as it stands in the address, so the names of the filter fields
    // are also the names of the request's parameters.
    page: async ({ page, query }: Visit): Promise<Markup> =>
      deskPage(await api<StaffBenefits>(`/benefits/staff?${query}`), query, page === 'admin'),

    definition: editor.page,

    async scan(): Promise<void> {
      // The scanner's code is imported only when somebody scans.
      const { openScanner } = await import('../../kit/scanner/scanner.ts');
      openScanner(shell, (code) => go(pageOfCode(withoutPrefix(code))), 'benefit');
    },

    forms: {
      config: editor.form,
      filters: benefitSending({
        staysUnsaved: true,
        // Sends no request: the "answer" is the new query itself. Only these three fields enter
        // it, so an old offset is dropped and a new filter starts from the first page.
        send: (_, data) => new URLSearchParams(textsOf(data, 'q', 'status', 'eventId')),
        saved(query, form) {
          formSaved(form);
          go(`${redemptionsHref()}?${query}`);
        },
      }),
      lookup: benefitSending({
        staysUnsaved: true,
        // Checks the code's form before asking the server. After the prefix is removed it must be
        // `benefit-` with 48 hexadecimal digits, or 36 characters of hexadecimal digits and
        // hyphens, in either case of letters.
        send(_, data) {
          const id = withoutPrefix(textsOf(data, 'code').code);
          if (!/^(?:benefit-[0-9a-f]{48}|[0-9a-f-]{36})$/i.test(id)) throw new Error(notACode);
          return api<BenefitReservation>(path`/benefits/reservations/${id}?staff=1`);
        },
        // Runs once the server has answered, and uses the id from the answer, not the typed text.
        saved: ({ id }, form) => goOn(form, pageOfCode(id), go),
        // Only the message about the code's form belongs to the code field; other failures are
        // tied to no field.
        fieldOf: (message) => (message === notACode ? 'code' : undefined),
      }),
    },
  };
};

export type BenefitsDesk = ReturnType<typeof createBenefitsDesk>;
