/** The contacts screen: its search, the band panels that load when a row opens, and the saving of overrides. */
import { messageOf, path } from '../../kit/answers.ts';
import { sending } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { entriesOf } from '../../kit/forms/path-form.ts';
import { drawBeside } from '../../kit/forms/unplaced-typing.ts';
import { built, fill, type Markup } from '../../kit/markup.ts';
import { errorLine, statusLine } from '../../kit/parts.ts';
import { redraw } from '../../kit/redraw.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type { BandBookingFacts, BookingDirectoryView } from '../../records/contact-records.ts';
import type { RosterArtist } from '../../records/roster-records.ts';
import { filterBookingDirectory } from '../shared/booking-picker.ts';
import { all } from '../shared/picker-parts.ts';
import { contactsPage, type DirectoryFilter, rosterRow } from './contacts-page.ts';

/**
 * Must match the attribute that `rosterPanel` sets. `mount` finds the section through it, and
 * `narrowRoster` hands the same element to the filter.
 */
const rosterHook = '[data-artist-sort-scope="directory"]';

const bandPath = (band: string): string => path`/workspace/agency/directory/band/${band}`;

/**
 * Works from the slot itself or from anything inside it, such as the edit form. Outside a slot the
 * result is an empty string.
 */
const bandOf = (element: Element): string =>
  element.closest<HTMLElement>('[data-booking-band]')?.dataset.bookingBand ?? '';

const searchField = (section: Element) => section.querySelector<HTMLInputElement>('[data-agency-search] [name=q]');

/**
 * Hides or shows rows for the current search text without a request. It runs on mounting, on
 * typing and after a row has changed. The search field is optional, because the page for a single
 * band has none.
 */
const narrowRoster = (section: Element): void =>
  filterBookingDirectory(section.querySelector(rosterHook), searchField(section)?.value);

/** Updates a row in place, so that it stays open and where it is. */
const updateRow = (section: Element, { artist, reliability }: BandBookingFacts): void => {
  // Compares ids in code instead of building a selector, so an id needs no escaping. A band
  // without a row on this page, for instance one opened through a contact, is simply skipped.
  const row = all(section, '[data-roster-option]').find(({ dataset }) => dataset.id === artist.id);
  if (!row) return;
  const before: RosterArtist = JSON.parse(row.dataset.rosterOption ?? '');
  // The names differ between the two records. The roster's `local` is the artist's `localBand`,
  // while the roster's `listeners` is the artist's `local` count. Null counts become undefined,
  // and JSON then leaves them out, so a cleared pull also disappears from `data-roster-option`
  // instead of keeping its earlier value from `before`.
  const { name, hometown, genres, inactive, localBand, pull, local } = artist;
  const next = built(
    rosterRow({
      ...before,
      name,
      hometown,
      genres,
      inactive,
      local: localBand,
      pull: pull ?? undefined,
      listeners: local ?? undefined,
      reliability: reliability ?? undefined,
    }),
  ).firstElementChild as HTMLElement;
  // Copying the dataset adds and replaces attributes but removes none. The mark of a focused band
  // therefore stays, though the new row lacks it. The inactive mark has to be able to go away, so
  // the next line toggles it separately.
  Object.assign(row.dataset, next.dataset);
  row.toggleAttribute('data-roster-inactive', inactive);
  // Only the contents of the summary are exchanged. Replacing the whole row would discard the
  // panel below it together with its folds and any unsaved typing.
  row.firstElementChild?.replaceChildren(...(next.firstElementChild as Element).childNodes);
  // Search again: a renamed band must stay visible, even if it was found by its old name.
  const search = searchField(section);
  if (search?.value === before.name) search.value = name;
  narrowRoster(section);
};

/**
 * Keeps the state that outlives a single drawing: whose visit it was, the last search, the mounted
 * section and the panels already loaded. `page` builds markup from it, `mount` connects the drawn
 * section, and `loadBand` refreshes both the section and the stored panels.
 */
export const createContactsUI = (shell: ScreenHelpers) => {
  let member = '';
  let filter: DirectoryFilter = { q: '' };
  let shown: { section: HTMLElement; hash: string } | undefined;
  /** By band, until the page is left. */
  const panels = new Map<string, Markup>();

  /** Loads a band's panel. It may be open in the band's row and with each of its contacts; all of them are updated. */
  const loadBand = async (band: string): Promise<void> => {
    // Remembered before the wait, because `shown` may point to another section by the time the
    // answer arrives. If this section has left the page, the answer is dropped before it reaches
    // `panels`, so a late reply can't refill a map that was cleared in the meantime.
    const section = shown?.section;
    const [facts, { bandBookingPanel, bindBandGrowth }] = await Promise.all([
      shell.api<BandBookingFacts>(`${bandPath(band)}?${new URLSearchParams({ date: filter.date ?? '' })}`),
      import('./band-panel.ts'),
    ]);
    if (!section?.isConnected) return;
    const panel = bandBookingPanel(facts);
    // Stored so that the next drawing of the page can place this panel at once through
    // `contactsPage`.
    panels.set(band, panel);
    bindBandGrowth(section);
    // Only slots marked by `openSlot` are touched. Closed slots of the same band stay empty until
    // they are opened.
    for (const slot of all(section, '[data-loaded]').filter((slot) => bandOf(slot) === band)) {
      // The chart is drawn again for new facts. Folds and typing stay.
      slot.querySelector('[data-band-growth]')?.remove();
      redraw(slot, panel);
    }
    updateRow(section, facts);
  };

  // Runs on every toggle in the section, including folds inside a panel and folds being closed.
  // The selector sorts these out: the fold must be open, and an unloaded slot must sit exactly two
  // levels below it.
  const openSlot = async (fold: Element): Promise<void> => {
    const slot = fold.querySelector<HTMLElement>(':scope[open] > * > [data-booking-band]:not([data-loaded])');
    if (!slot) return;
    const isDrawn = slot.querySelector('.band-booking-panel');
    // The mark has to be set before loading, since `loadBand` fills marked slots only. It also
    // keeps a second toggle from starting another request while the first one runs.
    slot.toggleAttribute('data-loaded', true);
    if (!isDrawn) fill(slot, statusLine('Loading booking details…'));
    try {
      await loadBand(bandOf(slot));
    } catch (failure) {
      // Without the mark, closing and opening the fold tries again. A panel that was already drawn
      // stays readable and the failure goes to a toast; an empty slot shows the error itself.
      slot.removeAttribute('data-loaded');
      if (isDrawn) shell.toast(messageOf(failure));
      else fill(slot, errorLine(messageOf(failure)));
    }
  };

  return {
    async page(visit: Visit, band?: string): Promise<Markup> {
      // Another member must not inherit the search or the loaded panels, so both are compared with
      // the previous actor before `member` is overwritten. Panels are also dropped once the
      // section is gone or the address has changed.
      if (member !== visit.actor) filter = { q: '' };
      if (member !== visit.actor || !shown?.section.isConnected || shown.hash !== visit.hash) panels.clear();
      member = visit.actor;
      // With a band in the address only the date is sent along, because a leftover search text
      // could exclude that very band. Otherwise the whole filter is sent.
      const query = new URLSearchParams(band ? { band, ...(filter.date && { date: filter.date }) } : { ...filter });
      const view = await visit.fresh(shell.api<BookingDirectoryView>(`/workspace/agency/directory?${query}`));
      return contactsPage(view, filter, panels);
    },

    mount(root: HTMLElement): void {
      const section = root.querySelector(rosterHook)?.closest<HTMLElement>('.agency-space');
      // A second call for the same section does nothing; otherwise each redraw would add the
      // listeners again.
      if (!section || section === shown?.section) return;
      shown = { section, hash: location.hash };
      // `toggle` events don't bubble, so one listener on the section hears them only in the
      // capture phase, which is what the last argument asks for.
      section.addEventListener('toggle', ({ target }) => openSlot(target as Element), true);
      searchField(section)?.addEventListener('input', () => narrowRoster(section));
      narrowRoster(section);
      // Folds that are drawn open, such as the focused band, are loaded here without waiting for
      // someone to open them. The `data-loaded` mark keeps a later toggle from loading them twice.
      for (const fold of all(section, 'details[open]')) openSlot(fold);
    },

    async search(data: FormData): Promise<void> {
      const before = filter;
      // A new search starts at the first page. The filter is set before drawing, because `page`
      // reads it when it builds the request.
      filter = { ...textsOf(data, 'q', 'date'), page: '1' };
      // With a focused band the address names that band, and drawing again would keep it first.
      // Going to the plain directory shows the results of the new search instead.
      if (shown?.section.querySelector('[data-focused-roster-band]')) return shell.go('#/work/directory');
      const forms = shown?.section.querySelectorAll('form') ?? [];
      // Restore the old filter after a refusal: an invalid date would make the page fail on every visit.
      if ((await drawBeside(forms, () => shell.render({ again: 'read' }))) === false) filter = before;
    },

    override: sending({
      // An unchecked box is absent from form data, so `inactive` can't be read from the entries
      // alone. The hidden `previousInactive` shows that the box was offered; only then are both
      // sent, as real booleans. An unticked box on an inactive band gives false and true. They
      // come after the entries so that they replace the texts of the same names.
      async send(form: HTMLFormElement, data: FormData, requestId: string): Promise<string> {
        const band = bandOf(form);
        await shell.api(bandPath(band), 'POST', {
          action: 'save',
          ...entriesOf(data),
          ...(data.has('previousInactive') && {
            inactive: data.has('inactive'),
            previousInactive: data.get('previousInactive') === 'true',
          }),
          requestId,
        });
        return band;
      },
      // Loads the band again instead of trusting the typed values, since blank fields fall back to
      // roster or calculated figures that only the server's answer contains.
      async saved(band) {
        await loadBand(band);
        shell.toast('Roster entry saved.');
      },
      // A conflict means that the form was based on older facts, so the current ones are loaded
      // into the panel.
      onConflict: (form) => loadBand(bandOf(form)),
    }),
  };
};

export type ContactsUI = ReturnType<typeof createContactsUI>;
