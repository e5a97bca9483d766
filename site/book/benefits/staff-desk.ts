/** Staff Redemptions: finding a reservation by its code, its QR or the list. */
import { path } from '../../kit/answers.ts';
import { input, selectField } from '../../kit/forms/form-controls.ts';
import { goOn } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { factLine } from '../../kit/parts/fact-columns.ts';
import {
  actions,
  button,
  deskHead,
  fold,
  foldList,
  isPhone,
  linkButton,
  panel,
  recordList,
  recordRow,
  section,
  stack,
  toned,
  workSpace,
} from '../../kit/parts.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { empty } from '../../kit/small-markup.ts';
import { counted } from '../../kit/words.ts';
import type { BenefitReservation, StaffBenefits } from '../../records/benefit-records.ts';
import { appliedFilters } from '../../staff/shared/applied-filters.ts';
import { countedTitle } from '../../staff/shared/counted-title.ts';
import { filterForm } from '../../staff/shared/desk-fields.ts';
import { deskFilters, searchField } from '../../staff/shared/desk-filters.ts';
import { noMatches } from '../../staff/shared/no-matches.ts';
import { benefitForm, benefitSending, formHooks } from './benefit-form.ts';
import {
  confirmBy,
  quantityLabel,
  redemptionsHref,
  reservationStates,
  showLabel,
  stateChip,
  stateLabel,
} from './benefit-words.ts';
import { createDefinitionEditor } from './definition-editor.ts';
import './benefits.css';

const isOver = ({ state, needsHelp }: BenefitReservation): boolean =>
  ['redeemed', 'expired', 'cancelled', 'returned'].includes(state) && !needsHelp;

/** What can be handed over now is what staff come for: its button stands out. */
const nextGroup = 'Ready to redeem';

const groups: [title: string, holds: (held: BenefitReservation) => boolean][] = [
  ['Needs help', ({ needsHelp }) => needsHelp],
  ['Reserved / waiting', ({ state }) => state === 'reserved' || state === 'pending_approval'],
  [nextGroup, ({ ready }) => ready],
  ['Confirmed for later', ({ state, ready }) => state === 'confirmed' && !ready],
  ['Redeemed', ({ state }) => state === 'redeemed'],
  ['Other history', ({ state, needsHelp }) => ['expired', 'cancelled', 'returned'].includes(state) && !needsHelp],
];

const pageOfCode = (id: string): string => redemptionsHref() + path`/reservation/${id}`;
const notACode = 'Paste a reservation code, or search the member and show below.';
const withoutPrefix = (code: string): string => code.trim().replace(/^kx:benefit:/i, '');

const holderName = ({ holder }: BenefitReservation): Value =>
  holder && html`${holder.display_name} ${holder.username && html`<small class="muted">@${holder.username}</small>`}`;

/** The name of a group may tell the state of all that it holds. */
const isTold = (group: string, { state }: BenefitReservation): boolean =>
  [nextGroup, 'Confirmed for later', stateLabel(state)].includes(group);

/** Why staff must help. Any other reason only tells how the reservation came to its state. */
const reasonOf = ({ state, reason }: BenefitReservation): Value =>
  state === 'needs_help' && reason ? toned('attention', reason) : reason;

/** Whoever stands there is looked for by name. */
const row = (held: BenefitReservation, group: string): Markup =>
  recordRow({
    title: holderName(held) || held.name,
    href: pageOfCode(held.id),
    line: factLine(
      held.holder && held.name,
      held.event && showLabel(held.event),
      (held.quantity > 1 || held.guests > 0) && quantityLabel(held),
      confirmBy(held),
      reasonOf(held),
    ),
    stamp: !isTold(group, held) && stateChip(held.state, true),
    actions:
      !isOver(held) &&
      linkButton(
        pageOfCode(held.id),
        html`Review / fulfill<span class="sr-only"> ${held.holder && `${held.holder.display_name} · `}${held.name}</span>`,
        group === nextGroup ? { kind: 'primary' } : { small: true },
      ),
  });

/** What is over has no button that could lead on. */
const rowsOf = (held: readonly BenefitReservation[], group: string): string => {
  if (group === nextGroup) return 'one-button';
  return held.every(isOver) ? 'titled-rows' : 'whole-rows';
};

const groupsOf = (items: readonly BenefitReservation[]) =>
  groups.flatMap(([title, holds]) => {
    const held = items.filter(holds);
    if (!held.length) return [];
    const rows = held.map((one) => row(one, title));
    return {
      title: countedTitle(title, '·', held.length),
      rows: recordList(rows, { className: rowsOf(held, title) }),
      isDone: held.every(isOver),
    };
  });

const nothingFound = ({ configured, total }: StaffBenefits, query: URLSearchParams): Markup => {
  if (!configured)
    return empty(
      'No benefits configured',
      'An administrator must configure the benefit, allocation and handoff first.',
    );
  return noMatches(
    total > 0 ? 'No results on this page' : 'No reservations match',
    query.size > 0 && redemptionsHref(),
    query.size
      ? 'Change the filters to see other authorized reservations.'
      : 'Configured benefits have no reservations awaiting this view.',
  );
};

const statuses: [status: string, label: string][] = [['ready', nextGroup], ...reservationStates];

/** What is searched for stands in its field. */
const filterWords = ({ events }: StaffBenefits, query: URLSearchParams): Value[] => {
  const status = statuses.find(([value]) => value === query.get('status'));
  const show = events.find(({ id }) => id === query.get('eventId'));
  return [status?.[1], show && showLabel(show)];
};

const filters = ({ events, total }: StaffBenefits, query: URLSearchParams): Markup => {
  const shows = events.map((show) => [show.id, showLabel(show)] as const);
  const status = query.get('status') ?? '';
  const show = query.get('eventId') ?? '';
  return deskFilters({
    search: searchField('q', 'Member, username, benefit or code', query.get('q') ?? ''),
    fields: [
      selectField('status', 'Status', [['', 'All states'], ...statuses], status),
      selectField('eventId', 'Show', [['', 'All authorized shows'], ...shows], show),
    ],
    chosen: [status, show].filter(Boolean).length,
    apply: 'Apply filters',
    count: counted(total, 'matching reservation'),
    attributes: html`${formHooks('filters')} data-list="${redemptionsHref()}"`,
  });
};

const capacity = ({ definitions, canConfigure }: StaffBenefits): Markup =>
  recordList(
    definitions.map(({ id, name, remaining, allocation, details }) =>
      recordRow({
        title: name,
        href: canConfigure ? redemptionsHref() + path`/config/${id}` : undefined,
        line: [`${remaining} / ${allocation} remaining`, details.fulfillment || 'Handoff not recorded'],
      }),
    ),
    { empty: 'No benefit is in your care yet.' },
  );

/** In the Admin Desk the frame has the heading. */
const deskPage = (list: StaffBenefits, query: URLSearchParams, isFramed: boolean): Markup => {
  const line =
    'Verify the current holder, show and exact guest rule before recording admission or handing over an item.';
  const configure = list.canConfigure && linkButton(`${redemptionsHref()}/config`, 'Configure benefit');
  const { items, next } = list;
  const onward = new URLSearchParams(query);
  onward.set('offset', String(next));
  const held = groupsOf(items);
  // On a phone what is over waits below what is still to be done.
  const folded = held.filter(({ isDone }) => isDone && isPhone());
  const open = held.filter((group) => !folded.includes(group));
  return workSpace([
    isFramed
      ? html`<p class="head-line">${line}</p>`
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
    stack([filters(list, query), appliedFilters(filterWords(list, query), items.length > 0 && redemptionsHref())]),
    items.length ? open.map(({ title, rows }) => section(title, rows)) : nothingFound(list, query),
    next !== null &&
      html`<nav class="pager" aria-label="Pages">${linkButton(`${redemptionsHref()}?${onward}`, 'Next reservations')}</nav>`,
    foldList([
      folded.map(({ title, rows }) => fold(html`<h2>${title}</h2>`, rows)),
      fold('Capacity and physical stock', [capacity(list), isFramed && configure && actions(configure)]),
    ]),
  ]);
};

export const createBenefitsDesk = (shell: ScreenHelpers) => {
  const { api, go } = shell;
  const editor = createDefinitionEditor(shell);
  return {
    page: async ({ page, query }: Visit): Promise<Markup> =>
      deskPage(await api<StaffBenefits>(`/benefits/staff?${query}`), query, page === 'admin'),

    definition: editor.page,

    async scan(): Promise<void> {
      const { openScanner } = await import('../../kit/scanner/scanner.ts');
      openScanner(shell, (code) => go(pageOfCode(withoutPrefix(code))), 'benefit');
    },

    forms: {
      config: editor.form,
      filters: filterForm(go),
      lookup: benefitSending({
        passing: true,
        send(_, data) {
          const id = withoutPrefix(textsOf(data, 'code').code);
          if (!/^(?:benefit-[0-9a-f]{48}|[0-9a-f-]{36})$/i.test(id)) throw new Error(notACode);
          return api<BenefitReservation>(path`/benefits/reservations/${id}?staff=1`);
        },
        saved: ({ id }, form) => goOn(form, pageOfCode(id), go),
        fieldOf: (message) => (message === notACode ? 'code' : undefined),
      }),
    },
  };
};

export type BenefitsDesk = ReturnType<typeof createBenefitsDesk>;
