/** The screens of shared pages: each loads its data and draws it. */
import { path } from '../../kit/answers.ts';
import { pathOf } from '../../kit/return-links.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type {
  OrganizationView,
  PageClaim,
  PageHub,
  PageIdentity,
  PageMatches,
  PageTeam,
} from '../../records/page-team-records.ts';
import { alignClaimForm, claimSearch, connectionRequest, newPageRequest } from './claim-form.ts';
import { claimQueue, claimReceipt } from './claim-receipt.ts';
import { organizationPage } from './organization-page.ts';
import { pageForms } from './page-forms.ts';
import { pageHub } from './page-hub.ts';
import { teamPage } from './team-page.ts';
import './community-page-teams.css';

/**
 * The returned object is what the routes and listeners in room.ts call by name. The screen methods
 * fetch through `api` and pass the answer to a drawing function; `search` and `mount` load nothing
 * and work on elements already on the page.
 */
export const createPageTeams = (shell: ScreenHelpers) => {
  const { api, state } = shell;
  // Passes the address's query on as it stands, so `page=2` in the address reaches the server
  // unchanged. `hub` and `queue` share this request and draw the same kind of answer in different
  // ways.
  const hub = ({ query }: Visit) => api<PageHub>(`/page-hub?${query}`);
  // The page number stays text because it comes straight from an address; the first page is the
  // default.
  const matches = (kind: string, q: string, page = '1') =>
    api<PageMatches>(path`/page-directory?kind=${kind}&q=${q}&page=${page}`);

  return {
    hub: async (visit: Visit) => pageHub(await hub(visit), visit.hash),

    async team({ params: { kind, page }, query, hash }: Visit<{ kind: string; page: string }>) {
      return teamPage(await api<PageTeam>(`${path`/page-teams/${kind}/${page}`}?${query}`), hash, shell.userId());
    },

    async organization(kind: string, id: string) {
      return organizationPage(await api<OrganizationView>(path`/organizations/${kind}/${id}`), state.session);
    },

    async claims({ query }: Visit) {
      // `||` makes an empty `kind=` count as missing, so it falls back to 'artist' too. An empty
      // `q` is kept as an empty search.
      const kind = query.get('kind') || 'artist';
      const q = query.get('q') ?? '';
      return claimSearch(await matches(kind, q, query.get('page') || '1'), kind, q);
    },

    async request({ query }: Visit) {
      const kind = query.get('kind') || 'artist';
      const id = query.get('id');
      const name = query.get('name') ?? '';
      const type = query.get('type') || 'member';
      // An id means the page is known, so its identity is loaded for a connection request. Without
      // one, the name is used as a directory search, and the matches are handed to the form for a
      // new page.
      return id
        ? connectionRequest((await api<PageIdentity>(path`/page-identity/${kind}/${id}`)).page, type, id)
        : newPageRequest(await matches(kind, name), kind, name, type);
    },

    queue: async (visit: Visit) => claimQueue(await hub(visit), visit.hash),

    receipt: async (id: string) => claimReceipt(await api<PageClaim>(path`/page-claims/${id}`), state.session),

    forms: pageForms(shell),

    /** Turns a search or filter form into an address, with its fields as the query. */
    search(form: HTMLFormElement): void {
      const query = new URLSearchParams([...new FormData(form)] as string[][]);
      // The directory search leads to its own screen from wherever it is used, while the other
      // forms keep the current path. The query is made from the form's fields alone, so a page
      // number left over from an earlier directory search is dropped.
      shell.go(`${form.hasAttribute('data-page-search') ? '#/claims/search' : pathOf(location.hash)}?${query}`);
    },

    mount(root: HTMLElement): void {
      // `querySelector` tests the whole selector against the document, so this also finds the
      // field when `root` is itself the claim form, as it is for the change listener in room.ts.
      const type = root.querySelector<HTMLSelectElement>('[data-page-claim] [name=requestType]');
      if (type) alignClaimForm(type);
    },
  };
};

export type PageTeams = ReturnType<typeof createPageTeams>;
