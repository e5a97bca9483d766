/** The offer editor: a new offer to one worker, or new terms for a shift. */
import { signupInviteButton } from '../../account/shared/signup-invite-button.ts';
import { path } from '../../kit/answers.ts';
import { area, box, input, type PickerItem, required, selectField } from '../../kit/forms/form-controls.ts';
import { controlsOf } from '../../kit/forms/form-values.ts';
import { forgetTyping, isChanged } from '../../kit/forms/typing.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import {
  actionBar,
  actions,
  fieldset,
  foldList,
  formFrame,
  formGrid,
  hint,
  hinted,
  submitButton,
  wide,
} from '../../kit/parts.ts';
import { sceneZone } from '../../kit/time/scene-clock.ts';
import { morvaneClock } from '../../kit/time/show-clock.ts';
import type { CrewShift, ShiftOptions, ShiftTerms } from '../../records/shift-records.ts';
import { clockOptions, missingLine, restFold, sayWhatStands, wantedByPay } from '../shared/long-form.ts';
import { movedTerms, usualTerms } from '../shared/usual-terms.ts';
import { type Place, shiftFrame } from './shift-frame.ts';
import { showChoices } from './shift-list.ts';

const question = 'Leave these unsaved offer changes?';
const folds: PickerItem[] = [
  ['', 'Choose if requested'],
  ['earlier', 'Earlier occurrence'],
  ['later', 'Later occurrence'],
];

const payChoices: PickerItem[] = [
  ['', 'Choose explicitly'],
  ['unpaid', 'Unpaid / volunteer'],
  ['paid', 'Paid'],
  ['benefit', 'Benefit only'],
];

/** An offer is refused without these, which the page says at its fields before anything is sent. */
const wantedWords = {
  eventId: 'Choose a show.',
  owner: 'Choose the worker this offer is for.',
  compensation: 'Choose the compensation explicitly.',
  rate: 'Enter the amount that is paid.',
  benefits: 'Say what is included.',
};

const localDeadline = ({ responseUntil, timeZone }: Partial<ShiftTerms>): string => {
  const clock = responseUntil && morvaneClock(Date.parse(responseUntil), timeZone || sceneZone);
  return clock ? `${clock.date}T${clock.time}` : '';
};

/** The members, and with them somebody whom the shift names although they are not among the crew. */
const peopleChoices = ({ members }: ShiftOptions, none: string, id?: string, name?: string): PickerItem[] => {
  const listed = members.map((member): PickerItem => [member.id, `${member.name} @${member.username}`]);
  const named: PickerItem[] = id && name && !listed.some(([known]) => known === id) ? [[id, name]] : [];
  return [['', none], ...named, ...listed];
};

const payRule = (mayPay: boolean): Value =>
  mayPay
    ? html`<span class="muted">U are an admin: sending this is the approval of its pay.</span>`
    : 'Paid and benefit commitments require admin approval before sending. All that is typed here can wait for an admin as a draft.';

const fields = ({ query }: Place, options: ShiftOptions, mayPay: boolean, shift?: CrewShift): Value => {
  const eventId = shift?.eventId ?? query.get('show') ?? '';
  const show = options.shows.find(({ id }) => id === eventId);
  const terms: Partial<ShiftTerms> = shift?.terms ?? {};
  const invitedRole = query.get('inviteRole') ?? '';
  const role = terms.role ?? (Object.hasOwn(options.roles, invitedRole) ? invitedRole : 'other');
  const usual = usualTerms(shift ? undefined : show, role);
  const zones = Intl.supportedValuesOf?.('timeZone') ?? [];
  const workers = peopleChoices(options, 'Choose a qualified member', shift?.owner?.id, shift?.owner?.name);
  const contacts = peopleChoices(options, 'Choose contact', terms.contactId, shift?.contact?.name);
  const rate = terms.payoutRate == null ? '' : (terms.payoutRate / 100).toFixed(2);
  return [
    fieldset('Who', [
      formGrid([
        selectField('eventId', 'Show', [['', 'Choose a permitted show'], ...showChoices(options)], eventId),
        selectField('role', 'Role', Object.entries(options.roles), role),
        hinted(
          input('peopleSearch', 'Find crew', '', 'search', html`autocomplete="off"`),
          html`<span data-crew-found role="status"></span>`,
        ),
        selectField('owner', 'Worker', workers, shift?.owner?.id ?? query.get('inviteMember') ?? ''),
      ]),
      actions(signupInviteButton('shift')),
    ]),
    fieldset(
      'Pay',
      formGrid([
        wide(hinted(selectField('compensation', 'Compensation', payChoices, terms.compensation), payRule(mayPay))),
        selectField(
          'payoutBasis',
          'Pay basis',
          [
            ['flat', 'Flat amount'],
            ['hourly', 'Hourly rate'],
          ],
          terms.payoutBasis,
        ),
        input(
          'rate',
          'Amount / hourly rate in USD (zero must be entered)',
          rate,
          'number',
          html`min="0" step="0.01" inputmode="decimal"`,
        ),
      ]),
    ),
    fieldset(
      'When and where',
      formGrid(
        [
          input('date', 'Work date', terms.date ?? show?.date, 'date', required),
          input('call', 'Call time', terms.call ?? usual.call, 'time', required),
          input('out', 'Expected end', terms.out ?? usual.out, 'time', required),
          input(
            'deadlineLocal',
            'Response deadline in this time zone',
            localDeadline(terms) || usual.deadline,
            'datetime-local',
            required,
          ),
          wide(
            input(
              'location',
              'Reporting location',
              terms.location || show?.venue,
              'text',
              html`required maxlength="300"`,
            ),
          ),
        ],
        { short: true, className: 'shift-times' },
      ),
    ),
    fieldset(
      'Duties',
      area('briefing', 'Duties & reporting instructions', terms.briefing, html`required maxlength="4000"`),
    ),
    foldList([
      restFold('Other terms and benefits', [
        area('terms', 'Other agreed terms (optional)', terms.terms, html`maxlength="2000"`),
        area('benefits', 'Included benefits / benefit-only agreement', terms.benefits, html`maxlength="2000"`),
      ]),
      restFold('Staff-verified requirements', [
        html`<div class="work-boxes">${Object.entries(options.skills).map(([skill, label]) =>
          box('requirements', label, skill, terms.requirements?.includes(skill)),
        )}</div>`,
        box('cashDuties', 'Includes cash handling', 'true', terms.cashDuties),
      ]),
      restFold('Contact, work start and clock', [
        formGrid([
          selectField('contactId', 'Show contact', contacts, terms.contactId || show?.leadId),
          input('start', 'Work start', terms.start, 'time'),
          input(
            'timeZone',
            'Time zone',
            terms.timeZone || show?.timeZone || sceneZone,
            'text',
            html`required list="shift-zones"`,
          ),
        ]),
        html`<datalist id="shift-zones">${(zones.length ? zones : [sceneZone]).map((zone) => html`<option value="${zone}"></option>`)}</datalist>`,
        clockOptions('Repeated-clock options', 'Only needed when daylight-saving time repeats a local clock.', [
          selectField('startFold', 'Call / start occurrence', folds, terms.startFold),
          selectField('endFold', 'End occurrence', folds, terms.endFold),
          selectField('deadlineFold', 'Deadline occurrence', folds),
        ]),
      ]),
    ]),
    hint(
      'Paid and benefit commitments require admin approval before sending. Hourly estimates count call-to-end hours. Acceptance does not mark payment as made.',
    ),
    html`<p class="hint">${missingLine}</p>`,
  ];
};

export const editorPage = (place: Place, options: ShiftOptions, mayPay: boolean, shift?: CrewShift): Markup =>
  shiftFrame(
    place,
    {
      title: shift ? 'Propose shift terms' : 'Offer a shift',
      help: 'Agreed versions are retained. New terms need recipient acceptance, then lead confirmation.',
      manager: true,
      ...(shift
        ? { show: shift.eventId, back: { href: path`#/work/shifts/${shift.id}`, label: 'Back to shift brief' } }
        : { tab: '/new', back: { href: '#/work/shifts', label: 'All shifts' } }),
    },
    formFrame({
      boxed: true,
      attributes: html`data-shift-editor data-key="shift editor ${shift?.id}" data-id="${shift?.id}" data-revision="${shift?.revision ?? 0}" data-unsaved-question="${question}"`,
      body: fields(place, options, mayPay, shift),
      bar: actionBar([
        submitButton(shift ? 'Send proposed terms' : 'Send shift offer'),
        // What was agreed before can still be sent on; of a new offer, this is the main button then.
        !mayPay &&
          submitButton('Save the work as a draft', {
            name: 'save',
            value: 'draft',
            kind: shift ? undefined : 'primary',
            attributes: html`hidden`,
          }),
      ]),
    }),
  );

/** Keeps the choice of workers to those who fit the role and the search, and follows a change of the show. */
export const mountEditor = (
  form: HTMLFormElement,
  { members, shows }: ShiftOptions,
  go: (hash: string) => void,
): void => {
  const field = (name: string) => form.elements.namedItem(name) as HTMLSelectElement;
  const [show, role, search, worker] = ['eventId', 'role', 'peopleSearch', 'owner'].map(field) as [
    HTMLSelectElement,
    HTMLSelectElement,
    HTMLSelectElement,
    HTMLSelectElement,
  ];
  const drawn = (select: HTMLSelectElement) => select.querySelector<HTMLOptionElement>('[selected]')?.value ?? '';
  const everybody = [...worker.options];
  /** Whoever has the shift stays choosable for its role, however they came by it. */
  const holder = form.dataset.id && drawn(worker);

  const narrow = () => {
    const chosen = worker.value;
    const sought = search.value.toLowerCase();
    const fits = ({ value }: HTMLOptionElement) => {
      const { name, username, qualifies } = members.find(({ id }) => id === value) ?? {};
      if (!value || (value === holder && role.value === drawn(role))) return true;
      const isSought = `${name} ${username}`.toLowerCase().includes(sought.replace(/^@/, ''));
      return isSought && (role.value === 'other' || qualifies?.includes(role.value));
    };
    worker.replaceChildren(...everybody.filter(fits));
    worker.value = [...worker.options].some(({ value }) => value === chosen) ? chosen : '';
    sayWhoWasFound();
  };

  /** The list of workers stands closed, so what a search did to it is said beside the search. */
  const sayWhoWasFound = () => {
    const found = [...worker.options].filter(({ value }) => value);
    const [only] = found;
    if (search.value && found.length === 1 && only) worker.value = only.value;
    const line = form.querySelector('[data-crew-found]');
    if (!line) return;
    const many = `${found.length} found. Choose one under “Worker”.`;
    const words = found.length > 1 ? many : only ? `Chosen: ${only.text}` : 'Nobody by this name fits the role.';
    line.textContent = search.value ? words : '';
  };

  const changeShow = () => {
    const isTyped = controlsOf(form).some((control) => control !== show && isChanged(control));
    if (form.dataset.id || (isTyped && !confirm(question))) show.value = drawn(show);
    else {
      forgetTyping(form);
      go(show.value ? path`#/work/shifts/new?show=${show.value}` : '#/work/shifts/new');
    }
  };

  const chosenShow = shows.find(({ id }) => id === show.value);
  let usual = usualTerms(chosenShow, role.value);
  /** What was filled in for one role gives way to what is usual for another, unless somebody changed it. */
  const changeRole = () => {
    narrow();
    if (form.dataset.id) return follow();
    const after = usualTerms(chosenShow, role.value);
    const call = field('call');
    const out = field('out');
    const deadline = field('deadlineLocal');
    const held = { title: '', call: call.value, out: out.value, deadline: deadline.value };
    const moved = movedTerms(usual, after, held);
    if (moved.call !== undefined) call.value = moved.call;
    if (moved.out !== undefined) out.value = moved.out;
    if (moved.deadline !== undefined) deadline.value = moved.deadline;
    usual = after;
    follow();
  };
  const send = form.querySelector('[type=submit]:not([name])') as HTMLButtonElement;
  const draft = form.querySelector<HTMLButtonElement>('[type=submit][name=save]');
  const sayWhatIsWanted = (isDraft: boolean) => {
    const named = isDraft ? [show] : [show, worker];
    const missing = [...named.filter(({ value }) => !value), ...wantedByPay(form)];
    for (const [name, words] of Object.entries(wantedWords)) {
      const asked = field(name);
      asked.setCustomValidity(missing.includes(asked) ? words : '');
    }
    sayWhatStands(form, missing);
  };
  const follow = () => {
    const needsAdmin = ['paid', 'benefit'].includes(field('compensation').value);
    sayWhatIsWanted(Boolean(draft) && needsAdmin && !form.dataset.id);
    if (!draft) return;
    draft.hidden = !needsAdmin;
    if (form.dataset.id) return;
    // Enter in a field would press it, even unseen.
    send.hidden = needsAdmin;
    send.disabled = needsAdmin;
  };

  narrow();
  follow();
  form.addEventListener('input', follow);
  form.addEventListener('change', follow);
  role.addEventListener('change', changeRole);
  search.addEventListener('input', narrow);
  // Enter in the search box is no wish to send the offer.
  search.addEventListener('keydown', (event) => event.key === 'Enter' && event.preventDefault());
  show.addEventListener('change', changeShow);
  // Chosen before this code had come.
  if (show.value !== drawn(show)) changeShow();
};
