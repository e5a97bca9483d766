/** The pages of the video desk, with the data that they load. */

import { path } from '../../kit/answers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { badge, button, cluster, fold, panel, tabs } from '../../kit/parts.ts';
import { withQuery } from '../../kit/return-links.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { capitalised } from '../../kit/words.ts';
import type { VideoProject, VideoWorkList } from '../../records/video-work-records.ts';
import { dayOf } from '../shared/media-desk.ts';
import { createPage, listPage } from './list-pages.ts';
import { releaseTab } from './release-tab.ts';
import { base, frame, within } from './video-desk.ts';
import { briefTab, nameIn, sourcesTab, versionsTab } from './work-tabs.ts';

/**
 * The keys do double duty: they are the last segment of a project's address and the value that
 * `project` checks a visit against. A new key also needs a drawing function in the map inside
 * `project`.
 */
const sections = { brief: 'Brief', sources: 'Source files', versions: 'Review versions', release: 'Release' };

/**
 * Wraps the body of one tab in the parts that stay the same on every tab: the summary above, the
 * tab links, and the folded history below.
 */
const projectPage = (hash: string, project: VideoProject, tab: string, body: Value): Markup => {
  const { id, event, status, data } = project;
  const owners = Object.entries({ Capture: data.capture.owner, Edit: data.edit.owner, Publish: data.publishId });
  const summary = panel('', [
    cluster(
      [
        html`<p><strong>${event?.title ?? 'Artist project'} · ${capitalised(data.type)}</strong></p>`,
        button('Refresh status', { small: true, attributes: html`data-video-refresh` }),
      ],
      { apart: true },
    ),
    cluster([html`<p>Current stage ${badge(status)}</p>`, html`<p>Edit due ${dayOf(data.brief.due)}</p>`]),
    html`<p class="media-facts muted">${owners.map(([role, owner]) => html`<span>${role}: ${nameIn(project, owner)}</span> `)}</p>`,
  ]);
  // `tab` has already been checked against `sections`, so exactly one link is marked as current.
  const ways = Object.entries(sections).map(([key, label]) => ({
    href: within(path`#/work/video/${id}/${key}`, hash),
    label,
    current: key === tab,
  }));
  const history = data.history.map(({ action, at }) => html`<li>${capitalised(action)} · ${dayOf(at)}</li>`);
  return frame(hash, data.title, [
    summary,
    tabs('Video work sections', ways),
    body,
    fold('Work history', html`<ol class="plain-steps">${history}</ol>`),
  ]);
};

export const createVideoWorkUI = ({ api }: ScreenHelpers) => ({
  list: async (visit: Visit): Promise<Markup> =>
    listPage(await api<VideoWorkList>(withQuery(base, visit.query)), visit.hash),
  // The form for a new project takes its people, shows, artists and publishers from the same
  // address as the list, but without the visit's query.
  create: async ({ hash }: Visit): Promise<Markup> => createPage(hash, await api<VideoWorkList>(base)),
  async project(visit: Visit<{ project: string; tab?: string }>): Promise<Markup> {
    const { params, hash } = visit;
    const project = await api<VideoProject>(withQuery(base + path`/${params.project}`, visit.query));
    // `Object.hasOwn` ignores inherited names, so `#/work/video/v1/toString` falls back to the
    // brief, as does an address without a tab. With `in`, `toString` would pass and find no tab to
    // draw.
    const tab = (Object.hasOwn(sections, params.tab ?? '') ? params.tab : 'brief') as keyof typeof sections;
    if (tab !== 'brief') {
      // The brief has been ruled out here, so these three keys cover the remaining sections. It is
      // drawn apart because it needs people instead of the hash.
      const draw = { sources: sourcesTab, versions: versionsTab, release: releaseTab }[tab];
      return projectPage(hash, project, tab, draw(project, hash));
    }
    // The list is fetched a second time just for its people, whom the manager's reassignment form
    // offers as new owners. Others get an empty array and are spared the request, so this has to
    // wait for the project.
    const people = project.manager ? (await api<VideoWorkList>(base)).people : [];
    return projectPage(hash, project, tab, briefTab(project, people));
  },
});

export type VideoWorkUI = ReturnType<typeof createVideoWorkUI>;
