/** "Today": decisions, assignments that need attention and unanswered offers, each with its buttons in place. */

import { type Api, path } from '../../kit/answers.ts';
import { area, hiddenField } from '../../kit/forms/form-controls.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { hasTyping } from '../../kit/forms/typing.ts';
import { fill, html, type Markup, type Value } from '../../kit/markup.ts';
import type { Tone } from '../../kit/parts/tones.ts';
import {
  actions,
  button,
  dotted,
  emptyLine,
  type FoldOptions,
  fold,
  foldList,
  formGrid,
  linkButton,
  submitButton,
  toned,
} from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { WorkTask, WorkTaskRow } from '../../records/task-records.ts';
import type { WorkspaceDecision, WorkspaceView } from '../../records/work-page-records.ts';
import { decisionDateMarkup, decisionVenueMarkup } from '../shared/request-fields.ts';
import { awaitsReview } from '../shared/work-task.ts';
import { ownerName } from '../task-list/task-records.ts';
import { filePreview } from '../workspace/file-preview.ts';
import { typedLink } from '../workspace/show-brief.ts';
import { longest, typedText, verbButton, workForm } from '../workspace/work-markup.ts';
import type { WorkForm, WorkPage } from '../workspace/work-page.ts';
import { attentionItems } from './attention.ts';

/**
 * Used by the first drawing and by `mountRest`; both must cut at the same place, or cards would be
 * missing or shown twice.
 */
const shownAtFirst = 8;

/**
 * The class and attributes come after the options and so override any that a caller passes.
 */
const card = (key: string, title: Value, show: string, body: Value, options: FoldOptions = {}): Markup =>
  fold(title, body, {
    ...options,
    className: 'work-focus-card',
    attributes: html`data-key="${key}" data-focus-event="${show}"`,
  });

/**
 * Matches the rows of `reasons` in attention.ts by position, since `rank` is the index. A reason
 * added or moved there needs the same change here; without a tone it is drawn as "quiet".
 */
const reasonTones: Tone[] = ['stopped', 'attention', 'attention', 'stopped'];

const taskCard = (task: WorkTaskRow, reason: Markup, view: WorkspaceView, viewer: string): Markup => {
  const { id, revision, status, kind, eventId, due } = task;
  // May be undefined when the show isn't among the projects. Then nobody can review from the card,
  // and only the assignee can start the work.
  const project = view.projects.find(({ event }) => event.id === eventId);
  // Both forms carry the id for the address and the revision the card was drawn from.
  const record = [hiddenField('id', id), hiddenField('revision', revision)];
  const starts =
    ['requested', 'blocked', 'revisions_requested'].includes(status) &&
    (task.assignee === viewer || project?.canAssign);
  const reviews = awaitsReview(task) && project?.canReview;
  // The review form starts hidden and must directly follow the empty context element:
  // `openSubmission` reveals the next sibling, and `resumeReviews` selects the form by that same
  // position. The buttons supply `action` themselves, with "approve" for flyers and "complete" for
  // other kinds.
  const body = [
    actions([
      linkButton(path`#/assignment/${id}`, 'Open assignment'),
      reviews &&
        verbButton('today-context', 'Review submission here', { id, attributes: html`data-revision="${revision}"` }),
    ]),
    starts &&
      workForm('today-task', record, submitButton('Start / resume work', { name: 'action', value: 'start' }), {
        key: `start ${id}`,
      }),
    reviews && [
      html`<div class="stack tight" data-today-context tabindex="-1"></div>`,
      workForm(
        'today-task',
        [record, area('note', 'Feedback', '', longest(3000))],
        [
          submitButton('Approve', { name: 'action', value: kind === 'flyer' ? 'approve' : 'complete' }),
          button('Send back', { submit: true, name: 'action', value: 'revise' }),
        ],
        { key: `review ${id}`, attributes: html`hidden` },
      ),
    ],
  ];
  return card(id, dotted(reason, task.title), eventId, body, {
    line: [task.event.title, ownerName(task)],
    due: due ? `Due ${dayLabel(due, { zone: task.event.timeZone })}` : 'No deadline',
  });
};

const decisionCard = (decision: WorkspaceDecision, venues: WorkspaceView['venues'] = []): Markup => {
  const { eventId, title, phase, step, date, request, venueId, revision } = decision;
  const asksDate = phase === 'Date approval';
  // The requested dates take precedence over the single date. If there is neither, the list is
  // empty.
  const dates = request?.dates ?? (date ? [date] : []);
  // A decision without a step leads to the date step if it concerns a date, and otherwise to the
  // show plan as a whole. The place is also part of the card's key, which keeps decisions on
  // different steps of one show apart.
  const place = step ?? (asksDate && 'date');
  // Only a date approval can be settled in the card; other decisions offer just the link.
  const body = [
    actions(
      linkButton(place ? path`#/production/${eventId}/${place}` : path`#/production/${eventId}`, 'Open show plan'),
    ),
    asksDate &&
      workForm(
        'today-date',
        [
          [hiddenField('id', eventId), hiddenField('revision', revision)],
          formGrid([
            decisionDateMarkup(dates),
            decisionVenueMarkup(venues, request?.venueIds, venueId),
            area('note', 'Decision note', '', longest(2000)),
          ]),
        ],
        [
          submitButton('Approve date', { name: 'status', value: 'approved' }),
          button('Decline date', { submit: true, name: 'status', value: 'declined' }),
        ],
        { key: `date ${eventId}` },
      ),
  ];
  const words = dotted(title, phase, dates.length > 1 ? `${dates.length} date options` : dayLabel(date));
  return card(`${eventId} ${place}`, words, eventId, body);
};

/** Functions that draw the cards of the queue, called when a card is needed. */
const cardsOf = (view: WorkspaceView, viewer: string): (() => Markup)[] => {
  // Decisions come first, then assignments needing attention, then offers. Returning functions
  // lets the queue be counted without drawing every card.
  const items = attentionItems(view);
  // An offer that is already listed for another reason is left out. An overdue offer, for
  // instance, appears once, as "Past deadline".
  const offers = view.tasks.filter(
    (task) => task.assignee === viewer && task.status === 'offered' && !items.some(({ id }) => id === task.id),
  );
  return [
    ...(view.reviewQueue ?? []).map((decision) => () => decisionCard(decision, view.venues)),
    ...items.map((item) => () => taskCard(item, toned(reasonTones[item.rank] ?? 'quiet', item.reason), view, viewer)),
    ...offers.map((offer) => () => taskCard(offer, toned('good', 'Respond to offer'), view, viewer)),
  ];
};

const draw = (cards: (() => Markup)[]): Markup[] => cards.map((card) => card());

/** Once opened, the rest is drawn with the page, so that a redraw can restore its typing and folds. */
let wasRestOpened = false;

export const focusMarkup = (view: WorkspaceView, viewer: string): Markup => {
  const cards = cardsOf(view, viewer);
  const { length } = cards;
  // Of 11 cards, 8 are drawn and the fold reads "Show 3 more". With 8 or fewer this is empty and
  // there is no fold.
  const rest = cards.slice(shownAtFirst);
  // Until the fold has been opened once, its body stays empty and `mountRest` fills it.
  const more =
    rest.length > 0 &&
    fold(`Show ${rest.length} more`, wasRestOpened && foldList(draw(rest)), {
      className: 'work-focus-more',
      attributes: html`data-key="more"`,
    });
  return fold(
    html`<h2>Today</h2>`,
    length ? foldList([draw(cards.slice(0, shownAtFirst)), more]) : emptyLine('Nothing needs attention.'),
    {
      due: length
        ? toned('attention', `${length} ${length === 1 ? 'item needs' : 'items need'} attention`)
        : 'All caught up',
      attributes: html`id="work-today"`,
    },
  );
};

/** A long queue would slow down the whole page, so its rest is drawn when it is opened. */
export const mountRest = (section: HTMLElement, view: WorkspaceView, viewer: string, signal: AbortSignal): void => {
  const more = section.querySelector('.work-focus-more');
  const body = more?.querySelector('.fold-body');
  // Runs on closing as well as on opening, so a body that already has content is left alone;
  // filling it again would discard typed feedback.
  const show = (): void => {
    wasRestOpened = true;
    if (!body || body.hasChildNodes()) return;
    fill(body, foldList(draw(cardsOf(view, viewer).slice(shownAtFirst))));
    // Bubbles, so that listeners further up learn about the fields that were just added.
    body.dispatchEvent(new Event('kx-fields-drawn', { bubbles: true }));
  };
  more?.addEventListener('toggle', show, { signal });
};

/** Loads the newest submission into its card, with the form for the decision. */
const openSubmission = async (api: Api, button: HTMLButtonElement, signal: AbortSignal): Promise<void> => {
  // Fetches the full assignment, because the rows of the queue don't carry what is shown here.
  const { revision, data } = await api<WorkTask>(path`/workspace/tasks/${button.dataset.id ?? ''}`);
  // The attribute is text, hence the conversion. A mismatch stops before anything is shown: the
  // hidden revision in the form belongs to the older state, and the decision must not be made on a
  // submission that differs from it.
  if (String(revision) !== button.dataset.revision)
    throw new Error('The assignment changed. Refresh the queue before reviewing.');
  const { url, fileId } = data.deliveries.at(-1) ?? {};
  // The first text that isn't empty is used: the latest decision's note, the newest comment, the
  // brief, then a fixed sentence.
  const words = data.lastDecision?.note || data.comments.at(-1)?.body || data.brief || 'Review the submission details.';
  // The preview is awaited before anything is filled in. If it throws, the decision form stays
  // hidden and the button can be used again.
  const picture = fileId && (await filePreview(api, fileId, signal));
  const context = button.closest('.work-focus-card')?.querySelector('[data-today-context]') as HTMLElement;
  fill(context, html`${typedText(words)}${url && html`<p>${typedLink(url, 'Open submitted delivery')}</p>`}${picture}`);
  // The form becomes visible only now, when the submission stands above it.
  (context.nextElementSibling as HTMLElement).hidden = false;
  button.hidden = true;
  context.focus({ preventScroll: true });
};

/**
 * Opens the queue before focusing its summary, so the member can go on with the next card.
 */
const backToQueue: WorkForm['arrived'] = (section) => {
  const queue = section.querySelector('#work-today') as HTMLDetailsElement;
  queue.open = true;
  queue.scrollIntoView({ block: 'nearest' });
  queue.querySelector('summary')?.focus({ preventScroll: true });
};

/** Opens the cards with unsent feedback again after a redraw, below the newest submission. */
export const resumeReviews = (section: HTMLElement): void => {
  // Works by clicking the card's own button, so the verbs must already be attached when this is
  // called. That loads the submission afresh and repeats the check of its revision.
  for (const form of section.querySelectorAll('[data-today-context] + form'))
    if (hasTyping(form)) form.parentElement?.querySelector<HTMLElement>('[data-work-action="today-context"]')?.click();
};

export const queueActions = (api: Api): Required<Pick<WorkPage, 'forms' | 'verbs'>> => ({
  verbs: { 'today-context': (button, signal) => openSubmission(api, button, signal) },
  forms: {
    'today-task': {
      // Picks just the named fields; the id goes into the address and the others form the body.
      // There is no hidden `action` field in the review form, so the value has to come from the
      // button that was pressed.
      send(_, data) {
        const { id, ...sent } = textsOf(data, 'id', 'revision', 'action', 'note');
        return api(path`/workspace/tasks/${id}/action`, 'POST', sent);
      },
      arrived: backToQueue,
    },
    'today-date': {
      // Here the pressed button supplies `status`, either "approved" or "declined", and the chosen
      // date and venue are sent along with it.
      send(_, data) {
        const { id, ...sent } = textsOf(data, 'id', 'revision', 'status', 'date', 'venueId', 'note');
        return api(path`/workspace/shows/${id}/guide/date`, 'POST', sent);
      },
      arrived: backToQueue,
    },
  },
});
