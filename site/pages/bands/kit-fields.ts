/** The section "Music & press kit" of the band form. */
import { area, checked, input, select } from '../../kit/forms/form-controls.ts';
import { chooses } from '../../kit/forms/implied-choice.ts';
import { searchableSelect } from '../../kit/forms/searchable-pickers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { button, fold, foldList, formGrid, hint, panel, section, stack, statusLine } from '../../kit/parts.ts';
import { pictures } from '../../kit/small-markup.ts';
import { localDateTime } from '../../kit/time/local-date-time.ts';
import { musicConfirmationKey, musicServices } from '../../posts/shared/music-context.ts';
import type { EditedKit, KitEditor } from '../../records/band-records.ts';
import { availabilityLabels } from './band-words.ts';
import { rowsField } from './kit-rows.ts';

/**
 * When the form is drawn, `music` chooses only between `published` and `unchecked`. The other two
 * describe a draft whose links were changed or confirmed after that.
 */
export const reviewStates = {
  published: 'Published links confirmed.',
  unchecked: 'Links need review before a player is offered.',
  changed: 'Links changed. Check the artist and confirm again before publishing a player.',
  confirmed: 'Confirmed in this draft. Publish page to update the bill.',
};

/**
 * The keys are the stored values and the texts are what the member reads. `editorial` is also
 * named in the `chooses` call of `music`, so the two must change together.
 */
const sources = Object.entries({ artist: 'Artist-provided', editorial: 'Local editorial / credit required' });
const availabilities = Object.entries({ ...availabilityLabels, unavailable: 'Not accepting bookings' });
/**
 * Each key works twice in `contactFold`: `booking` names the field `bookingContact` and also finds
 * the chosen person in `contacts`. `as const` keeps the keys as literal types for that lookup.
 */
const purposes = [
  ['booking', 'Booking'],
  ['press', 'Press'],
  ['management', 'Management'],
] as const;

const text = (name: string, label: string, value: Value, longest: number, type = 'text'): Markup =>
  input(name, label, value, type, html`maxlength="${longest}"`);

const address = (name: string, label: string, value: Value): Markup => text(name, label, value, 2048, 'url');

/**
 * The hook becomes part of an attribute name: `add-date` gives `data-artist-add-date`. The button
 * gets no handler here, so a renamed hook also has to be renamed wherever that attribute is looked
 * up.
 */
const tool = (hook: string, label: string): Markup => button(label, { attributes: html`data-artist-${hook}` });

const music = (kit: EditedKit): Value => {
  // The stored confirmation is a key, not a yes or no. It counts only while it equals the key
  // worked out from the kit as it is now, so a confirmation made under another key falls back to
  // `unchecked` without anyone having to clear it.
  const state = kit.musicConfirmation === musicConfirmationKey(kit) ? 'published' : 'unchecked';
  // A service key gives both the field name and the property of the kit, each as the key plus
  // `Url`, so a new service needs a property of that name in `EditedKit`.
  const services = musicServices.map(([key, label]) => address(`${key}Url`, `${label} artist page`, kit[`${key}Url`]));
  return [
    formGrid([
      address('musicUrl', 'Music sample / official service link', kit.musicUrl),
      text('musicLabel', 'Sample label / optional', kit.musicLabel, 80),
    ]),
    fold('Canonical artist-service links', formGrid(services)),
    section(
      'Confirm the right artist',
      [
        html`<input type="hidden" name="musicConfirmation" value="${kit.musicConfirmation}">`,
        checked(
          'musicEmbedApproved',
          'We approve sharing this track/video in a third-party player.',
          kit.musicEmbedApproved,
        ),
        hint(
          'Spotify tracks, SoundCloud tracks and YouTube videos support players. Other links open on their own service.',
        ),
        tool('confirm-music', 'Confirm these links belong to this artist'),
        statusLine(reviewStates[state], { attributes: html`data-music-review-state` }),
      ],
      {
        level: 3,
        className: 'band-kit-row tight',
        line: 'Open each link above and check it belongs to this act. Changing a link requires a fresh confirmation. No automated same-name match is trusted.',
      },
    ),
    formGrid([
      area('musicContext', 'Short music context / optional', kit.musicContext, html`maxlength="240" rows="2"`),
      select('musicContextSource', 'Description source', sources, kit.musicContextSource),
      input(
        'musicContextCredit',
        'Editorial writer / required for editorial context',
        kit.musicContextCredit,
        'text',
        html`maxlength="160" ${chooses('musicContextSource', 'editorial')}`,
      ),
      address('musicContextCreditUrl', 'Writer credit link / optional', kit.musicContextCreditUrl),
      select('bookingAvailability', 'Current booking availability', availabilities, kit.bookingAvailability),
      area('bookingNotes', 'Public booking note / optional', kit.bookingNotes, html`maxlength="350" rows="2"`),
    ]),
  ];
};

const contactFold = ({ people, contacts }: KitEditor): Markup => {
  const choices = people.map(({ id, display_name, username }) => [id, `${display_name} / @${username}`] as const);
  const empty = 'No named contact / owners & managers still receive inquiries';
  return fold('Private contact assignments', [
    purposes.map(([purpose, label]) =>
      searchableSelect(`${purpose}Contact`, `${label} contact`, choices, {
        value: contacts[purpose],
        empty,
        placeholder: empty,
      }),
    ),
    hint('Selected contacts receive purpose-specific messages inside K.X. No email or phone is published.'),
  ]);
};

/**
 * A `datetime-local` field carries no time zone, so both stored times pass through `localDateTime`
 * first. The zone in the hint comes from `Intl` where the form is drawn, and tells the member how
 * to read them.
 */
const featureFold = (kit: EditedKit): Markup =>
  fold('Schedule a featured link', [
    formGrid([
      text('featureTitle', 'Feature title', kit.featureTitle, 100),
      address('featureUrl', 'Featured https link', kit.featureUrl),
      input('featureStart', 'Starts / your local time', localDateTime(kit.featureStart), 'datetime-local'),
      input('featureEnd', 'Ends / your local time', localDateTime(kit.featureEnd), 'datetime-local'),
    ]),
    hint(
      `Times use ${Intl.DateTimeFormat().resolvedOptions().timeZone}. The public feature appears only inside this window. U can save unfinished setup as a private draft.`,
    ),
  ]);

/**
 * The button stands after the rows, outside the `data-kit-rows` element, so `syncRows` can redraw
 * the list without replacing it. A kit without `tourDates` gets an empty list, stored as `[]`.
 */
const tourFold = ({ tourDates }: EditedKit): Markup =>
  fold('Tour dates & artist-reported history', [
    hint(
      'External dates are labeled artist-supplied. They never create K.X attendance or verified performance credit.',
    ),
    rowsField('tourDates', tourDates),
    tool('add-date', 'Add an external date'),
  ]);

const pressFold = ({ kit, photos }: KitEditor): Markup => {
  // A photo without a caption is named by its `id`, and an empty credit is dropped with its slash:
  // credit `Ana` with no caption and id `p1` reads `Ana / p1`, and without the credit just `p1`.
  const choices = photos.map(
    ({ id, credit, caption }) => [id, [credit, caption || id].filter(Boolean).join(' / ')] as const,
  );
  // `accept` only narrows what the file picker offers. The other attribute carries the message for
  // a photo that is chosen but not uploaded, since a chosen file is not yet an entry in
  // `pressPhotos`.
  const file = html`accept="${pictures}" data-upload-first="Upload the selected press photo to the draft before publishing, or clear the file selection."`;
  return fold('Press photos / credits & usage', [
    hint(
      'Choose up to 6 owned uploads or currently public portfolio photos credited to this band. Original photographer credit is retained.',
    ),
    searchableSelect('pressPhotoChoice', 'Choose an available image', choices, { empty: 'Choose an image' }),
    tool('add-press', 'Add selected image'),
    formGrid([
      stack(input('newPressFile', 'Upload a press photo', '', 'file', file), { gap: 'tight' }),
      text('newPressCredit', 'Photographer credit for the upload', '', 200),
    ]),
    tool('upload-press', 'Upload to this draft'),
    statusLine('', { attributes: html`data-artist-upload-state` }),
    rowsField('pressPhotos', kit.pressPhotos),
  ]);
};

/**
 * The contact and press folds get the whole editor because they offer people and photos that are
 * not part of the kit; the other parts need the kit alone.
 */
export const editorFields = (editor: KitEditor): Markup =>
  panel(
    'Music & press kit',
    [
      music(editor.kit),
      foldList([contactFold(editor), featureFold(editor.kit), tourFold(editor.kit), pressFold(editor)]),
    ],
    {
      line: 'These are public only after Publish page. Technical documents and personal contact assignments stay private.',
    },
  );
