/** Where a show stands: what is next, its artwork, what needs attention and how far its guide has come. */
import { html, isEmpty, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { dueWords } from '../../kit/parts/due-words.ts';
import { isGiven } from '../../kit/parts/extras.ts';
import { checklist, nextStep } from '../../kit/parts/steps.ts';
import { cardLinks, emptyLine, fold, foldedPanel, linkButton, recordList, recordRow, toneOf } from '../../kit/parts.ts';
import { instantLabel } from '../../kit/time/labels.ts';
import type { DeskItem, DeskShowView, PhaseStep } from '../../records/desk-records.ts';
import { arrow, card, eventRows, ofThisShow, pretty, staff } from '../shared/desk-markup.ts';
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
import { openHandoffs, otherHandoffs } from './show-overview.ts';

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

/** What no other list names, under the name of its kind. */
const furtherWork = (view: DeskShowView): Value => {
  const reviews = reviewsBelow(view).slice(shownReviews);
  const handoffs = openHandoffs(view);
  const body = [
    reviews.length > 0 && html`<h3>Next actions</h3>${eventRows(ofThisShow(reviews))}`,
    !isEmpty(handoffs) && html`<h3>Open handoffs</h3>${handoffs}`,
  ];
  const late = otherHandoffs(view).filter(({ due }) => due && due < view.today).length;
  return (
    isGiven(body) && fold('More open work', body, { due: late > 0 && `${late} overdue`, state: late > 0 && 'overdue' })
  );
};

/** Without a guide and reviews nothing is urgent: the work stands there by its kind. */
const calmWork = (view: DeskShowView, links: Value): Value => {
  const { manage, review } = view.show.rights ?? {};
  const handoffs = openHandoffs(view);
  return [
    (manage || review) && card('Next actions', [emptyLine('No approvals waiting for you.'), links]),
    !isEmpty(handoffs) && card('Open handoffs', handoffs),
  ];
};

/** All that is open, each thing once. `links` lead to the pages that hand the show over. */
export const showAttention = (view: DeskShowView, links: Value): Value => {
  const everyReview = reviewsOf(view);
  if (!view.phases && !everyReview.length) return calmWork(view, links);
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
        actions: href
          ? linkButton(href, 'Open', { small: true })
          : html`<span class="muted small">Waiting on staff</span>`,
      }),
    ),
  ];
  return card('Needs attention', [
    recordList(rows, { empty: isCaughtUp ? 'You’re caught up on this show.' : 'Nothing else needs attention.' }),
    everyItem.length > 4 && cardLinks(linkButton(staff(view.show.id, 'readiness'), 'View all readiness items')),
    furtherWork(view),
    links,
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
  return foldedPanel(
    'Recent activity',
    recordList(activity, { empty: 'Show decisions and significant edits will appear here.' }),
  );
};

interface Progress {
  title: string;
  count: Markup;
  body: Value;
}

const readiness = (view: DeskShowView): Progress => {
  const { show, closeout, milestones } = view;
  const required = requiredItems(view);
  const ready = required.filter(({ done }) => done);
  const stages = [...milestones, ...(closeout ? [{ label: 'Closeout complete', done: closeout.closed }] : [])];
  return {
    title: 'Show readiness',
    count: html`<strong>${ready.length} / ${required.length} ready</strong>`,
    body: [
      html`<div class="meter"><progress aria-label="Show readiness" value="${ready.length}" max="${Math.max(1, required.length)}"></progress></div>`,
      cardLinks(linkButton(staff(show.id, 'readiness'), html`Open readiness checklist ${arrow}`)),
      checklist(
        stages.map(({ label, done }) => ({ label, state: done ? 'done' : 'open' })),
        { className: 'show-checks' },
      ),
    ],
  };
};

const guide = (view: DeskShowView, phases: NonNullable<DeskShowView['phases']>): Progress => {
  const stop = ({ id, number, title, status }: PhaseStep) => {
    const said = `${title} · ${phaseLabel(status)}`;
    const current = id === phases.next && html`aria-current="step"`;
    return html`<li data-phase-track="${status}" data-tone="${toneOf(status)}">
      <a href="${phaseHref(view.show.id, id)}" title="${said}" aria-label="Phase ${number} ${said}" ${current}>${status === 'passed' ? '✓' : number}</a>
    </li>`;
  };
  const next = phases.steps.find(({ id }) => id === phases.next);
  const reason = phaseNextReason(view);
  return {
    title: 'Optional phase guide',
    count: html`<strong>${phases.passed} / ${phases.total} passed</strong>`,
    body: html`<ol class="phase-track">${phases.steps.map(stop)}</ol>
      ${next && reason && html`<a class="phase-reason" href="${reason.href}"><small>Phase ${next.number} · ${next.title}</small> <strong>${reason.text}</strong> ${arrow}</a>`}`,
  };
};

/** How far the show is, on one card. Nobody has to work by the guide, so it is a row there until the night is over. */
export const showProgress = (view: DeskShowView): Markup => {
  const { phases } = view;
  if (!phases) return nothing;
  const both = [readiness(view), guide(view, phases)] as const;
  // After the night the guide's recap is what is left to do.
  const [first, second] = isAhead(view) ? both : [both[1], both[0]];
  const row = fold(html`<h3>${second.title}</h3>`, second.body, { due: second.count });
  return card(first.title, [first.body, row], { actions: first.count });
};
