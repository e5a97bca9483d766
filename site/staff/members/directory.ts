/** The member directory, which is also the access list, with what is done to many members at once. */
import { path } from '../../kit/answers.ts';
import { checked, options, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { batchBar } from '../../kit/parts/batch-bar.ts';
import { foldedPanel } from '../../kit/parts/folding-panel.ts';
import { pager } from '../../kit/parts/pager.ts';
import {
  actions,
  button,
  dotted,
  filterBar,
  filterChip,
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
import type { ListedMember, MemberDirectory } from '../../records/member-desk-records.ts';
import { reviewQueueEmpty } from '../review-queue-empty.ts';
import { accountStates, bulkRecognitions } from '../shared/member-vocabulary.ts';
import { changeForm, formHook, formTitle, keyChoices, verb } from './change-forms.ts';
import { type DirectoryView, listHref, memberHref } from './desk-view.ts';
import { memberFinder } from './member-finder.ts';
import { createTestAccount } from './test-accounts.ts';

export const emailWords = (verified: boolean): Value =>
  verified ? 'Email confirmed' : toned('attention', 'Email not confirmed');

/** Deciding them is what access management is for; the directory only says that they wait. */
const waitingReviews = ({ hash, access, directory: { adminReviews } }: DirectoryView): Value => {
  const count = adminReviews.length;
  if (!count) return nothing;
  const title = 'Full-admin reviews waiting';
  const reviews = recordList(
    adminReviews.map(({ name, userId }) =>
      recordRow({
        title: name,
        actions: linkButton(memberHref(userId, 'access', hash), 'Open exact review', { small: true }),
      }),
    ),
    { className: 'whole-rows' },
  );
  return access ? panel(title, reviews, { count, className: 'review-panel' }) : foldedPanel(title, reviews, count);
};

const filters = (view: DirectoryView): Markup => {
  const { filters, total, items, page } = view.directory;
  return filterBar({
    className: 'applies-itself',
    attributes: formHook('search'),
    filters: [
      html`<input type="hidden" name="q" value="${filters.q}">`,
      // On a phone "All accounts" says it alone.
      html`<label><span class="phone-sr-only">Account state</span><select name="state">${options([['', 'All accounts'], ...keyChoices(accountStates)], filters.state)}</select></label>`,
      button('Apply filters', { submit: true }),
    ],
    count: `${total} matching · ${items.length} visible on page ${page}`,
    chosen: filters.q && filterChip(filters.q, listHref(view) + path`?state=${filters.state}`),
  });
};

const bulkPanel = ({ items }: MemberDirectory): Markup =>
  batchBar({
    selected: html`Bulk recognitions / selected <span data-mm-selected>0</span>`,
    clear: { attributes: html`data-mm="clear-selected"` },
    body: [
      hint(
        'Only the named members selected on this result page. Their current badges and any access changes are reviewed before saving.',
      ),
      actions([verb('select-visible', `Select visible ${items.length}`)]),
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
  });

/** Most members are active and confirmed: that is only read out, so that the others stand out. */
const usual = (words: Value): Markup => html`<span class="sr-only">${words}</span>`;

const mailAndKind = ({ verified, testAccount }: ListedMember): Markup => {
  const words = dotted(emailWords(verified), testAccount && 'Test account');
  return html`<span class="member-mail">${verified && !testAccount ? usual(words) : words}</span>`;
};

const rows = (view: DirectoryView): Markup => {
  const { hash, access, directory } = view;
  const { items, canRecognize, unfilteredTotal } = directory;
  if (!items.length)
    return reviewQueueEmpty({
      filtered: unfilteredTotal > 0,
      noun: 'members',
      resetHref: listHref(view),
      help: 'Member accounts appear here when available within your scope.',
      className: 'empty',
    });
  return recordList(
    items.map((member) => {
      const { id, name, username, status } = member;
      return recordRow({
        attributes: html`data-id="${id}"`,
        lead:
          canRecognize &&
          !access &&
          tick('people', `Select ${name}`, id, { attributes: html`form="member-bulk" data-mm-select` }),
        href: memberHref(id, access ? 'access' : 'overview', hash),
        title: html`${name} <small class="muted">@${username}</small> ${mailAndKind(member)}`,
        stamp: status === 'active' ? usual('Active') : stamp(status),
        actions: canRecognize && linkButton(memberHref(id, 'access', hash), 'Review access', { small: true }),
      });
    }),
    { label: 'Members', className: `member-rows in-columns ${access ? 'whole-rows' : 'titled-rows'}` },
  );
};

/**
 * One list serves two desks. The access desk begins with the administrators that wait for a second one; the directory
 * is about accounts and recognitions.
 */
export const directoryPage = (view: DirectoryView): Value => {
  const { hash, access, directory } = view;
  const { page, more } = directory;
  const canRecognize = directory.canRecognize && !access;
  const [title, line] = access
    ? ['Find a member to review access', 'Choose a member to see their staff grants and scopes.']
    : ['Member directory', 'Choose a member to see their account and participation.'];
  return [
    access && waitingReviews(view),
    section(
      title,
      [
        html`<div class="member-search">${memberFinder()}${filters(view)}</div>`,
        !access && waitingReviews(view),
        rows(view),
        pager({ hash, page, more, previous: 'Previous page', next: 'Next page' }),
        canRecognize && directory.items.length > 0 && bulkPanel(directory),
      ],
      { line, ...(!access && { className: 'of-the-desk', unseen: true }) },
    ),
    canRecognize && createTestAccount(),
  ];
};

const selectionBoxes = (desk: Element) => [...desk.querySelectorAll<HTMLInputElement>('[data-mm-select]')];

export const countSelection = (desk: Element): void => {
  const count = desk.querySelector('[data-mm-selected]');
  if (count) count.textContent = String(selectionBoxes(desk).filter(({ checked }) => checked).length);
};

export const selectAll = (desk: Element, isTicked: boolean): void => {
  for (const box of selectionBoxes(desk).filter(({ checked }) => checked !== isTicked)) box.click();
};
