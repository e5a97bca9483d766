/** The staff's map: where the venues are, and how many members live around them. */
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { options } from '../../kit/forms/choices.ts';
import { input } from '../../kit/forms/form-controls.ts';
import type { Sending } from '../../kit/forms/form-sender.ts';
import { fill, html, type Markup } from '../../kit/markup.ts';
import { figures } from '../../kit/parts/figures.ts';
import {
  button,
  dialogFrame,
  emptyLine,
  fold,
  formFrame,
  hint,
  recordList,
  recordRow,
  section,
} from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { GeographyDesk, VenuePlacing } from '../../records/borough-records.ts';
import { mapMarkup, onMapChoice, streetMapLink } from './borough-map.ts';

type Borough = GeographyDesk['boroughs'][number];
type Unmapped = GeographyDesk['unmapped'][number];

/**
 * A public venue is corrected in its own record, so it gets a pointer there. A private one gets an
 * address field, and its form carries the id and revision that the save sends back.
 */
const unmappedVenue = ({ id, name, private: isPrivate, revision }: Unmapped): Markup =>
  recordRow({
    title: name,
    line: !isPrivate && 'Check the address in the venue record.',
    body:
      isPrivate &&
      formFrame({
        attributes: html`data-venue-place="${id}" data-revision="${revision}"`,
        body: input('address', 'Private street address', '', 'text', html`required maxlength="250" autocomplete="off"`),
        actions: button('Match address', { submit: true }),
      }),
  });

const deskMarkup = ({ boroughs, credit, unmapped }: GeographyDesk): Markup => {
  // The index is taken before sorting, because it must point into the order the server sent. With
  // Millrace at 0 and Ashgate at 1, the list shows Ashgate first but gives it the value 1.
  const names = boroughs
    .map(({ name }, index): [string, string] => [String(index), name])
    .sort(([, one], [, other]) => one.localeCompare(other));
  return html`<section class="stack geo-desk" data-geography-desk>
    ${hint('Venue locations, shows held and member counts by borough.')}
    <div class="stack tight">
      <label>Find a borough<select data-borough-find>${options([['', 'Choose a borough'], ...names])}</select></label>
      <ul class="cluster small geo-legend"><li class="public-venue">Public venue</li><li class="private-venue">Private venue</li></ul>
    </div>
    ${boroughs.length ? mapMarkup(boroughs) : emptyLine('No borough outlines are recorded yet.')}
    ${hint(html`Map by ${credit} · ${streetMapLink}`)}
    ${unmapped.length > 0 && fold(`Venues without a map match · ${unmapped.length}`, recordList(unmapped.map(unmappedVenue)), { boxed: true })}
    <dialog class="page-dialog"></dialog></section>`;
};

/**
 * The figures appear in the order in which the groups are written here. One show reads "1 show
 * held", none reads "0 shows held", and the date is left out when there is no last show.
 */
const detail = ({ name, venues, shows, staff, volunteers, contractors, fans }: Borough): Markup => {
  const people = Object.entries({ Staff: staff, Volunteers: volunteers, Contractors: contractors, Fans: fans });
  const body = [
    figures(
      people.map(([label, value]) => ({ label, value })),
      { plain: true },
    ),
    html`<p>${shows.count} ${shows.count === 1 ? 'show' : 'shows'} held${shows.lastShow && ` · Last show ${dayLabel(shows.lastShow)}`}</p>`,
    section(
      'Venues',
      recordList(
        venues.map((venue) => recordRow({ title: venue.name, line: venue.private && 'Private location' })),
        { empty: 'No matched venues in this borough.' },
      ),
      { level: 3 },
    ),
  ];
  return html`<button type="button" class="dialog-close" data-borough-close aria-label="Close">×</button>${dialogFrame({ title: name, body })}`;
};

export type GeographyDeskUI = ReturnType<typeof createGeographyDesk>;

export const createGeographyDesk = ({ api, render, toast }: Pick<ScreenHelpers, 'api' | 'render' | 'toast'>) => {
  // The boroughs of the latest answer, in the server's order. The page method fills it and the
  // dialog looks boroughs up in it by index, so it must change together with the markup.
  let shown: Borough[] = [];

  return {
    async page(): Promise<Markup> {
      const answer = await api<GeographyDesk>('/admin/geographical-intelligence');
      shown = answer.boroughs;
      return deskMarkup(answer);
    },

    // Needs the page drawn first. A root without the desk is left alone.
    mount(root: HTMLElement): void {
      const desk = root.querySelector<HTMLElement>('[data-geography-desk]');
      if (!desk) return;
      const dialog = desk.querySelector('dialog') as HTMLDialogElement;
      // An index that is absent or out of range finds no borough and changes nothing. If the
      // dialog is already open, only its content and label are replaced.
      const open = (index: string | undefined): void => {
        const borough = shown[Number(index)];
        if (!borough) return;
        fill(dialog, detail(borough));
        dialog.ariaLabel = borough.name;
        if (!dialog.open) dialog.showModal();
      };
      onMapChoice(desk, '[data-borough-index]', (shape) => open(shape.dataset.boroughIndex));
      // Change events from the address fields arrive here as well, so the target is checked. The
      // empty entry must be turned away too, because Number('') is 0 and would open the first
      // borough.
      desk.addEventListener('change', ({ target }) => {
        const list = target as HTMLSelectElement;
        if (!list.matches('[data-borough-find]') || !list.value) return;
        open(list.value);
        // Choosing the same entry again fires no change event, so the list goes back to its empty
        // one. Setting the value from code fires none either.
        list.value = '';
      });
      // Listens on the dialog itself, since the close button inside it is replaced with each
      // borough.
      dialog.addEventListener('click', ({ target }) => {
        if ((target as Element).closest('[data-borough-close]')) dialog.close();
      });
    },

    /** Finds the borough of a private venue from its address. */
    form: {
      // The revision is the one the row was drawn with, which lets the server refuse a placing
      // based on an outdated venue.
      send: ({ dataset }, data) =>
        api('/admin/geographical-intelligence', 'PUT', {
          venueId: dataset.venuePlace ?? '',
          address: String(data.get('address')),
          revision: Number(dataset.revision),
        } satisfies VenuePlacing),
      // A redraw moves the venue out of the unmapped list if it was matched. If the form has
      // already left the page, there is nothing to refresh.
      async saved(_, form) {
        if (form.isConnected) await drawAfterWrite({ render, toast });
      },
      // Drawing again fetches the desk anew, so a venue that is still unmapped comes back with its
      // current revision.
      onConflict: () => render(),
    } satisfies Sending<unknown>,
  };
};
