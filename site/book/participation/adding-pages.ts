/** The two ways in which a record is added by hand: a member remembers, or staff saw somebody come in. */
import { checked, input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced } from '../../kit/markup.ts';
import { fieldset, formGrid, hint, wide } from '../../kit/parts.ts';
import { dayInZone, now } from '../../kit/time/scene-clock.ts';
import type { ParticipationOptions } from '../../records/participation-records.ts';
import { frame, type Place, participationForm, personPicker, requiredArea, showPicker } from './page-parts.ts';

/**
 * The first value of each pair is sent, the second is shown. The choice says how much of the date
 * below is meant, so that a vague memory need not pretend to an exact day.
 */
const precisions = [
  ['unknown', 'I don’t know the date'],
  ['year', 'Year only'],
  ['month', 'Month and year'],
  ['day', 'Exact day'],
] as const;

/**
 * How the person came in, as sent with the form. A paid ticket is one of the choices, but does not
 * replace the confirmation that the entry form asks for.
 */
const admissions = [
  ['cash', 'Cash'],
  ['comp', 'Comp'],
  ['paid', 'Paid ticket checked separately'],
  ['free', 'Free entry'],
] as const;

/**
 * Builds a member's own report. The show may come from the list, be described by hand, or give way
 * to a project; showMemory in the participation pages hides the handwritten part once a show or
 * project is chosen.
 */
export const reportPage = (place: Place, { types, events, projects }: ParticipationOptions): Markup => {
  // Today is worked out in the time zone of each show, so near midnight a show can count as past
  // in one city and not yet in another. A show of today is included.
  const past = events.filter(({ date, timeZone }) => date <= dayInZone(now(), timeZone));
  // The self-report stands before the types from the server, since it is the one that needs no
  // review. The names projectId, showTitle and data-participation-memory are looked up again by
  // showMemory and must change together with it.
  const fields = formGrid([
    wide(
      selectField('type', 'What are u recording?', [
        ['self_reported', 'I was there · private self-report'],
        ...types.map((type) => [type, `${spaced(type)} · requires evidence review`] as const),
      ]),
    ),
    wide(showPicker('Related past show', past, '', 'Not listed / project contribution')),
    wide(
      selectField('projectId', 'Project / optional', [
        ['', 'Not a project'],
        ...projects.map(({ id, name }) => [id, name] as const),
      ]),
    ),
    fieldset(
      'Historical show not in the catalog',
      formGrid([
        wide(input('showTitle', 'Show name / required when not linked', '', 'text', html`maxlength="200"`)),
        selectField('datePrecision', 'How exact is the date?', precisions),
        input('dateApprox', 'Date if known · YYYY, YYYY-MM or YYYY-MM-DD', '', 'text', html`maxlength="10"`),
      ]),
      { attributes: html`data-participation-memory` },
    ),
    requiredArea('evidence', 'What u remember / contribution and evidence'),
    hint('Private record. This does not create a public show, ticket, verified attendance or sticker.'),
  ]);
  const line =
    '“I was there” creates a private self-report. Staff must review separate admission evidence before verified credit can be granted.';
  return frame(
    place,
    { title: 'Add Participation', line },
    participationForm('report', fields, 'Save private participation', true),
  );
};

/**
 * Builds the form for staff at the door. The given show is chosen beforehand, and an empty text
 * leaves the choice open. The member is optional, because a guest can be recorded without a name.
 */
export const entryPage = (place: Place, { events, people }: ParticipationOptions, show: string): Markup => {
  // The box named confirmed is turned into true or false when the form is sent, so its name is
  // part of the request.
  const fields = formGrid([
    showPicker('Today’s show', events, show),
    personPicker('personId', 'Member / optional', people),
    selectField('admission', 'Admission', admissions),
    requiredArea('evidence', 'How actual admission was confirmed'),
    checked(
      'confirmed',
      'I confirmed this person was actually admitted. A QR, ticket purchase or assignment alone is not proof.',
    ),
  ]);
  const line =
    'Use this after someone has genuinely entered. Keep anonymous cash/comp guests anonymous unless the correct member is explicitly confirmed.';
  return frame(
    place,
    { title: 'Record Actual Admission', line },
    participationForm('entry', fields, 'Record confirmed admission', true),
  );
};
