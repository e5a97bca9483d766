/** A member's own private cases: the list, and one conversation with the staff. */
import { path } from '../../kit/answers.ts';
import { input } from '../../kit/forms/form-controls.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { typedLinks } from '../../kit/forms/typed-lists.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { conversationHead } from '../../kit/parts/conversation.ts';
import {
  actions,
  button,
  cluster,
  deskHead,
  dotted,
  fold,
  foldList,
  hint,
  linkButton,
  panel,
  recordList,
  recordRow,
  section,
  submitButton,
} from '../../kit/parts.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { capitalised } from '../../kit/words.ts';
import type { CaseCard, OwnCase, OwnCaseList } from '../../records/case-records.ts';
import { caseWords, isOpenCase } from '../shared/case-vocabulary.ts';
import { linksField, requiredText } from '../shared/desk-fields.ts';
import {
  badges,
  caseForm,
  caseList,
  caseTime,
  correctionFacts,
  evidenceFold,
  plainSubmit,
  stateStamp,
  thread,
  waited,
} from './case-parts.ts';
import { type CaseVisit, caseAddress, caseLines, createCaseView } from './case-view.ts';

/**
 * Draws a member's own cases, either as a list or as one conversation, and sends the member's
 * replies and contact changes. `createOwnCases` sits on the shared case view, which remembers the
 * route and the record on show; `page` fills it, and the form handler then reads both back from
 * it. A form can therefore be sent only after a page has been shown. The functions below the
 * factory are plain templates that turn a record into markup.
 */
export type OwnCases = ReturnType<typeof createOwnCases>;

/**
 * One call makes one view, and the returned methods share it through the closure. `mount`, `stop`
 * and `upload` are the view's own and are passed on unchanged.
 */
export const createOwnCases = (shell: ScreenHelpers) => {
  const { api } = shell;
  const view = createCaseView(shell, 'own');
  const { mount, stop, upload } = view;

  // Loads the record first and hands it to the view together with its route and template, so the
  // view has what it needs to draw the same page again. The read goes through `visit.fresh`, as
  // the inbox reads do.
  const show = async <Record extends OwnCase | OwnCaseList>(
    visit: Visit,
    route: string,
    markup: (record: Record) => Markup,
  ) => view.show({ route, markup, shown: await visit.fresh(api<Record>(route)) }, 'loose form-width');

  return {
    mount,
    stop,
    upload,

    // The address decides the page: with a case id it reads that one case, without one it reads
    // the list. The list keeps the same query in the API route and in its own hash, so filter and
    // page number stay in step between the two.
    page(visit: CaseVisit): Promise<Markup> {
      const { id, query } = caseAddress(visit);
      return id
        ? show(visit, path`/entry/cases/${id}`, casePage)
        : show<OwnCaseList>(visit, `/entry/cases?${query}`, (list) => listPage(list, `#/cases?${query}`));
    },

    // Two kinds of press exist here. A `file` button opens a file, and every other `data-ci`
    // button, such as the refresh button of the list, makes the shell render again with a new
    // read.
    press: (pressed: HTMLElement) =>
      pressed.dataset.ci === 'file' ? view.openFile(pressed) : shell.render({ again: 'read' }),

    form: view.direct('Private case updated.', (form, data, requestId) => {
      // Only the form kind `contact` is told apart. Any other kind that reaches this handler is
      // posted as a `reply` with its `body`, which covers the `member-reply` form below, so a new
      // kind of form needs its own branch here.
      const said =
        form.dataset.caseForm === 'contact'
          ? { action: 'contact', ...textsOf(data, 'contact') }
          : { action: 'reply', ...textsOf(data, 'body') };
      // The post goes to the route of the case on show. `version` is that of the record the member
      // was looking at, and `requestId` comes from the view, so the server can tell which state
      // the change was based on and which request it belongs to.
      return api(view.route(), 'POST', {
        ...said,
        links: typedLinks(textsOf(data, 'links').links),
        version: view.held().version,
        requestId,
      });
    }),
  };
};

/**
 * `data-key` holds the case id, which ties a row to its case and not to its place in the list.
 */
const ownRow = (one: CaseCard): Markup => {
  const { id, subject, category } = one;
  return recordRow({
    title: subject,
    href: path`#/cases/${id}`,
    line: [capitalised(caseWords(category)), waited(one), `Case ${id}`],
    stamp: badges(one),
    attributes: html`data-key="${id}"`,
  });
};

const listPage = (list: OwnCaseList, hash: string): Markup => {
  const { notice, canCreate, total, page } = list;
  // A total of 1 reads "1 matching case", while 0 and 2 take the plural. The total is the number
  // reported by the server, not the number of rows on this page.
  const summary = hint(`${total} matching ${total === 1 ? 'case' : 'cases'} · page ${page}`);
  return html`${deskHead({
    back: { href: '#/me', label: 'Back to your page' },
    title: 'Your private cases',
    line: notice,
    actions: canCreate && button('Send a private request', { kind: 'primary', action: 'feedback' }),
  })}
    ${caseLines()}
    <div class="stack">
      ${cluster([summary, button('Refresh list', { kind: 'text', small: true, attributes: html`data-ci="refresh"` })], { apart: true })}
      ${caseList(list, { hash, resetHref: '#/cases', cards: (items) => recordList(items.map(ownRow)) })}
    </div>`;
};

/**
 * The page calls this only when `canReply` is set. A case that is not open can still be answered,
 * and then the title and button warn that the reply reopens it. The form itself is the same in
 * both cases, so the request carries no separate word for reopening.
 */
const replyPanel = (held: OwnCase): Markup => {
  const [title, send] = isOpenCase(held)
    ? ['Reply privately', 'Send private reply']
    : ['Reopen with a reply', 'Reopen and send privately'];
  const fields = [requiredText('body', 'Your reply', 4000, 4), linksField('links')];
  return panel(title, caseForm(held, 'member-reply', fields, submitButton(send)));
};

const casePage = (held: OwnCase): Markup => {
  const {
    id,
    subject,
    state,
    category,
    received,
    next,
    submittedReference,
    outcome,
    correction,
    contact,
    privacy,
    routing,
    related,
  } = held;
  // Filled with the stored address, so saving the form untouched sends the same value again. The
  // form stands apart from the reply, and saving a contact therefore posts no message.
  const contactField = input('contact', 'Reply email', contact, 'email', html`maxlength="254"`);
  return html`${conversationHead({
    back: { href: '#/cases', label: 'Back to your cases' },
    title: subject,
    state: stateStamp(state),
    line: dotted(`Case ${id}`, capitalised(caseWords(category)), caseTime(received)),
    more: [html`<p>${next}</p>`, submittedReference && hint(`Related reference: ${submittedReference}`)],
  })}
    ${caseLines()}
    ${outcome && panel('Recorded outcome', html`<p class="ci-text">${outcome.text}</p>`, { line: `${caseWords(outcome.decision)} · ${caseTime(outcome.at)}`, className: 'ci-outcome' })}
    ${section('Private conversation', thread(held, 'member'), { line: privacy })}
    ${held.canReply && replyPanel(held)}
    ${foldList([
      evidenceFold(held),
      correction &&
        fold('Your requested correction', [
          correctionFacts(correction),
          hint('This request never changes a verified record by itself.'),
        ]),
      fold('Optional email contact', [
        hint('Email is optional. Replies in this private thread still work without it.'),
        caseForm(held, 'contact', contactField, plainSubmit('Save reply contact')),
      ]),
    ])}
    ${actions(routing.map(({ href, label }) => linkButton(href, label)))}
    ${related.length > 0 && section('Your related cases', actions(related.map((one) => linkButton(one.href, one.id))))}`;
};
