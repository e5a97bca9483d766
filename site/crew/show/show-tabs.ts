/** The tabs of a show's workspace that belong to the desk itself. */
import { type Api, path } from '../../kit/answers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { checklist } from '../../kit/parts/steps.ts';
import { cluster, emptyLine, linkButton, recordList, recordRow } from '../../kit/parts.ts';
import type { DeskShowView } from '../../records/desk-records.ts';
import type { ToldRight } from '../../records/production-store-records.ts';
import { card, chip, eventRows, link, ops } from '../shared/desk-markup.ts';
import { mountWorkspaceFlyers, privatePicture } from '../shared/workspace-flyers.ts';
import { assetMarkup, mountAssetFilter } from './asset-library.ts';
import { reviewsOf } from './next-steps.ts';
import { promoterTeamMarkup } from './promoter-team.ts';
import { overview, showHandoffs } from './show-overview.ts';
import { showArtwork, showAttention, showPrimary, showProgress } from './show-progress.ts';
import { showToolsMarkup } from './show-tools.ts';

/**
 * The page method in show-workspace.ts asks for these on the overview alone, so the headings of
 * other tabs have neither a next step nor artwork.
 */
export const headingExtras = (view: DeskShowView) => ({ next: showPrimary(view), artwork: showArtwork(view) });

export const tabBody = (tab: string, view: DeskShowView, query: URLSearchParams): Value => {
  // The entries are functions so that just the chosen tab is built. Their names must match
  // `ownTabs` in show-workspace.ts: a name that is listed there but absent here would give a tab
  // without content.
  const tabs: Record<string, () => Value> = {
    overview: () => overviewTab(view, query.get('inviteMember') ?? ''),
    tools: () => showToolsMarkup(view.show),
    assets: () => assetMarkup(view.assets),
    approvals: () => card('Waiting for your review', eventRows(view.decisions, 'Nothing waiting for review.')),
    access: () => permissionsMarkup(view),
    closeout: () => closeoutMarkup(view),
  };
  return tabs[tab]?.();
};

/**
 * Needs the tab's markup to be in `root` already, because it looks up elements there. The caller
 * aborts `signal` when the next page arrives or the member leaves.
 */
export const mountTab = (root: HTMLElement, api: Api, signal: AbortSignal): void => {
  mountAssetFilter(root, signal);
  mountWorkspaceFlyers(root, api, signal);
  const image = root.querySelector<HTMLImageElement>('[data-production-artwork]');
  // Only artwork with a file id needs loading; a flyer with a plain address has its `src` from
  // showArtwork.
  if (!image) return;
  // A failed load becomes an empty address, so it ends like a picture without one. The image then
  // keeps the `src` it was drawn with, and if it has none the whole aside goes, so that no empty
  // frame stays behind.
  void privatePicture(api, image.dataset.productionArtwork ?? '', signal)
    .catch(() => '')
    .then((address) => {
      if (address) image.src = address;
      else if (!image.getAttribute('src')) image.closest('aside')?.remove();
    });
};

/**
 * Members without `manage` get no handoff links. The public link also needs a published show, and
 * uses the show's own id when no event is linked.
 */
const handoffLinks = ({ show: { id, published, linkedEventId, rights } }: DeskShowView): Value =>
  rights?.manage &&
  html`<nav class="actions" aria-label="Show handoffs">
    ${published && linkButton(path`#/event/${linkedEventId || id}`, 'Public show & arrival')}
    ${linkButton(path`#/work/lead/${id}`, 'Crew handoff')}
  </nav>`;

/**
 * The card of next actions lists every review, while showAttention stops at three, so the first
 * three stand in both. `invited` is the `inviteMember` value of the query, or an empty string.
 */
const overviewTab = (view: DeskShowView, invited: string): Markup =>
  html`<div class="show-columns one-button">
    <section class="stack" aria-label="Current work">
      ${showAttention(view)}
      ${card('Next actions', eventRows(reviewsOf(view), 'No approvals waiting for you.'))}
      ${handoffLinks(view)}
      ${showHandoffs(view.tasks, view.show.id)}
      <div class="stack" data-credits-slot="${view.show.rights?.manage && 'manage'}"></div>
    </section>
    <div class="stack">${showProgress(view)}${overview(view)}${promoterTeamMarkup(view, invited)}</div>
  </div>`;

const closeoutMarkup = ({ closeout, show }: DeskShowView): Markup => {
  const open = linkButton(ops(show.id, 'closeout'), 'Open closeout', { small: true });
  // Without a record there are no checks to count, so one line takes the place of the two columns.
  // The link to closeout is offered all the same.
  if (!closeout)
    return card('Closeout checklist', emptyLine('Closeout has not begun for this show.'), { actions: open });
  const { closed, checks, next } = closeout;
  // A closed closeout says so whatever its checks hold. Otherwise the chip counts them: three done
  // of five reads 3 / 5 ready.
  const state = closed
    ? chip('Closed')
    : chip(`${checks.filter(({ done }) => done).length} / ${checks.length} ready`, 'open');
  return html`<div class="show-columns">
    ${card(
      'Closeout checklist',
      checklist(
        checks.map(({ label, href, done }) => ({
          label: link(href, label),
          state: done ? 'done' : 'open',
          said: done ? 'Complete' : 'Needs review',
        })),
      ),
      { actions: cluster([state, open]) },
    )}
    ${card(
      'Open actions',
      recordList(
        next.map(({ title, href, owner }) => recordRow({ title, href, line: owner })),
        { empty: 'No open reconciliation, payment or delivery items.' },
      ),
    )}
  </div>`;
};

/**
 * Each row pairs a label with the right that it depends on. The first has no right and so counts
 * as allowed for whoever can see this tab.
 */
const namedRights: [string, ToldRight?][] = [
  ['View show and work'],
  ['Edit production', 'edit'],
  ['Assign tasks and crew', 'assign'],
  ['Approve artwork and deliveries', 'review'],
  ['Approve dates, spending and publishing', 'admin'],
  ['Show-day tools', 'day'],
  ['Financial records and closeout', 'financial'],
  ['Change show access', 'manageAccess'],
];

/**
 * If the show comes without `rights`, every row but the first reads Unavailable. The tab itself
 * opens with `manage`, but the link below needs `manageAccess`, so a member may see the list
 * without being able to change access.
 */
const permissionsMarkup = ({ show: { id, rights } }: DeskShowView): Markup =>
  card(
    'Your access',
    [
      recordList(
        namedRights.map(([title, right]) =>
          recordRow({ title, stamp: !right || rights?.[right] ? chip('Allowed', 'granted') : chip('Unavailable') }),
        ),
      ),
      rights?.manageAccess && linkButton(path`#/production/${id}/access`, 'Manage this show’s access'),
    ],
    { className: 'desk-panel form-width' },
  );
