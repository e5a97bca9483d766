/** What staff decide about a whole guide (date, deadlines, start, listing link), and the promoter's public listing. */
import { clockControl } from '../../kit/forms/clock-fields.ts';
import { area, input } from '../../kit/forms/form-controls.ts';
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { outsideLink } from '../../kit/outside-link.ts';
import { button, fold, formGrid, hint, submitButton, wide } from '../../kit/parts.ts';
import { sceneZone } from '../../kit/time/scene-clock.ts';
import type { GuidedView, ShowGuide } from '../../records/production-records.ts';
import { needsDateRequest, phaseArchiveView } from '../shared/phase-rules.ts';
import { decisionDateMarkup, decisionVenueMarkup } from '../shared/request-fields.ts';
import { approvedDate, chooser, guideForm, mayEdit, proposalOf, tickBox, written } from './guide-parts.ts';

const head = (title: string, help: string): Markup =>
  html`<div class="stack tight"><h3>${title}</h3>${hint(help)}</div>`;

const send = (label: string): Markup => button(label, { submit: true });

const clockField = (name: string, label: string, value: string, required = false): Markup =>
  html`<label>${label}${clockControl(name, value, required)}</label>`;

export const dateForm = (guide: ShowGuide): Markup => {
  const { request, venues, venueDecision, dateApproval } = guide;
  const approved = approvedDate(guide);
  const { venueVision } = proposalOf(guide);
  const decisions = Object.entries({ approved: 'Approve date', declined: 'Decline request' });
  return guideForm(
    'date',
    [
      head(
        'Date + venue decision',
        approved
          ? 'For a different date, use Show operations → Changes.'
          : 'Choose one date. Review assignment deadlines if it differs from the first preference.',
      ),
      formGrid(
        [
          chooser('status', 'Date decision', decisions, approved && 'approved'),
          decisionDateMarkup(request.dates, approved),
          decisionVenueMarkup(venues, request.venueIds, venueDecision?.id),
        ],
        { columns: 3 },
      ),
      Boolean(venueVision) && written(`Venue notes · ${venueVision}`),
      area('note', 'Decision notes', dateApproval.note, html`maxlength="2000"`),
    ],
    send('Save K.X decision'),
    { hidden: needsDateRequest(guide) },
  );
};

export const previewLabel = 'Preview deadline changes';

const scheduleForm = ({ startDate, steps }: ShowGuide): Markup =>
  guideForm(
    'schedule',
    [
      head(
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
      tickBox('moveLinked', 'on', 'Include linked template assignments'),
      html`<div data-deadline-preview></div>`,
    ],
    [button('Suggest short-notice deadlines', { attributes: html`data-suggest-short-notice` }), send(previewLabel)],
  );

const startForm = ({ guide: { guestlistDeadline, privateDraft }, event }: GuidedView): Markup =>
  guideForm(
    'guestlist-time',
    [
      head(
        'Show start and age policy',
        `Use the scheduled show start on ${guestlistDeadline.date} in ${event.timeZone || sceneZone}.`,
      ),
      formGrid([
        clockField('time', 'Show start time', guestlistDeadline.time, true),
        privateDraft && input('age', 'Age policy (optional)', event.age, 'text', html`maxlength="60"`),
      ]),
    ],
    send('Save show start time'),
  );

const linkForm = ({ linkableEvents }: ShowGuide): Markup =>
  guideForm(
    'link',
    [
      head(
        'Connect a published show',
        'Use this when a public listing already exists for the production. To publish a new listing, save its public ticket link in the Show Sheet or Promo.',
      ),
      chooser(
        'eventId',
        'Existing public show',
        linkableEvents.map(({ id, title, date }) => [id, `${title} / ${date}`]),
      ),
    ],
    send('Link public show'),
  );

/** Cancelled, removed or over: nothing about the show as a whole is decided any more. */
const isSettled = (guide: ShowGuide): boolean => phaseArchiveView(guide, 'proposal');

export const awaitsDateDecision = ({ guide, rights }: GuidedView, phase: string): boolean =>
  Boolean(rights.admin || rights.dateReview) &&
  phase === 'proposal' &&
  guide.dateRequestMode === 'phase-one' &&
  guide.dateApproval.status === 'requested';

export const adminSetup = (view: GuidedView, phase: string): Markup => {
  const { guide, rights, event } = view;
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

export const homepageTicket = (view: GuidedView): Value => {
  const { eligible, url, suggested, sneakPeek, livestreamUrl, endTime } = view.guide.homepageTicket;
  if (!eligible || isSettled(view.guide)) return nothing;
  if (!mayEdit(view)) return url && html`<p>${outsideLink(url, 'Public ticket link')}</p>`;
  const address = html`maxlength="2048" placeholder="https://"`;
  return guideForm(
    'homepage-ticket',
    [
      head(
        'Public listing',
        'Save a ticket link to publish this show. Without a link, only an enabled Sneak Peek can appear.',
      ),
      formGrid([
        wide([
          input('url', 'Ticket Tailor or Eventbrite URL', url, 'url', address),
          suggested &&
            suggested !== url &&
            button('Use saved ticket link', { small: true, attributes: html`data-homepage-suggested="${suggested}"` }),
        ]),
        tickBox('sneakPeek', 'on', 'Show a Sneak Peek', sneakPeek),
        input('livestreamUrl', 'Livestream link', livestreamUrl, 'url', address),
        clockField('endTime', 'Show end time', endTime),
      ]),
    ],
    submitButton('Save public listing'),
    { boxed: true },
  );
};
