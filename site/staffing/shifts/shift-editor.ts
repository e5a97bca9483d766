/** The offer editor: a new offer to one worker, or new terms for a shift. */
import { signupInviteButton } from '../../account/shared/signup-invite-button.ts';
import { path } from '../../kit/answers.ts';
import { timeField } from '../../kit/forms/clock-fields.ts';
import { area, box, input, type PickerItem, required, selectField } from '../../kit/forms/form-controls.ts';
import { controlsOf } from '../../kit/forms/form-values.ts';
import { chooses } from '../../kit/forms/implied-choice.ts';
import { forgetTyping, isChanged } from '../../kit/forms/typing.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { actionBar, actions, fieldset, formFrame, formGrid, hint, hinted, submitButton } from '../../kit/parts.ts';
import { sceneZone } from '../../kit/time/scene-clock.ts';
import { wallClock } from '../../kit/time/show-clock.ts';
import { sought } from '../../kit/words.ts';
import type { CrewShift, ShiftOptions, ShiftTerms } from '../../records/shift-records.ts';
import { clockOptions, missingLine, sayWhatIsMissing, wantedByPay } from '../shared/long-form.ts';
import { type Place, shiftFrame } from './shift-frame.ts';
import { showChoices } from './shift-list.ts';

/**
 * Draws the offer form and keeps it in step while it is filled in. `editorPage` frames what
 * `fields` draws from the terms of the shift, or for a new offer from the show, the address and
 * defaults. `mountEditor` then works on the drawn form and reads the `selected` attributes and
 * `data-id` to learn what it started with. After that a new role or search narrows the workers,
 * another show opens a fresh editor, and every input renews the messages and the list of missing
 * fields.
 */
const question = 'Leave these unsaved offer changes?';
const folds: PickerItem[] = [
  ['', 'Choose if requested'],
  ['earlier', 'Earlier occurrence'],
  ['later', 'Later occurrence'],
];

const payBases: PickerItem[] = [
  ['flat', 'Flat amount'],
  ['hourly', 'Hourly rate'],
];

/**
 * The blank first entry leaves a new offer without a preselected kind of pay. `wantedByPay` looks
 * up the values `paid` and `benefit` to decide which further field is needed, so they must stay
 * equal there.
 */
const payChoices: PickerItem[] = [
  ['', 'Choose explicitly'],
  ['unpaid', 'Unpaid / volunteer'],
  ['paid', 'Paid'],
  ['benefit', 'Benefit only'],
];

/** The required fields of an offer, with the messages shown before anything is sent. */
const wantedWords = {
  eventId: 'Choose a show.',
  owner: 'Choose the worker this offer is for.',
  compensation: 'Choose the compensation explicitly.',
  rate: 'Enter the amount that is paid.',
  benefits: 'Say what is included.',
};

/**
 * A `datetime-local` field takes a date and time without a zone, so the stored instant is shown by
 * the clock of the shift's zone: 23:00 UTC becomes 18:00 in a zone five hours behind. Without a
 * deadline the field stays blank.
 */
const localDeadline = ({ responseUntil, timeZone }: Partial<ShiftTerms>): string => {
  const clock = responseUntil && wallClock(Date.parse(responseUntil), timeZone || sceneZone);
  return clock ? `${clock.date}T${clock.time}` : '';
};

/** The members, plus the person of the shift if they are not among the crew. */
const peopleChoices = ({ members }: ShiftOptions, none: string, id?: string, name?: string): PickerItem[] => {
  const listed = members.map((member): PickerItem => [member.id, `${member.name} @${member.username}`]);
  // A select cannot show a value that has no option, so without this entry the present person
  // would vanish from the form. The check against `listed` prevents a second entry for a member.
  const named: PickerItem[] = id && name && !listed.some(([known]) => known === id) ? [[id, name]] : [];
  return [['', none], ...named, ...listed];
};

const fields = ({ query }: Place, options: ShiftOptions, shift?: CrewShift): Value => {
  const eventId = shift?.eventId ?? query.get('show') ?? '';
  const show = options.shows.find(({ id }) => id === eventId);
  const terms: Partial<ShiftTerms> = shift?.terms ?? {};
  const invitedRole = query.get('inviteRole') ?? '';
  // A role from the address counts only if it is an own key of the roles; `Object.hasOwn` also
  // turns away inherited names such as `toString`. The role of an existing shift comes first.
  const role = terms.role ?? (Object.hasOwn(options.roles, invitedRole) ? invitedRole : 'other');
  // Browsers without `Intl.supportedValuesOf` give an empty list, and the suggestions then hold
  // `sceneZone` alone.
  const zones = Intl.supportedValuesOf?.('timeZone') ?? [];
  const workers = peopleChoices(options, 'Choose a qualified member', shift?.owner?.id, shift?.owner?.name);
  const contacts = peopleChoices(options, 'Choose contact', terms.contactId, shift?.contact?.name);
  // The rate is kept in cents: 1850 is shown as "18.50". The test for null keeps a rate of 0 as
  // "0.00", which differs from a blank field, since zero has to be entered on purpose.
  const rate = terms.payoutRate == null ? '' : (terms.payoutRate / 100).toFixed(2);
  // For a new offer the show supplies the date, zone, location and contact. The occurrence of the
  // deadline is not filled from the terms, so it starts unchosen even for an existing shift.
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
    fieldset('When and where', [
      formGrid(
        [
          input('date', 'Work date', terms.date ?? show?.date, 'date', required),
          timeField('call', 'Call time', terms.call, true),
          timeField('start', 'Work start', terms.start),
          timeField('out', 'Expected end', terms.out, true),
        ],
        { short: true },
      ),
      formGrid([
        input(
          'timeZone',
          'Time zone',
          terms.timeZone || show?.timeZone || sceneZone,
          'text',
          html`required list="shift-zones"`,
        ),
        input('location', 'Reporting location', terms.location || show?.venue, 'text', html`required maxlength="300"`),
        selectField('contactId', 'Show contact', contacts, terms.contactId || show?.leadId),
        input('deadlineLocal', 'Response deadline in this time zone', localDeadline(terms), 'datetime-local', required),
      ]),
      html`<datalist id="shift-zones">${(zones.length ? zones : [sceneZone]).map((zone) => html`<option value="${zone}"></option>`)}</datalist>`,
    ]),
    fieldset('Pay and duties', [
      formGrid(
        [
          selectField('compensation', 'Compensation', payChoices, terms.compensation),
          selectField('payoutBasis', 'Pay basis', payBases, terms.payoutBasis),
          input(
            'rate',
            'Amount / hourly rate in USD (zero must be entered)',
            rate,
            'number',
            html`min="0" step="0.01" inputmode="decimal" ${chooses('compensation', 'paid')}`,
          ),
        ],
        { columns: 3 },
      ),
      area('briefing', 'Duties & reporting instructions', terms.briefing, html`required maxlength="4000"`),
      area('terms', 'Other agreed terms (optional)', terms.terms, html`maxlength="2000"`),
      area('benefits', 'Included benefits / benefit-only agreement', terms.benefits, html`maxlength="2000"`),
    ]),
    fieldset(
      'Staff-verified requirements',
      html`<div class="work-boxes">${Object.entries(options.skills).map(([skill, label]) =>
        box('requirements', label, skill, terms.requirements?.includes(skill)),
      )}</div>`,
    ),
    box('cashDuties', 'Includes cash handling', 'true', terms.cashDuties),
    clockOptions('Repeated-clock options', 'Only needed when daylight-saving time repeats a local clock.', [
      selectField('startFold', 'Call / start occurrence', folds, terms.startFold),
      selectField('endFold', 'End occurrence', folds, terms.endFold),
      selectField('deadlineFold', 'Deadline occurrence', folds),
    ]),
    hint(
      'Paid and benefit commitments require admin approval before sending. Hourly estimates count call-to-end hours. Acceptance does not mark payment as made.',
    ),
    html`<p class="hint">${missingLine}</p>`,
  ];
};

/**
 * The form carries the id and revision of the shift, with revision 0 for a new offer.
 * `mountEditor` takes a filled `data-id` as the sign that the shift already exists.
 */
export const editorPage = (place: Place, options: ShiftOptions, shift?: CrewShift): Markup =>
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
      body: fields(place, options, shift),
      bar: actionBar(submitButton(shift ? 'Send proposed terms' : 'Send shift offer')),
    }),
  );

/** Filters the list of workers by role and search text, and updates the form when the show changes. */
export const mountEditor = (form: HTMLFormElement, { members }: ShiftOptions, go: (hash: string) => void): void => {
  // The cast also covers the inputs among these fields, because the code below uses just `value`,
  // `setCustomValidity` and events on them, which both kinds of element have.
  const field = (name: string) => form.elements.namedItem(name) as HTMLSelectElement;
  const [show, role, search, worker] = ['eventId', 'role', 'peopleSearch', 'owner'].map(field) as [
    HTMLSelectElement,
    HTMLSelectElement,
    HTMLSelectElement,
    HTMLSelectElement,
  ];
  // This reads the `selected` attribute, which stays as drawn when the user picks something else;
  // `value` would give the present choice.
  const drawn = (select: HTMLSelectElement) => select.querySelector<HTMLOptionElement>('[selected]')?.value ?? '';
  // Copied before the first filtering. `narrow` takes options out of the select, and this array is
  // what brings them back when the search is widened.
  const everybody = [...worker.options];
  /** The present worker stays in the list for the shift's role, even without a qualification. */
  const holder = form.dataset.id && drawn(worker);

  const narrow = () => {
    const chosen = worker.value;
    const typed = sought(search.value.trim());
    const fits = ({ value }: HTMLOptionElement) => {
      const { name, username, qualifies } = members.find(({ id }) => id === value) ?? {};
      // The blank entry passes every filter. The holder passes only while the role is the one
      // drawn; under another role they need the qualification like everybody else.
      if (!value || (value === holder && role.value === drawn(role))) return true;
      const isSought = sought(`${name} ${username}`).includes(typed);
      // The role `other` asks for no qualification. An empty search matches everybody, since every
      // string includes ''.
      return isSought && (role.value === 'other' || qualifies?.includes(role.value));
    };
    worker.replaceChildren(...everybody.filter(fits));
    // Replacing the options can lose the selection, so the earlier choice is set again if it is
    // still listed. Otherwise the blank entry is chosen, so that the browser does not settle on
    // another worker unasked.
    worker.value = [...worker.options].some(({ value }) => value === chosen) ? chosen : '';
    sayWhoWasFound();
  };

  /** The list of workers is closed, so the result of a search is shown beside the search field. */
  const sayWhoWasFound = () => {
    const line = form.querySelector('[data-crew-found]');
    // The blank entry is not counted. With an empty search field the line is emptied instead of
    // showing a number.
    const found = [...worker.options].filter(({ value }) => value).length;
    if (line) line.textContent = search.value && `${found} found`;
  };

  const changeShow = () => {
    // The show itself is left out, as its own change is what brought us here and would count as
    // typing each time.
    const isTyped = controlsOf(form).some((control) => control !== show && isChanged(control));
    // The show of an existing shift is fixed, so the select goes back to it without a question.
    // For a new offer this happens if the user declines to lose what was typed. Setting `value`
    // from code fires no `change` event, so this does not call itself again.
    if (form.dataset.id || (isTyped && !confirm(question))) show.value = drawn(show);
    else {
      // The user has agreed by now, or had typed nothing, so the typing is dropped before leaving.
      // The new address names the show, from which `fields` then takes its defaults.
      forgetTyping(form);
      go(show.value ? path`#/work/shifts/new?show=${show.value}` : '#/work/shifts/new');
    }
  };

  /** Updates the list of missing fields. */
  const follow = () => {
    // The show and the worker are tested by hand here, and the pay adds its own field: `paid` with
    // a blank rate makes the rate missing, while `unpaid` adds nothing.
    const missing = [...[show, worker].filter(({ value }) => !value), ...wantedByPay(form)];
    for (const [name, words] of Object.entries(wantedWords)) {
      const asked = field(name);
      // The message has to be cleared with '' as soon as the field is filled, because a custom
      // message keeps a field invalid whatever it holds.
      asked.setCustomValidity(missing.includes(asked) ? words : '');
    }
    // A custom message does not set `valueMissing`, by which the list finds empty fields, so these
    // are passed along explicitly.
    sayWhatIsMissing(form, missing);
  };

  // Filtering comes first, since it can clear a worker who does not fit the drawn role, and
  // `follow` must then count that field as missing.
  narrow();
  follow();
  // Both listeners sit on the form, which an event reaches after the field's own listeners. When a
  // role or search drops the chosen worker, `narrow` has therefore finished before `follow`
  // checks.
  form.addEventListener('input', follow);
  form.addEventListener('change', follow);
  role.addEventListener('change', narrow);
  search.addEventListener('input', narrow);
  show.addEventListener('change', changeShow);
  // The show may have been changed before this code was loaded.
  if (show.value !== drawn(show)) changeShow();
};
