/** The row of links at the top of the work pages. Its button shows the community's side bar, which Crew HQ hides. */
import { html, type Markup } from '../../kit/markup.ts';
import { countBadge } from '../../kit/parts.ts';
import { pathOf } from '../../kit/return-links.ts';
import type { Session } from '../../records/session-records.ts';
import './work-nav.css';

/** A link with a capability is only for members who have it, and for administrators. */
const links: [label: string, href: string, capability?: string][] = [
  ['Calendar', '#/work'],
  ['Today', '#/work/today'],
  ['Assignments', '#/work/assignments'],
  ['Search workspace', '#/work/search'],
  ['Approvals', '#/work/approvals'],
  ['Production desk', '#/work/staff'],
  ['Offers & availability', '#/work/partners'],
  ['Booking contacts', '#/work/directory', 'content'],
  ['Case desk', '#/work/cases', 'submissions'],
  ['Notifications', '#/work/notifications'],
  ['Phase reports', '#/work/phase-reports', 'admin'],
  ['Promoter rules', '#/work/rules', 'admin'],
  ['Show presets', '#/work/presets', 'admin'],
  ['Promotion templates', '#/work/templates', 'content'],
  ['Admin Desk', '#/admin', 'content'],
];

/**
 * This class on the layout is the menu's only state. The markup and the click listener both go by
 * it, so a redrawn row keeps the right label.
 */
const openClass = 'work-community-open';
/**
 * Looked up at each use, since a page may have no such layout or may have replaced it.
 */
const layout = () => document.querySelector('.community-layout');
const toggleLabel = (open: boolean): string => (open ? 'Hide community menu' : 'Community menu');

/**
 * A missing count is taken as 0, and a count of 250 shows as 99.
 */
const badge = (count = 0, hook: Markup): Markup => html` ${countBadge(Math.min(count, 99), { attributes: hook })}`;

export const workNav = ({ user, workspace }: Session): Markup => {
  const open = Boolean(layout()?.classList.contains(openClass));
  // The keys must match the labels in `links` exactly; a renamed link loses its badge.
  const badges: Record<string, Markup> = {
    Assignments: badge(workspace?.taskUnread, html`data-work-task-unread`),
    Notifications: badge(workspace?.unread, html`data-work-unread`),
  };
  // Without a user only the links that need no capability remain. A member with `content` sees
  // "Booking contacts" but not "Case desk"; `admin` passes every check.
  return html`<nav class="work-nav page-tabs" aria-label="Workspace">
    <button type="button" class="work-menu-toggle" data-work-action="community-menu" aria-expanded="${String(open)}">${toggleLabel(open)}</button>
    ${links
      .filter(
        ([, , needed]) => !needed || user?.permissions.some(({ capability }) => [needed, 'admin'].includes(capability)),
      )
      .map(
        ([label, href]) =>
          html`<a href="${href}" ${pathOf(location.hash) === href && html`aria-current="page"`}>${label}${badges[label]}</a>`,
      )}
  </nav>`;
};

// Bound once to the document when the module loads, so the button works after each redraw without
// being bound again.
document.addEventListener('click', ({ target }) => {
  const toggle = target instanceof Element && target.closest('.work-menu-toggle');
  if (!toggle) return;
  // `toggle` returns the new state, which sets both the text and `aria-expanded`. Without a layout
  // the result is `false`, and the button reads as closed.
  const open = Boolean(layout()?.classList.toggle(openClass));
  toggle.textContent = toggleLabel(open);
  toggle.ariaExpanded = String(open);
});
