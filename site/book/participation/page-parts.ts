/** Shared parts of the participation pages: their place, frame, dates, pickers and forms. */

import { area } from '../../kit/forms/form-controls.ts';
import { searchableSelect } from '../../kit/forms/searchable-pickers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { deskHead, formFrame, submitButton } from '../../kit/parts.ts';
import { queryOf, type WayBack } from '../../kit/return-links.ts';
import { instantLabel } from '../../kit/time/labels.ts';
import { capitalised } from '../../kit/words.ts';
import type { ParticipationPerson, ParticipationShow } from '../../records/participation-records.ts';
import './participation.css';

export interface Place {
  staff: boolean;
  /** The address of the list, for the member's or the staff's pages. */
  home: string;
  /** The address of the filtered list that the reader came from. */
  from: string;
}

export const placeOf = (hash: string): Place => {
  const staff = hash.startsWith('#/work/');
  const home = staff ? '#/work/participation' : '#/participation';
  const from = queryOf(hash).get('from') ?? '';
  const isList = from.length < 2000 && /^#\/(?:work\/)?participation(?:\?[^#]*)?$/.test(from);
  return { staff, home, from: isList ? from : home };
};

/** The address of a page below the list, with the way back to the list. */
export const below = ({ home, from }: Place, ...segments: string[]): string =>
  `${home}/${segments.map(encodeURIComponent).join('/')}?from=${encodeURIComponent(from)}`;

interface Frame {
  title: Value;
  line?: Value;
  eyebrow?: Value;
  back?: WayBack;
  actions?: Value;
  /** As wide as the window allows. */
  full?: boolean;
}

export const frame = ({ staff, from }: Place, { full, ...head }: Frame, body: Value): Markup =>
  html`<section class="participation-page stack${staff && ' work-space'}${!full && ' narrow'}">
    ${deskHead({ back: { href: from, label: 'Back to Participation' }, eyebrow: staff ? 'Crew HQ / Evidence review' : 'Your private records', ...head })}
    ${body}
  </section>`;

/** A calendar day is that day in every zone. */
export const when = (value: string | undefined, zone?: string): string =>
  value && value.length < 10 ? `${value} · approximate` : instantLabel(value, { zone, empty: 'Not recorded' });

export const personLabel = ({ name, username }: Omit<ParticipationPerson, 'id'>): string => `${name} / @${username}`;

export const showPicker = (label: string, shows: ParticipationShow[], value = '', empty = 'Choose a show'): Markup =>
  searchableSelect(
    'eventId',
    label,
    shows.map(({ id, title, date }) => [id, `${title} · ${when(date)}`]),
    { value, empty, placeholder: empty },
  );

export const personPicker = (name: string, label: string, people: ParticipationPerson[], value = ''): Markup => {
  const empty = 'No member / anonymous admission';
  return searchableSelect(
    name,
    label,
    people.map((person) => [person.id, personLabel(person)]),
    { value, empty, placeholder: empty },
  );
};

export const requiredArea = (name: string, label: string, longest = 2000): Markup =>
  area(name, label, '', html`required maxlength="${longest}"`);

export const participationForm = (kind: string, body: Value, label: string, boxed = false): Markup =>
  formFrame({
    attributes: html`data-participation-form="${kind}" data-key="participation-${kind}"`,
    body,
    boxed,
    actions: submitButton(label),
  });

/** The types that a record can be given, as the forms call them. */
export const evidenceTypes: [type: string, label: string][] = [
  ['self_reported', 'Self-reported attendance'],
  ['verified_entry', 'Verified entry'],
  ['ticket_purchased', 'Ticket purchased'],
  ['ticket_order', 'Issued ticket / purchase unconfirmed'],
  ...['performed', 'worked', 'volunteered', 'vended', 'credited_media', 'credited_design', 'legacy_contribution'].map(
    (type): [string, string] => [type, capitalised(type)],
  ),
];
