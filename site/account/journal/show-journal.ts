/** A member's private journal of the shows they went to. */
import { stickerArtMarkup } from '../../book/shared/sticker-art.ts';
import { path } from '../../kit/answers.ts';
import { keepFocusOnPress } from '../../kit/forms/disabling.ts';
import { selectField } from '../../kit/forms/form-controls.ts';
import { mayDropTyping } from '../../kit/forms/typing.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { animateOnce } from '../../kit/page/motion.ts';
import { headForm } from '../../kit/parts/head-form.ts';
import { fold, foldList } from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { date, empty } from '../../kit/small-markup.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { counted } from '../../kit/words.ts';
import type { JournalView, MemoryShow, ShowMemory } from '../../records/journal-records.ts';
import { audienceLabel } from '../shared/sharing-copy.ts';
import { memoryForm, tellSharing, unsavedMemories, unsavedQuestion } from './memory-form.ts';
import './show-journal.css';

/**
 * An empty string means no restriction. The keys are also the names of the four selects, and the
 * filter method uses a select's name as a key here, so both must change together.
 */
interface Filters {
  year: string;
  venue: string;
  band: string;
  genre: string;
}

/**
 * Shared as the starting value and never changed in place: choosing a filter builds a new object.
 */
const noFilters: Filters = { year: '', venue: '', band: '', genre: '' };
const entriesShown = 5;
const stripLength = 18;

/**
 * Takes the first four characters, so "2026-09-02" gives "2026". An entry without an event gives
 * an empty string, which callers treat as having no year.
 */
const yearOf = ({ event }: ShowMemory): string => event?.date.slice(0, 4) ?? '';
/**
 * The same key fills the venue options and is compared when filtering. The id comes before the
 * name, so two venues that share a name but have different ids remain separate choices.
 */
const venueOf = ({ venueId, venue }: MemoryShow): string => venueId || venue || '';
/** Whether a show has a page. Remembered shows were never listed, and archived ones no longer are. */
const isListed = ({ id, archivedOccurrence }: MemoryShow): boolean => !id.startsWith('memory-') && !archivedOccurrence;
const distinct = <Item>(items: readonly Item[]): Item[] => [...new Set(items)];

/**
 * All chosen filters must hold together. An entry without an event passes only while all four are
 * empty, since any chosen value needs something from the event.
 */
const matches =
  ({ year, venue, band, genre }: Filters) =>
  ({ event }: ShowMemory): boolean =>
    (!year || Boolean(event?.date.startsWith(year))) &&
    (!venue || (event !== undefined && venueOf(event) === venue)) &&
    (!band || Boolean(event?.artistIds?.includes(band))) &&
    (!genre || Boolean(event?.genres?.includes(genre)));

export const createShowJournal = (shell: ScreenHelpers) => {
  const { api, state, render, userId } = shell;
  let filters = noFilters;
  /** The member who chose the filters. */
  let owner = '';
  let read: readonly ShowMemory[] = [];

  keepFocusOnPress('[data-show-memory] button');

  // Gives undefined while there is no catalogue or when the band is not in it. The filter options
  // and the entry links both drop such bands, so no bare id reaches the page.
  const bandName = (id: string): string | undefined => state.catalogue?.artists.find((band) => band.id === id)?.name;

  /* ---- A year at a glance ---- */

  const filterForm = (dated: readonly ShowMemory[]): Markup => {
    // The cast relies on the caller passing only entries that have an event with a date.
    const shows = dated.map(({ event }) => event as MemoryShow);
    // A venue visited several times becomes one option. If its name differs between shows, the
    // last one in the list is used as the label.
    const venues = new Map(shows.filter(venueOf).map((show) => [venueOf(show), show.venue ?? '']));
    const bands = distinct(shows.flatMap(({ artistIds = [] }) => artistIds)).flatMap((id): [string, string][] => {
      const name = bandName(id);
      return name ? [[id, name]] : [];
    });
    const choices = (name: keyof Filters, label: string, items: readonly (readonly [string, string])[]) =>
      selectField(name, label, [['', 'All'], ...items], filters[name]);
    const same = (values: string[]) => values.map((value): [string, string] => [value, value]);
    return html`<form id="journal-filter" class="journal-filter">
      ${choices('year', 'Year', same(distinct(dated.map(yearOf))))}
      ${choices('venue', 'Venue', [...venues])}
      ${choices('band', 'Band', bands)}
      ${choices('genre', 'Genre', same(distinct(shows.flatMap(({ genres = [] }) => genres)).sort()))}
    </form>`;
  };

  // Works on all dated entries, not on the filtered ones. With 2026 chosen and a venue filter on
  // top, the numbers and the strip still cover the whole of 2026, while the entries below are
  // narrowed.
  const yearSummary = (dated: readonly ShowMemory[], year: string): Markup => {
    const shows = dated.filter((entry) => yearOf(entry) === year).map(({ event }) => event as MemoryShow);
    if (!shows.length) return nothing;
    // Shows without a venue id or name are left out here, or they would count together as one more
    // venue.
    const venues = distinct(shows.map(venueOf).filter(Boolean)).length;
    const artists = distinct(shows.flatMap(({ artistIds = [] }) => artistIds)).length;
    // Runs from the earliest show to the latest and stops at 18. In a year with 20 shows the last
    // two are missing from the strip, though the count above it still says 20.
    const strip = [...shows].sort((a, b) => a.date.localeCompare(b.date)).slice(0, stripLength);
    return html`<section class="kx-journal-year"><h2>${year}</h2>
      <ul class="journal-numbers"><li>${counted(shows.length, 'show')}</li><li>${counted(venues, 'venue')}</li><li>${counted(artists, 'billed artist')}</li></ul>
      <div class="kx-journal-strip">${strip.map((show) => {
        const { id, title, date: day, flyer } = show;
        const paper = flyer?.src
          ? html`<img src="${flyer.src}" alt="${title}" loading="lazy">`
          : html`<span>${day.slice(5)}<b>${title}</b></span>`;
        return isListed(show)
          ? html`<a href="${path`#/event/${id}`}" aria-label="${title}">${paper}</a>`
          : html`<div>${paper}</div>`;
      })}</div></section>`;
  };

  /* ---- Entries ---- */

  const art = ({ sticker, event }: ShowMemory): Markup => {
    // A sticker takes the place of the flyer. With neither, the art box stays empty.
    if (sticker) return stickerArtMarkup(sticker);
    return event?.flyer?.src ? html`<img src="${event.flyer.src}" alt="" loading="lazy">` : nothing;
  };

  const title = ({ event }: ShowMemory): Markup => {
    if (!event) return html`Show listing unavailable`;
    return isListed(event) ? html`<a href="${path`#/event/${event.id}`}">${event.title}</a>` : html`${event.title}`;
  };

  // Uses the show's own date if there is one. Otherwise it falls back on the verification day in
  // the device's time zone, and on "Date unknown" when that is empty too.
  const when = ({ event, verified }: ShowMemory): string => {
    if (event?.date) return date(event.date);
    return dayLabel(verified, { zone: 'device', empty: 'Date unknown' });
  };

  const entryRow = (entry: ShowMemory): Markup => {
    const { event, verified, note, lineup, photos, galleries } = entry;
    // Bands and galleries share one list so that the name check at the end applies to both. A band
    // missing from the catalogue simply gets no link.
    const links = [
      ...(event?.artistIds ?? []).map((id) => ({ href: path`#/band/${id}`, name: bandName(id) })),
      ...galleries.map((gallery) => ({ href: path`#/gallery/${gallery.id}`, name: gallery.title })),
    ].filter(({ name }) => name);
    return html`<article class="journal-entry"><div class="journal-art">${art(entry)}</div><div class="journal-words">
      <p class="muted">${verified ? '✓ Verified show' : 'Self-reported memory · not verified attendance'} · ${when(entry)}</p>
      <h3>${title(entry)}</h3>
      ${event?.venue && html`<p>${event.venue}</p>`}
      ${links.length > 0 && html`<p class="journal-links">${links.map(({ href, name }) => html`<a href="${href}">${name}</a> `)}</p>`}
      ${note && html`<p class="journal-note">${note}</p>`}
      ${lineup && html`<p class="muted">${lineup}</p>`}
      ${photos.length > 0 && html`<div class="journal-photos">${photos.map(({ url, alt }) => html`<img src="${url}" alt="${alt}" loading="lazy">`)}</div>`}
      <details><summary>${note ? 'Edit memory' : 'Add a memory'}</summary>${memoryForm(entry, state.session.profile)}</details></div></article>`;
  };

  /** The summary above names the year of the first entries. Each earlier year is named where it begins. */
  const latestEntries = (entries: readonly ShowMemory[], summarised: string): Markup =>
    html`${entries.map((entry, index) => {
      const year = yearOf(entry);
      const last = entries[index - 1];
      const begins = year && year !== (last ? yearOf(last) : summarised);
      return html`${begins && html`<h2>${year}</h2>`}${entryRow(entry)}`;
    })}`;

  // Groups appear in the order in which their first entry occurs, so the folds follow the order of
  // the list. A year can stand in both places: with five entries open and a sixth from the same
  // year, that year also gets a fold.
  const olderEntries = (entries: readonly ShowMemory[]): Markup[] =>
    [...Map.groupBy(entries, (entry) => yearOf(entry) || 'Unavailable shows')].map(([year, group]) =>
      fold(`${year} · Older entries`, group.map(entryRow), { className: 'journal-older' }),
    );

  // Serves an empty journal as well as filters that match nothing.
  const noEntries = empty(
    'No memories match.',
    'Add a historical memory above, or verified shows will appear after door confirmation.',
    html`<a class="pill" href="#/shows">Find a show</a>`,
  );

  // Gives NaN when the page has no year heading, because Number(undefined) is NaN. The sign of a
  // difference with NaN is NaN as well, so no motion starts.
  const yearShown = () => Number(document.querySelector('.kx-journal-year h2')?.textContent);

  /** The flyers slide in from the left for an earlier year, and from the right for a later one. */
  const turnYear = (from: number): void => {
    // From 2026 to 2025 the difference is -1, so the offset is negative and the strip starts on
    // the left. From 2025 to 2026 it is 1. An unchanged year gives 0 and stops here.
    const way = Math.sign(yearShown() - from);
    if (!way) return;
    const offset = `perspective(720px) rotateY(calc(${way} * var(--turn))) translateX(calc(${way} * var(--shift)))`;
    animateOnce(
      document.querySelector('.kx-journal-strip'),
      [
        { opacity: 0.25, transform: offset },
        { opacity: 1, transform: 'none' },
      ],
      { duration: 200, easing: 'ease-out' },
    );
  };

  return {
    async render(): Promise<Markup> {
      // One journal object can outlive a change of member. Filters chosen by the previous one
      // would otherwise narrow the next one's entries.
      if (owner !== userId()) filters = noFilters;
      owner = userId();
      const { entries, firstShowMemory, privateNotes } = await api<JournalView>('/show-journal');
      // Kept for showAll, which reports the ids from the last successful read. If the request
      // throws, the earlier list stays.
      read = entries;
      const { profile } = state.session;
      // Entries without a date cannot be placed in a year, so they count neither for the filter
      // form nor for the summary. They can still appear in the list.
      const dated = entries.filter(({ event }) => event?.date);
      const matching = entries.filter(matches(filters));
      // Without a year filter the summary takes the year of the first dated entry in the reply, so
      // the order of the reply decides which year is summarised.
      const year = filters.year || (dated[0] ? yearOf(dated[0]) : '');
      // The cut comes after filtering, so up to five matching entries stand open. Cutting first
      // could hide matches further down the list.
      const latest = matching.slice(0, entriesShown);
      return html`<div class="journal">
        <h1>Your Show Journal</h1>
        <p class="muted">Memories start private. Featuring text on your profile and including its photos are separate choices, applied only when u Save. Your current show-history audience is ${audienceLabel(profile, 'attendance')}. Writing a memory never awards a check-in or sticker.</p>
        ${headForm('Add a historical memory', memoryForm({}, profile))}
        ${dated.length > 0 && filterForm(dated)}
        ${yearSummary(dated, year)}
        ${matching.length ? latestEntries(latest, year) : noEntries}
        ${foldList([
          ...olderEntries(matching.slice(entriesShown)),
          firstShowMemory &&
            fold('Your first-show profile memory', [
              html`<p class="journal-note">${firstShowMemory}</p>`,
              html`<a href="#/edit">Edit in Profile</a>`,
            ]),
          privateNotes.length > 0 &&
            fold(
              'Private notes from corrected attendance',
              privateNotes.map(
                (note) => html`<h3>${title(note)}</h3>
                  ${memoryForm(note, profile, { isPrivate: true })}`,
              ),
            ),
        ])}
      </div>`;
    },

    /** Clears the filters, so that a new memory of any year is shown. Returns the ids of the memories known so far. */
    showAll() {
      // Changes only the variable. The page keeps its narrowed list until the next render.
      filters = noFilters;
      // An entry without an id of its own is known by its event id instead.
      return read.map(({ id, eventId }) => id ?? eventId);
    },

    tellSharing: (form: HTMLFormElement): void => tellSharing(form, state.session.profile),

    /** Shows the entries that match the new filter. */
    async filter(choice: HTMLSelectElement): Promise<void> {
      const name = choice.name as keyof Filters;
      // Kept so that both the filter and the select can go back if the new view does not come.
      const before = filters;
      const unsaved = unsavedMemories();
      if (!mayDropTyping(unsaved, unsavedQuestion)) {
        // The browser has already changed the select by now. Without setting it back, it would
        // name a filter that the entries do not follow.
        choice.value = before[name];
        return;
      }
      // Comes after the question, since resetting earlier would wipe the text even when the member
      // chose to stay.
      for (const form of unsaved) form.reset();
      const chosen = { ...before, [name]: choice.value };
      // Must be set before the render below, which reads this variable to pick the entries.
      filters = chosen;
      // Read before the redraw, because afterwards the heading already names the new year and
      // there would be nothing to compare.
      const year = yearShown();
      if (!(await render({ again: 'read' }))) {
        // Each choice makes a new object, so a different one here means that a later choice or
        // showAll has taken over. Restoring the old filters would undo that, and a select that has
        // left the page needs no repair.
        if (!choice.isConnected || filters !== chosen) return;
        filters = before;
        choice.value = before[name];
        return;
      }
      // Looks the select up again, because the redraw may have replaced the one that was used.
      // Keyboard users can then go on from the same field, without the page jumping.
      document.querySelector<HTMLElement>(`#journal-filter [name=${name}]`)?.focus({ preventScroll: true });
      if (name === 'year') turnYear(year);
    },
  };
};

export type ShowJournal = ReturnType<typeof createShowJournal>;
