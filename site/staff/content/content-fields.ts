/** The editor's fields for each kind of record. A field's name is its place in the entry, unless it says otherwise. */
import { stickerShapes } from '../../book/shared/sticker-shapes.ts';
import { area, checked, consent, input, required, selectField } from '../../kit/forms/form-controls.ts';
import { chooses } from '../../kit/forms/implied-choice.ts';
import { remotePicker } from '../../kit/forms/remote-picker.ts';
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { fieldset, fold, formGrid, hint, panel, shortFields, stack, wide } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { sceneDayOf } from '../../kit/time/scene-clock.ts';
import type { BenefitDelivery } from '../../records/benefit-records.ts';
import type { ContentEntry, ContentFields, ContentKind } from '../../records/content-records.ts';
import type { VenueFact } from '../../records/page-records.ts';
import { contributionKinds, criterionKinds } from '../shared/content-choices.ts';
import { inWords, sceneChoices } from './content-sections.ts';

/** Only the server decides what is needed. After a refusal, this is how the form finds its missing fields. */
const needed = (label: string): Markup | false => /\/ required(?: to publish)?$/.test(label) && required;

/**
 * The end of the label decides whether the field is marked as required, so rewording a label can
 * change the rule. "Provider / required" is marked, "Ticket URL / optional" is not.
 */
const line = (name: string, label: string, value: Value, type = 'text'): Markup =>
  input(name, label, value, type, html`${needed(label)}`);

/**
 * Reads the label as line() does. "Describe the editorial image / required when selected" stays
 * unmarked, because the words after "required" are not "to publish".
 */
const long = (name: string, label: string, value: Value, longest: number, extra = nothing): Markup =>
  area(name, label, value, html`rows="4" maxlength="${longest}" ${needed(label)} ${extra}`);

/**
 * Counts start at 1. A maximum is set only for callers that pass one, such as 10,000 for a
 * sticker's total.
 */
const number = (name: string, label: string, value: number, most?: number): Markup =>
  input(name, label, value, 'number', html`min="1" ${most && html`max="${most}"`}`);

/**
 * Both a missing and an empty value fall back to the first code, so the order of the codes also
 * sets the default: a new show starts as available. A caller whose record may hold a code outside
 * the list has to add it, as factGroup() and storyFields() do.
 */
const choice = (name: string, label: string, codes: readonly string[], value?: string, attributes = nothing): Markup =>
  selectField(name, label, inWords(codes), value || codes[0], { attributes });

/** One id makes a picker for a single choice, a list of ids one for several. */
const picker = (
  name: string,
  type: string,
  label: string,
  picked: string | readonly string[],
  attributes = nothing,
): Markup =>
  remotePicker({
    name,
    type,
    label,
    attributes,
    selected: [picked].flat(),
    single: typeof picked === 'string',
    note: 'Selected chips stay selected when u search or change pages. Removing a chip changes only this draft.',
    empty: 'No choices match. Your selected chips remain above.',
  });

/** The fields of one kind of record, after those that all kinds have. */
type KindFields = (entry: ContentFields, record: ContentEntry) => Value;

/**
 * The fallbacks decide more than the value: '' gives the venue a picker for one choice, while []
 * lets several bands and genres be picked. Import protection is ticked unless the entry says
 * false, so a show without that setting gets it.
 */
const showFields: KindFields = (entry, { links }) => [
  shortFields([
    line('date', 'Actual show date / required', entry.date, 'date'),
    input('time', 'Published time / optional', clockText(entry.time)),
  ]),
  input('age', 'Age policy / optional', entry.age),
  choice('status', 'Ticket availability', ['available', 'unavailable', 'cancelled'], entry.status),
  picker('venueId', 'venue', 'Venue', entry.venueId ?? ''),
  picker('artistIds', 'artist', 'Confirmed bands', entry.artistIds ?? []),
  picker('genres', 'genre', 'Genres', entry.genres ?? []),
  wide(input('subtitle', 'Support / lineup text / optional', entry.subtitle)),
  long('description', 'Show description / optional', entry.description, 15_000),
  wide(input('url', 'Ticket URL / optional', entry.url, 'url')),
  checked('keepEdits', 'Keep changed fields protected during future imports', entry.keepEdits !== false),
  // A new show has no editor of its own yet.
  links.length > 0 && hint('Use the show editor above to replace a flyer, update accessibility or cancel a show.'),
];

const factGroup = (key: string, label: string, type: string, fact?: VenueFact): Markup => {
  // Built anew on each call, as the next step may add to it. "unknown" has to stay first, because
  // choice() selects the first code for a fact without a state. A yes-or-no fact stored as
  // "provided" is offered unknown, yes, no, contact and provided.
  const states = type === 'boolean' ? ['unknown', 'yes', 'no', 'contact'] : ['unknown', 'provided', 'contact'];
  // An older fact may have a state that is no longer offered. Add it, so that saving does not change it.
  if (fact?.state && !states.includes(fact.state)) states.push(fact.state);
  // Text cannot tell yes from no, so a yes-or-no fact leaves its state to the person editing, and
  // checkFacts() refuses one that was typed in but left undecided. For other facts, the detail
  // field is linked to the states "provided" and "unknown".
  const implied = type === 'boolean' ? nothing : chooses(`guide.${key}.state`, 'provided', 'unknown');
  // The attribute is how checkFacts() and nameMissing() find the group. Without it, a half-written
  // fact would be neither refused nor pointed out.
  return fieldset(
    label,
    formGrid([
      choice(`guide.${key}.state`, 'State', states, fact?.state),
      long(`guide.${key}.detail`, 'Value / details / optional for Unknown', fact?.detail, 600, implied),
      input(`guide.${key}.source`, 'Public source / required for a known fact', fact?.source),
      input(`guide.${key}.confirmed`, 'Date confirmed / required for a known fact', fact?.confirmed, 'date'),
      wide(input(`guide.${key}.sourceUrl`, 'Source link / optional', fact?.sourceUrl, 'url')),
    ]),
    { attributes: html`data-cc-fact` },
  );
};

/**
 * The record lists which facts exist, with their labels and types, and the entry's guide holds the
 * answers under the same keys. A fact without an answer still gets its group. Leaving one out
 * would shift the positions that checkFacts() counts on.
 */
const venueFields: KindFields = (entry, { facts = [] }) => [
  wide(input('website', 'Website / optional', entry.website, 'url')),
  wide(input('address', 'Public address / optional; restricted addresses stay withheld', entry.address)),
  checked('manualOverride', 'Protect these venue facts from later imports', entry.manualOverride !== false),
  fold(
    'Practical venue guide · source each known fact',
    stack(facts.map(([key, label, type]) => factGroup(key, label, type, entry.guide?.[key]))),
    { boxed: true },
  ),
];

/**
 * The criterion and the artist credit are nested in the entry, but their fields have flat names
 * such as `threshold` and `artistCreditName`, so a renamed field must also be renamed where the
 * form is read. The show and contribution fields are linked to the criterion kind they belong to.
 * `artwork` is the picker that uploaded() fills with a new picture. Permission and automatic
 * awarding are passed as recorded, with no fallback that ticks them.
 */
const stickerFields: KindFields = ({ criteria, artistCredit, ...entry }) => [
  long('description', 'Description / optional', entry.description, 1500),
  choice('criteriaKind', 'Verified criterion / required', criterionKinds, criteria?.kind),
  number('threshold', 'Required total / required', criteria?.threshold ?? 1, 10_000),
  picker(
    'criterionEvent',
    'event',
    'Specific show / event criterion only',
    criteria?.eventId ?? '',
    chooses('criteriaKind', 'event'),
  ),
  wide(
    choice(
      'contribution',
      'Verified contribution / contribution criterion only',
      contributionKinds,
      criteria?.contribution,
      chooses('criteriaKind', 'contribution'),
    ),
  ),
  checked('automatic', 'Award automatically from accepted verified evidence', entry.automatic),
  picker('artwork', 'art', 'Sticker artwork', entry.artwork ?? ''),
  input('artistCreditName', 'Artwork artist / optional if not recorded', artistCredit?.name),
  input('artistCreditUrl', 'Artwork credit link / optional', artistCredit?.url, 'url'),
  selectField('shape', 'Sticker shape / optional', [['', 'Automatic'], ...inWords(stickerShapes)], entry.shape),
  checked(
    'artworkRightsConfirmed',
    'I have permission to use newly selected artwork as this sticker',
    entry.artworkRightsConfirmed,
  ),
];

/**
 * The first type is the default for a new benefit, so the order is more than a matter of display.
 */
const benefitTypes = ['merch', 'admission', 'voucher', 'early_access', 'ambassador_eligibility'];

/**
 * `limit` is for one member and `allocation` is shared by all of them. Both start at 1 if nothing
 * is recorded, but a recorded 0 is shown as 0. An entry without delivery details passes an empty
 * object on, so deliveryFields() can read each property without a check.
 */
const benefitFields: KindFields = (entry) => [
  long('description', 'Description / optional', entry.description, 1500),
  wide(choice('type', 'Benefit type / required', benefitTypes, entry.type)),
  long('terms', 'Exact terms / required', entry.terms, 2000),
  shortFields(
    [
      number('limit', 'Maximum per member / required', entry.limit ?? 1),
      number('allocation', 'Total shared allocation / required', entry.allocation ?? 1),
      input('expires', 'Usable expiry / optional', sceneDayOf(entry.expires), 'date'),
    ],
    { columns: 3 },
  ),
  picker('eventIds', 'event', 'Eligible shows / required for admission', entry.eventIds ?? []),
  picker('achievementIds', 'achievement', 'Required earned stickers', entry.achievementIds ?? []),
  picker('roles', 'recognition', 'Required recognitions', entry.roles ?? []),
  deliveryFields(entry.benefit ?? {}),
];

/**
 * Names that begin with "benefit." are places in the entry. The owner is the exception: its picker
 * is `fulfillmentOwner`, and its value comes from `fulfillmentOwnerId`. The reserve-by deadline is
 * turned into a day by sceneDayOf(), while the two usable dates go in as they are and so must
 * already be plain days. A hold starts at 30 minutes and may last 10,080, which is seven days. Any
 * cancellation rule other than `auto_return`, also a missing one, is described as staff review.
 */
const deliveryFields = (benefit: Partial<BenefitDelivery>): Value => [
  panel(
    'Provider & fulfillment',
    formGrid([
      line('benefit.provider', 'Provider / required', benefit.provider),
      input('benefit.sponsor', 'Sponsor / optional', benefit.sponsor),
      wide(line('benefit.value', 'Benefit value / required', benefit.value)),
      picker('fulfillmentOwner', 'person', 'Fulfillment owner / required', benefit.fulfillmentOwnerId ?? ''),
      wide(line('benefit.support', 'Support instructions / required', benefit.support)),
      long('benefit.fulfillment', 'How staff hand it over / required', benefit.fulfillment, 1000),
      long('benefit.exclusions', 'Exclusions / optional', benefit.exclusions, 1500),
      checked('benefit.approval', 'Staff approval required after holder confirms', benefit.approval),
      checked('benefit.plusOne', 'Includes an optional +1 / consumes shared allocation', benefit.plusOne),
      wide(
        input(
          'benefit.plusOneRules',
          'Exact +1 rules / required if enabled',
          benefit.plusOneRules ?? 'Holder only',
          'text',
          chooses('benefit.plusOne'),
        ),
      ),
      shortFields([
        number('benefit.holdMinutes', 'Temporary hold minutes / required', benefit.holdMinutes ?? 30, 10_080),
        input(
          'benefit.reservationDeadline',
          'Reserve-by deadline / optional',
          sceneDayOf(benefit.reservationDeadline),
          'date',
        ),
        input('benefit.usableFrom', 'Usable from / optional', benefit.usableFrom, 'date'),
        input('benefit.usableUntil', 'Usable through / optional', benefit.usableUntil, 'date'),
      ]),
    ]),
    { level: 3, className: 'agency-wide' },
  ),
  hint(
    `Unused cancellation returns to ${benefit.cancellationRule === 'auto_return' ? 'the shared allocation automatically' : 'staff inventory review'}. Recording or changing a benefit never purchases a ticket or verifies attendance.`,
  ),
];

/**
 * Drawn by galleryFields() for recorded photos and by followPhotos() for those picked later. The
 * latter needs this exact shape: it matches rows by `data-key`, replaces the id in the hint with
 * the photo's label, and shows the picture once it has an address.
 */
export const descriptionRow = (photo: string, text = ''): Markup =>
  html`<div class="guide-field" data-cc-alt data-key="${photo}">${input(`galleryAlt.${photo}`, 'Image description / optional; original alt text is retained otherwise', text)}${hint(photo)}<img alt="" hidden></div>`;

/**
 * The entry holds photos as objects, but the picker takes their ids. Descriptions are stored by
 * photo id, so a different order of photos does not mix them up. The last element has to be there
 * even without photos, because followPhotos() adds its rows to it.
 */
const galleryFields: KindFields = ({ eventId = '', images = [], imageAlts }) => [
  picker('eventId', 'event', 'Associated show / optional', eventId),
  picker(
    'images',
    'photo',
    'Credited photos',
    images.map(({ id }) => id),
  ),
  hint(
    'Original photographer, band and venue credits stay attached. New reuse requires creator permission. Existing placements can stay.',
  ),
  html`<div class="agency-wide stack" data-cc-alts>${images.map(({ id }) => descriptionRow(id, imageAlts?.[id]))}</div>`,
];

/**
 * `scene_pack` is offered only to a story that already is one: it survives saving but cannot be
 * chosen for another. The consent box gets no recorded value, and change() sends only whether it
 * is ticked now. Fields that are required to publish carry the mark in drafts too, which is why
 * nameMissing() looks at the reason alone for a draft.
 */
const storyFields: KindFields = ({ editorial, credit, body }) => [
  choice(
    'editorial.kind',
    'Editorial type',
    ['pick', 'interview', ...(editorial?.kind === 'scene_pack' ? [editorial.kind] : [])],
    editorial?.kind,
  ),
  line('editorial.curatorCredit', 'Public curator credit / required to publish', editorial?.curatorCredit),
  wide(input('credit', 'Writer / other creator credit / optional', credit)),
  long('editorial.criteria', 'Why these shows were selected / required to publish', editorial?.criteria, 1800),
  long('body', 'Story / required to publish', body, 15_000),
  picker('editorialEvents', 'event', 'Related public canonical shows', editorial?.eventIds ?? []),
  picker('editorialHero', 'feature', 'Editorial image / optional', editorial?.heroId ?? ''),
  long('editorial.heroAlt', 'Describe the editorial image / required when selected', editorial?.heroAlt, 600),
  long(
    'editorialLinks',
    'Related links / optional: one label | https URL per line',
    // A line that was typed without a label is shown as it was typed.
    editorial?.links?.map(({ label, url }) => (label === url ? url : `${label} | ${url}`)).join('\n'),
    5000,
  ),
  consent('creditConsent', 'I checked permission for these public creator/curator credits', { optional: true }),
];

/**
 * `name` says which property of the entry the name field writes to, and `hasScene` whether a scene
 * can be chosen beside it. The Record type makes a new kind without an entry here a type error.
 */
const kinds: Record<ContentKind, { name: 'name' | 'title'; hasScene?: boolean; fields: KindFields }> = {
  event: { name: 'title', fields: showFields },
  venue: { name: 'name', fields: venueFields },
  achievement: { name: 'name', hasScene: true, fields: stickerFields },
  reward: { name: 'name', hasScene: true, fields: benefitFields },
  gallery: { name: 'title', hasScene: true, fields: galleryFields },
  editorial: { name: 'title', hasScene: true, fields: storyFields },
};

/**
 * The values come from `entry`, while the kind, facts, links and scenes come from `record`. As
 * they are separate, the fields can show values that differ from the record's own.
 */
export const editorFields = (record: ContentEntry, entry: ContentFields): Markup => {
  const { name, hasScene, fields } = kinds[record.kind];
  // Empty text is passed over as well. A show with an empty title and the name "Open Night" shows
  // "Open Night", and writes it to `title` from then on.
  const named = input(
    name,
    'Name / required to publish',
    entry[name] || entry.name || entry.title,
    'text',
    html`maxlength="200" required`,
  );
  // The empty value comes first, so that a scene can also be taken away again.
  const scenes = [['', 'Not recorded'] as const, ...sceneChoices(record)];
  // The attribute marks what openEditor() reads as the entry and redraws from a newer version. A
  // field placed outside it would not be looked at by readEntry().
  return formGrid(
    [
      hasScene ? [named, selectField('sceneId', 'Scene / optional', scenes, entry.sceneId)] : wide(named),
      fields(entry, record),
    ],
    { attributes: html`data-cc-fields` },
  );
};
