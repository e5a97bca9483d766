/*
 * Draws the fold in which staff decide a show's date and venue, set its phase deadlines and start
 * time, and connect it to a public show. `adminSetup` checks the rights and picks the forms, and
 * each form takes its first values from the guide record. Nothing is sent or stored here: every
 * form goes through `guideForm` under a name of its own, such as 'date' or 'schedule'. The fields'
 * names are therefore what the code that handles a submit depends on.
 */
import { timeField } from '../../kit/forms/clock-fields.ts';
import { preselected } from '../../kit/forms/decisions.ts';
import { area, checked, hiddenField, input } from '../../kit/forms/form-controls.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { asTyped, button, fold, formGrid } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { sceneZone } from '../../kit/time/scene-clock.ts';
import type { GuidedView, ShowGuide } from '../../records/production-records.ts';
import { needsDateRequest } from '../shared/phase-rules.ts';
import { decisionDateMarkup, decisionVenueMarkup } from '../shared/request-fields.ts';
import {
  approvedDate,
  awaitsDateDecision,
  chooser,
  formHead,
  guideForm,
  isSettled,
  proposalOf,
} from './guide-parts.ts';

const send = (label: string): Markup => button(label, { submit: true });

/**
 * The form is drawn even when the show still needs a date request, but then hidden. An approved
 * date changes the hint, is handed to the date fields and makes 'approved' the current status.
 * Without one, the status gets no current value, so staff have to decide for themselves.
 */
export const dateForm = (guide: ShowGuide): Markup => {
  const { request, venues, venueDecision, sheetFacts, dateApproval } = guide;
  const approved = approvedDate(guide);
  const { venueVision } = proposalOf(guide);
  // Becomes pairs of value and label: 'approved' is sent, 'Approve date' is read.
  const decisions = Object.entries({ approved: 'Approve date', declined: 'Decline request' });
  return guideForm(
    'date',
    [
      formHead(
        'Date + venue decision',
        approved
          ? 'For a different date, use Show operations → Changes.'
          : 'Choose one date. Review assignment deadlines if it differs from the first preference.',
      ),
      formGrid(
        [
          chooser('status', 'Date decision', decisions, approved && 'approved', html`required ${preselected}`),
          decisionDateMarkup(request.dates, approved),
          // The promoter's own choice stays unless staff choose otherwise.
          decisionVenueMarkup(venues, request.venueIds, venueDecision?.id || sheetFacts.venueId),
        ],
        { columns: 3 },
      ),
      Boolean(venueVision) && asTyped(`Venue notes · ${venueVision}`),
      area('note', 'Decision notes', dateApproval.note, html`maxlength="2000"`),
    ],
    send('Save K.X decision'),
    { hidden: needsDateRequest(guide) },
  );
};

/**
 * The submit button of the deadlines form bears these words. Code that needs the same words can
 * import them, so that the two cannot drift apart.
 */
export const previewLabel = 'Preview deadline changes';

/**
 * Each step gives a date field named after the step's id, beside `startDate`, `reason` and
 * `moveLinked`. A step id must therefore differ from those three names. The reason starts empty
 * and is required, so an earlier reason is not sent again by accident.
 */
const scheduleForm = ({ startDate, steps }: ShowGuide): Markup =>
  guideForm(
    'schedule',
    [
      formHead(
        'Phase deadlines',
        'Weeks 1–7 count from the workflow start. Short-notice shows need deliberate deadlines; dates are never silently compressed.',
      ),
      formGrid([
        input('startDate', 'Workflow starts', startDate, 'date'),
        input('reason', 'Reason for these deadline decisions', '', 'text', html`required maxlength="2000"`),
      ]),
      formGrid(
        steps.map(({ id, title, due }) => input(id, title, due, 'date')),
        { columns: 3 },
      ),
      checked('moveLinked', 'Include linked template assignments'),
      html`<div data-deadline-preview></div>`,
    ],
    [button('Suggest short-notice deadlines', { attributes: html`data-suggest-short-notice` }), send(previewLabel)],
  );

/**
 * Joins the two values into one text: a start of 20:00 and an age policy of 18+ give '20:00 18+'.
 * Compare it only with text made by this same function, as the order and the space count.
 */
export const startAndAge = ({ guide, event }: GuidedView): string => `${guide.guestlistDeadline.time} ${event.age}`;

/**
 * The age field appears only for a private draft, but the hidden `drawn` field holds the start and
 * the age in either case. It keeps the values from the time of drawing, whatever is typed
 * afterwards.
 */
const startForm = (view: GuidedView): Markup => {
  const { guestlistDeadline, privateDraft } = view.guide;
  const { event } = view;
  return guideForm(
    'guestlist-time',
    [
      formHead(
        'Show start and age policy',
        `Use the scheduled show start on ${dayLabel(guestlistDeadline.date)} in ${event.timeZone || sceneZone}.`,
      ),
      formGrid([
        timeField('time', 'Show start time', guestlistDeadline.time, true),
        privateDraft && input('age', 'Age policy (optional)', event.age, 'text', html`maxlength="60"`),
      ]),
      hiddenField('drawn', startAndAge(view)),
    ],
    send('Save show start time'),
  );
};

/**
 * The option's value is the event's id. The day stands beside the title to tell shows with the
 * same title apart.
 */
const linkForm = ({ linkableEvents }: ShowGuide): Markup =>
  guideForm(
    'link',
    [
      formHead(
        'Connect a published show',
        'Use this when a public listing already exists for the production. To publish a new listing, save its public ticket link in the Show Sheet or Promo.',
      ),
      chooser(
        'eventId',
        'Existing public show',
        linkableEvents.map(({ id, title, date }) => [id, `${title} / ${dayLabel(date)}`]),
      ),
    ],
    send('Link public show'),
  );

export const adminSetup = (view: GuidedView, phase: string): Markup => {
  const { guide, rights, event } = view;
  // Either right opens the fold. With `dateReview` alone, the date and deadline forms are there,
  // but not the link form, which needs `admin` and an unpublished event.
  if (isSettled(guide) || !(rights.admin || rights.dateReview)) return nothing;
  return fold(
    'K.X decisions + deadlines',
    [
      dateForm(guide),
      scheduleForm(guide),
      guide.guestlistDeadline.configurable && startForm(view),
      !event.published && rights.admin && linkForm(guide),
    ],
    { open: awaitsDateDecision(view, phase) },
  );
};
