/** The form in which open work is posted. */

import { path } from '../../kit/answers.ts';
import { timeField } from '../../kit/forms/clock-fields.ts';
import { area, box, choiceField, input, required, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import {
  actionBar,
  button,
  emptyLine,
  fieldset,
  foldList,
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
import { morvaneClock } from '../../kit/time/show-clock.ts';
import type { CrewOpportunity, OpportunityOptions, OpportunityTerms } from '../../records/open-work-records.ts';
import type { StaffedShow } from '../../records/shift-records.ts';
import { clockOptions, missingLine, restFold } from '../shared/long-form.ts';
import type { UsualTerms } from '../shared/usual-terms.ts';
import { dateLabel } from '../shared/work-tools.ts';
import { isBriefed, knownBrief, volunteerPreparationFields } from './brief-fields.ts';
import { guarded, toolPage } from './frame.ts';
import { questionLines } from './questions.ts';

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
const folds = Object.entries({ '': 'Not needed', earlier: 'Earlier occurrence', later: 'Later occurrence' });

/** Without a value the first choice stands. */
const choice = (name: keyof typeof choices, label: string, value?: string): Markup =>
  selectField(name, label, Object.entries(choices[name]), value);

/** As many shows as fill a line; any other is found by its name. */
const offeredShows = 4;

export const showButtons = (shows: readonly StaffedShow[]): Markup =>
  shows.length
    ? html`${shows
        .slice(0, offeredShows)
        .map(({ id, title, date }) =>
          button(`${title} · ${dateLabel(date)}`, { small: true, attributes: html`data-pick-show="${id}"` }),
        )}
      ${shows.length > offeredShows && hint(`${shows.length - offeredShows} more: type a name`)}`
    : emptyLine('No matching assignable shows.');

export const pickedShow = ({ title }: StaffedShow): Markup => html`<p class="status-line">Selected ${title}</p>`;

const showFields = ({ work, options: { shows }, show }: Editing): Markup =>
  work
    ? hinted(input('eventId', 'Show ID', work.event?.id, 'text', html`required readonly`), work.event?.title)
    : wide([
        input('showSearch', 'Find a show', show?.title, 'search', html`data-show-search autocomplete="off"`),
        html`<input hidden name="eventId" value="${show?.id}"><div class="show-suggestions sideways" data-show-results aria-live="polite">${show ? pickedShow(show) : showButtons(shows)}</div>`,
      ]);

const localDeadline = ({ responseDeadline, timeZone }: Partial<OpportunityTerms>): string => {
  const clock = responseDeadline && morvaneClock(Date.parse(responseDeadline), timeZone || sceneZone);
  return clock ? `${clock.date}T${clock.time}` : '';
};

interface Editing {
  work?: CrewOpportunity | undefined;
  options: OpportunityOptions;
  /** The signed-in member. */
  actor: string;
  role: string;
  isAdministrator: boolean;
  /** Chosen by whoever leads here. */
  state?: string | undefined;
  /** The one that whoever leads here was at work on. */
  show?: StaffedShow | undefined;
  usual: UsualTerms;
}

const workFields = (editing: Editing): Value => {
  const { work, options, role, usual } = editing;
  const terms: Partial<OpportunityTerms> = work?.terms ?? {};
  const show = editing.show ?? options.shows.find(({ id }) => id === work?.event?.id);
  const title = work?.title ?? usual.title;
  return panel('The work', [
    formGrid([
      showFields(editing),
      wide(input('title', 'Opportunity title', title, 'text', html`required maxlength="140"`)),
    ]),
    formGrid(
      [
        selectField('role', 'Role', Object.entries(options.roles), terms.role ?? role),
        input('slots', 'Places', work?.slots ?? 1, 'number', html`required min="1" max="100"`),
      ],
      { short: true },
    ),
    formGrid(
      [
        input('date', 'Work date', terms.date || show?.date, 'date', required),
        timeField('call', 'Call / start', terms.call ?? usual.call, true),
        timeField('out', 'Out / end', terms.out ?? usual.out, true),
      ],
      { columns: 3, short: true },
    ),
    formGrid([
      input(
        'location',
        'Public location label (no private directions)',
        terms.location || show?.venue,
        'text',
        html`required maxlength="300"`,
      ),
      input(
        'responseDeadlineLocal',
        'Apply by (show local time)',
        localDeadline(terms) || usual.deadline,
        'datetime-local',
        required,
      ),
    ]),
    area('duties', 'Duties and commitment *', terms.duties, html`required maxlength="2500"`),
  ]);
};

const payFields = ({ work }: Editing): Value => {
  const terms: Partial<OpportunityTerms> = work?.terms ?? {};
  const { payoutRate } = terms;
  const rate = terms.compensation === 'paid' && payoutRate != null ? (payoutRate / 100).toFixed(2) : '';
  return panel(
    'Pay',
    [
      formGrid(
        [
          hinted(
            choice('compensation', 'Compensation', terms.compensation),
            'Paid or benefit-only opportunities require an admin to publish their terms. Staff can save a draft for review.',
          ),
          area('benefits', 'Agreed benefits (required for benefit-only)', terms.benefits, html`maxlength="2000"`),
        ],
        { columns: 2, className: 'short-areas' },
      ),
      formGrid(
        [
          choice('payoutBasis', 'Rate basis', terms.payoutBasis),
          input('rate', 'Rate (required for paid work)', rate, 'number', html`min="0" step="0.01"`),
          input('currency', 'Currency', terms.currency || 'USD', 'text', html`required readonly maxlength="3"`),
        ],
        { columns: 3, short: true, className: 'paid-fields' },
      ),
    ],
    { className: 'pay-panel' },
  );
};

const placeFields = ({ work, options }: Editing): Value => {
  const terms: Partial<OpportunityTerms> = work?.terms ?? {};
  const people = options.people.map(({ id, name }) => ({ value: id, label: name }));
  return restFold('Who can apply, and how places are given', [
    formGrid(
      [
        choice('visibility', 'Audience', terms.visibility),
        choice('method', 'Allocation', work?.method),
        choice('releaseRule', 'Unused place release rule', terms.releaseRule),
      ],
      { columns: 3 },
    ),
    input(
      'responseHours',
      'Waitlist / offer response hours',
      terms.responseHours ?? 24,
      'number',
      html`required min="1" max="168"`,
    ),
    html`<div class="work-ticks">${[
      box(
        'simpleVolunteerConfirmed',
        'Instant claim only: these are simple volunteer duties with no cash handling or security work.',
        'true',
        terms.simpleVolunteerConfirmed,
      ),
      box('waitlist', 'Allow an actual waitlist', 'true', work?.waitlist),
    ]}</div>`,
    choiceField('invitees', 'Private invitations', people, { selected: work?.invitees ?? [] }),
    hint('Only used with Selected members audience.'),
  ]);
};

const requirementFields = ({ work, options }: Editing): Value => {
  const terms: Partial<OpportunityTerms> = work?.terms ?? {};
  const skills = Object.entries(options.skills).map(([key, label]) =>
    box('qualifications', label, key, terms.qualifications?.includes(key)),
  );
  return restFold('Requirements and questions', [
    fieldset('Required staff-verifiable skills', html`<div class="work-boxes">${skills}</div>`),
    html`<div class="work-ticks">${[
      box('cashDuties', 'This role includes cash handling.', 'true', terms.cashDuties),
      box('securityDuties', 'This role includes security duties.', 'true', terms.securityDuties),
    ]}</div>`,
    formGrid(
      [
        area('instructions', 'Application instructions', work?.instructions, html`maxlength="2000"`),
        area(
          'questions',
          'Extra application questions, one per line; end required questions with *',
          questionLines(work?.questions ?? []),
        ),
      ],
      { columns: 2, className: 'short-areas' },
    ),
  ]);
};

const contactFields = ({ work, options, actor, show }: Editing): Value => {
  const terms: Partial<OpportunityTerms> = work?.terms ?? {};
  const { contactId = show?.leadId || actor } = terms;
  const contacts = new Map(options.people.map(({ id, name, username }) => [id, `${name} @${username}`]));
  if (work?.contact && !contacts.has(contactId)) contacts.set(contactId, work.contact.name);
  return restFold('Contact, directions and clock', [
    formGrid([
      selectField('contactId', 'Work contact', [...contacts], contactId),
      input(
        'timeZone',
        'Show time zone',
        terms.timeZone || show?.timeZone || sceneZone,
        'text',
        html`required readonly`,
      ),
    ]),
    area(
      'privateDirections',
      'Private directions (only staff and the actual assignee)',
      work?.privateDirections,
      html`maxlength="1400"`,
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
  ]);
};

const briefFields = ({ work, options, role, show }: Editing): Value => {
  const brief = work ? (work.editPreparation ?? work.terms.preparation) : knownBrief(show);
  const enabled = work ? Boolean(brief) : isBriefed(role);
  return volunteerPreparationFields(brief, { enabled, rewards: options.fundedRewards });
};

export const editorPage = (editing: Editing): Markup => {
  const { work } = editing;
  const href = work ? path`#/work/opportunities/${work.id}` : '#/work/opportunities';
  return toolPage(
    'opportunities',
    {
      title: work ? 'Edit opportunity' : 'Create an opportunity',
      line: 'Choose a show, spell out the work, then decide how places are allocated.',
      back: { href, label: 'Back to opportunities' },
    },
    formFrame({
      attributes: html`data-crew-editor ${!editing.isAdministrator && html`data-drafts-paid`} data-revision="${work?.revision ?? 0}" ${guarded}`,
      body: [
        workFields(editing),
        payFields(editing),
        briefFields(editing),
        foldList([placeFields(editing), requirementFields(editing), contactFields(editing)]),
        work?.offerTo &&
          note('info', `Once it is published, ${work.offerTo} gets it as a shift offer, to accept or decline.`),
        note(
          'warning',
          'Paid or benefit-only opportunities require an admin to publish their terms. Staff can save a draft for review. Allocated terms stay intact. To change an allocated commitment, close this opportunity and create a revised one. Closing does not release existing staff.',
        ),
      ],
      bar: actionBar(
        [
          choice('state', 'Publishing state', editing.state || work?.state),
          submitButton(work ? 'Save opportunity' : 'Create opportunity'),
        ],
        { status: missingLine, className: 'publishing-bar' },
      ),
    }),
  );
};

export const noShowsPage = (): Markup =>
  toolPage(
    'opportunities',
    { title: 'Create an opportunity', line: 'Start with an assignable show.' },
    panel('No assignable shows', [
      html`<p>Show assignment or staffing access is required to post work. Your personal tools remain available.</p>`,
      linkButton('#/work/home', 'My work'),
    ]),
  );
