/** The editor of a show's public listing, for people with the right to it. */

import { path } from '../../kit/answers.ts';
import type { Choice } from '../../kit/forms/choices.ts';
import { clockFieldValue } from '../../kit/forms/clock-fields.ts';
import { keepFocusOnPress } from '../../kit/forms/disabling.ts';
import {
  area,
  checked,
  choiceField,
  input,
  labelWithNote,
  select,
  selectField,
} from '../../kit/forms/form-controls.ts';
import { goOn, type Sending, sending } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { imageData, imageRefusal, isAcceptedImage } from '../../kit/forms/image-upload.ts';
import { formattedField } from '../../kit/forms/rich-text-editor.ts';
import { csv } from '../../kit/forms/typed-lists.ts';
import { renewFields } from '../../kit/forms/typing.ts';
import { uploadNotice } from '../../kit/forms/upload-notice.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { emptyFileField } from '../../kit/parts/chosen-files.ts';
import {
  actionBar,
  deskHead,
  errorLine,
  fileLine,
  formGrid,
  hinted,
  linkButton,
  panel,
  stack,
  statusLine,
  submitButton,
  wide,
  workSpace,
} from '../../kit/parts.ts';
import type { ScreenHelpers, State } from '../../kit/room.ts';
import { pictures } from '../../kit/small-markup.ts';
import { clockEntry, clockText, clockValue } from '../../kit/time/clock-display.ts';
import { sceneZone } from '../../kit/time/scene-clock.ts';
import type { CorrectionsForReview, EditedShow, ShowEdit, ShowEditing } from '../../records/show-answers.ts';
import { eventDetailsFields, followMidnight, readEventDetails } from './event-details-fields.ts';
import { reviewApproval } from './set-time-approval.ts';
import { correctionReviewMarkup } from './show-corrections.ts';

export type EventEditor = ReturnType<typeof createEventEditor>;

/**
 * Most pages show the published time only while a show has neither doors nor a start. So a new text there may change
 * nothing, and new doors may hide it.
 */
const checkStart = (form: HTMLFormElement): void => {
  // The cast asserts that the form holds an input with this data-clock-input name. If the details
  // fields stop rendering one, the first read of its value throws here.
  const clock = (name: string) => form.querySelector(`[data-clock-input="${name}"]`) as HTMLInputElement;
  // The browser keeps the value from the markup in defaultValue, so this tells what the member has
  // edited since the form was drawn. An untouched field counts as old even when it is filled.
  const isNew = ({ value, defaultValue }: HTMLInputElement) => value !== defaultValue;
  const time = form.elements.namedItem('time') as HTMLInputElement;
  const start = clock('showTime');
  const doors = clock('doorsTime');
  // An empty published time can contradict nothing, so both checks below are skipped.
  if (!time.value.trim()) return;
  // "8-11pm" begins at 8 PM.
  const [begins = ''] = time.value.split(/\s*(?:\bto\b|[-–—])\s*/i);
  // A published text that begins at the doors time only repeats the doors, so it is let through
  // without a start.
  const isDoors = clockEntry(begins) === clockFieldValue(doors);
  // With doors but no start, saving is refused only if this edit brought the clash about: the
  // published time is new, the start was just cleared, or doors were empty before. A show saved
  // long ago with doors at 7 PM and the text "8 PM" can still have its title corrected, because
  // none of the three holds.
  if (!start.value && doors.value && !isDoors && (isNew(time) || isNew(start) || !doors.defaultValue))
    throw new Error(
      'Enter “Show starts” too, or leave “Published time” empty: beside doors, most pages do not show the published time.',
    );
  // Here the start is the old one and only the published text has moved. With a start of 8 PM, "9
  // PM" is refused, while "8-11pm" passes because its beginning is the same time. If both fields
  // were edited, the member's choice stands, even when they differ.
  if (start.value && isNew(time) && !isNew(start) && clockEntry(begins) !== clockValue(start.value))
    throw new Error(
      `This show starts at ${start.value}. Change “Show starts” too, as pages show that time, or leave “Published time” empty.`,
    );
};

/**
 * Builds one editor whose parts share a single flyer preview. The page method draws the form,
 * changed and previewFlyer answer its events, the form object sends it, and stop must run when the
 * editor is left, as the preview's URL would otherwise keep the chosen file in memory.
 */
export const createEventEditor = (shell: ScreenHelpers) => {
  const { api, go, refresh, state, toast } = shell;
  const load = (id: string) => api<ShowEditing>(path`/events/${id}/edit`);

  /** The object URL of the chosen flyer's preview, while it is shown. */
  let preview = '';
  // An object URL holds its file until it is revoked. Calling this with no preview is harmless,
  // since revoking an empty string does nothing.
  const dropPreview = (): void => {
    URL.revokeObjectURL(preview);
    preview = '';
  };

  /** Shows a preview of the chosen flyer. An unsuitable file is removed from the field. */
  const previewFlyer = (input: HTMLInputElement): void => {
    // The old preview goes first, so that each way out of this method leaves at most one object
    // URL alive, and an empty preview means that no new file is shown.
    dropPreview();
    let [file] = input.files ?? [];
    if (file && !isAcceptedImage(file)) {
      emptyFileField(input);
      // From here on a refused file is treated like an empty field, which brings the saved flyer
      // back.
      file = undefined;
      toast(imageRefusal);
    }
    const image = input.form?.querySelector<HTMLImageElement>('[data-event-flyer-preview]');
    const status = input.form?.querySelector('[data-event-flyer-status]');
    // This return comes before an object URL is made, so none is left behind without an image to
    // show it.
    if (!image || !status) return;
    if (file) preview = URL.createObjectURL(file);
    // The new file wins over the saved flyer. With neither, the image is hidden and its src is
    // left alone, as assigning undefined would request an address of that name.
    const shown = preview || image.dataset.saved;
    image.hidden = !shown;
    if (shown) image.src = shown;
    status.textContent = file ? 'New flyer selected. Save show to apply it.' : '';
  };

  keepFocusOnPress('#event-edit-form button:not([type=button])');

  const form: Sending<unknown> = sending({
    lead: 'We couldn’t save that. Your changes are still here. ',
    // Ties an error to the start field by its wording. Both messages of checkStart contain “Show
    // starts” in curly quotes, so rewording them or changing the quotes breaks this link.
    fieldOf: (message) => (message.includes('“Show starts”') ? 'showTime' : undefined),
    async send(form, data) {
      const listed = form.elements.namedItem('time') as HTMLInputElement;
      // "7:30" is in the evening, as in the other fields. An unchanged text is no news.
      const newTime = listed.value === listed.defaultValue ? '' : clockEntry(listed.value);
      // Runs before the notice and before the image is read, so a refused time stops the save
      // without any upload.
      checkStart(form);
      const file = data.get('flyerFile') as File | null;
      // A file field left empty still yields a File, of size 0, so the size decides whether there
      // is a flyer to announce.
      const notice = file?.size ? uploadNotice('Uploading show flyer') : undefined;
      if (notice) form.querySelector('[name=flyerFile]')?.after(notice);
      try {
        const flyerUpload = await imageData(file);
        // Leaves out the file, which travels as flyerUpload instead. Where a name occurs more than
        // once, only its last value survives, so artistIds is read again below with getAll.
        const typed = Object.fromEntries([...data].filter(([, value]) => typeof value === 'string'));
        // Later entries win over earlier ones, so the order matters: the raw values come first and
        // the prepared ones replace them. The time is replaced only if newTime has a value. An
        // unchanged text, or one for which clockEntry gives nothing, goes out as textsOf read it.
        const edit: ShowEdit = {
          ...typed,
          ...textsOf(data, 'revision', 'title', 'date', 'time', 'timeZone', 'age', 'status', 'venueId'),
          ...(newTime && { time: clockText(newTime) }),
          ...textsOf(data, 'subtitle', 'description', 'url', 'annualSeries', 'reason'),
          ...readEventDetails(data, form),
          ...(flyerUpload && { flyerUpload }),
          keepEdits: data.has('keepEdits'),
          artistIds: data.getAll('artistIds') as string[],
          genres: csv(String(data.get('genres') ?? '')),
        };
        // The await keeps the upload notice in place until the answer arrives. Returning the bare
        // promise would run the finally block at once.
        return await api<EditedShow>(path`/events/${form.dataset.id ?? ''}/edit`, 'PUT', edit);
      } finally {
        notice?.remove();
      }
    },
    async saved({ event }: EditedShow, form) {
      toast('Show saved.', { success: true });
      const { id = '' } = form.dataset;
      try {
        // The show is already stored at this point, so a failed refresh must not keep the member
        // on the form. The finally block leaves in either case.
        await refresh();
      } finally {
        // The form still has the old revision, so open another page.
        goOn(form, isPublic(event) ? path`#/event/${id}` : path`#/staff-show/${id}/manage`, go);
      }
    },
    // Called when the show has changed on the server since the form was drawn. Drawing the fields
    // from a new load also brings the new revision, without which the next save would send the old
    // one again.
    async onConflict(form) {
      const newest = await load(form.dataset.id ?? '');
      // Noted before the fields are renewed, and matched by position afterwards. A fold that has
      // no counterpart in the old form starts closed.
      const open = [...form.querySelectorAll('details')].map((fold) => fold.open);
      renewFields(form, editorFields(state, newest));
      for (const [index, fold] of form.querySelectorAll('details').entries()) fold.open = open[index] ?? false;
      // The new markup shows the saved flyer, so the preview is worked out again from whatever the
      // file field now holds.
      previewFlyer(form.elements.namedItem('flyerFile') as HTMLInputElement);
    },
    // Hide the toast about set times: it would cover the reason for the refusal.
    failed: () => document.getElementById('toast')?.hidePopover(),
  });

  return {
    form,

    // Both requests run at once, and if either fails the page is not drawn. The id is written on
    // the form as data-id, from which sending, leaving and reloading after a conflict all read it.
    async page(id: string): Promise<Markup> {
      const [editing, { items }] = await Promise.all([
        load(id),
        api<CorrectionsForReview>(path`/events/${id}/correction-review`),
      ]);
      return workSpace(
        [
          deskHead({
            back: { href: path`#/event/${id}`, label: 'Back to Show' },
            eyebrow: 'authorized show editor',
            title: 'Edit Show',
          }),
          html`<form class="agency-form" id="event-edit-form" data-id="${id}">${editorFields(state, editing)}</form>`,
          correctionReviewMarkup(id, items),
        ],
        { width: 'form' },
      );
    },

    // Meant to run on each change in the form. The toast appears only when reviewApproval reports
    // something to review, and the failed hook above hides it again if a save is refused.
    changed(form: HTMLFormElement, field: EventTarget | null): void {
      if (field instanceof HTMLElement) followMidnight(form, field);
      if (reviewApproval(form, field))
        toast(
          'The set times were for the old date and lineup. Review them below and tick the box to publish them again.',
        );
    },

    previewFlyer,
    stop: dropPreview,
  };
};

/**
 * Decides whether a saved show opens on its public page or its staff page. The visibility counts
 * only when publication is null or missing: a published show with publication "public" and
 * visibility "private" is public here, while one with only visibility "draft" is not.
 */
const isPublic = (event: EditedShow['event']): boolean =>
  Boolean(event.published) &&
  !['draft', 'private'].includes(event.publication ?? event.visibility ?? '') &&
  event.private !== true;

/* ---- The form ---- */

/** Adds the show's own entry if the catalogue has no page for it: saving would lose it otherwise. */
const withOwn = (listed: readonly Choice[], own: readonly Choice[]): Choice[] => [
  ...listed,
  ...own.filter(({ value }) => !listed.some((known) => known.value === value)),
];

/**
 * The empty default covers a catalogue that has not been loaded, for which the callers pass
 * undefined.
 */
const choices = (records: readonly { id: string; name: string }[] = []): Choice[] =>
  records.map(({ id, name }) => ({ value: id, label: name }));

/**
 * Draws the fields both for a first visit and after a conflict, so anything that must survive or
 * be renewed then belongs in here and not in the page method.
 */
const editorFields = (state: State, { event, revision, canManage }: ShowEditing): Markup => {
  const { id, artistIds = [], lineup = [], venueId = '', venue, flyer, genres = [] } = event;
  // A band that is missing from the lineup is labelled with its id, so it can still be seen and
  // unticked.
  const nameOf = (band: string) => lineup.find(({ id }) => id === band)?.name ?? band;
  // With a catalogue of bands a and b, and a show with b and c, the choices are a, b and c: b
  // keeps its catalogue name and c takes its name from the lineup.
  const bands = withOwn(
    choices(state.catalogue?.artists),
    choices(artistIds.map((band) => ({ id: band, name: nameOf(band) }))),
  );
  const venues = withOwn(
    choices(state.catalogue?.venues),
    venueId ? [{ value: venueId, label: venue || venueId }] : [],
  );
  // Managers are not offered a cancellation here, as they get a link to the page for it. A show
  // that is already cancelled keeps the option, since the select could not show its present status
  // otherwise.
  const statuses =
    canManage && event.status !== 'cancelled'
      ? ['available', 'unavailable']
      : ['available', 'cancelled', 'unavailable'];
  const listing = [
    wide(input('title', 'Show title', event.title, 'text', html`required maxlength="140"`)),
    input('date', 'Date', event.date, 'date', html`required`),
    input('time', 'Published time', event.time),
    input('timeZone', 'Event time zone', event.timeZone || sceneZone, 'text', html`required maxlength="80"`),
    input('age', 'Age policy', event.age),
    selectField(
      'status',
      'Ticket availability / cancellation',
      statuses.map((status) => [status, status] as const),
      event.status,
    ),
  ];
  // The empty venue choice is sent as an empty venueId, which is how a show is set to have no
  // confirmed venue.
  const bill = [
    wide(select('venueId', 'Venue', [{ value: '', label: 'not confirmed' }, ...venues], venueId)),
    choiceField('artistIds', 'Bands on this bill', bands, { selected: artistIds }),
    area('subtitle', 'Lineup / support text', event.subtitle, html`maxlength="500" rows="2"`),
    formattedField('description', 'Show description / bio', event.description, html`maxlength="15000" rows="9"`),
    input('genres', 'Genres / comma separated', genres.join(', ')),
    input('url', 'Ticket page', event.url, 'url'),
    input('annualSeries', 'Annual series / optional', event.annualSeries),
  ];
  // previewFlyer finds the image and status line by these data attributes. It reads data-saved to
  // restore the stored flyer when a new choice is refused or cleared, because src has been
  // overwritten by then.
  const flyerFields = html`<div class="cluster">
    <img data-event-flyer-preview alt="Show flyer preview" width="112" ${flyer?.src ? html`src="${flyer.src}" data-saved="${flyer.src}"` : html`hidden`}>
    ${stack(
      [
        fileLine('flyerFile', labelWithNote(flyer?.src ? 'Replace flyer / optional' : 'Add flyer / optional'), {
          accept: pictures,
          hint: 'JPEG, PNG or WebP, up to 12 MB. The full image is fitted without cropping and optimized when saved. Replacing it also updates the show sticker.',
        }),
        statusLine('', { attributes: html`data-event-flyer-status` }),
      ],
      { gap: 'tight' },
    )}</div>`;
  // The hidden revision tells the server which state of the show was edited. keepEdits starts
  // ticked; a browser leaves an unticked box out of the form data, so send only asks whether the
  // name is there.
  return html`<input type="hidden" name="revision" value="${revision}">
    ${panel(event.title, [
      formGrid(listing, { columns: 3 }),
      canManage && linkButton(path`#/staff-show/${id}/manage`, 'Cancel or delete in Crew HQ', { kind: 'text' }),
    ])}
    ${panel('Show flyer', flyerFields)}
    ${panel('', formGrid(bill, { columns: 3 }))}
    ${eventDetailsFields(
      event,
      bands.map(({ value, label }) => ({ id: String(value), name: label })),
    )}
    ${panel('', [
      hinted(
        checked('keepEdits', 'Keep my changed fields when Ticket Tailor / Notion syncs', true),
        'Unchanged details keep syncing. A replacement flyer is protected with your other changes. Uncheck to let future syncs replace your manual edits.',
      ),
      area('reason', 'Change note / required when correcting imported details', '', html`maxlength="1000" rows="2"`),
    ])}
    ${errorLine()}${actionBar(submitButton('Save show'))}`;
};
