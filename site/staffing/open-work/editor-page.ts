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
  fold,
  foldingPanel,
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
import { dateLabel } from '../shared/work-tools.ts';
import { volunteerPreparationFields } from './brief-fields.ts';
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

export const showButtons = (shows: readonly StaffedShow[]): Markup =>
  shows.length
    ? html`${shows.map(({ id, title, date }) => button(`${title} · ${dateLabel(date)}`, { small: true, attributes: html`data-pick-show="${id}"` }))}`
    : emptyLine('No matching assignable shows.');

export const pickedShow = ({ title }: StaffedShow): Markup => html`<p class="status-line">Selected ${title}</p>`;

const showFields = ({ work, options: { shows }, show }: Editing): Markup =>
  work
    ? input('eventId', 'Show ID', work.event?.id, 'text', html`required readonly`)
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
}

const commitmentFields = (editing: Editing): Value => {
  const { work, options, actor, role } = editing;
  const terms: Partial<OpportunityTerms> = work?.terms ?? {};
  const show = editing.show ?? options.shows.find(({ id }) => id === work?.event?.id);
  const { contactId = editing.show?.leadId || actor, payoutRate } = terms;
  const contacts = new Map(options.people.map(({ id, name, username }) => [id, `${name} @${username}`]));
  if (work?.contact && !contacts.has(contactId)) contacts.set(contactId, work.contact.name);
  const rate = terms.compensation === 'paid' && payoutRate != null ? (payoutRate / 100).toFixed(2) : '';
  const inThrees = (...fields: Value[]) => formGrid(fields, { columns: 3, short: true });
  return [
    panel('Show and work', [
      formGrid([
        showFields(editing),
        wide(input('title', 'Opportunity title', work?.title, 'text', html`required maxlength="140"`)),
      ]),
      inThrees(
        selectField('role', 'Role', Object.entries(options.roles), terms.role ?? role),
        choice('state', 'Publishing state', editing.state || work?.state),
        input('slots', 'Places', work?.slots ?? 1, 'number', html`required min="1" max="100"`),
      ),
    ]),
    panel('When and where', [
      inThrees(
        input('date', 'Work date', terms.date || show?.date, 'date', required),
        timeField('call', 'Call / start', terms.call, true),
        timeField('out', 'Out / end', terms.out, true),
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
          'timeZone',
          'Show time zone',
          terms.timeZone || show?.timeZone || sceneZone,
          'text',
          html`required readonly`,
        ),
      ]),
    ]),
    panel('Pay', [
      hinted(
        choice('compensation', 'Compensation', terms.compensation),
        'Paid or benefit-only opportunities require an admin to publish their terms. Staff can save a draft for review.',
      ),
      inThrees(
        choice('payoutBasis', 'Rate basis', terms.payoutBasis),
        input('rate', 'Rate (required for paid work)', rate, 'number', html`min="0" step="0.01"`),
        input('currency', 'Currency', terms.currency || 'USD', 'text', html`required readonly maxlength="3"`),
      ),
    ]),
    panel('Who can apply, and until when', [
      formGrid(
        [
          choice('method', 'Allocation', work?.method),
          choice('releaseRule', 'Unused place release rule', terms.releaseRule),
          choice('visibility', 'Audience', terms.visibility),
        ],
        { columns: 3 },
      ),
      formGrid(
        [
          selectField('contactId', 'Work contact', [...contacts], contactId),
          input(
            'responseDeadlineLocal',
            'Apply by (show local time)',
            localDeadline(terms),
            'datetime-local',
            required,
          ),
          input(
            'responseHours',
            'Waitlist / offer response hours',
            terms.responseHours ?? 24,
            'number',
            html`required min="1" max="168"`,
          ),
        ],
        { columns: 3 },
      ),
      fold(
        'Daylight-saving clock options',
        [
          hint('Only choose these if a local clock time repeats. The app will flag a repeated or nonexistent time.'),
          formGrid(
            [
              selectField('startFold', 'Repeated start clock', folds, terms.startFold),
              selectField('endFold', 'Repeated end clock', folds, terms.endFold),
              selectField('responseFold', 'Repeated deadline clock', folds),
            ],
            { columns: 3 },
          ),
        ],
        { attributes: html`data-clock-options` },
      ),
    ]),
  ];
};

const dutyFields = ({ work, options }: Editing): Value => {
  const terms: Partial<OpportunityTerms> = work?.terms ?? {};
  const brief = work?.editPreparation ?? terms.preparation;
  const people = options.people.map(({ id, name }) => ({ value: id, label: name }));
  const skills = Object.entries(options.skills).map(([key, label]) =>
    box('qualifications', label, key, terms.qualifications?.includes(key)),
  );
  return [
    panel('Duties', area('duties', 'Duties and commitment *', terms.duties, html`required maxlength="2500"`)),
    volunteerPreparationFields(brief, { enabled: !work || Boolean(brief), rewards: options.fundedRewards }),
    foldingPanel('Benefits, requirements and questions', [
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
      wide([
        choiceField('invitees', 'Private invitations', people, { selected: work?.invitees ?? [] }),
        hint('Only used with Selected members audience.'),
      ]),
    ]),
  ];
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
        commitmentFields(editing),
        dutyFields(editing),
        note(
          'warning',
          'Paid or benefit-only opportunities require an admin to publish their terms. Staff can save a draft for review. Allocated terms stay intact. To change an allocated commitment, close this opportunity and create a revised one. Closing does not release existing staff.',
        ),
      ],
      bar: actionBar(submitButton(work ? 'Save opportunity' : 'Create opportunity')),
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
