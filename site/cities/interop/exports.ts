/** Calendar & organizer exports: the four modes under one heading. */
import { path } from '../../kit/answers.ts';
import { html } from '../../kit/markup.ts';
import { deskHead, tabs } from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { ChannelHandoff, ContactShare, IntegrationToolsView } from '../../records/interop-records.ts';
import type { InteropPage } from './interop-page.ts';
import { calendarPage } from './public-calendar.ts';
import { exportPage } from './show-export.ts';
import { channelPage, channelsPage, contactPage, contactsPage } from './show-handoffs.ts';

/**
 * Key, tab label and page builder of each mode. The first entry is also the fallback for an
 * unknown mode.
 */
const modes = [
  ['public', 'Share public calendar', calendarPage],
  ['private', 'Export my shows', exportPage],
  ['contacts', 'My show contact sharing', contactsPage],
  ['discord', 'Existing Discord channel', channelsPage],
] as const;

export const exportsPage = async ({ api }: Pick<ScreenHelpers, 'api'>, mode = '', show = ''): Promise<InteropPage> => {
  // Used only when a show is given, both to read the handoff and as the route passed to its page.
  const route = path`/integration-tools/${mode}/${show}`;
  // The requests run side by side, and one failure rejects them all. Without a show, the last two
  // are an empty string and no request is sent.
  const [view, share, channel] = await Promise.all([
    api<IntegrationToolsView>('/integration-tools'),
    show && mode === 'contact' && api<ContactShare>(route),
    show && mode === 'discord' && api<ChannelHandoff>(route),
  ]);
  // A single show uses the mode `contact`, which has no tab, so it is mapped to `contacts` to keep
  // that tab marked.
  const [current, , pageOf] = modes.find(([key]) => key === (mode === 'contact' ? 'contacts' : mode)) ?? modes[0];
  // A loaded handoff wins over the mode's list: `discord` with a show draws the channel, without
  // one the channel list.
  const page = share ? contactPage(view, route, share) : channel ? channelPage(route, channel) : pageOf(view);
  const links = modes.map(([key, label]) => ({ href: `#/work/exports/${key}`, label, current: key === current }));
  return {
    ...page,
    markup: html`${deskHead({ title: 'Calendar & organizer exports' })}${tabs('Exports', links)}${page.markup}`,
  };
};
