/** Where a show stands: what is next, its artwork, what needs attention and how far its guide has come. */
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { dueWords } from '../../kit/parts/due-words.ts';
import { isGiven } from '../../kit/parts/extras.ts';
import { checklist, nextStep } from '../../kit/parts/steps.ts';
import { cardLinks, foldedPanel, linkButton, recordList, recordRow, toneOf } from '../../kit/parts.ts';
import { instantLabel } from '../../kit/time/labels.ts';
import type { DeskItem, DeskShowView, PhaseStep } from '../../records/desk-records.ts';
import { arrow, card, foldingCard, pretty, staff } from '../shared/desk-markup.ts';
import { safeAddress } from '../shared/workspace-flyers.ts';
import {
  nextShowAction,
  openItems,
  phaseHref,
  phaseLabel,
  phaseNextReason,
  requiredItems,
  reviewsOf,
} from './next-steps.ts';
import { isAhead } from './show-heading.ts';

export const showPrimary = (view: DeskShowView): Markup => {
  const step = nextShowAction(view);
  if (!step) return nothing;
  const actions = step.href && linkButton(step.href, html`${step.title} ${arrow}`, { kind: 'primary' });
  return nextStep({ eyebrow: 'Next up', title: step.text, actions });
};

export const showArtwork = ({ show: { flyer }, artwork }: DeskShowView): Markup => {
  const address = safeAddress(typeof flyer === 'string' ? flyer : flyer?.src || flyer?.url);
  if (!artwork && !address) return nothing;
  return html`<aside class="show-artwork" aria-label="Show artwork"><img alt="" ${address && html`src="${address}"`} ${artwork && html`data-production-artwork="${artwork.fileId}"`}></aside>`;
};

const activityTime = { as: 'Mar 5, 7:00 PM' } as const;

/** What stands above as the next step is not listed again. */
const isBelow = (view: DeskShowView): ((title: string, href?: string) => boolean) => {
  const next = nextShowAction(view);
  return (title, href) => title !== next?.text || href !== next.href;
};

const reviewsBelow = (view: DeskShowView): DeskItem[] =>
  reviewsOf(view).filter(({ title, href }) => isBelow(view)(title, href));

const shownReviews = 3;

/** The reviews that `showAttention` has no row for. */
export const furtherReviews = (view: DeskShowView): DeskItem[] => reviewsBelow(view).slice(shownReviews);

/** `more` is what else is open, folded. */
export const showAttention = (view: DeskShowView, more: Value): Markup => {
  const everyReview = reviewsOf(view);
  if (!view.phases && !everyReview.length) return isGiven(more) ? card('Needs attention', more) : nothing;
  const reviews = reviewsBelow(view).slice(0, shownReviews);
  const everyItem = openItems(view);
  const open = everyItem.filter(({ label, href }) => isBelow(view)(label, href));
  const isCaughtUp = !everyReview.length && !everyItem.length;
  const rows = [
    ...reviews.map(({ title, type, due, href }) =>
      recordRow({
        title,
        line: [type, due && dueWords(due, { label: pretty(due) })],
        actions: href && linkButton(href, 'Review', { small: true }),
      }),
    ),
    ...open.slice(0, 4).map(({ label, ownerName, due, href }) =>
      recordRow({
        title: label,
        line: [ownerName, due && dueWords(due, { label: pretty(due) })],
        actions: href ? linkButton(href, 'Open', { small: true }) : html`<span class="muted">Waiting on staff</span>`,
      }),
    ),
  ];
  return card('Needs attention', [
    recordList(rows, { empty: isCaughtUp ? 'You’re caught up on this show.' : 'Nothing else needs attention.' }),
    everyItem.length > 4 && cardLinks(linkButton(staff(view.show.id, 'readiness'), 'View all readiness items')),
    more,
  ]);
};

export const showActivity = (view: DeskShowView): Markup => {
  if (!view.phases && !reviewsOf(view).length) return nothing;
  const activity = view.activity.slice(0, 6).map(({ label, name, created }) =>
    recordRow({
      title: label,
      line: [name, html`<time datetime="${created}">${instantLabel(created, activityTime)}</time>`],
    }),
  );
  return foldingCard(
    'Recent activity',
    recordList(activity, { empty: 'Show decisions and significant edits will appear here.' }),
  );
};

/** How far the show is. What is still open stands under “Needs attention”. */
const readiness = (view: DeskShowView): Markup => {
  const { show, closeout, milestones } = view;
  const required = requiredItems(view);
  const ready = required.filter(({ done }) => done);
  const stages = [...milestones, ...(closeout ? [{ label: 'Closeout complete', done: closeout.closed }] : [])];
  const count = html`<strong>${ready.length} / ${required.length} ready</strong>`;
  const body = [
    html`<div class="meter"><progress aria-label="Show readiness" value="${ready.length}" max="${Math.max(1, required.length)}"></progress></div>`,
    checklist(
      stages.map(({ label, done }) => ({ label, state: done ? 'done' : 'open' })),
      { className: 'show-checks' },
    ),
    cardLinks(linkButton(staff(show.id, 'readiness'), html`Open readiness checklist ${arrow}`)),
  ];
  return isAhead(view) ? card('Show readiness', body, { actions: count }) : foldedPanel('Show readiness', body, count);
};

export const showProgress = (view: DeskShowView): Markup => {
  const { phases, show } = view;
  if (!phases) return nothing;
  const stop = ({ id, number, title, status }: PhaseStep) => {
    const said = `${title} · ${phaseLabel(status)}`;
    const current = id === phases.next && html`aria-current="step"`;
    return html`<li data-phase-track="${status}" data-tone="${toneOf(status)}">
      <a href="${phaseHref(show.id, id)}" title="${said}" aria-label="Phase ${number} ${said}" ${current}>${status === 'passed' ? '✓' : number}</a>
    </li>`;
  };
  const next = phases.steps.find(({ id }) => id === phases.next);
  const reason = phaseNextReason(view);
  const track = html`<ol class="phase-track">${phases.steps.map(stop)}</ol>
    ${next && reason && html`<a class="phase-reason" href="${reason.href}"><small>Phase ${next.number} · ${next.title}</small> <strong>${reason.text}</strong> ${arrow}</a>`}`;
  const passed = html`<strong>${phases.passed} / ${phases.total} passed</strong>`;
  const isUntouched = phases.steps.every(({ status }) => status === 'draft');
  // Nobody has to work by the guide, so it asks for nothing until somebody does.
  const guide = isUntouched
    ? foldedPanel('Optional phase guide', track, passed)
    : card('Optional phase guide', track, { actions: passed });
  // Once the night is over, the guide's recap is what is left to do.
  return html`${isAhead(view) ? [readiness(view), guide] : [guide, readiness(view)]}`;
};
