/** The staff's map: where the venues are, and how many members live around them. */
import { options } from '../../kit/forms/choices.ts';
import { input } from '../../kit/forms/form-controls.ts';
import type { Sending } from '../../kit/forms/form-sender.ts';
import { fill, html, type Markup } from '../../kit/markup.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { GeographyDesk, VenuePlacing } from '../../records/borough-records.ts';
import { mapMarkup, onMapChoice, streetMapLink } from './borough-map.ts';

type Borough = GeographyDesk['boroughs'][number];
type Unmapped = GeographyDesk['unmapped'][number];

const unmappedVenue = ({ id, name, private: isPrivate, revision }: Unmapped): Markup =>
  html`<li><strong>${name}</strong> ${
    isPrivate
      ? html`<form class="geo-placing" data-venue-place="${id}" data-revision="${revision}">${input('address', 'Private street address', '', 'text', html`required maxlength="250" autocomplete="off"`)}<button class="pill">Match address</button><p class="form-error" role="alert"></p></form>`
      : html`<span class="muted">Check the address in the venue record.</span>`
  }</li>`;

const deskMarkup = ({ boroughs, credit, unmapped }: GeographyDesk): Markup => {
  const names = boroughs
    .map(({ name }, index): [string, string] => [String(index), name])
    .sort(([, one], [, other]) => one.localeCompare(other));
  return html`<section class="geo-desk" data-geography-desk>
    <div class="geo-find"><label>Find a borough<select data-borough-find>${options([['', 'Choose a borough'], ...names])}</select></label>
      <ul class="geo-legend"><li class="public-venue">Public venue</li><li class="private-venue">Private venue</li></ul></div>
    ${boroughs.length ? mapMarkup(boroughs) : html`<p class="muted">No borough outlines are recorded yet.</p>`}
    <p class="small muted">Venue locations, shows held and member counts by borough.<br>Map by ${credit} · ${streetMapLink}</p>
    ${
      unmapped.length > 0 &&
      html`<details class="panel"><summary>Venues without a map match · ${unmapped.length}</summary><ul class="geo-unmapped">${unmapped.map(unmappedVenue)}</ul></details>`
    }
    <dialog class="page-dialog geo-dialog" aria-labelledby="geo-borough-name"></dialog></section>`;
};

const detail = ({ name, venues, shows, staff, volunteers, contractors, fans }: Borough): Markup => {
  const figures = Object.entries({ Staff: staff, Volunteers: volunteers, Contractors: contractors, Fans: fans });
  return html`<header><h2 id="geo-borough-name">${name}</h2><button type="button" class="pill" data-borough-close>Close</button></header>
    <dl class="geo-figures">${figures.map(([label, count]) => html`<div><dt>${label}</dt><dd>${count}</dd></div>`)}</dl>
    <p>${shows.count} ${shows.count === 1 ? 'show' : 'shows'} held${shows.lastShow && ` · Last show ${shows.lastShow}`}</p>
    <h3>Venues</h3>
    ${
      venues.length
        ? html`<ul>${venues.map((venue) => html`<li>${venue.name}${venue.private && html` <span class="muted">Private location</span>`}</li>`)}</ul>`
        : html`<p class="muted">No matched venues in this borough.</p>`
    }`;
};

export type GeographyDeskUI = ReturnType<typeof createGeographyDesk>;

export const createGeographyDesk = ({ api, render }: Pick<ScreenHelpers, 'api' | 'render'>) => {
  let shown: Borough[] = [];

  return {
    async page(): Promise<Markup> {
      const answer = await api<GeographyDesk>('/admin/geographical-intelligence');
      shown = answer.boroughs;
      return deskMarkup(answer);
    },

    mount(root: HTMLElement): void {
      const desk = root.querySelector<HTMLElement>('[data-geography-desk]');
      if (!desk) return;
      const dialog = desk.querySelector('dialog') as HTMLDialogElement;
      const open = (index: string | undefined): void => {
        const borough = shown[Number(index)];
        if (!borough) return;
        fill(dialog, detail(borough));
        if (!dialog.open) dialog.showModal();
      };
      onMapChoice(desk, '[data-borough-index]', (shape) => open(shape.dataset.boroughIndex));
      desk.addEventListener('change', ({ target }) => {
        const list = target as HTMLSelectElement;
        if (!list.matches('[data-borough-find]') || !list.value) return;
        open(list.value);
        list.value = '';
      });
      dialog.addEventListener('click', ({ target }) => {
        if ((target as Element).closest('[data-borough-close]')) dialog.close();
      });
    },

    /** Finds the borough of a private venue by its address. */
    form: {
      send: ({ dataset }, data) =>
        api('/admin/geographical-intelligence', 'PUT', {
          venueId: dataset.venuePlace ?? '',
          address: String(data.get('address')),
          revision: Number(dataset.revision),
        } satisfies VenuePlacing),
      async saved(_, form) {
        if (form.isConnected) await render();
      },
      latest: () => render(),
    } satisfies Sending<unknown>,
  };
};
