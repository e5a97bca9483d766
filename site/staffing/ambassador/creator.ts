/** The form with which staff publish an offer. */
import { askedShow, showItems } from '../../crew/shared/asked-show.ts';
import { awaitChoice, choiceMade } from '../../kit/forms/field-messages.ts';
import { area, checked, consent, input, options as optionsOf, selectField } from '../../kit/forms/form-controls.ts';
import { chooses } from '../../kit/forms/implied-choice.ts';
import { narrow } from '../../kit/forms/narrow.ts';
import { fill, html, type Markup, type Value } from '../../kit/markup.ts';
import { deskHead, fold, formGrid, hint, panel, stack, wide } from '../../kit/parts.ts';
import type { Visit } from '../../kit/room.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { AmbassadorOptions } from '../../records/ambassador-records.ts';
import { actionForm, neededText, personLabel, wayBack } from './frame.ts';

/**
 * Undefined means that no show is chosen yet. Both helpers below take it as it is, so their
 * callers need no check of their own.
 */
type Show = AmbassadorOptions['shows'][number] | undefined;

/**
 * Pairs of value and label for the benefit field. A reward is offered only if its `eventIds` hold
 * the show's `publicEventId`, which is a different field from the `id` that the show field sends.
 * Without a show the filter drops every reward and only the placeholder is left. A reward named
 * "Guest list" with an allocation of 20 reads "Guest list · 20 places".
 */
const allocations = ({ rewards }: AmbassadorOptions, show: Show): [string, string][] => [
  ['', 'Choose a funded benefit'],
  ...rewards
    .filter(({ eventIds }) => show && eventIds.includes(show.publicEventId))
    .map(({ id, name, allocation }): [string, string] => [id, `${name} · ${allocation} places`]),
];

/**
 * One fact per line. Empty parts are dropped, so a show with a title, a date and a description but
 * no venue gives three lines and no blank one. `followShow` uses the same text, so the first
 * drawing and a later change of show agree.
 */
const factsText = (show: Show): string => {
  const { title, date, venue, description } = show?.facts ?? {};
  return [title, dayLabel(date), venue, description].filter(Boolean).join('\n');
};

/**
 * The attribute holds the text that the member search compares: name and username in lower case,
 * without the "@" that the label shows. All boxes share the name `invitees`, so the form sends one
 * value per ticked person.
 */
const invitee = (person: AmbassadorOptions['people'][number]): Markup =>
  html`<label class="checkbox-line" data-amb-person="${`${person.name} ${person.username}`.toLowerCase()}">
    <input type="checkbox" name="invitees" value="${person.id}">${personLabel(person)}
  </label>`;

/**
 * The search field has no name, so its text is not sent with the form. It is there only for
 * `bindCreator`, which finds it by its data attribute.
 */
const invitees = ({ people }: AmbassadorOptions): Markup =>
  fold('Invite specific members · optional', [
    hint('Leave empty to offer this to all accepted members. Invitations do not change profile visibility.'),
    html`<label>Find a member<input type="search" data-amb-invite-search autocomplete="off"></label>
      <div class="amb-people">${people.map(invitee)}</div>`,
  ]);

/**
 * `bindCreator` finds `eventId`, `rewardId`, `facts` and `invitees` by these field names, so a
 * name changed here must change there too.
 */
export const creatorPage = (options: AmbassadorOptions, { hash, query, actor }: Visit): Value => {
  const { shows } = options;
  // The show from the address, if there is one, decides three things together: the selected show,
  // the benefits on offer and the prefilled facts. It can be undefined, hence the `show?.id`
  // below.
  const show = askedShow(shows, query.get('show'));
  // One list serves both the reviewer and the contact field. Each is given `actor` as its starting
  // value.
  const people = options.people.map((person) => [person.id, personLabel(person)] as const);
  const group = (title: string, fields: Value) => panel(title, formGrid(fields, { columns: 2 }));
  // The browser accepts only whole places from 1 upwards. A `datetime-local` value carries no time
  // zone, so the deadline's label has to say whose clock it is.
  const fields = [
    group('The offer', [
      selectField(
        'eventId',
        'Show',
        showItems(
          shows.map(({ id, title, date }) => [id, `${title} · ${dayLabel(date)}`] as const),
          show,
        ),
        show?.id,
        { attributes: html`required` },
      ),
      selectField('rewardId', 'Configured admission allocation', allocations(options, show)),
      input('title', 'Plain offer title', '', 'text', html`required maxlength="150"`),
      input('capacity', 'Places reserved across this offer', 1, 'number', html`required min="1" step="1"`),
      wide([
        checked('plusOne', 'Allow an optional +1 only if funded by the selected benefit.'),
        checked('guestNameRequired', 'Require the included guest’s name before acceptance.', false, chooses('plusOne')),
      ]),
      input('deadline', 'Request / acceptance deadline · your device time', '', 'datetime-local', html`required`),
    ]),
    group('What it asks', [
      neededText('expectations', 'Exact deliverables, count / format and due date', 3000),
      neededText('facts', 'Approved factual show details', 3000, factsText(show)),
      neededText('arrival', 'Arrival instructions, age / accessibility restrictions and contact method', 1800),
      area(
        'assets',
        'Approved assets · one per line: name/version | HTTPS or same-site link',
        '',
        html`maxlength="12000" rows="2"`,
      ),
    ]),
    group('Compensation', [
      selectField('compensation', 'Compensation', [
        ['benefit', 'Benefit only'],
        ['unpaid', 'Unpaid advocacy'],
        ['paid', 'Flat paid compensation'],
      ]),
      input(
        'rate',
        'Flat pay · USD, only if paid',
        '',
        'text',
        html`inputmode="decimal" ${chooses('compensation', 'paid')}`,
      ),
      neededText('compensationTerms', 'Exact benefit / pay terms, conditions and timing', 1500),
    ]),
    group('People', [
      selectField('reviewerId', 'Authorized show reviewer', people, actor),
      selectField('contactId', 'Contact', people, actor),
      wide([
        invitees(options),
        checked(
          'publicAdvocacy',
          'This task specifically requires public advocacy; recipient must choose a public identity.',
        ),
        input('referral', 'Optional tracking link · imperfect attribution', '', 'url'),
      ]),
    ]),
    consent(
      'approvedFacts',
      'I reviewed the actual show facts and approved the linked artwork/version. No unlisted benefit or universal free entry is promised.',
    ),
  ];
  // No offer exists yet, so the form carries an empty id and revision 0. The action name "create"
  // is what the selector in `bindCreator` looks for.
  return [
    deskHead({
      back: { href: wayBack(hash, true), label: 'Back to ambassador review' },
      title: 'Create ambassador offer',
      attributes: html`data-way-out`,
      line: 'Use an existing funded admission allocation. Publishing invites review; it does not create entry.',
    }),
    stack(actionForm({ id: '', revision: 0 }, 'create', fields, 'Publish offer', { long: true }), {
      className: 'amb-creator',
    }),
  ];
};

/** Call it once. It listens on the whole document, because typing is restored before a page is bound. */
export const bindCreator = (present: () => AmbassadorOptions | undefined): void => {
  // Listens on the document instead of the fields, so pages drawn later need no binding. It
  // depends on the events bubbling up to the document.
  const on = (
    type: string,
    hook: string,
    run: (field: HTMLInputElement, form: HTMLFormElement, event: Event) => void,
  ) =>
    document.addEventListener(type, (event) => {
      const field = event.target as HTMLInputElement;
      // The target can be an element without a `form`, or the document itself. The optional chain
      // then ends the test before `matches` is called on it.
      if (field.form?.matches('[data-amb-action=create]') && field.matches(hook)) run(field, field.form, event);
    });

  // Brings the benefits and the facts in line with the chosen show, after a choice by staff or
  // after typing was restored.
  const followShow = (field: HTMLInputElement, form: HTMLFormElement, { type }: Event): void => {
    // Asked anew at each event, because the listeners are bound before any options are loaded, and
    // each visit to the creator page replaces them.
    const options = present();
    if (!options) return;
    const show = options.shows.find(({ id }) => id === field.value);
    const [reward, facts] = ['rewardId', 'facts'].map((name) => form.elements.namedItem(name) as HTMLInputElement);
    // A benefit counts only for the shows it lists, so the options of the former show must be
    // replaced.
    fill(reward as Element, html`${optionsOf(allocations(options, show))}`);
    // Facts that were typed before any show was chosen, or were restored after their show, stay.
    const follows = type === 'change' && facts?.defaultValue;
    // The default value is the text last filled in from a show. If it is not empty, a change of
    // show replaces even edited facts: show A's text, edited, gives way to show B's. If it is
    // empty and staff typed something, the typed text stays. After a restore only untouched text
    // is replaced. Setting both properties makes the new text count as untouched next time.
    if (facts && factsText(show) && (follows || facts.value === facts.defaultValue))
      facts.defaultValue = facts.value = factsText(show);
    // Values set by script fire no `input` event, so it is sent by hand for code that watches
    // typing. It must bubble to reach listeners on the document.
    if (type === 'change') for (const one of [reward, facts]) one?.dispatchEvent(new Event('input', { bubbles: true }));
  };
  on('change', '[name=eventId]', followShow);
  // A restored show can differ from the one the page was drawn with, so the benefits have to be
  // built again.
  on('kx-typing-restored', '[name=eventId]', followShow);

  // Ticking a box runs this as well as typing, since either can change the outcome. Everything is
  // worked out from the form's present state, so the order of events does not matter.
  for (const type of ['input', 'kx-typing-restored'])
    on(type, '[data-amb-invite-search], [name=invitees]', (_, form) => {
      // Looked up through the form, because the field that fired may be a checkbox.
      const search = form.querySelector('[data-amb-invite-search]') as HTMLInputElement;
      const people = [...form.querySelectorAll<HTMLElement>('[data-amb-person]')];
      narrow(people, search.value.trim().replace(/^@/, ''), ({ dataset }) => dataset.ambPerson);
      // Whoever was searched, but not ticked, would be left out, and the offer might go to all members.
      if (people.some((person) => !person.hidden && person.querySelector(':checked'))) choiceMade(search);
      else awaitChoice(search);
    });
};
