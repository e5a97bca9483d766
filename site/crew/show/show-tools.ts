/** All tools of a show, on its Tools tab. */
import { html, type Markup } from '../../kit/markup.ts';
import type { DeskShow } from '../../records/desk-records.ts';
import { link, showToolGroups } from '../shared/crew-links.ts';

/**
 * Makes one panel for each group from showToolGroups, in the order given, with the group's tools
 * as a list of links. Without groups the grid stays empty.
 */
export const showToolsMarkup = (show: DeskShow): Markup =>
  html`<div class="production-tool-grid">${showToolGroups(show).map(
    ({ title, description, tools }) =>
      html`<section class="panel production-tool-group"><h2>${title}</h2><p class="muted small">${description}</p><ul>${tools.map((tool) => html`<li>${link(tool, false)}</li>`)}</ul></section>`,
  )}</div>`;
