/** The buttons and rows of the section "Music & press kit". */
import type { Api } from '../../kit/answers.ts';
import { imageUpload } from '../../kit/forms/image-upload.ts';
import { emptyFileField } from '../../kit/parts/chosen-files.ts';
import { fileId } from '../../kit/sync/request-ids.ts';
import { sceneZone } from '../../kit/time/scene-clock.ts';
import { musicConfirmationKey, musicServices } from '../../posts/shared/music-context.ts';
import type { BandWorkspace, KitEditor, TourDate } from '../../records/band-records.ts';
import { reviewStates } from './kit-fields.ts';
import { changeRows, entriesOf, fieldOf, rewrite, syncRows, typedInRow } from './kit-rows.ts';

/** The handler of each button, by the attribute that marks it. */
export type Presses = Record<string, (pressed: HTMLElement) => unknown>;

/**
 * The fields that the music confirmation covers, together with `musicEmbedApproved`. They are form
 * field names and also keys for `musicConfirmationKey`, so the two must match.
 */
const linkFields = ['musicUrl', ...musicServices.map(([service]) => `${service}Url`)];

/**
 * The id is made in the browser, so a new date can be told apart from the others before anything
 * is saved.
 */
const blankDate = (): TourDate => ({
  id: `tour-${crypto.randomUUID()}`,
  title: '',
  date: '',
  time: '',
  timeZone: sceneZone,
  location: '',
  venue: '',
  url: '',
  source: 'artist',
});

/** Updates the line that says whether the links are confirmed, also after changes by other editors. */
const bindConfirmation = (form: HTMLFormElement, { kit }: KitEditor): (() => void) => {
  // Holds the key of the links as they were when somebody confirmed them. The links count as
  // confirmed while it equals the key of the present values.
  const stored = fieldOf(form, 'musicConfirmation');
  // The approval is read from `checked`, since the value of a checkbox is the same whether it is
  // ticked or not.
  const key = () =>
    musicConfirmationKey({
      ...Object.fromEntries(linkFields.map((name) => [name, fieldOf(form, name).value])),
      musicEmbedApproved: fieldOf(form, 'musicEmbedApproved').checked,
    });
  // Remembers the state that the line last spoke of. A change elsewhere in the draft leaves it
  // equal, and the line keeps its words.
  let toldOf = key() + stored.value;
  const say = (state: keyof typeof reviewStates): void => {
    toldOf = key() + stored.value;
    form.querySelector('[data-music-review-state]')?.replaceChildren(reviewStates[state]);
  };
  form.addEventListener('input', ({ target }) => {
    if ([...linkFields, 'musicEmbedApproved'].includes((target as HTMLInputElement).name)) say('changed');
  });
  form.addEventListener('kx:draft-changed', () => {
    if (key() + stored.value === toldOf) return;
    const isPublished = key() === musicConfirmationKey(kit) && stored.value === (kit.musicConfirmation ?? '');
    // If the stored key fits the fields, the line says published or confirmed, depending on
    // whether both match the published kit. If it does not fit, links that are as published count
    // as unchecked and others as changed.
    if (stored.value === key()) say(isPublished ? 'published' : 'confirmed');
    else say(isPublished ? 'unchecked' : 'changed');
  });
  // This is the handler of the confirm button. The key is written first, because `say` remembers
  // the stored value along with the words.
  return () => {
    rewrite(stored, key());
    say('confirmed');
  };
};

/**
 * Adds its listeners to the form on every call, so it should run once for a form. The handlers it
 * returns are called by the editor screen when a button with the matching attribute is pressed.
 */
export const bindKit = (api: Api, form: HTMLFormElement, { name }: BandWorkspace, editor: KitEditor): Presses => {
  form.addEventListener('input', ({ target }) => typedInRow(form, target as HTMLInputElement));
  form.addEventListener('kx:kit-sync', ({ target }) =>
    syncRows(form, (target as HTMLInputElement).name as 'tourDates' | 'pressPhotos'),
  );
  const choice = fieldOf(form, 'pressPhotoChoice');
  /** The form is not published while an image is chosen, but not added. An added one may be removed again. */
  const checkChoice = ({ target }: Event): void => {
    // An empty choice needs no adding. Otherwise the image must be among the rows: choosing one
    // that is not there sets the mark, and the next event that finds it there removes the mark.
    // Events from other fields never set it.
    const isAdded = !choice.value || entriesOf(form, 'pressPhotos').some(({ id }) => id === choice.value);
    if (isAdded) delete choice.dataset.uploadFirst;
    else if (target === choice)
      choice.dataset.uploadFirst = 'Add the chosen press photo to the draft before publishing, or clear the choice.';
  };
  for (const type of ['input', 'kx:kit-sync']) form.addEventListener(type, checkChoice);
  const sayOfUpload = (words: string) => form.querySelector('[data-artist-upload-state]')?.replaceChildren(words);

  const addPhoto = (id: string, credit: string): void => {
    // Ids have to be unique in the list, as the check above finds an added image by its id.
    if (entriesOf(form, 'pressPhotos').some((photo) => photo.id === id))
      throw new Error('That image is already selected.');
    // A new photo starts with the strictest usage and without confirmed rights; the band has to
    // change both by hand.
    changeRows(form, 'pressPhotos', (photos) => [
      ...photos,
      { id, credit, creditUrl: '', usage: 'permission_required', rightsConfirmed: false },
    ]);
  };

  /** After removing a row, the focus moves to the button that adds one. */
  const remove = (list: 'tourDates' | 'pressPhotos', at: string | undefined, next: string): void => {
    // The position comes from the button's attribute as text and counts from zero, so `2` removes
    // the third row. `toSpliced` returns a new list and leaves the old one as it was.
    changeRows(form, list, (entries) => entries.toSpliced(Number(at), 1));
    // The pressed button goes away with its row, and keyboard users would lose their place. The
    // page does not scroll for this.
    form.querySelector<HTMLElement>(next)?.focus({ preventScroll: true });
  };

  return {
    'data-artist-confirm-music': bindConfirmation(form, editor),
    'data-artist-add-date'() {
      changeRows(form, 'tourDates', (dates) => [...dates, blankDate()]);
      // The new row exists only after `changeRows`, so the focus has to come second.
      form.querySelector<HTMLElement>('[data-tour-row]:last-child input')?.focus();
    },
    'data-artist-remove-date': ({ dataset }) => remove('tourDates', dataset.artistRemoveDate, '[data-artist-add-date]'),
    'data-artist-remove-press': ({ dataset }) =>
      remove('pressPhotos', dataset.artistRemovePress, '[data-artist-add-press]'),
    'data-artist-add-press'() {
      // Uploaded photos are added to `editor.photos` too, so they can be chosen here again after
      // their row was removed.
      const photo = editor.photos.find(({ id }) => id === fieldOf(form, 'pressPhotoChoice').value);
      if (!photo) throw new Error('Choose an available image.');
      addPhoto(photo.id, photo.credit);
    },
    async 'data-artist-upload-press'() {
      const field = fieldOf(form, 'newPressFile');
      const file = field.files?.[0];
      const credit = fieldOf(form, 'newPressCredit').value.trim();
      // An empty file is refused like a missing one, and so is a credit made of spaces, since it
      // was trimmed.
      if (!file?.size || !credit) throw new Error('Choose the press photo and enter its photographer credit.');
      sayOfUpload('Uploading press photo…');
      // A retry is the same upload; choosing the same file again later is a new one.
      const stored = await imageUpload(api, file, credit, `Press photo for ${name}`, fileId(file, file)).catch(
        (failure) => {
          // Clears the line about the running upload, then passes the failure on for the caller to
          // report.
          sayOfUpload('');
          throw failure;
        },
      );
      if (!stored) return;
      // Put on the list of available photos before the row is added, so both know the same id and
      // credit.
      editor.photos.push({ id: stored.id, credit, caption: 'New press photo' });
      addPhoto(stored.id, credit);
      // Emptied last: if the upload or the adding fails, the file stays chosen for another
      // attempt.
      emptyFileField(field);
      sayOfUpload('Uploaded to the private draft. Publish page makes the press image available.');
    },
  };
};
