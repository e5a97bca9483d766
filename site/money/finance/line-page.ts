/** One finance line, as seen by finance staff, by its payee and by a reviewer of its hours. */

import { type Api, messageOf, path } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { downloadFile } from '../../kit/forms/files.ts';
import { typedIn } from '../../kit/forms/typing.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import {
  button,
  cluster,
  errorLine,
  fold,
  hint,
  note,
  panel,
  recordList,
  recordRow,
  section,
  stack,
  stamp,
} from '../../kit/parts.ts';
import { deviceLabel } from '../../kit/time/labels.ts';
import { capitalised } from '../../kit/words.ts';
import type {
  FinanceEvent,
  FinanceLine,
  FinanceLineView,
  FinanceShowView,
  FinanceSource,
  ReceiptFile,
} from '../../records/finance-records.ts';
import { aboutShow } from '../shared/ledger-parts.ts';
import { hoursLabel } from '../shared/line-terms.ts';
import {
  agreedMoney,
  changeToken,
  type FinancePage,
  home,
  lineHref,
  link,
  money,
  says,
  showHref,
  showRoute,
  splitWords,
  sums,
} from './finance-parts.ts';
import { fillFromSource, followChoices, type LineIntent, lineActionForm, termsForm } from './line-forms.ts';

const lineRoute = (show: string, line: string): string => showRoute(show) + path`/line/${line}`;

/**
 * A corrected payment stays in the list as void, with the reason and reference of its correction
 * below it, instead of vanishing.
 */
const transactions = ({ payments }: FinanceLine): Markup =>
  section(
    'Actual transaction records',
    recordList(
      payments.map(({ direction, amount, paidOn, reference, reversed, correction }) =>
        recordRow({
          title: `${direction} / ${money(amount)}${reversed ? ' / corrected' : ''}`,
          line: `${deviceLabel(paidOn)} / ${reference}`,
          body: correction && hint(`Correction: ${correction.reason} / ${correction.reference}`),
          state: reversed && 'void',
        }),
      ),
      { empty: 'No transaction evidence recorded. A button click does not move money.' },
    ),
  );

const hoursWords = ({ terms, hours }: FinanceLine): Value =>
  terms.basis === 'hourly' &&
  says(hours ? `${hoursLabel(hours.minutes)} hours / ${hours.status}` : 'Hours not submitted');

/**
 * Callers write an action that does not apply as false. When none is left there is no panel, since
 * its form would have no action to choose.
 */
const actionPanel = (line: FinanceLine, offered: (LineIntent | false)[], sources?: FinanceSource[]): Value => {
  const intents = offered.filter((intent) => intent !== false);
  return intents.length > 0 && panel('', lineActionForm(line, intents, sources));
};

/** The polling and the forms of every page about a saved line. */
const onLine = (found: FinanceLineView, show: string): Required<Pick<FinancePage, 'watch' | 'forms'>> => {
  const route = lineRoute(show, found.line.id);
  return {
    watch: {
      path: route,
      shown: found,
      token: ({ line }: FinanceLineView) => line.revision,
    },
    forms: {
      // An action is refused while the terms form on the same page holds unsaved typing, as the
      // saved terms would then differ from those on the screen. The throw comes before a request
      // is described, so nothing is sent. The personal page has no terms form, so there is nothing
      // to compare.
      lineAction({ intent = '' }, _, form) {
        const terms = form.closest('[data-finance-workspace]')?.querySelector('[data-finance-action=save]');
        const typed = terms ? [...typedIn(terms).values()] : [];
        // Typing that was turned back to the recorded value does not count as a change.
        if (typed.some(({ value, recorded }) => value !== recorded))
          throw new Error('Save draft terms before recording another action.');
        return { path: route, action: intent, intent };
      },
    },
  };
};

/**
 * The figure under 'Agreed rate/flat' is picked by basis: hourly takes the rate, flat and
 * flat_plus_split take the amount. Another basis finds no entry and reads 'Not resolved', so an
 * unpaid line with a stored amount of 15000 does not promise $150.00.
 */
const agreement = (line: FinanceLine): Markup => {
  const { basis, currency, rate, amount, due, sourceVersion, benefits } = line.terms;
  // The terms may contain values that only another basis needs.
  const agreed = { hourly: rate, flat: amount, flat_plus_split: amount }[basis as string];
  // Matches both split and flat_plus_split. A share of 1255 basis points reads 12.55%.
  const split = basis.endsWith('split') && splitWords(line.terms);
  return panel(
    'Your agreement',
    [
      says(`${capitalised(basis)} / ${currency || 'not recorded'}`),
      says(`Agreed rate/flat: ${agreedMoney(agreed, currency)}`),
      split && says(`Split: ${split}`),
      basis === 'benefit' && benefits && says(benefits),
      sums(
        `Amount due: ${money(line.amount)} / recorded paid ${money(line.paid)} / remaining ${money(line.outstanding)}`,
      ),
      says(`Payment due ${deviceLabel(due)} / accepted version ${sourceVersion || 'Not linked'}`),
      hoursWords(line),
    ],
    { line: line.event?.title, actions: stamp(line.status) },
  );
};

/**
 * The payee sees the agreement and, if paid by the hour, can submit hours; a reviewer sees the
 * hours and can approve them. Own is asked first, so a payee who is also a reviewer is not offered
 * approval of their own hours here.
 */
export const personalPage = (found: FinanceLineView, show: string): FinancePage => {
  const { own, line } = found;
  const { event, payee } = line;
  const isHourly = line.terms.basis === 'hourly';
  return {
    head: { title: own ? 'Your pay record' : 'Review actual hours', ...(event && aboutShow(event)), back: home },
    body: stack(
      [
        own ? agreement(line) : panel('Actual hours', [payee && says(payee), hoursWords(line)], { line: event?.title }),
        transactions(line),
        actionPanel(line, [own ? isHourly && 'submit_hours' : 'approve_hours']),
      ],
      { gap: 'loose', className: 'finance-narrow' },
    ),
    ...onLine(found, show),
    mount: followChoices,
  };
};

/* ---- For finance staff ---- */

const calculationPanel = (line: FinanceLine): Markup => {
  const { calculation, projection, paid, outstanding } = line;
  return panel(
    'Calculation',
    [
      says(calculation.formula),
      says(`Projected: ${money(projection.amount)} / agreed payable: ${money(calculation.amount)}`),
      sums(`Recorded paid ${money(paid)} / outstanding ${money(outstanding)}`),
      hoursWords(line),
      calculation.missing.map((text) => note('warning', text)),
      line.sourceChanged && note('warning', 'Accepted source changed / new review required.'),
      hint(`Cost ID ${line.id}`),
    ],
    { actions: stamp(line.status) },
  );
};

/**
 * The last entry comes first. toReversed makes a copy, which matters because the same record is
 * also handed to the watch as what is shown. An entry without a reason ends after its date.
 */
const historyFold = ({ history }: FinanceLine, zone: string): Markup =>
  fold(
    `Retained line history / ${history.length}`,
    history
      .toReversed()
      .map(({ action, at, reason }) =>
        says([capitalised(action), deviceLabel(at, zone), reason].filter(Boolean).join(' / ')),
      ),
    { boxed: true },
  );

/**
 * serveReceipts finds the error line as the next sibling of the button's parent, so the cluster
 * and the error line have to stay side by side in this order.
 */
const download = (id: string, label: string): Markup =>
  html`<div class="stack tight">${cluster(button(label, { small: true, attributes: html`data-finance-receipt="${id}"` }))}${errorLine()}</div>`;

const receiptPanel = ({ receipt, receiptHistory }: FinanceLine, event: FinanceEvent): Markup =>
  panel('Reimbursement receipt', [
    receipt ? says(receipt.name) : note('warning', 'Receipt required before payment'),
    cluster(link(path`#/work/show/${event.id}/budget`, 'Use existing private receipt upload')),
    receipt && download(receipt.id, 'Download current receipt'),
    receiptHistory.length > 0 &&
      fold(
        `Earlier receipt evidence / ${receiptHistory.length}`,
        receiptHistory.map(({ id, name, created }) => [
          says(`${name} / ${deviceLabel(created, event.timeZone)}`),
          download(id, 'Download this earlier receipt'),
        ]),
      ),
  ]);

const serveReceipts = (section: HTMLElement, api: Api, show: string, { id }: FinanceLine): void =>
  section.addEventListener('click', ({ target }) => {
    // The click may land on something inside the button, hence closest; a click elsewhere finds
    // nothing and is ignored.
    const pressed = (target as Element).closest<HTMLButtonElement>('[data-finance-receipt]');
    const alert = pressed?.parentElement?.nextElementSibling;
    if (!pressed || !alert) return;
    alert.textContent = '';
    const route = showRoute(show) + path`/receipt/${id}/${pressed.dataset.financeReceipt ?? ''}`;
    whileDisabled([pressed], async () => {
      const file = await api<ReceiptFile>(route);
      downloadFile({ ...file, filename: file.name }, document.createElement('a'));
    }).catch((failure) => {
      // Catches a failed request as well as a failed download, and tells it beside the button that
      // was pressed.
      alert.textContent = messageOf(failure);
    });
  });

/**
 * Rights and basis decide what can be chosen. On a flat line, somebody who may edit but is not an
 * admin gets nothing but false, so actionPanel shows no panel. The admin's actions come first,
 * which makes 'commit' the one selected at the start.
 */
const offeredTo = ({ rights: { admin, edit, hours } }: FinanceShowView, line: FinanceLine): (LineIntent | false)[] => {
  const isHourly = line.terms.basis === 'hourly';
  return [
    ...(admin ? (['commit', 'payment', 'reverse_payment', 'void', 'adopt_source'] as const) : []),
    admin && line.legacy && 'import_legacy',
    isHourly && edit && 'submit_hours',
    isHourly && hours && 'approve_hours',
  ];
};

export const linePage = (
  view: FinanceShowView,
  found: FinanceLineView | undefined,
  { api, query, member }: { api: Api; query: URLSearchParams; member: string },
): FinancePage => {
  const { event, rights, people, sources } = view;
  const line = found?.line;
  const { sourceKey, sourceVersion } = line?.terms ?? {};
  const source = query.get('source') ?? '';
  const owner = line ? line.terms.owner : member;
  // Used when the owner is not among people: a saved owner is then named as former, and a line
  // without an owner as the current editor.
  const unnamed = line?.terms.owner ? 'Former or inaccessible account' : 'Current finance editor';
  const isGone = !line && source && !sources.some(({ key }) => key === source);
  const terms = panel(
    'Terms & linked source',
    [
      sourceKey && sourceVersion && says(`Accepted source version ${sourceVersion}`),
      isGone && note('warning', 'That accepted version has changed or was withdrawn. Choose the current one below.'),
      rights.edit ? termsForm(view, line, source) : hint('Finance-read only.'),
    ],
    { line: `Responsible: ${people.find(({ id }) => id === owner)?.name ?? unnamed}` },
  );
  // Stays undefined for a new line, which has no payments, hours or history yet; the body below
  // takes its narrow shape from that.
  const record = line && [
    calculationPanel(line),
    transactions(line),
    actionPanel(line, offeredTo(view, line), sources),
    historyFold(line, event.timeZone),
    line.terms.paymentPurpose === 'reimbursement' && receiptPanel(line, event),
  ];
  // A new line has no revision to follow, so its page watches the whole show instead, whose
  // sources and people fill the form.
  const { watch, forms } = found
    ? onLine(found, event.id)
    : { watch: { path: showRoute(event.id), shown: view, token: changeToken }, forms: {} };
  return {
    head: { title: line?.terms.payee ?? 'Add a finance line', ...aboutShow(event), back: showHref(event.id) },
    body: record
      ? html`<div class="finance-line">${terms}${stack(record, { gap: 'loose' })}</div>`
      : stack(terms, { className: 'finance-narrow' }),
    watch,
    ...(!line && { listedIn: ['the show’s finances', showHref(event.id)] }),
    forms: {
      ...forms,
      save: () => ({
        path: lineRoute(event.id, line?.id ?? 'new'),
        action: 'save',
        // After the first save the address still says 'new', so the saved line's own address is
        // given; a line that was already saved needs none.
        done: ({ id }) => (line ? undefined : lineHref(event.id, String(id))),
      }),
    },
    mount(section) {
      followChoices(section);
      // Filling from a source is left to new lines, so that choosing another version on a saved
      // line does not overwrite its agreed terms.
      if (line) serveReceipts(section, api, event.id, line);
      else fillFromSource(section, sources);
    },
  };
};
