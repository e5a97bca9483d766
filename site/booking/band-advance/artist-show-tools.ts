/** "Band advance & performed history": production's requests to the bands, and which of them played. */
import { path } from '../../kit/answers.ts';
import { preselected } from '../../kit/forms/decisions.ts';
import { area, hiddenFields, input, select, selectField } from '../../kit/forms/form-controls.ts';
import { sending } from '../../kit/forms/form-sender.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import {
  asTyped,
  button,
  emptyLine,
  fieldset,
  fold,
  formFrame,
  formGrid,
  hint,
  panel,
  submitButton,
} from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { latePanel } from '../../pages/shared/late-panel.ts';
import type { AdvanceRequest } from '../../records/band-records.ts';
import type { ShowAdvanceView } from '../../records/booking-records.ts';
import { countedTitle } from '../../staff/shared/counted-title.ts';
import './artist-show-tools.css';

/**
 * A mandatory text area that starts empty. `longest` is the number of characters the browser lets
 * the user type.
 */
const needed = (name: string, label: string, longest: number): Markup =>
  area(name, label, '', html`required maxlength="${longest}" rows="2"`);

/**
 * The attributes tell the shared sender what to do: `data-route` is where it posts, and
 * `data-band-advance` decides which fields it converts. A new kind of form that has numbers or
 * repeated names needs its own case in `send`.
 */
const form = (kind: string, body: Value, label: string, route: string): Markup =>
  formFrame({
    attributes: html`data-band-advance="${kind}" data-key="${route}" data-route="${route}"`,
    body,
    actions: submitButton(label),
  });

const asking = ({ artists, canRequest }: ShowAdvanceView, route: string): Markup => {
  // No bands comes first, since without them there is nobody to ask, whatever the viewer's rights.
  // A viewer who may not send requests gets a hint in place of the form.
  if (!artists.length) return emptyLine('No confirmed bands are linked to this show yet.');
  if (!canRequest)
    return hint(
      'Shared band replies and documents are available below. Production editors send and review advance requests.',
    );
  // The select takes pairs of value and label. The first band is chosen from the start; the list
  // cannot be empty here.
  const bands = artists.map(({ id, name }) => [id, name] as const);
  const fields = formGrid([
    selectField('artistId', 'Confirmed band', bands, bands[0]?.[0], { search: true }),
    input(
      'title',
      'Requested item',
      '',
      'text',
      html`required maxlength="140" placeholder="Stage plot, input list, announcement asset…"`,
    ),
    needed('instructions', 'What the band needs to do', 1500),
    input('due', 'Due date / optional', '', 'date'),
  ]);
  const privacy = hint(
    'Visible to this band’s approved team. Keep private staff notes and financial terms out of these instructions.',
  );
  return fold('Request an advance item from a band', form('request', [fields, privacy], 'Send advance request', route));
};

const requestCard = ({ artists, canRequest }: ShowAdvanceView, request: AdvanceRequest): Markup => {
  // `response` is what the band sent and `reply` is production's answer to it, though the review
  // form posts its text under the name `response`. The hidden `revision` says which state of the
  // request the reviewer was looking at.
  const { id, revision, artistId, title, status, instructions, response, reply } = request;
  const fields = [
    hiddenFields({ revision }),
    select(
      'status',
      'Review decision',
      [
        ['accepted', 'Accept item'],
        ['changes_requested', 'Request changes'],
      ],
      '',
      preselected,
    ),
    needed('response', 'Reply / next step', 1500),
  ];
  // Each part falls away when its value is empty, so a new request shows only its instructions. If
  // the request's band is not among the show's artists, the line under the title says `Band`.
  return panel(
    title,
    [
      asTyped(instructions),
      response && html`<blockquote class="as-typed">${response}</blockquote>`,
      asTyped(reply && `Production’s reply: ${reply}`),
      canRequest &&
        fold('Review band response', form('review', fields, 'Save review', path`/artist-advances/request/${id}`)),
    ],
    {
      attributes: html`data-id="${id}"`,
      level: 3,
      line: `${artists.find((artist) => artist.id === artistId)?.name ?? 'Band'} · ${spaced(status)}`,
    },
  );
};

const documentList = ({ documents }: ShowAdvanceView, show: string): Markup =>
  fold(
    countedTitle('Shared stage plots & input lists', '/', documents.length),
    documents.length
      ? documents.map(({ artistId, artist, kind, name }) => {
          // The attributes name the document by show, band and kind, so whatever handles the click
          // can find it from the button alone.
          const attributes = html`data-artist-document="${kind}" data-artist-id="${artistId}" data-show-id="${show}"`;
          return html`<p>${artist} · ${kind} ${button(`Open ${name}`, { small: true, attributes })}</p>`;
        })
      : hint('None shared for this show. Unshared band files remain private.'),
  );

/**
 * The bands come from `performance.artists`, not from the view's own `artists`, because only these
 * carry the `performed` flag that ticks a box.
 */
const performed = ({ performance: { canVerify, revision, artists } }: ShowAdvanceView, route: string): Markup => {
  // All boxes share one name, and a browser sends only the ticked ones. The form therefore states
  // the full list of who played, not just the changes.
  const boxes = artists.map(
    ({ id, name, performed }) =>
      html`<label class="checkbox-line"><input type="checkbox" name="performed" value="${id}" ${performed && html`checked`}>${name}</label>`,
  );
  const fields = [
    hiddenFields({ revision }),
    hint(
      'Only check completed performances u can confirm. A past date or listed bill alone does not count. This never creates member check-ins.',
    ),
    fieldset('Performed at this completed K.X show', html`<div>${boxes}</div>`),
    needed('reason', 'Confirmation or correction reason', 1000),
  ];
  return fold(
    'Confirm artists who actually performed',
    canVerify
      ? form('performed', fields, 'Save reviewed appearances', `${route}/performed`)
      : hint(
          'The assigned show lead or Operations Lead/admin can confirm artist performances after verifying that the show happened and finished.',
        ),
  );
};

const markup = (view: ShowAdvanceView, show: string): Markup => {
  // New requests post to this route and appearances to `/performed` beneath it. A review uses the
  // route of its own request.
  const route = path`/artist-advances/show/${show}`;
  return panel(
    'Band advance & performed history',
    [
      asking(view, route),
      view.requests.map((request) => requestCard(view, request)),
      documentList(view, show),
      performed(view, route),
    ],
    {
      line: 'Request what each confirmed band needs to send. Their replies appear here and in the band’s Advance workspace.',
    },
  );
};

export const createArtistShowTools = ({ api, toast }: Pick<ScreenHelpers, 'api' | 'toast'>) => {
  // `latePanel` loads the view and draws it with `markup`. The `reload` it returns serves both a
  // saved form and a conflict, so the forms drawn afterwards carry the revision just loaded.
  const { mount, reload, stop } = latePanel<ShowAdvanceView>({
    load: (show) => api(path`/artist-advances/show/${show}`),
    markup,
    failed: () => html`<p class="form-error" role="alert">Band advance could not load. Reopen this page to retry.</p>`,
  });

  return {
    leave: stop,

    async mountShow(root: HTMLElement, show: string): Promise<void> {
      // A page may provide its own place for the panel. Otherwise one is appended to the logistics
      // group or the workspace, or to the root if it has neither.
      let slot = root.querySelector<HTMLElement>('[data-day-bands]');
      if (!slot) {
        slot = document.createElement('div');
        // Outside the page's own section, which its room may redraw.
        (root.querySelector('[data-sheet-group="logistics"], .production-workspace') ?? root).append(slot);
      }
      slot.classList.add('work-space', 'band-advance');
      // Set before the wait for `mount`, because `room.ts` looks for this attribute to decide
      // whether to mount. A page drawn again while the panel loads then does not start a second
      // one.
      slot.dataset.bandAdvanceSlot = '';
      await mount(root, show, slot);
    },

    form: sending({
      // `Object.fromEntries` keeps only the last value of a repeated name: with a and b ticked it
      // gives b, so `getAll` supplies both. With no box ticked, `getAll` gives an empty list and
      // the field is still sent. The revision of a review turns from form text into a number.
      send: ({ dataset: { bandAdvance: kind, route = '' } }, data, requestId) =>
        api(route, 'POST', {
          ...Object.fromEntries(data),
          ...(kind === 'review' && { revision: Number(data.get('revision')) }),
          ...(kind === 'performed' && { performed: data.getAll('performed') }),
          requestId,
        }),
      // The view is loaded afresh, since the form was filled in against a state that no longer
      // holds.
      onConflict: () => reload(),
      async saved() {
        toast('Band advance saved.');
        await reload();
      },
    }),
  };
};

/**
 * Derived from the function's result, so the screen that `room.ts` declares follows any change
 * made here.
 */
export type ArtistShowTools = ReturnType<typeof createArtistShowTools>;
