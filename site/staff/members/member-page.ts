/** One member's page: who they are, the tabs that the viewer may open, and the open one. */
import { path } from '../../kit/answers.ts';
import { html, type Value } from '../../kit/markup.ts';
import { cluster, dotted, sectionHead, stack, stamp, tabs } from '../../kit/parts.ts';
import { pageBackLink } from '../../kit/return-links.ts';
import { liveLine } from '../../kit/sync/live-page.ts';
import type { MemberTab } from '../../records/member-desk-records.ts';
import { memberTabs } from '../shared/member-vocabulary.ts';
import { accessTab } from './access-tab.ts';
import { associationsTab } from './associations-tab.ts';
import { customizationPanel } from './customization.ts';
import { listHref, listName, type MemberView, memberHref } from './desk-view.ts';
import { emailWords } from './directory.ts';
import { historyTab } from './history-tab.ts';
import { memberFinder } from './member-finder.ts';
import { overviewTab } from './overview-tab.ts';
import { participationTab } from './participation-tab.ts';
import { recognitionsTab } from './recognitions-tab.ts';

/**
 * The record type demands a body for each tab, so a new tab without one fails type checking.
 * Bodies that get the whole view can also draw unsaved state and return links; the others see just
 * the record.
 */
const bodies: Record<MemberTab, (view: MemberView) => Value> = {
  overview: ({ record }) => overviewTab(record),
  associations: associationsTab,
  participation: participationTab,
  recognitions: ({ record }) => recognitionsTab(record),
  access: accessTab,
  customization: ({ record }) => customizationPanel(record),
  history: ({ record }) => historyTab(record),
};

/**
 * Serves the first drawing and also each repaint of the open page, where `openMember` calls it
 * with the same, changed view. Whatever must survive a repaint therefore has to be in the view or
 * be kept by the redraw.
 */
export const memberPage = (view: MemberView): Value => {
  // The open tab and the list of tabs both come from the record, not from the address, so the
  // links show what the server's answer lists for this viewer.
  const { id, identity, tab, tabs: open } = view.record;
  const { name, username, status, verified, testAccount } = identity;
  // The tab links carry this address along, so the way back stays the same however many tabs are
  // opened in between.
  const back = view.returnTo || listHref(view);
  return [
    stack([
      cluster([html`<div data-way-out>${pageBackLink(back, listName(back))}</div>`, memberFinder()], { apart: true }),
      sectionHead(html`${name} ${stamp(status)}`, {
        className: 'record-head',
        line: dotted(
          `@${username}`,
          testAccount && 'Test account',
          emailWords(verified),
          html`<a href="${path`#/profile/${username}`}">View profile</a>`,
        ),
      }),
      tabs(
        'Member sections',
        open.map((key) => ({ href: memberHref(id, key, back), label: memberTabs[key], current: key === tab })),
      ),
    ]),
    liveLine(html`data-mm-live`),
    bodies[tab](view),
  ];
};
