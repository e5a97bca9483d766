/** Posting and editing open work. */
import { path } from '../../kit/answers.ts';
import { sendPress } from '../../kit/forms/after-write.ts';
import { setClockField } from '../../kit/forms/clock-fields.ts';
import { clearInvalid } from '../../kit/forms/field-messages.ts';
import { goOn, sending } from '../../kit/forms/form-sender.ts';
import { fill } from '../../kit/markup.ts';
import { errorLine } from '../../kit/parts.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { isAdministrator } from '../../kit/session.ts';
import type {
  CrewOpportunity,
  OpportunityEdit,
  OpportunityOptions,
  OpportunityTexts,
} from '../../records/open-work-records.ts';
import type { StaffedShow } from '../../records/shift-records.ts';
import { sayWhatStands } from '../shared/long-form.ts';
import { movedTerms, type UsualTerms, usualTerms } from '../shared/usual-terms.ts';
import { isBriefed, knownBrief, missingInBrief, readVolunteerPreparation } from './brief-fields.ts';
import { editorPage, noShowsPage, pickedShow, showButtons } from './editor-page.ts';
import { searchAfterPause, typeInto, working } from './frame.ts';
import { questionsFrom } from './questions.ts';

const root = '/workspace/opportunities';

/** What somebody is asked to be. */
const calledFor = (role: string, name?: string) => (role === 'other' ? 'Helper' : name);

const resultsOf = (form: HTMLFormElement) => form.querySelector('[data-show-results]') as HTMLElement;

export const createOpportunityEditor = (shell: ScreenHelpers) => {
  const { api } = shell;
  let work: CrewOpportunity | undefined;
  let shows: StaffedShow[] = [];
  /** What the form has been filled with for the role that it was opened for. */
  let usualFor: UsualTerms;
  /** What it has been filled with from its show. */
  let knownOf: ReturnType<typeof knownBrief>;

  const search = searchAfterPause(
    (text) => api<OpportunityOptions>(root + path`/options?q=${text}`),
    (found, form) => {
      shows = found.shows;
      fill(resultsOf(form), showButtons(shows));
    },
    (message, form) => fill(resultsOf(form), errorLine(message)),
  );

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
      const named = opportunity ? '' : query.get('show');
      const [options, edited] = await visit.fresh(
        Promise.all([
          api<OpportunityOptions>(root + (named ? path`/options?show=${named}` : '/options')),
          opportunity ? api<CrewOpportunity>(root + path`/${opportunity}`) : undefined,
        ]),
      );
      if (edited && !edited.manager) throw new Error('Show assignment access is required to edit this opportunity.');
      if (!edited && !options.shows.length) return noShowsPage();
      work = edited;
      shows = options.shows;
      const asked = query.get('role') ?? '';
      const role = Object.hasOwn(options.roles, asked) ? asked : 'other';
      const show = edited ? undefined : shows.find(({ id }) => id === named);
      usualFor = usualTerms(show, role, calledFor(role, options.roles[role]));
      knownOf = knownBrief(show);
      return editorPage({
        work,
        options,
        actor,
        isAdministrator: isAdministrator(shell.state.session),
        state: query.get('state') === 'published' ? 'published' : undefined,
        role,
        show,
        usual: usualFor,
      });
    },

    /** What the folds hold, and what is missing for the state that is chosen. */
    follow(within: HTMLElement): void {
      const form = within.closest('form') as HTMLFormElement;
      const field = (name: string) => form.elements.namedItem(name) as HTMLInputElement;
      const brief = missingInBrief(form);
      const isPublished = field('state').value === 'published';
      for (const fact of form.querySelectorAll<HTMLInputElement>('[name^="prep:"]'))
        fact.setCustomValidity(isPublished && brief.includes(fact) ? 'Needed before this work can be published.' : '');
      const says = form.querySelector('[data-brief-says]') as HTMLElement;
      if (!field('prepEnabled').checked) says.textContent = 'Not used';
      else says.textContent = brief.length ? `${brief.length} facts missing before it can be published` : 'Complete';
      const isShowMissing = !field('eventId').value;
      field('showSearch')?.setCustomValidity(isShowMissing ? 'Choose a show from the list.' : '');
      sayWhatStands(form, [
        ...(isShowMissing ? [field('showSearch') ?? field('eventId')] : []),
        ...(isPublished ? brief : []),
      ]);
    },

    /** What was filled in for one role gives way to what is usual for another, unless somebody changed it. */
    changeRole(field: HTMLElement): void {
      if (work) return;
      const role = field as HTMLSelectElement;
      const form = role.form as HTMLFormElement;
      const valueIn = (name: string) => (form.elements.namedItem(name) as HTMLInputElement).value;
      const show = shows.find(({ id }) => id === valueIn('eventId'));
      const after = usualTerms(show, role.value, calledFor(role.value, role.selectedOptions[0]?.label));
      const moved = movedTerms(usualFor, after, {
        title: valueIn('title'),
        call: valueIn('call'),
        out: valueIn('out'),
        deadline: valueIn('responseDeadlineLocal'),
      });
      usualFor = after;
      for (const name of ['call', 'out'] as const) {
        const shown = form.querySelector<HTMLInputElement>(`[data-clock-input=${name}]`);
        if (shown && moved[name] !== undefined) setClockField(shown, moved[name]);
      }
      typeInto(form, {
        ...(moved.title !== undefined && { title: moved.title }),
        ...(moved.deadline !== undefined && { responseDeadlineLocal: moved.deadline }),
      });
      this.follow(form);
    },

    /** The brief is written for volunteers; of other work it is asked only when somebody has begun it. */
    suitBrief(field: HTMLElement): void {
      const form = field.closest('form') as HTMLFormElement;
      const chosen = (name: string) => (form.elements.namedItem(name) as HTMLSelectElement).value;
      const isWanted = isBriefed(chosen('role')) && chosen('compensation') !== 'paid';
      const isBegun = [...form.querySelectorAll<HTMLInputElement>('textarea[name^="prep:"]')].some(
        (area) => area.value,
      );
      const brief = form.elements.namedItem('prepEnabled') as HTMLInputElement;
      if (!isBegun && brief.checked !== isWanted) brief.click();
    },

    /** Paid terms are for an administrator to publish, and nobody should learn that from a refusal. */
    holdPaidDraft(field: HTMLElement): void {
      const form = field.closest('form') as HTMLFormElement;
      const state = form.elements.namedItem('state') as HTMLSelectElement;
      const isPaid = (form.elements.namedItem('compensation') as HTMLSelectElement).value !== 'unpaid';
      const published = state.querySelector<HTMLOptionElement>('[value=published]');
      if (!published || work?.state === 'published') return;
      published.disabled = isPaid;
      if (isPaid && state.value === 'published') {
        state.value = 'draft';
        state.dataset.waits = '';
      } else if (!isPaid && 'waits' in state.dataset) {
        state.value = 'published';
        delete state.dataset.waits;
      }
      this.follow(form);
    },

    searchShows(field: HTMLElement): void {
      // A show that was picked no longer is what the box says.
      typeInto(field.closest('form') as HTMLFormElement, { eventId: '' });
      search(field);
    },

    pickShow(pressed: HTMLElement): void {
      const form = pressed.closest('form') as HTMLFormElement;
      const show = shows.find(({ id }) => id === pressed.dataset.pickShow);
      if (!show) return;
      const { id, title, date, timeZone, venue, leadId } = show;
      typeInto(form, { eventId: id, date, timeZone, location: venue, contactId: leadId || shell.userId() });
      // Set without a word, or it would search again.
      const box = form.elements.namedItem('showSearch') as HTMLInputElement;
      box.value = title;
      clearInvalid(box);
      fill(resultsOf(form), pickedShow(show));
      const valueIn = (name: string) => (form.elements.namedItem(name) as HTMLInputElement).value;
      const after = knownBrief(show);
      const held = { ...after, agePolicy: valueIn('prep:agePolicy'), accessibility: valueIn('prep:accessibility') };
      const moved = movedTerms<Record<string, string>>(knownOf, after, held);
      typeInto(form, Object.fromEntries(Object.entries(moved).map(([name, value]) => [`prep:${name}`, value ?? ''])));
      knownOf = after;
      this.changeRole(form.elements.namedItem('role') as HTMLElement);
      form.querySelector<HTMLElement>('[name=title]')?.focus();
    },

    /** Publishes a draft as whoever pressed has read it: with all that its form holds, and the other state. */
    publish: (button: HTMLElement) =>
      sendPress(button, shell, {
        message: 'Published.',
        success: true,
        async send(requestId) {
          const { publishWork = '', revision } = button.dataset;
          const route = root + path`/${publishWork}`;
          const [options, draft] = await Promise.all([
            api<OpportunityOptions>(`${root}/options`),
            api<CrewOpportunity>(route),
          ]);
          work = draft;
          const unseen = document.createElement('div');
          const editing = { work, options, actor: shell.userId(), isAdministrator: true, role: work.terms.role };
          fill(unseen, editorPage({ ...editing, state: 'published', usual: usualTerms(undefined, null) }));
          const edit = editOf(new FormData(unseen.querySelector('form') as HTMLFormElement), requestId);
          return api(route, 'PUT', { ...edit, revision: Number(revision) } satisfies OpportunityEdit);
        },
      }),

    save: sending({
      fieldOf: (message) => (message.startsWith('The expected end') ? 'out' : undefined),
      send: (form, data, requestId) =>
        working(form, () =>
          api<{ id: string }>(work ? root + path`/${work.id}` : root, work ? 'PUT' : 'POST', editOf(data, requestId)),
        ),
      beside: () => [work?.id, work?.revision],
      saved: ({ id }, form) => goOn(form, path`#/work/opportunities/${id}`, shell.go),
      elsewhere: 'Open work saved.',
      latest: 'drawn',
    }),
  };
};

export type OpportunityEditor = ReturnType<typeof createOpportunityEditor>;
