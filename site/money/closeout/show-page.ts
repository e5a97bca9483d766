/** The closeout of one show: how its page is laid out, and what its forms send. */

import { messageOf, path } from '../../kit/answers.ts';
import { errorLine } from '../../kit/forms/form-values.ts';
import { whileHeld } from '../../kit/forms/hold.ts';
import { hasTyping } from '../../kit/forms/typing.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { unfold } from '../../kit/page/unfold.ts';
import { meter } from '../../kit/parts/figures.ts';
import { parted } from '../../kit/parts/parted.ts';
import {
  actions,
  asTyped,
  button,
  cluster,
  fold,
  foldList,
  hint,
  linkButton,
  panel,
  recordList,
  recordRow,
} from '../../kit/parts.ts';
import { queryOf } from '../../kit/return-links.ts';
import { recordedLabel } from '../../kit/time/labels.ts';
import type { CloseoutReview, LineupReview, PublishedFacts, RecapDraft } from '../../records/closeout-records.ts';
import type { OccurrenceChange, OccurrenceVerification } from '../../records/desk-records.ts';
import { countedTitle } from '../../staff/shared/counted-title.ts';
import type { LedgerForm } from '../shared/ledger-desk.ts';
import { aboutShow } from '../shared/ledger-parts.ts';
import { type CloseoutPage, type Context, isOver, link, previewOf, showBadge } from './closeout-parts.ts';
import { closingPanels } from './closing-panels.ts';
import { groupPanel, isCurrent, mayClose, mayVerify, nameIn, nextGroup } from './group-panel.ts';

export const showPage = (view: CloseoutReview, show: string, context: Context): CloseoutPage => ({
  markup: context.frame({ title: view.event.title, ...aboutShow(view.event) }, [
    currentState(view, show),
    panel(view.handoffs.length ? countedTitle('Open handoffs', '/', view.handoffs.length) : 'Open handoffs', [
      !view.handoffs.length && hint('No open handoffs.'),
      foldList(Object.values(view.source.groups).map((group) => groupPanel(view, group))),
    ]),
    moreTools(view, show),
  ]),
  forms: formsOf(view, show, context),
  preview: previewOf(nameIn(view)),
  mount(section) {
    const generate = section.querySelector<HTMLButtonElement>('[data-co-generate]');
    generate?.addEventListener('click', () => draftRecap(section, generate, context));
    const next = section.querySelector<HTMLElement>('[data-co-next]');
    next?.addEventListener('click', () => goTo(section.querySelector(next.dataset.coNext ?? '')));
    turnTo(section, context.query);
    // A group closes once it is reviewed, but not over words that somebody still has to save.
    for (const form of section.querySelectorAll('form')) if (hasTyping(form)) unfold(form);
    section.addEventListener('kx-typing-restored', ({ target }) => unfold(target as Element));
    section.addEventListener('click', ({ target }) => {
      const isHere = (target as Element).closest('a')?.getAttribute('href') === location.hash;
      if (isHere) turnTo(section, queryOf(location.hash));
    });
  },
});

const currentState = (view: CloseoutReview, show: string): Markup => {
  const { status, source, uncovered } = view;
  const groups = Object.values(source.groups);
  return panel(
    'Current state',
    [
      cluster([
        showBadge(view, status, status === 'closed' ? 'Administration archived' : 'Open closeout'),
        html`<strong>${source.occurrence}</strong>`,
      ]),
      meter({
        label: 'Groups reviewed',
        value: groups.filter((group) => isCurrent(view, group)).length,
        max: groups.length,
      }),
      hint(
        `${source.needs.length} actual source items remain outstanding; ${uncovered.length} need an open owner/due date. Closing does not pay an invoice or resolve a report.`,
      ),
      nextButton(view, show),
    ],
    { className: 'closeout-state' },
  );
};

/** Leads to the one thing to do next, wherever on the page it is done. */
const nextButton = (view: CloseoutReview, show: string): Value => {
  const { status, rights, uncovered } = view;
  if (status === 'closed')
    return rights.lead && actions(linkButton(path`#/work/learnings/${show}`, 'Post-show learnings', { kind: 'text' }));
  if (!rights.edit || !isOver(view)) return;
  const group = nextGroup(view);
  const [words, place] = mayVerify(view)
    ? ['verify that the show took place', '[data-co-action="occurrence"]']
    : group
      ? [`review ${group.label}`, `[data-co-group="${group.key}"]`]
      : uncovered.length
        ? ['assign what is open', '[data-co-action="followup"]:has([name="itemId"][value="new"])']
        : ['archive the administration', '[data-co-action="close"]'];
  return actions(button(`Next: ${words}`, { kind: 'primary', attributes: html`data-co-next="${place}"` }));
};

const inShowBar = { small: true, className: 'in-show-bar' };

const links = ({ rights }: CloseoutReview, id: string): Markup =>
  cluster([
    rights.production && [
      linkButton(path`#/work/show/${id}/sheet`, 'Show Sheet', inShowBar),
      linkButton(path`#/production/${id}/proposal`, 'Phases', inShowBar),
    ],
    linkButton('#/work/home', 'Work', inShowBar),
    linkButton('#/archive', 'Show archive', { kind: 'text' }),
  ]);

/** What a closeout offers beside its checklist. It opens once the administration can be archived. */
const moreTools = (view: CloseoutReview, show: string): Markup => {
  const isDue = mayClose(view);
  return fold(
    'More for this closeout',
    [foldList([followups(view), closingPanels(view), history(view)]), links(view, show)],
    {
      open: isDue,
      boxed: true,
      attributes: html`data-key="${`more ${isDue}`}"`,
    },
  );
};

const followups = (view: CloseoutReview): Markup => {
  const rows = view.followups.map(({ id, title, status, owner, due }) =>
    recordRow({
      title: parted(title, spaced(status)),
      line: `${nameIn(view)(owner)} / ${recordedLabel(due)}`,
      actions: link(path`#/work/closeout/followup/${id}`, 'View actual follow-up'),
    }),
  );
  return fold(countedTitle('All assigned follow-ups', '/', rows.length), recordList(rows, { empty: 'None yet.' }), {});
};

const history = ({ history, event }: CloseoutReview): Markup => {
  const rows = history.toReversed().map(({ action, at, byName, reason }) =>
    recordRow({
      title: parted(spaced(action), recordedLabel(at, event.timeZone), byName),
      body: html`<div class="muted">${asTyped(reason)}</div>`,
    }),
  );
  return fold(countedTitle('Retained closeout history', '/', rows.length), recordList(rows, { empty: 'Nothing yet.' }));
};

/* ---- What people do on it ---- */

const formsOf = ({ status }: CloseoutReview, show: string, { route, api }: Context): Record<string, LedgerForm> => {
  const previewed = (action: string, body: object = {}) => ({ path: route, action, intent: action, body });
  return {
    review: (_, data) => ({
      path: route,
      action: 'review',
      body: {
        lineupReviewed: data.has('lineupReviewed'),
        actualArtistIds: data.getAll('actualArtistIds').map(String),
      } satisfies LineupReview,
    }),
    followup: ({ itemId = '' }) => ({ path: route + path`/followup/${itemId}`, action: 'save' }),
    occurrence({ reason = '' }) {
      const to = path`/workspace/shows/${show}/occurrence`;
      return {
        path: to,
        action: 'complete',
        message: 'Actual completion recorded. No attendance or payment inferred.',
        async send(requestId) {
          const verification = await api<OccurrenceVerification>(to);
          // The answer to an earlier press may have been lost.
          if (verification.completed) return verification;
          const change = { ...verification, action: 'complete', confirm: true, reason, requestId };
          return api(to, 'POST', change satisfies OccurrenceChange);
        },
      };
    },
    credits: (_, data) => previewed('verify_credits', { keys: data.getAll('keys') }),
    coaching_new: () => ({
      path: `${route}/coaching/new`,
      action: 'save',
      done: (answer) => path`#/work/closeout/coaching/${String(answer.id)}`,
    }),
    recap: () => ({ path: `${route}/recap`, action: 'recap' }),
    close: () => previewed(status === 'closed' ? 'reopen' : 'close'),
    publish: (_, data) =>
      previewed('publish', {
        statistics: data.getAll('statistics').map(String),
        creditConsent: data.has('creditConsent'),
      } satisfies PublishedFacts),
    withdraw: () => previewed('withdraw'),
  };
};

const draftRecap = async (section: HTMLElement, pressed: HTMLButtonElement, { api, route }: Context): Promise<void> => {
  const field = section.querySelector<HTMLTextAreaElement>('[data-co-action="recap"] [name="recap"]');
  if (!field?.form || !confirm('Replace only this working recap with a draft from current show facts?')) return;
  const line = errorLine(field.form);
  line.textContent = '';
  try {
    field.value = (await whileHeld([pressed], () => api<RecapDraft>(`${route}/recap`))).copy;
    field.dispatchEvent(new Event('input', { bubbles: true }));
  } catch (failure) {
    line.textContent = messageOf(failure);
  }
};

const goTo = (target: HTMLElement | null): void => {
  if (!target) return;
  unfold(target);
  // What a form is about stands above it.
  const place = target.closest('[data-co-handoff], [data-co-group]') ?? target.closest('details') ?? target;
  (place.closest('[data-co-group]') ?? place).scrollIntoView({ block: 'start', behavior: 'instant' });
  place.scrollIntoView({ block: 'nearest', behavior: 'instant' });
  target
    .querySelector<HTMLElement>('summary, select, textarea, input:not([type="hidden"])')
    ?.focus({ preventScroll: true });
};

/** Takes the reader to the form that the address names. */
const turnTo = (section: HTMLElement, query: URLSearchParams): void => {
  const key = CSS.escape(query.get('handoff') ?? '');
  const followup = section.querySelector<HTMLElement>(`[data-co-action="followup"][data-co-key="${key}"]`);
  const target = followup ?? (query.get('focus') === 'credits' && section.querySelector('[data-co-action="credits"]'));
  if (!target) return;
  unfold(target);
  requestAnimationFrame(() => {
    followup?.querySelector<HTMLElement>('[name="owner"]')?.focus({ preventScroll: true });
    (target.closest('details') ?? target).scrollIntoView({ block: 'center', behavior: 'instant' });
  });
};
