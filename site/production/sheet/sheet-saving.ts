/** Saving the Show Sheet. */
import { path } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { sending } from '../../kit/forms/form-sender.ts';
import { forgetTyping } from '../../kit/forms/typing.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { GuidedView } from '../../records/production-records.ts';
import type { ShowSheet, ShowSheetEdit } from '../../records/show-sheet-records.ts';
import { drawLatestWithoutSettled } from './settled-fields.ts';

/** State that the page and its save share. */
export interface SheetAtWork {
  shown?: GuidedView | undefined;
}

/** The form's values that differ from the sheet it was drawn from. */
const sheetEdits = (form: HTMLFormElement, facts: ShowSheet): ShowSheetEdit['fields'] => {
  const sneakPeek = form.querySelector<HTMLInputElement>('[name="sneakPeek"]');
  const said = { ...Object.fromEntries(new FormData(form)), ...(sneakPeek && { sneakPeek: sneakPeek.checked }) };
  return Object.fromEntries(
    Object.entries(said).filter(([name, value]) => name in facts && value !== facts[name as keyof ShowSheet]),
  );
};

const venueOf = (form: HTMLFormElement): string =>
  (form.elements.namedItem('venueId') as HTMLSelectElement).selectedOptions[0]?.text ?? '';

const hasEdits = (form: HTMLFormElement, view: GuidedView): boolean =>
  Object.keys(sheetEdits(form, view.guide.sheetFacts)).length > 0;

/** Edits that were typed back to the saved values do not count as unsaved. */
export const followSheet = (form: HTMLFormElement, view: GuidedView): void => {
  if (form.matches(':valid') && !hasEdits(form, view)) forgetTyping(form);
};

/** Finds the field that a refusal is about. The first match counts. */
const refusedFields: [words: RegExp, field: string][] = [
  [/ticket (?:link|page)/i, 'url'],
  [/livestream link/i, 'livestreamUrl'],
  [/real date|check the year|date has passed/i, 'date'],
];

export const sheetForm = (shell: ScreenHelpers, sheet: SheetAtWork) =>
  sending({
    async send(form, data) {
      const { event, project, guide } = sheet.shown as GuidedView;
      const fields = sheetEdits(form, guide.sheetFacts);
      const { unlistedVenue } = form.dataset;
      delete form.dataset.unlistedVenue;
      // The picker shows the earlier venue again, so say once that the typed one will not be saved.
      if (unlistedVenue) throw new Error(`No venues match “${unlistedVenue}”. Save again to keep “${venueOf(form)}”.`);
      const requestDate = data.get('intent') === 'request-date';
      if (!requestDate && !Object.keys(fields).length) return '';
      const { listingRevision } = guide.sheetFacts;
      const edit: ShowSheetEdit = { revision: project.revision, listingRevision, fields, requestDate };
      await shell.api(path`/workspace/shows/${event.id}/guide/sheet`, 'PUT', edit);
      // If the page cannot be refreshed, the next edit is still compared with the saved values.
      Object.assign(guide.sheetFacts, fields);
      if (requestDate) return 'Date approval requested.';
      const isWithdrawn = fields.url === '' && guide.homepageTicket.mode === 'listing' && !fields.sneakPeek;
      return `Show Sheet saved.${isWithdrawn ? ' Without a ticket link, this show is no longer public.' : ''}`;
    },
    async saved(message) {
      if (message) await drawAfterWrite(shell, { message, success: true });
    },
    onConflict: (form) => drawLatestWithoutSettled(form, shell),
    fieldOf: (message) => refusedFields.find(([words]) => words.test(message))?.[1],
  });
