/** Posting and editing open work. */
import { path } from '../../kit/answers.ts';
import { clearInvalid } from '../../kit/forms/field-messages.ts';
import { goOn, sending } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { fill } from '../../kit/markup.ts';
import { errorLine } from '../../kit/parts.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type {
  CrewOpportunity,
  OpportunityEdit,
  OpportunityOptions,
  OpportunityTexts,
} from '../../records/open-work-records.ts';
import type { StaffedShow } from '../../records/shift-records.ts';
import { foldAskedFor, sayWhatIsMissing } from '../shared/long-form.ts';
import { readVolunteerPreparation } from './brief-fields.ts';
import { editorPage, noShowsPage, pickedShow, showButtons } from './editor-page.ts';
import { searchAfterPause, typeInto, working } from './frame.ts';
import { questionsFrom } from './questions.ts';

const root = '/workspace/opportunities';

const resultsOf = (form: HTMLFormElement) => form.querySelector('[data-show-results]') as HTMLElement;

export const createOpportunityEditor = (shell: ScreenHelpers) => {
  const { api } = shell;
  // Undefined while creating. It decides between POST and PUT, and supplies the revision and the
  // earlier questions to `editOf`.
  let work: CrewOpportunity | undefined;
  // The shows behind the buttons now on the page, which is where `pickShow` looks up the pressed
  // one.
  let shows: StaffedShow[] = [];

  const search = searchAfterPause(
    (text) => api<OpportunityOptions>(root + path`/options?q=${text}`),
    (found, form) => {
      // Replaced together with the buttons; with the old list, pressing a new result would find no
      // show and do nothing.
      shows = found.shows;
      fill(resultsOf(form), showButtons(shows));
    },
    (message, form) => fill(resultsOf(form), errorLine(message)),
  );

  // The order counts: the spread gives the plain texts, and the properties after it overwrite what
  // it gets wrong. For a repeated name `Object.fromEntries` keeps only the last value, so with two
  // skills ticked just the second would remain; hence `getAll`. Unticked boxes are absent from the
  // data, hence `has`.
  const editOf = (data: FormData, requestId: string): OpportunityEdit => ({
    ...(Object.fromEntries(data) as OpportunityTexts),
    simpleVolunteerConfirmed: data.has('simpleVolunteerConfirmed'),
    cashDuties: data.has('cashDuties'),
    securityDuties: data.has('securityDuties'),
    waitlist: data.has('waitlist'),
    preparation: readVolunteerPreparation(data),
    qualifications: data.getAll('qualifications').map(String),
    invitees: data.getAll('invitees').map(String),
    questions: questionsFrom(
      String(data.get('questions')),
      work?.questions,
      work?.applications?.flatMap(({ answers }) => Object.keys(answers)),
    ),
    revision: work?.revision ?? 0,
    requestId,
  });

  return {
    async page(visit: Visit, opportunity?: string) {
      const { query, actor } = visit;
      const [options, edited] = await visit.fresh(
        Promise.all([
          api<OpportunityOptions>(`${root}/options`),
          opportunity ? api<CrewOpportunity>(root + path`/${opportunity}`) : undefined,
        ]),
      );
      // Both checks come before `work` and `shows` are replaced, so a refused page leaves the
      // editor's state as it was.
      if (edited && !edited.manager) throw new Error('Show assignment access is required to edit this opportunity.');
      if (!edited && !options.shows.length) return noShowsPage();
      work = edited;
      shows = options.shows;
      const role = query.get('role') ?? '';
      // The role comes from the address, so it is used only if the options list it as their own
      // key. `hasOwn` also keeps out inherited names such as `constructor`.
      return editorPage({ work, options, actor, role: Object.hasOwn(options.roles, role) ? role : 'other' });
    },

    /** Updates the list of missing fields. */
    follow(within: HTMLElement): void {
      const form = within.closest('form') as HTMLFormElement;
      const show = form.elements.namedItem('eventId') as HTMLInputElement;
      const sought = form.elements.namedItem('showSearch') as HTMLInputElement | null;
      sought?.setCustomValidity(show.value ? '' : 'Choose a show from the list.');
      // With no show chosen, the search field is named as missing even if it holds text, because
      // only `eventId` says whether a show was picked. When editing there is no search field, and
      // nothing is added.
      sayWhatIsMissing(form, sought && !show.value ? [sought] : []);
    },

    searchShows(field: HTMLElement): void {
      // The text no longer matches the chosen show, so clear the choice.
      typeInto(field.closest('form') as HTMLFormElement, { eventId: '' });
      search(field);
    },

    pickShow(pressed: HTMLElement): void {
      const form = pressed.closest('form') as HTMLFormElement;
      const show = shows.find(({ id }) => id === pressed.dataset.pickShow);
      if (!show) return;
      const { id, title, date, timeZone, venue, leadId } = show;
      // Fills in what the show already determines. A show without a lead gets the signed-in member
      // as the work contact.
      typeInto(form, { eventId: id, date, timeZone, location: venue, contactId: leadId || shell.userId() });
      // Set the value without an `input` event, which would start another search.
      const box = form.elements.namedItem('showSearch') as HTMLInputElement;
      box.value = title;
      box.dispatchEvent(new Event('change', { bubbles: true }));
      clearInvalid(box);
      fill(resultsOf(form), pickedShow(show));
      // Comes after `eventId` is set, so that it clears the message asking for a show.
      this.follow(form);
      form.querySelector<HTMLElement>('[name=title]')?.focus();
    },

    save: sending({
      // Finds the field that a server message is about. Messages about a repeated clock are tried
      // first; then one that starts with “The expected end” goes to `out`, and the others get no
      // field.
      fieldOf: (message) =>
        foldAskedFor(message, 'responseFold') ?? (message.startsWith('The expected end') ? 'out' : undefined),
      send: (form, data, requestId) =>
        working(form, () =>
          api<{ id: string }>(work ? root + path`/${work.id}` : root, work ? 'PUT' : 'POST', editOf(data, requestId)),
        ),
      beside: () => [work?.id, work?.revision],
      // The id comes from the answer, since new work has none before it is saved.
      saved: ({ id }, form) => goOn(form, path`#/work/opportunities/${id}`, shell.go),
      elsewhere: 'Open work saved.',
      // Only for new work. The link searches the member's own list by the text in the search
      // field, which is the show's title once a show has been picked.
      listedIn(form) {
        const { showSearch } = textsOf(new FormData(form), 'showSearch');
        return work ? undefined : ['your opportunities', path`#/work/opportunities?view=manage&q=${showSearch}`];
      },
      onConflict: 'drawn',
    }),
  };
};

export type OpportunityEditor = ReturnType<typeof createOpportunityEditor>;
