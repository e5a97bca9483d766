/** The form for posting open work. */

import { path } from '../../kit/answers.ts';
import { timeField } from '../../kit/forms/clock-fields.ts';
import { preselected } from '../../kit/forms/decisions.ts';
import { area, box, choiceField, input, required, selectField } from '../../kit/forms/form-controls.ts';
import { chooses } from '../../kit/forms/implied-choice.ts';
import { html, type Markup } from '../../kit/markup.ts';
import {
  actionBar,
  button,
  emptyLine,
  fieldset,
  formFrame,
  formGrid,
  hint,
  hinted,
  linkButton,
  note,
  panel,
  submitButton,
  wide,
} from '../../kit/parts.ts';
import { sceneZone } from '../../kit/time/scene-clock.ts';
import { wallClock } from '../../kit/time/show-clock.ts';
import type { CrewOpportunity, OpportunityOptions, OpportunityTerms } from '../../records/open-work-records.ts';
import type { StaffedShow } from '../../records/shift-records.ts';
import { clockOptions, missingLine } from '../shared/long-form.ts';
import { dateLabel } from '../shared/work-tools.ts';
import { volunteerPreparationFields } from './brief-fields.ts';
import { guarded, toolPage } from './frame.ts';
import { questionLines } from './questions.ts';

/**
 * The keys are the values that are submitted. Order matters, because new work starts with the
 * first entry of each list: a draft, unpaid, by application, held for review. Elsewhere in the
 * form, `paid` and `invite_only` are named as the choices that the rate and the invitations belong
 * to.
 */
const choices = {
  state: { draft: 'Draft', published: 'Published to selected audience', closed: 'Closed' },
  compensation: { unpaid: 'Unpaid / volunteer', paid: 'Paid', benefit: 'Benefit only' },
  payoutBasis: { flat: 'Flat', hourly: 'Hourly' },
  method: {
    interest: 'Apply · staff approves an offer',
    claim: 'Instant claim · simple volunteer / street team only',
  },
  releaseRule: {
    manual: 'Hold for staff review',
    reopen: 'Reopen automatically',
    next_waitlist: 'Offer hold to next eligible waitlisted person (instant claim only)',
  },
  visibility: {
    members: 'Accepted community members',
    crew: 'Existing crew / verified skills',
    invite_only: 'Selected members only',
  },
};
/**
 * The empty value comes first, so a clock time counts as unrepeated until someone chooses
 * otherwise.
 */
const folds = Object.entries({ '': 'Not needed', earlier: 'Earlier occurrence', later: 'Later occurrence' });

/** Without a value, the first choice is selected. */
const choice = (name: keyof typeof choices, label: string, value?: string): Markup =>
  selectField(name, label, Object.entries(choices[name]), value);

/**
 * Draws both the first list and the search results. Each button carries only the show's id, so the
 * editor must hold the same list of shows to find the one that was pressed.
 */
export const showButtons = (shows: readonly StaffedShow[]): Markup =>
  shows.length
    ? html`${shows.map(({ id, title, date }) =>
        button(`${title} · ${dateLabel(date)}`, { small: true, attributes: html`data-pick-show="${id}"` }),
      )}`
    : emptyLine('No matching assignable shows.');

/**
 * Takes the place of the buttons once a show is picked. The id itself is in the hidden `eventId`
 * field.
 */
export const pickedShow = ({ title }: StaffedShow): Markup => html`<p class="status-line">Selected ${title}</p>`;

/**
 * Existing work keeps its show: the id is read-only and there is no search field, which is how the
 * editor's `follow` knows there is nothing to choose. New work has a hidden `eventId` instead.
 * Browsers do not validate hidden fields, so the search field has to carry the message about a
 * missing show.
 */
const showFields = ({ work, options: { shows } }: Editing): Markup =>
  work
    ? hinted(input('eventId', 'Show ID', work.event?.id, 'text', html`required readonly`), work.event?.title)
    : wide([
        input('showSearch', 'Find a show', '', 'search', html`data-show-search autocomplete="off"`),
        html`<input hidden name="eventId"><div class="show-suggestions" data-show-results aria-live="polite">${showButtons(shows)}</div>`,
      ]);

/**
 * Turns the stored moment into the show's local time, in the form that a `datetime-local` field
 * takes. A deadline at 22:00 UTC in a zone four hours behind UTC ends in T18:00. Without a
 * deadline, or without a clock for it, the field stays empty.
 */
const localDeadline = ({ responseDeadline, timeZone }: Partial<OpportunityTerms>): string => {
  const clock = responseDeadline && wallClock(Date.parse(responseDeadline), timeZone || sceneZone);
  return clock ? `${clock.date}T${clock.time}` : '';
};

/**
 * Without `work` the form creates. Each group of fields then falls back to its own defaults, and
 * the revision is 0.
 */
interface Editing {
  work?: CrewOpportunity | undefined;
  options: OpportunityOptions;
  /** The id of the signed-in member. */
  actor: string;
  /**
   * Preselected for new work only; a role in the saved terms goes first.
   */
  role: string;
}

const workFields = (editing: Editing): Markup => {
  const { work, options, role } = editing;
  const terms: Partial<OpportunityTerms> = work?.terms ?? {};
  // Supplies the date and place where the terms have none; an empty text counts as none too. It is
  // undefined for new work, and also when the work's show is no longer among the options.
  const show = options.shows.find(({ id }) => id === work?.event?.id);
  return panel('', [
    formGrid([
      showFields(editing),
      wide(input('title', 'Opportunity title', work?.title, 'text', html`required maxlength="140"`)),
      selectField('role', 'Role', Object.entries(options.roles), terms.role ?? role),
      choice('state', 'Publishing state', work?.state),
    ]),
    formGrid(
      [
        input('date', 'Work date', terms.date || show?.date, 'date', required),
        timeField('call', 'Call / start', terms.call, true),
        timeField('out', 'Out / end', terms.out, true),
        input('timeZone', 'Show time zone', terms.timeZone || sceneZone, 'text', html`required readonly`),
        input(
          'location',
          'Public location label (no private directions)',
          terms.location || show?.venue,
          'text',
          html`required maxlength="300"`,
        ),
        input('slots', 'Places', work?.slots ?? 1, 'number', html`required min="1" max="100"`),
      ],
      { columns: 3 },
    ),
  ]);
};

const placeFields = ({ work, options, actor }: Editing): Markup => {
  const terms: Partial<OpportunityTerms> = work?.terms ?? {};
  // The default applies only if the terms have no contact at all, so new work starts with the
  // signed-in member.
  const { contactId = actor, payoutRate } = terms;
  // Rates are stored in hundredths: 2550 is shown as 25.50. A rate of 0 is kept and shown as 0.00,
  // which is why this tests for null and not for a falsy value. Unpaid and benefit-only work shows
  // an empty field.
  const rate = terms.compensation === 'paid' && payoutRate != null ? (payoutRate / 100).toFixed(2) : '';
  const contacts = new Map(options.people.map(({ id, name, username }) => [id, `${name} @${username}`]));
  // Keeps the present contact in the list after they have left the options. Otherwise the browser
  // would select the first person, and saving would change the contact unnoticed.
  if (work?.contact && !contacts.has(contactId)) contacts.set(contactId, work.contact.name);
  return panel('', [
    formGrid(
      [
        choice('compensation', 'Compensation', terms.compensation),
        choice('payoutBasis', 'Rate basis', terms.payoutBasis),
        input(
          'rate',
          'Rate (required for paid work)',
          rate,
          'number',
          html`min="0" step="0.01" ${chooses('compensation', 'paid')}`,
        ),
        input('currency', 'Currency', terms.currency || 'USD', 'text', html`required readonly maxlength="3"`),
        choice('method', 'Allocation', work?.method),
        choice('releaseRule', 'Unused place release rule', terms.releaseRule),
        input(
          'responseHours',
          'Waitlist / offer response hours',
          terms.responseHours ?? 24,
          'number',
          html`required min="1" max="168"`,
        ),
        input('responseDeadlineLocal', 'Apply by (show local time)', localDeadline(terms), 'datetime-local', required),
        selectField('visibility', 'Audience', Object.entries(choices.visibility), terms.visibility, {
          attributes: preselected,
        }),
        selectField('contactId', 'Work contact', [...contacts], contactId),
      ],
      { columns: 3 },
    ),
    clockOptions(
      'Daylight-saving clock options',
      'Only choose these if a local clock time repeats. The app will flag a repeated or nonexistent time.',
      [
        selectField('startFold', 'Repeated start clock', folds, terms.startFold),
        selectField('endFold', 'Repeated end clock', folds, terms.endFold),
        selectField('responseFold', 'Repeated deadline clock', folds),
      ],
    ),
    area('duties', 'Duties and commitment *', terms.duties, html`required maxlength="2500"`),
  ]);
};

/**
 * The single ticks and the skills are read in different ways. A tick counts by its presence in the
 * form data, whereas the skills share one name and are read as a list of keys.
 */
const applicationFields = ({ work, options }: Editing): Markup => {
  const terms: Partial<OpportunityTerms> = work?.terms ?? {};
  const people = options.people.map(({ id, name }) => ({ value: id, label: name }));
  // One box for each skill, all named `qualifications`, with the skill's key as the value. For new
  // work there are no terms, so all of them start unticked.
  const skills = Object.entries(options.skills).map(([key, label]) =>
    box('qualifications', label, key, terms.qualifications?.includes(key)),
  );
  // The questions are edited as plain lines. On saving, `questionsFrom` gets these lines together
  // with the questions the work already has.
  return panel('', [
    formGrid(
      [
        area('benefits', 'Agreed benefits (required for benefit-only)', terms.benefits, html`maxlength="2000"`),
        area('instructions', 'Application instructions', work?.instructions, html`maxlength="2000"`),
        area(
          'privateDirections',
          'Private directions (only staff and the actual assignee)',
          work?.privateDirections,
          html`maxlength="1400"`,
        ),
      ],
      { columns: 3, className: 'short-areas' },
    ),
    html`<div class="work-ticks">${[
      box(
        'simpleVolunteerConfirmed',
        'Instant claim only: these are simple volunteer duties with no cash handling or security work.',
        'true',
        terms.simpleVolunteerConfirmed,
      ),
      box('cashDuties', 'This role includes cash handling.', 'true', terms.cashDuties),
      box('securityDuties', 'This role includes security duties.', 'true', terms.securityDuties),
    ]}</div>`,
    fieldset('Required staff-verifiable skills', html`<div class="work-boxes">${skills}</div>`),
    area(
      'questions',
      'Extra application questions, one per line; end required questions with *',
      questionLines(work?.questions ?? []),
    ),
    box('waitlist', 'Allow an actual waitlist', 'true', work?.waitlist),
    choiceField('invitees', 'Private invitations', people, {
      selected: work?.invitees ?? [],
      attributes: chooses('visibility', 'invite_only'),
    }),
    hint('Only used with Selected members audience.'),
  ]);
};

/**
 * All groups sit in one form because a save sends the whole opportunity, including the parts that
 * were not touched.
 */
export const editorPage = (editing: Editing): Markup => {
  const { work, options } = editing;
  const href = work ? path`#/work/opportunities/${work.id}` : '#/work/opportunities';
  // The version meant for editing goes first, and both null and undefined fall through to the
  // brief in the terms. New work starts with the brief ticked, existing work only if it has one.
  // Saving old work without a brief therefore does not add an empty one.
  const brief = work?.editPreparation ?? work?.terms.preparation;
  return toolPage(
    'opportunities',
    {
      title: work ? 'Edit opportunity' : 'Create an opportunity',
      line: 'Choose a show, spell out the work, then decide how places are allocated.',
      back: { href, label: 'Back to opportunities' },
    },
    formFrame({
      attributes: html`data-crew-editor data-revision="${work?.revision ?? 0}" ${guarded}`,
      body: [
        workFields(editing),
        placeFields(editing),
        volunteerPreparationFields(brief, { enabled: !work || Boolean(brief), rewards: options.fundedRewards }),
        applicationFields(editing),
        note(
          'warning',
          'Paid or benefit-only opportunities require an admin to publish their terms. Staff can save a draft for review. Allocated terms stay intact. To change an allocated commitment, close this opportunity and create a revised one. Closing does not release existing staff.',
        ),
      ],
      bar: actionBar(submitButton(work ? 'Save opportunity' : 'Create opportunity'), { status: missingLine }),
    }),
  );
};

/**
 * Returned in place of the form when someone wants to create work but no show can be chosen.
 * Editing existing work never leads here, as its show is already fixed.
 */
export const noShowsPage = (): Markup =>
  toolPage(
    'opportunities',
    { title: 'Create an opportunity', line: 'Start with an assignable show.' },
    panel('No assignable shows', [
      html`<p>Show assignment or staffing access is required to post work. Your personal tools remain available.</p>`,
      linkButton('#/work/home', 'My work'),
    ]),
  );
