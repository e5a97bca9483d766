/** The progress of a show: the next step, its artwork, what needs attention, and the state of its guide. */
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { checklist, nextStep } from '../../kit/parts/steps.ts';
import { linkButton, recordList, recordRow, toneOf } from '../../kit/parts.ts';
import { instantLabel } from '../../kit/time/labels.ts';
import type { DeskShowView, PhaseStep } from '../../records/desk-records.ts';
import { arrow, card, pretty, staff } from '../shared/desk-markup.ts';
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

/**
 * Draws the one step that nextShowAction picks, or nothing when it picks none. A step without an
 * `href` still shows its text, but gets no button.
 */
export const showPrimary = (view: DeskShowView): Markup => {
  const step = nextShowAction(view);
  if (!step) return nothing;
  const actions = step.href && linkButton(step.href, html`${step.title} ${arrow}`, { kind: 'primary' });
  return nextStep({ eyebrow: 'Next up', title: step.text, actions });
};

export const showArtwork = ({ show: { flyer }, artwork }: DeskShowView): Markup => {
  // The flyer is either an address itself or an object with `src` or `url`. Because of `||`, an
  // empty `src` falls through to `url`.
  const address = safeAddress(typeof flyer === 'string' ? flyer : flyer?.src || flyer?.url);
  if (!artwork && !address) return nothing;
  // A flyer address goes into `src` at once, while artwork leaves just its file id in the markup.
  // mountTab in show-tabs.ts reads that id later and loads the picture, so the image may stand
  // without a `src` until then.
  return html`<aside class="show-artwork" aria-label="Show artwork"><img alt="" ${address && html`src="${address}"`} ${artwork && html`data-production-artwork="${artwork.fileId}"`}></aside>`;
};

const activityTime = { as: 'Mar 5, 7:00 PM' } as const;

export const showAttention = (view: DeskShowView): Markup => {
  const reviews = reviewsOf(view).slice(0, 3);
  // This drops both cards, so recent activity is hidden too when a show has neither phases nor
  // reviews.
  if (!view.phases && !reviews.length) return nothing;
  const open = openItems(view);
  // Reviews come before open items, three and four at most. An item without an `href` cannot be
  // opened from here and says that staff must act.
  const rows = [
    ...reviews.map(({ title, type, href }) =>
      recordRow({ title, line: type || 'Review', actions: href && linkButton(href, 'Review', { small: true }) }),
    ),
    ...open.slice(0, 4).map(({ label, ownerName, due, href }) =>
      recordRow({
        title: label,
        line: [ownerName, due && `Due ${pretty(due)}`],
        actions: href
          ? linkButton(href, 'Open', { small: true })
          : html`<span class="muted small">Waiting on staff</span>`,
      }),
    ),
  ];
  const activity = view.activity.slice(0, 6).map(({ label, name, created }) =>
    recordRow({
      title: label,
      line: [name, html`<time datetime="${created}">${instantLabel(created, activityTime)}</time>`],
    }),
  );
  // The link to the full list appears from the fifth open item, because the rows above stop at
  // four.
  return html`${card('Needs attention', [
    recordList(rows, { empty: 'You’re caught up on this show.' }),
    open.length > 4 && linkButton(staff(view.show.id, 'readiness'), 'View all readiness items', { small: true }),
  ])}${card('Recent activity', recordList(activity, { empty: 'Show decisions and significant edits will appear here.' }))}`;
};

export const showProgress = (view: DeskShowView): Markup => {
  const { phases, show, closeout } = view;
  if (!phases) return nothing;
  // A passed phase shows a check mark in place of its number, so the label repeats the number and
  // the status in words.
  const stop = ({ id, number, title, status }: PhaseStep) => {
    const said = `${title} · ${phaseLabel(status)}`;
    const current = id === phases.next && html`aria-current="step"`;
    return html`<li data-phase-track="${status}" data-tone="${toneOf(status)}">
      <a href="${phaseHref(show.id, id)}" title="${said}" aria-label="Phase ${number} ${said}" ${current}>${status === 'passed' ? '✓' : number}</a>
    </li>`;
  };
  // If no step has the id in `phases.next`, this is undefined and the link with the reason is left
  // out.
  const next = phases.steps.find(({ id }) => id === phases.next);
  const reason = phaseNextReason(view);
  const required = requiredItems(view).length;
  // Five required items of which two are open give 3 / 5 ready. This needs openItems to return a
  // part of what requiredItems returns, or the count would be wrong.
  const done = required - openItems(view).length;
  // Closeout becomes a milestone once it has a record. The spread makes a new array, so the list
  // in the view stays as it was.
  const milestones = [...view.milestones, ...(closeout ? [{ label: 'Closeout complete', done: closeout.closed }] : [])];
  // The bar's `max` is at least 1, since a progress element needs a maximum above zero. With
  // nothing required it is an empty bar beside 0 / 0 ready.
  return html`${card(
    'Optional phase guide',
    html`<ol class="phase-track">${phases.steps.map(stop)}</ol>
      ${next && reason && html`<a class="phase-reason" href="${reason.href}"><small>Phase ${next.number} · ${next.title}</small> <strong>${reason.text}</strong> ${arrow}</a>`}`,
    { actions: html`<strong>${phases.passed} / ${phases.total} passed</strong>` },
  )}${card(
    'Show readiness',
    html`<div class="meter"><progress class="thin" aria-label="Show readiness" value="${done}" max="${Math.max(1, required)}"></progress></div>
      ${checklist(
        milestones.map(({ label, done }) => ({ label, state: done ? 'done' : 'open' })),
        { className: 'show-checks' },
      )}
      <a href="${staff(show.id, 'readiness')}">Open readiness checklist ${arrow}</a>`,
    { actions: html`<strong>${done} / ${required} ready</strong>` },
  )}`;
};
