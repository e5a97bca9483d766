/**
 * "Services & collaborations": the work listing on the page of its member or organization. It loads after that page.
 */
import { path, statusOf } from '../../kit/answers.ts';
import { loadGuard } from '../../kit/load-guard.ts';
import { built, html, type Markup } from '../../kit/markup.ts';
import { outsideLink } from '../../kit/outside-link.ts';
import { updateInPlace } from '../../kit/page/page-position.ts';
import { readAddress } from '../../kit/places.ts';
import type { Drawn, ScreenHelpers } from '../../kit/room.ts';
import type { WorkListing, WorkListingAnswer } from '../../records/directory-records.ts';
import { availabilityLabel, roleLabel, settingsAddress } from './directory-parts.ts';
import './work-listing.css';

/**
 * An empty role stands for all work and lets each sample through; otherwise a sample is shown
 * under every role it carries.
 */
const samplesFor = ({ samples }: WorkListing, role: string): Markup => {
  const shown = samples.filter(({ roles }) => !role || roles.includes(role));
  return shown.length
    ? html`<div class="work-samples">${shown.map(
        ({ image, label, credit }) =>
          html`<figure><img src="${image}" alt="${label}" loading="lazy"><figcaption>${credit}</figcaption></figure>`,
      )}</div>`
    : html`<p class="muted">No public samples for this selection. Work links may be available below.</p>`;
};

/**
 * Draws the panel for one chosen role, where '' means all work. The same value decides the pressed
 * button, the samples and the role passed on to the request page.
 */
const panelFor = (listing: WorkListing, role: string, isOwn: boolean): Markup => {
  const { id, kind, availability, workSummary, roles, capabilities, workLinks, canInquire } = listing;
  // The role is added only when one is chosen: vendor, v and printing give
  // #/directory/request/vendor/v?role=printing, and all work gives the address without a query.
  const request = path`#/directory/request/${kind}/${id}` + (role && path`?role=${role}`);
  return html`<section class="panel work-listing" data-directory-work="${id}">
    <header>
      <h2>Services & collaborations</h2>
      <p class="muted"><strong>${availabilityLabel(availability)}</strong> · skills are self-described</p>
    </header>
    <p class="work-summary">${workSummary || 'Work introduction not provided.'}</p>
    <div class="actions" role="group" aria-label="Work sample role">${['', ...roles].map(
      (key) =>
        html`<button type="button" class="pill" data-work-role="${key}" aria-pressed="${String(key === role)}">${key ? roleLabel(key) : 'All work'}</button>`,
    )}</div>
    ${capabilities.length > 0 && html`<p class="muted small">${capabilities.join(' / ')}</p>`}
    ${samplesFor(listing, role)}
    <div class="actions">${workLinks.map(({ label, url }) => outsideLink(url, label || url, 'pill'))}${
      canInquire && !isOwn
        ? html`<a class="pill primary" href="${request}">Send work inquiry</a>`
        : html`<p class="muted small">Not accepting in-app inquiries.</p>`
    }</div>
  </section>`;
};

/** The panel as an element that handles its own role buttons. */
const livePanel = (listing: WorkListing, role: string, isOwn: boolean): Element => {
  const panel = built(panelFor(listing, role, isOwn)).firstElementChild as Element;
  // One listener on the section serves all its role buttons. The 'All work' button has an empty
  // role, so the test is for undefined, which means the click was elsewhere; a test for an empty
  // value would make that button dead.
  panel.addEventListener('click', ({ target }) => {
    const chosen = (target as Element).closest<HTMLElement>('[data-work-role]')?.dataset.workRole;
    if (chosen === undefined) return;
    // A choice builds a whole new panel, with its own listener, from the listing already loaded;
    // nothing is fetched.
    const next = livePanel(listing, chosen, isOwn);
    panel.replaceWith(next);
    // Replacing the panel removes the button that had the focus, so the focus moves to its
    // successor, without scrolling, and keyboard users keep their place.
    next.querySelector<HTMLElement>('[aria-pressed=true]')?.focus({ preventScroll: true });
  });
  return panel;
};

const settingsLine = (kind: string, id: string, label: string) =>
  built(html`<p class="work-line"><a class="pill" href="${settingsAddress(kind, id)}">${label}</a></p>`);

export const createWorkPanel = ({ api, state, userId }: ScreenHelpers) => {
  // One guard for the whole screen: a new load makes the ones before it outdated, whichever page
  // they were for.
  const loads = loadGuard();

  /** The owner of the current page; `undefined` for a notice or a locked page. */
  const ownerOf = ({ root, visit: { page, segments } }: Drawn) => {
    // An organization is read from the address, a member from the shell's state. The member counts
    // only if the profile canvas was really drawn.
    if (page === 'organization') return readAddress('organization/:kind/:id', segments)?.places;
    const person = page === 'me' ? state.session.profile : state.viewedProfile;
    return person && root.querySelector('.profile-canvas') ? { kind: 'person', id: person.id } : undefined;
  };

  // Loads the listing for a drawn page and adds it there. The page may change at any time during
  // the load, so the address is compared before starting and everything is checked again after
  // waiting.
  const add = async (drawn: Drawn): Promise<void> => {
    const { root, visit } = drawn;
    const owner = ownerOf(drawn);
    if (!owner || location.hash !== visit.hash) return;
    const { kind, id } = owner;
    const isLatest = loads.begin();
    // The last element stands for the page as drawn; once it is no longer connected, the page has
    // been replaced, even if the address is the same.
    const page = root.lastElementChild;
    const stands = () => isLatest() && Boolean(page?.isConnected) && location.hash === visit.hash;
    const append = (part: Node) => updateInPlace(root, () => root.append(part));

    const isOwn = kind === 'person' && id === userId();
    // For an organization, being able to read its settings counts as the right to edit. A refusal
    // or failure is turned into false here, so it cannot reject the Promise.all below and hide the
    // listing.
    const mayEdit = kind === 'person' ? isOwn : api(path`/directory-settings/${kind}/${id}`).then(Boolean, () => false);
    try {
      const source = kind === 'person' ? path`/person/${id}` : path`/organization/${kind}/${id}`;
      const [{ listing }, edits] = await Promise.all([api<WorkListingAnswer>(`/scene-directory${source}`), mayEdit]);
      if (!stands()) return;
      // The member's own line goes right after the profile canvas, an organization's at the end.
      // Both appear even when no work is published, so the settings can be reached to publish it.
      if (isOwn)
        updateInPlace(root, () =>
          root.querySelector('.profile-canvas')?.after(settingsLine(kind, id, 'Work & directory')),
        );
      else if (edits) append(settingsLine(kind, id, 'Organization work & directory'));
      // The address may preselect a role through serviceRole; without it the panel opens on all
      // work.
      if (listing.work) append(livePanel(listing, visit.query.get('serviceRole') ?? '', isOwn));
    } catch (failure) {
      // A listing that is forbidden or not found adds nothing to the page. Other failures,
      // including those without a status, which count as 0, get the retry line.
      if (!stands() || [403, 404].includes(statusOf(failure) ?? 0)) return;
      const line = built(
        html`<p class="form-error work-line" role="alert">Work details could not load. <button type="button" class="text-button">Retry work details</button></p>`,
      ).firstElementChild as Element;
      // The line is removed before trying again, so repeated failures do not pile up. The retry
      // uses the same drawn page and passes through the same checks.
      line.querySelector('button')?.addEventListener('click', () => {
        line.remove();
        void add(drawn);
      });
      append(line);
    }
  };

  return { add };
};

export type WorkPanel = ReturnType<typeof createWorkPanel>;
