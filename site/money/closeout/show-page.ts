/** The closeout of one show: the layout of its page, and its forms. */

import { beforeWrite, messageOf, path } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { errorLine } from '../../kit/forms/form-values.ts';
import { hasTyping } from '../../kit/forms/typing.ts';
import { html, type Markup, spaced } from '../../kit/markup.ts';
import { unfold } from '../../kit/page/folds.ts';
import { asTyped, badge, cluster, fold, hint, panel, recordList, recordRow, split } from '../../kit/parts.ts';
import { queryOf } from '../../kit/return-links.ts';
import { recordedLabel } from '../../kit/time/labels.ts';
import type {
  CloseoutHandoff,
  CloseoutReview,
  LineupReview,
  PublishedFacts,
  RecapDraft,
} from '../../records/closeout-records.ts';
import type { OccurrenceChange, OccurrenceVerification } from '../../records/desk-records.ts';
import type { LedgerForm } from '../shared/ledger-desk.ts';
import { aboutShow } from '../shared/ledger-parts.ts';
import { type CloseoutPage, type Context, link, previewOf } from './closeout-parts.ts';
import { closingPanels } from './closing-panels.ts';
import { groupPanel, nameIn } from './group-panel.ts';

/**
 * Puts the page together from the view alone: handoffs and state first, then the groups, the
 * follow-ups, the closing panels and the history. The forms get their handlers by name from
 * formsOf, so a name used in a panel must have an entry there. Mount does what needs the finished
 * elements.
 */
export const showPage = (view: CloseoutReview, show: string, context: Context): CloseoutPage => ({
  markup: context.frame({ title: view.event.title, ...aboutShow(view.event) }, [
    split(handoffs(view, show), [currentState(view), links(view, show)]),
    Object.values(view.source.groups).map((group) => groupPanel(view, group)),
    followups(view),
    closingPanels(view),
    history(view),
  ]),
  forms: formsOf(view, show, context),
  preview: previewOf(nameIn(view)),
  mount(section) {
    // The button is part of the recap panel, which only editors get, hence the optional call.
    const generate = section.querySelector<HTMLButtonElement>('[data-co-generate]');
    generate?.addEventListener('click', () => draftRecap(section, generate, context));
    turnTo(section, context.query);
    // A group's fold closes after its review, unless it has unsaved text.
    for (const form of section.querySelectorAll('form')) if (hasTyping(form)) unfold(form);
    // Typing can also be put back after mounting, when the loop above has already run, so the fold
    // around it is opened on this event too.
    section.addEventListener('kx-typing-restored', ({ target }) => unfold(target as Element));
    // Following a link to the address that is already open changes no hash, so the browser reports
    // nothing and the page would stay still. One listener on the section covers every such link,
    // for example a second press on "Assign follow-up".
    section.addEventListener('click', ({ target }) => {
      const isHere = (target as Element).closest('a')?.getAttribute('href') === location.hash;
      if (isHere) turnTo(section, queryOf(location.hash));
    });
  },
});

const handoffRow = (show: string, handoff: CloseoutHandoff): Markup => {
  const { id, department, label, href, owner, due, status, followupHref, assignable } = handoff;
  // The wording depends on what is known. "Unassigned" is shown as it is; an owner with a due date
  // reads "Assigned to"; an owner without one is merely the owner of the work, as no follow-up
  // date was agreed.
  const who = owner === 'Unassigned' ? owner : due ? `Assigned to ${owner}` : `Work owner: ${owner}`;
  // An existing follow-up takes precedence over assigning one. The assign link leads back to this
  // same page with the handoff id in its query, which turnTo uses to find the matching form.
  return recordRow({
    title: label,
    href,
    line: [department, who, due && `Due ${recordedLabel(due)}`],
    stamp: badge(status),
    actions: followupHref
      ? link(followupHref, 'Open follow-up')
      : assignable && link(path`#/work/closeout/show/${show}?handoff=${id}`, 'Assign follow-up'),
    attributes: html`data-co-handoff="${id}"`,
  });
};

const handoffs = ({ handoffs }: CloseoutReview, show: string): Markup =>
  panel(
    'Open handoffs',
    recordList(
      handoffs.map((handoff) => handoffRow(show, handoff)),
      { empty: 'No open handoffs.' },
    ),
    handoffs.length ? { count: handoffs.length } : {},
  );

/**
 * The two counts differ on purpose: a source item can be outstanding and yet have an owner and a
 * date. With 5 needs of which 2 are uncovered, 3 are assigned but not finished.
 */
const currentState = ({ status, source, uncovered }: CloseoutReview): Markup =>
  panel('Current state', [
    cluster(badge(status, status === 'closed' ? 'Administration archived' : 'Open closeout')),
    html`<p><strong>${source.occurrence}</strong></p>`,
    hint(
      `${source.needs.length} actual source items remain outstanding; ${uncovered.length} need an open owner/due date. Closing does not pay an invoice or resolve a report.`,
    ),
  ]);

const links = ({ rights, status }: CloseoutReview, id: string): Markup =>
  cluster([
    rights.production && [
      link(path`#/work/show/${id}/sheet`, 'Show Sheet'),
      link(path`#/production/${id}/proposal`, 'Phases'),
    ],
    link('#/work/home', 'Work'),
    link('#/archive', 'Show archive'),
    status === 'closed' && rights.lead && link(path`#/work/learnings/${id}`, 'Post-show learnings'),
  ]);

const followups = (view: CloseoutReview): Markup => {
  const rows = view.followups.map(({ id, title, status, owner, due }) =>
    recordRow({
      title: `${title} / ${spaced(status)}`,
      line: `${nameIn(view)(owner)} / ${recordedLabel(due)}`,
      actions: link(path`#/work/closeout/followup/${id}`, 'View actual follow-up'),
    }),
  );
  return fold(`All assigned follow-ups / ${rows.length}`, recordList(rows, { empty: 'None yet.' }), { boxed: true });
};

/**
 * Shows the entries in the reverse of their stored order. toReversed makes a copy, so the array in
 * the view keeps its order. Times are given in the time zone of the event, not of the reader.
 */
const history = ({ history, event }: CloseoutReview): Markup => {
  const rows = history.toReversed().map(({ action, at, byName, reason }) =>
    recordRow({
      title: `${spaced(action)} / ${recordedLabel(at, event.timeZone)} / ${byName}`,
      body: html`<div class="muted">${asTyped(reason)}</div>`,
    }),
  );
  return fold(`Retained closeout history / ${rows.length}`, recordList(rows, { empty: 'Nothing yet.' }), {
    boxed: true,
  });
};

/* ---- Its forms ---- */

const formsOf = (
  { status, lineupReviewed }: CloseoutReview,
  show: string,
  { route, api }: Context,
): Record<string, LedgerForm> => {
  // Builds the requests that are shown as a preview first. The action doubles as the intent, so
  // both always name the same step; the body is empty unless the step needs a selection.
  const previewed = (action: string, body: object = {}) => ({ path: route, action, intent: action, body });
  return {
    // The artist ids are read from the form data because several boxes share one name. Ticking two
    // artists without the confirming box throws, unless the lineup was already confirmed in this
    // view; ticking none passes.
    review(_, data) {
      const actualArtistIds = data.getAll('actualArtistIds').map(String);
      // Without this check, the chosen artists would not count.
      if (actualArtistIds.length && !lineupReviewed && !data.has('lineupReviewed'))
        throw new Error('Confirm that u checked which listed artists actually performed.');
      return { path: route, action: 'review', body: { actualArtistIds } satisfies LineupReview };
    },
    followup: ({ itemId = '' }) => ({ path: route + path`/followup/${itemId}`, action: 'save' }),
    // Completion belongs to the show itself, so it goes to the address of the show and not to that
    // of the closeout. It brings its own send, because the present state must be read before the
    // write.
    occurrence({ reason = '' }) {
      const to = path`/workspace/shows/${show}/occurrence`;
      return {
        path: to,
        action: 'complete',
        message: 'Actual completion recorded. No attendance or payment inferred.',
        async send(requestId) {
          const verification = await beforeWrite(api<OccurrenceVerification>(to));
          // An earlier press may have worked, with its answer lost.
          if (verification.completed) return verification;
          // Sends back what was just read, together with the decision. The spread comes first, so
          // that the action, confirmation, reason and request id win over fields of the same name.
          const change = { ...verification, action: 'complete', confirm: true, reason, requestId };
          return api(to, 'POST', change satisfies OccurrenceChange);
        },
      };
    },
    credits: (_, data) => previewed('verify_credits', { keys: data.getAll('keys') }),
    // The address of the new note is known only from the answer, so the page to go to is worked
    // out after saving.
    coaching_new: () => ({
      path: `${route}/coaching/new`,
      action: 'save',
      done: (answer) => path`#/work/closeout/coaching/${String(answer.id)}`,
    }),
    recap: () => ({ path: `${route}/recap`, action: 'recap' }),
    // Must test the same status as the button of the close panel, or the reader would press
    // "Preview reopening" and get a closing.
    close: () => previewed(status === 'closed' ? 'reopen' : 'close'),
    publish: (_, data) =>
      previewed('publish', { statistics: data.getAll('statistics').map(String) } satisfies PublishedFacts),
    withdraw: () => previewed('withdraw'),
  };
};

/**
 * Replaces the text in the recap form with a draft from the server, after the reader agrees.
 * Nothing is saved here: the draft is ordinary unsaved text until the form is submitted.
 */
const draftRecap = async (section: HTMLElement, pressed: HTMLButtonElement, { api, route }: Context): Promise<void> => {
  // The publication form has a field named "recap" too, so the search has to start from the form
  // of the private recap.
  const field = section.querySelector<HTMLTextAreaElement>('[data-co-action="recap"] [name="recap"]');
  if (!field?.form || !confirm('Replace only this working recap with a draft from current show facts?')) return;
  const line = errorLine(field.form);
  // Clears the message of an earlier attempt, which would otherwise remain beside a draft that
  // worked.
  line.textContent = '';
  try {
    // The button is disabled during the request, so a second press cannot start another draft. The
    // value is set only after an answer, so a failure leaves the text as it was.
    field.value = (await whileDisabled([pressed], () => api<RecapDraft>(`${route}/recap`))).copy;
    // Setting a value from code fires no input event, so one is sent by hand for whatever listens
    // to typing. It bubbles to reach listeners further up.
    field.dispatchEvent(new Event('input', { bubbles: true }));
  } catch (failure) {
    line.textContent = messageOf(failure);
  }
};

/** Moves the reader to the form that the address names. */
const turnTo = (section: HTMLElement, query: URLSearchParams): void => {
  // The id comes from the address and goes into a selector, so quotes or backslashes in it must be
  // escaped or the query could throw.
  const key = CSS.escape(query.get('handoff') ?? '');
  const followup = section.querySelector<HTMLElement>(`[data-co-action="followup"][data-co-key="${key}"]`);
  // A matching follow-up form wins over focus=credits. If neither is found, for instance because
  // the reader may not edit, the page stays where it is.
  const target = followup ?? (query.get('focus') === 'credits' && section.querySelector('[data-co-action="credits"]'));
  if (!target) return;
  // A closed fold hides its form, which could then neither take the focus nor be scrolled to, so
  // opening comes first and the rest waits for the next frame.
  unfold(target);
  requestAnimationFrame(() => {
    // Focusing would scroll by itself, so that is turned off and the next line alone decides the
    // position. It centres the whole fold if there is one, and otherwise the form.
    followup?.querySelector<HTMLElement>('[name="owner"]')?.focus({ preventScroll: true });
    (target.closest('details') ?? target).scrollIntoView({ block: 'center', behavior: 'instant' });
  });
};
