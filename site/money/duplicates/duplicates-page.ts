/** The page of duplicate shows: filters, the open review, the suspected pairs and the history of merges. */
import { hiddenField, input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { factLine } from '../../kit/parts/fact-columns.ts';
import {
  actions,
  button,
  deskHead,
  dotted,
  emptyLine,
  filterBar,
  fold,
  formGrid,
  linkButton,
  note,
  recordList,
  recordRow,
  section,
  submitButton,
  workSpace,
} from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type {
  DuplicateShowList,
  DuplicateShowPair,
  ShowIdentity,
  ShowMergeResult,
} from '../../records/duplicate-show-records.ts';
import { duplicatePair } from '../../staff/shared/duplicate-pairs.ts';
import { decisionReason, duplicateForm, factsOf } from './duplicate-parts.ts';
import { type OpenReview, reviewPanel } from './review-panel.ts';
import type { Mode } from './room.ts';

/**
 * Parts that do not apply give false or undefined instead of markup. The attribute on the outer
 * element is the scope by which the form hooks, the listeners and the focus of one mode are told
 * from those of the other.
 */
export const duplicatesPage = (
  mode: Mode,
  list: DuplicateShowList,
  review: OpenReview | undefined,
  notice: ShowMergeResult | undefined,
): Markup =>
  workSpace(
    [
      mode === 'production' && deskHead({ title: 'Production duplicate shows' }),
      filterBar({
        search: input('q', 'Search shows', list.q, 'search'),
        filters: [input('date', 'Show date', list.date, 'date'), button('Scan shows', { submit: true })],
        attributes: html`data-duplicate-form="filter" data-key="filter" data-staff-persistent`,
      }),
      notice &&
        note('saved', notice.message, {
          actions: notice.destination && linkButton(notice.destination, 'Open kept show', { small: true }),
          attributes: html`data-duplicate-notice tabindex="-1"`,
        }),
      review && reviewPanel(mode, review),
      mode === 'production' && list.records && list.records.length > 1 && byHand(list.records),
      pairsPanel(list, review?.pair),
      history(mode, list),
    ],
    { attributes: html`data-duplicate-shows="${mode}"` },
  );

/**
 * Lets two records be compared that the list does not pair. Records can share a name and a day, so
 * the label ends with the id, as in 'day · Late Show · S2'.
 */
const byHand = (records: ShowIdentity[]): Markup => {
  const shows = records.map(({ id, name, date }): [string, string] => [
    id,
    `${dayLabel(date, { empty: 'No date' })} · ${name} · ${id}`,
  ]);
  // The first option has an empty value, which required rejects, so a show must be picked in both
  // fields before the form can be sent.
  const choice = (name: string, label: string) =>
    selectField(name, label, [['', 'Choose a show'], ...shows], '', { attributes: html`required` });
  const fields = formGrid([choice('keepId', 'First show'), choice('mergeId', 'Second show')]);
  const form = duplicateForm('inspect', '', fields, button('Compare selected shows', { submit: true }));
  return fold('Compare two production shows', form, { boxed: true });
};

/**
 * The index is the row's place in the list, and the compare step looks the pair up by it, so the
 * rows must keep the order of the list. Both ids decide whether a row is marked as compared: with
 * S1 / S2 open, a row S1 / S3 shares one id and stays unmarked.
 */
const pairRow = (
  { a, b, evidence, blocked = '' }: DuplicateShowPair,
  index: number,
  compared?: DuplicateShowPair,
): Markup =>
  duplicatePair({
    names: `${a.name} / ${b.name}`,
    line: html`${dotted(...factsOf(a))} / ${dotted(...factsOf(b))}`,
    day: html`<time datetime="${a.date}">${dayLabel(a.date)}</time>`,
    reason: dotted(...evidence),
    caution: blocked,
    compare: duplicateForm(
      'compare',
      `${a.id} ${b.id}`,
      hiddenField('index', index),
      button('Compare shows', { submit: true, small: true }),
    ),
    isCompared: compared?.a.id === a.id && compared.b.id === b.id,
  });

const pairsPanel = ({ items, total, page }: DuplicateShowList, compared?: DuplicateShowPair): Markup => {
  const turn = (to: number, label: string) =>
    duplicateForm('page', label, hiddenField('page', to), button(label, { submit: true }));
  // Pages count from 0 and hold 20 pairs. With 45 in total, page 1 ends at (1 + 1) * 20 = 40, so
  // Next is offered; page 2 ends at 60, so it is not. A total of exactly 40 ends with page 1,
  // because 40 < 40 is false.
  const turns = [page > 0 && turn(page - 1, 'Previous'), (page + 1) * 20 < total && turn(page + 1, 'Next')];
  // The heading text takes the focus after a page is turned or the review is closed.
  return section(
    html`<span data-duplicate-pairs tabindex="-1">Possible duplicates · ${total}</span>`,
    [
      items.length
        ? html`<ul>${items.map((pair, index) => pairRow(pair, index, compared))}</ul>`
        : emptyLine('No same-day matches found.'),
      turns.some(Boolean) && actions(turns, { className: 'pager' }),
    ],
    { attributes: html`data-staff-persistent` },
  );
};

const history = (mode: Mode, { history }: DuplicateShowList): Value => {
  if (!history.length) return nothing;
  // The hidden id is what the undo step sends, so a merge can be undone without an open review.
  const undo = (id: string): Value =>
    fold(
      'Undo merge',
      duplicateForm('undo', id, [hiddenField('id', id), decisionReason], submitButton('Restore shows')),
    );
  // The undo form belongs to the production page and to entries still in the state merged; the
  // public page has a link to Record Review instead.
  const rows = history.map(({ id, source_id, target_id, state, reason }) =>
    recordRow({
      title: factLine(`${source_id} → ${target_id}`, state),
      line: reason,
      more: mode === 'production' && state === 'merged' && undo(id),
    }),
  );
  const elsewhere = actions(linkButton('#/records?kind=event', 'Open Record Review to undo a merge'));
  return fold('Merge history', [recordList(rows), mode === 'public' && elsewhere], { boxed: true });
};
