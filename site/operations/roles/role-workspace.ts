/** The screen of Roles & work: loads the data of its three pages, and sends their forms. */
import { path } from '../../kit/answers.ts';
import { sending } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { labelledLinks } from '../../kit/forms/typed-lists.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { pathOf, queryOf, withQuery } from '../../kit/return-links.ts';
import type { Visit } from '../../kit/room.ts';
import { reviewPage } from '../../kit/sync/review-page.ts';
import type {
  ArtistResponsePreview,
  ArtistWorkView,
  RoleWorkspaceView,
  ShowCoordinationView,
  VisitInstructionsEditor,
} from '../../records/role-records.ts';
import { type DeskShell, granted, liveDesk } from '../shared/live-desk.ts';
import { artistPage, responseReview } from './artist-page.ts';
import { overviewPage } from './overview.ts';
import { showPage } from './show-page.ts';
import './role-workspace.css';

/**
 * Joins the three pages and their four forms to the server. One live desk loads and redraws the
 * pages and reports saved forms, while a separate review page handles offers, which need a preview
 * before the answer is sent. Pages are fetched with the query of their address, so filters and
 * page numbers live there. Forms carry their own target, and it becomes part of the route they are
 * sent to. Stopping the screen has to stop both the desk and the review.
 */
const every = 4000;
/**
 * The names of the page parameters used by the overview and by the four lists of the artist page.
 * A new list with its own pager needs its name here, or a search would keep its old page number.
 */
const pageNumbers = ['page', 'itineraryPage', 'offersPage', 'requestsPage', 'visitsPage'];

/** A form is sent to the act or show that it was drawn for. */
const routeOf = (form: HTMLFormElement): string => `/workspace/roles/${form.dataset.roleTarget}`;

export const createRoleWorkspaceUI = (shell: DeskShell) => {
  const { api } = shell;
  const desk = liveDesk(shell, {
    title: 'Roles & work',
    back: { href: '#/work/roles', label: 'Back to roles & work' },
    root: 'data-role-workspace',
    hooks: {
      root: html`data-role-workspace`,
      success: html`data-role-success`,
      live: html`data-role-live`,
      retry: html`data-role-retry`,
    },
    texts: {
      newer: 'Updates are ready. Your input stays here.',
      down: (message) => `Live updates unavailable. Your input is retained. ${message}`,
      ended: 'This work is no longer available to your account.',
    },
    review: 'Review latest / keep my input',
  });

  // An offer is answered in two steps. The input is read from the form once, and the same route
  // and body serve both the preview and the final answer, so what is sent is what was reviewed.
  const response = reviewPage<{ route: string; body: object }, ArtistResponsePreview>(shell, {
    input: (form, data) => ({ route: routeOf(form), body: textsOf(data, 'partnerId', 'action', 'note') }),
    preview: ({ route, body }) => api(`${route}/preview`, 'POST', body),
    // The signature from the preview goes back with the answer and ties it to the terms that were
    // shown. The requestId identifies this one attempt.
    apply: ({ route, body }, { signature }, requestId) =>
      api(`${route}/respond`, 'POST', { ...body, preview: signature, confirm: true, requestId }),
    panel: responseReview,
    texts: { refused: '', failed: '' },
    hooks: { panel: html`data-role-preview`, confirm: html`data-role-confirm` },
    done: () => desk.saved('Artist response saved. Production ownership and payments are unchanged.'),
  });

  // The show page needs two loads: the view itself and, for production, the instructions editor of
  // one artist.
  const coordination = (visit: Visit<{ show: string }>): Promise<Markup> => {
    const route = path`/workspace/roles/show/${visit.params.show}`;
    // Shared by the two callbacks below: beside fills it and draw reads it. It is set anew on each
    // run of beside, so an editor from an earlier load does not linger once the right or the
    // artist is gone.
    let editor: VisitInstructionsEditor | undefined;
    return desk.page<ShowCoordinationView>(visit, {
      every,
      rights: granted,
      load: () => api<ShowCoordinationView>(withQuery(route, visit.query)),
      async beside({ rights, artists }) {
        // If the artist has left the bill in the meantime, the first one is shown.
        const artist = artists?.find(({ id }) => id === visit.query.get('artistId')) ?? artists?.[0];
        // The editor is fetched only with the production right and at least one artist on the
        // bill. Otherwise it is undefined, and the page is drawn without that data.
        editor =
          rights.production && artist
            ? await api<VisitInstructionsEditor>(route + path`/visit?artistId=${artist.id}`)
            : undefined;
      },
      draw: (view) => showPage(view, { show: visit.params.show, hash: visit.hash, editor }),
    });
  };

  return {
    overview: (visit: Visit): Promise<Markup> =>
      desk.page(visit, {
        // Unlike the other two pages, this one passes neither an interval nor a rights check to
        // the desk.
        load: () => api<RoleWorkspaceView>(withQuery('/workspace/roles', visit.query)),
        draw: (view) => overviewPage(view, visit.hash),
      }),

    band: (visit: Visit<{ band: string }>): Promise<Markup> =>
      desk.page<ArtistWorkView>(visit, {
        every,
        rights: granted,
        // The band id from the address is encoded by path before it joins the route, and the whole
        // query goes along, including the page number of each list.
        load: () => api<ArtistWorkView>(withQuery(path`/workspace/roles/artist/${visit.params.band}`, visit.query)),
        draw: (view) => artistPage(view, visit.hash),
      }),

    show: coordination,

    mount: (container: HTMLElement): void => void desk.mount(container),

    // The review has its own state beside the desk's, so stopping the desk alone would leave it
    // running.
    stop(): void {
      desk.stop();
      response.stop();
    },

    forms: {
      filter: sending({
        staysUnsaved: true,
        // A new search can have fewer pages than the old one, so every list goes back to page 1.
        // Page 3 of the offers, for example, would otherwise be asked for among the new matches.
        // The rest of the query, such as the chosen panel, is kept.
        send(form) {
          const query = queryOf(location.hash);
          for (const name of pageNumbers) query.set(name, '1');
          desk.search(form, pathOf(location.hash), query);
        },
      }),
      offer: response.form,
      advance: sending({
        onConflict: 'kept',
        // Sends just the three named fields. The revision was written into the form when it was
        // drawn, so the server can tell whether the request has changed since. The kept setting
        // for conflicts fits the promise that typed input is retained.
        send: (form, data, requestId) =>
          api(`${routeOf(form)}/advance`, 'POST', { ...textsOf(data, 'id', 'revision', 'response'), requestId }),
        saved: () => desk.saved('Advance response saved in the original request.'),
      }),
      visit: sending({
        onConflict: 'kept',
        // The later keys replace those spread from the form. An unticked box is missing from the
        // form data and a ticked one holds text, so has() turns both cases into true or false. The
        // resources field is one block of text, which labelledLinks turns into a list of links.
        send: (form, data, requestId) =>
          api(`${routeOf(form)}/visit`, 'POST', {
            ...Object.fromEntries(data),
            withdraw: data.has('withdraw'),
            confirm: data.has('confirm'),
            requestId,
            resources: labelledLinks(String(data.get('resources')), 'Use a label | HTTPS URL for every resource link.'),
          }),
        saved: () => desk.saved('Approved artist instructions saved. Original show facts are unchanged.'),
      }),
    },
  };
};

export type RoleWorkspaceUI = ReturnType<typeof createRoleWorkspaceUI>;
