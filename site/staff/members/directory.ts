/** The member directory, which is also the access list, with changes for many members at once. */
import { path } from '../../kit/answers.ts';
import { checked, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { pager } from '../../kit/parts/pager.ts';
import {
  actions,
  button,
  filterBar,
  filterChip,
  fold,
  formGrid,
  hint,
  linkButton,
  panel,
  recordList,
  recordRow,
  section,
  stamp,
  tick,
  toned,
} from '../../kit/parts.ts';
import type { MemberDirectory } from '../../records/member-desk-records.ts';
import { reviewQueueEmpty } from '../review-queue-empty.ts';
import { accountStates, bulkRecognitions } from '../shared/member-vocabulary.ts';
import { changeForm, formHook, formTitle, keyChoices, verb } from './change-forms.ts';
import { type DirectoryView, listHref, memberHref } from './desk-view.ts';
import { memberFinder } from './member-finder.ts';
import { createTestAccount } from './test-accounts.ts';

/**
 * Draws the list of members, for the directory and for access management alike, and lets a reader
 * who may recognise members change many at once. The current address goes into the links to
 * members as the way back, which also decides the section their pages belong to. The selection is
 * kept nowhere but in the row checkboxes; the bulk form, the counter and the select buttons all
 * depend on them.
 */
export const emailWords = (verified: boolean): Value =>
  verified ? 'Email confirmed' : toned('attention', 'Email not confirmed');

/**
 * Gives a falsy value when the list is missing or empty, so no empty panel appears.
 */
const waitingReviews = ({ hash, directory: { adminReviews } }: DirectoryView): Value =>
  adminReviews &&
  adminReviews.length > 0 &&
  panel(
    'Full-admin reviews waiting',
    recordList(
      adminReviews.map(({ name, userId }) =>
        recordRow({
          title: name,
          actions: linkButton(memberHref(userId, 'access', hash), 'Open exact review', { small: true }),
        }),
      ),
    ),
    { className: 'review-panel' },
  );

/**
 * The hidden q keeps the current search when another account state is applied. The chip does the
 * reverse: its link keeps the state and drops the search. The count sets all matches against this
 * page, as in "57 matching · 20 visible on page 2".
 */
const filters = (view: DirectoryView): Markup => {
  const { filters, total, items, page } = view.directory;
  return filterBar({
    attributes: formHook('search'),
    filters: [
      html`<input type="hidden" name="q" value="${filters.q}">`,
      selectField('state', 'Account state', [['', 'All accounts'], ...keyChoices(accountStates)], filters.state),
      button('Apply filters', { submit: true }),
    ],
    count: `${total} matching · ${items.length} visible on page ${page}`,
    chosen: filters.q && filterChip(filters.q, listHref(view) + path`?state=${filters.state}`),
  });
};

/**
 * The checkboxes sit in the rows, outside this form, and join it through their form attribute, so
 * its id must stay "member-bulk". The workflow choice opens on an empty value, so neither keeping
 * nor changing access is preselected. The acknowledgement is added by hand because the usual
 * handoff part needs the record of a single member.
 */
const bulkPanel = ({ items }: MemberDirectory): Markup =>
  fold(
    html`Bulk recognitions / selected <span data-mm-selected>0</span>`,
    [
      hint(
        'Only the named members selected on this result page. Their current badges and any access changes are reviewed before saving.',
      ),
      actions([verb('select-visible', `Select visible ${items.length}`), verb('clear-selected', 'Clear selection')]),
      changeForm('bulk', {
        attributes: html`id="member-bulk"`,
        body: [
          formTitle('Change one recognition for selected members'),
          formGrid(
            [
              selectField('role', 'Recognition', keyChoices(bulkRecognitions)),
              selectField('assigned', 'Change', [
                ['true', 'Assign recognition'],
                ['false', 'Remove recognition'],
              ]),
              selectField('accessChoice', 'Workflow rights', [
                ['', 'Choose explicitly'],
                ['keep', 'Recognition only / keep access unchanged'],
                ['change', 'Also approve the named workflow grants/removal'],
              ]),
            ],
            { columns: 3 },
          ),
          checked('handoffAcknowledged', 'I reviewed the named active work and arranged any needed handoff.'),
        ],
        submit: 'Review named changes',
      }),
    ],
    { boxed: true },
  );

const rows = (view: DirectoryView): Markup => {
  const { hash, access, directory } = view;
  const { items, canRecognize, unfilteredTotal } = directory;
  // An unfiltered total above zero means that the filters excluded everyone; zero means that there
  // are no members to show at all.
  if (!items.length)
    return reviewQueueEmpty({
      filtered: unfilteredTotal > 0,
      noun: 'members',
      resetHref: listHref(view),
      help: 'Member accounts appear here when available within your scope.',
      className: 'empty',
    });
  // The name opens the access tab or the overview, depending on the list, while "Review access"
  // leads to the access tab from both. The tick depends on canRecognize, as the bulk panel does;
  // without that panel the tick would have no form to belong to.
  return recordList(
    items.map(({ id, name, username, status, verified, testAccount }) =>
      recordRow({
        attributes: html`data-id="${id}"`,
        lead:
          canRecognize && tick('people', `Select ${name}`, id, { attributes: html`form="member-bulk" data-mm-select` }),
        href: memberHref(id, access ? 'access' : 'overview', hash),
        title: html`${name} <small class="muted">@${username}</small>`,
        line: [emailWords(verified), testAccount && 'Test account'],
        stamp: stamp(status),
        actions:
          canRecognize && linkButton(memberHref(id, 'access', hash), 'Review access', { kind: 'text', small: true }),
      }),
    ),
    { label: 'Members', className: 'member-rows' },
  );
};

/**
 * canRecognize decides on the bulk panel, the ticks and the test account form together. Without it
 * the page is a list for searching and opening members.
 */
export const directoryPage = (view: DirectoryView): Value => {
  const { hash, access, directory } = view;
  const { canRecognize, page, more } = directory;
  const [title, line] = access
    ? ['Find a member to review access', 'Choose a member to see their staff grants and scopes.']
    : ['Member directory', 'Choose a member to see their account and participation.'];
  return [
    waitingReviews(view),
    section(
      title,
      [
        html`<div class="member-search">${memberFinder()}${filters(view)}</div>`,
        canRecognize && bulkPanel(directory),
        rows(view),
        pager({ hash, page, more, previous: 'Previous page', next: 'Next page' }),
      ],
      { line },
    ),
    canRecognize && createTestAccount(),
  ];
};

const selectionBoxes = (desk: Element) => [...desk.querySelectorAll<HTMLInputElement>('[data-mm-select]')];

/**
 * Without the bulk panel there is no counter, and the call does nothing.
 */
export const countSelection = (desk: Element): void => {
  const count = desk.querySelector('[data-mm-selected]');
  if (count) count.textContent = String(selectionBoxes(desk).filter(({ checked }) => checked).length);
};

export const selectAll = (desk: Element, isTicked: boolean): void => {
  // Clicks the boxes because setting checked from code fires no events, and listeners would miss
  // the change. A click toggles, so only boxes in the wrong state are clicked: with 3 of 20
  // ticked, selecting all makes 17 clicks, and repeating it makes none.
  for (const box of selectionBoxes(desk).filter(({ checked }) => checked !== isTicked)) box.click();
};
