/** The pages of the photography desk, with the data that they load. */

import { askedShow, showItems } from '../../crew/shared/asked-show.ts';
import { path } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { longChoice } from '../../kit/forms/form-controls.ts';
import { setPickerOptions } from '../../kit/forms/searchable-pickers.ts';
import { built, html, type Markup } from '../../kit/markup.ts';
import { landOn } from '../../kit/page/promised-place.ts';
import { emptyLine } from '../../kit/parts.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type {
  PhotoAccessList,
  PhotoAssignment,
  PhotoBatchView,
  PhotographerProfileView,
  PhotographyList,
} from '../../records/photography-records.ts';
import type { AssignmentOptions } from '../../records/task-records.ts';
import { memberChoices, nobodyYet, showChoices } from '../shared/media-desk.ts';
import { assignmentPage, photoTabs } from './assignment-page.ts';
import { batchCard } from './batch-card.ts';
import { bindDelivery, deliveryForm, type Library, mediaChoices, showSelection } from './delivery.ts';
import { accessPage, listPage, profilePage } from './desk-pages.ts';
import { base, frame } from './photo-desk.ts';

/**
 * The page methods fetch data and return markup; `mount`, `focus`, `more` and `followShow` then
 * work on the page once it is drawn. `library` and `more` share `unfolded`, so both must come from
 * the same call of this function.
 */
export const createPhotographyUI = ({ api }: ScreenHelpers) => {
  /** How far the library was loaded: a redraw loads as much again, so that every tick keeps its photo. */
  let unfolded = { hash: '', offset: 0 };

  const libraryFrom = (offset: number) => api<Library>(offset ? `/media-library?offset=${offset}` : '/media-library');

  // Reads the library from the start up to the furthest part loaded for this address. Another
  // `hash` begins again with the first part only.
  const library = async (hash: string): Promise<Library> => {
    if (unfolded.hash !== hash) unfolded = { hash, offset: 0 };
    let { items, next } = await libraryFrom(0);
    // Each answer names the offset of the next part, so the requests have to run one after
    // another. If parts begin at 0, 24 and 48 and `unfolded.offset` is 24, this loads 0 and 24 and
    // stops, because 48 is greater than 24. The returned `next` is then 48, ready for the button.
    while (next !== null && next <= unfolded.offset) {
      const more = await libraryFrom(next);
      [items, next] = [[...items, ...more.items], more.next];
    }
    return { items, next };
  };

  const contactsOf = async (show: string) =>
    (await api<AssignmentOptions>(path`/workspace/assignment-options?eventId=${show}`)).members;

  // The form module is imported only when a page needs the brief form, and at the same time as the
  // contacts are fetched.
  const briefing = (show: string) => Promise.all([import('./brief-fields.ts'), contactsOf(show)]);

  // Loads only what the open tab needs: the library for a viewer who can deliver, the show's
  // contacts for one who can amend the brief, and otherwise nothing beyond the assignment.
  const assignment = async ({ params, hash, query }: Visit<{ assignment: string }>): Promise<Markup> => {
    const view = await api<PhotoAssignment>(base + path`/${params.assignment}`);
    // An unknown or absent tab in the address becomes `brief`, so the checks below deal with known
    // keys only.
    const tab = photoTabs.find((key) => key === query.get('tab')) ?? 'brief';
    if (tab === 'deliverables' && view.canDeliver)
      return assignmentPage(view, { hash, tab, library: await library(hash) });
    if (tab !== 'brief' || !view.assign) return assignmentPage(view, { hash, tab });
    const [{ termsFields }, contacts] = await briefing(view.event.id);
    // `terms` may be null, and a default parameter does not replace null, hence the explicit empty
    // object.
    const amendment = termsFields(contacts, view.terms ?? {});
    return assignmentPage(view, { hash, tab, amendment });
  };

  return {
    async list({ hash, query }: Visit): Promise<Markup> {
      // Absent filters are sent as empty strings and the offset as 0. The values stay strings, as
      // they go straight into the query.
      const { q = '', eventId = '', offset = '0' } = Object.fromEntries(query);
      return listPage(await api<PhotographyList>(`${base}?${new URLSearchParams({ q, eventId, offset })}`), hash);
    },
    access: async ({ hash, query }: Visit): Promise<Markup> =>
      accessPage(hash, await api<PhotoAccessList>(base + path`/access?eventId=${query.get('eventId') ?? ''}`)),
    profile: async ({ hash }: Visit): Promise<Markup> =>
      profilePage(hash, await api<PhotographerProfileView>(`${base}/profile`)),
    async offer({ hash, query }: Visit): Promise<Markup> {
      const view = await api<PhotographyList>(base);
      const asked = query.get('eventId');
      // The show has to be settled before `briefing`, because the contacts are fetched by its id.
      // Without one the page ends in an explanation, worded by whether the address asked for a
      // particular show.
      const show = askedShow(view.shows, asked);
      const none = asked ? 'This show is not taking photo offers.' : 'No shows are available for u to assign.';
      if (!show) return frame(hash, 'Offer photo coverage', emptyLine(none));
      const [{ offerForm }, contacts] = await briefing(show.id);
      return frame(hash, 'Offer photo coverage', offerForm(view, show.id, contacts), { width: 'form' });
    },
    async voluntary({ hash, query }: Visit): Promise<Markup> {
      const { qualified, publicShows } = await api<PhotographyList>(base);
      // Stops before the library is requested, so a member without a qualified profile causes no
      // further loading.
      if (!qualified)
        return frame(hash, 'Submit show photos', emptyLine('An approved photographer profile is required.'));
      const chosen = askedShow(publicShows, query.get('eventId'));
      const show = longChoice('eventId', 'Show', showItems(showChoices(publicShows), chosen), chosen?.id);
      return frame(hash, 'Submit show photos', [
        html`<p>Voluntary photos do not grant a media credential. Show staff reviews the association and delivery before any selected publication.</p>`,
        deliveryForm(hash, await library(hash), 'voluntary', show, { to: '/voluntary' }),
      ]);
    },
    async batch({ params, hash }: Visit<{ batch: string }>): Promise<Markup> {
      // Everything in the answer except the event and the batch is passed on as the viewer's
      // rights, which decide the forms on the card.
      const { event, batch, ...may } = await api<PhotoBatchView>(base + path`/batch/${params.batch}`);
      return frame(hash, `${event.title}\u00a0· voluntary photos`, batchCard(batch, may, event.timeZone));
    },
    assignment,

    // Runs on the drawn page. Pages without photo choices have nothing to bind and are left alone.
    mount(root: HTMLElement): void {
      const delivery = root.querySelector('[data-photo-choices]')?.closest('form');
      if (delivery) bindDelivery(delivery);
    },

    focus({ dataset }: HTMLElement): void {
      const form = document.querySelector(`[data-photography-form="${dataset.photoFocus}"]`);
      landOn(form);
    },

    more: (pressed: HTMLElement): Promise<void> =>
      whileDisabled([pressed as HTMLButtonElement], async () => {
        // The button carries the offset of the next part in `data-next`. With 24 there and an
        // answer whose `next` is 48, the new photos are added, `unfolded.offset` becomes 24 and
        // the button moves on to 48.
        const offset = Number(pressed.dataset.next);
        const delivery = pressed.closest('form');
        const { items, next } = await libraryFrom(offset);
        // The page may have been redrawn during the request. The old form is then out of the
        // document, and recording its offset could affect the address now open.
        if (!delivery?.isConnected) return;
        // Set only after the part has arrived, so a failed request leaves both this and the
        // button's offset as they were and the same part can be asked for again.
        unfolded.offset = offset;
        delivery.querySelector('[data-photo-choices]')?.append(built(html`${mediaChoices(items)}`));
        // The new rows must also obey the search text already typed, and the count is refreshed
        // with them.
        showSelection(delivery);
        if (next === null) pressed.remove();
        else pressed.dataset.next = String(next);
      }),

    /** Offers only the contacts of the chosen show. */
    async followShow(shows: HTMLSelectElement): Promise<void> {
      const show = shows.value;
      const list = shows.form?.elements.namedItem('contactId');
      const contacts = show ? await contactsOf(show) : [];
      // If another show was chosen during the request, this answer is out of date and is dropped.
      // An empty contact list leaves the present options standing.
      if (shows.value !== show || !contacts.length || !(list instanceof HTMLSelectElement)) return;
      // The current value goes along with the new options, so that the picker can take account of
      // the contact already chosen.
      setPickerOptions(list, memberChoices(contacts), list.value, nobodyYet);
    },
  };
};

export type PhotographyUI = ReturnType<typeof createPhotographyUI>;
