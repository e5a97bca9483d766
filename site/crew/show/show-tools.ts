/** All tools of a show, on its Tools tab. */
import { html, type Markup } from '../../kit/markup.ts';
import type { DeskShow } from '../../records/desk-records.ts';
import { link, showToolGroups } from '../shared/crew-links.ts';

const purposes: Record<string, string> = {
  Vendors: 'Vendor arrivals and setup',
  Booking: 'Lineup, dates and agreements',
  'Artwork & promotion': 'Flyers, publishing and the public listing',
  'Crew & logistics': 'Coverage, equipment and handoffs',
  'Show readiness': 'Schedule, checklists and rehearsal',
  'Show Day tools': 'Live cues, contingency and door operations',
  'Finances & closeout': 'Tickets, receipts and follow-up',
  'Files & settings': 'Assets and access for this show',
};

export const showToolsMarkup = (show: DeskShow): Markup => {
  // Who only reads the roster books nobody.
  const purposeOf = (title: string) =>
    title === 'Booking' && !show.rights?.manage ? 'Roster and show history' : purposes[title];
  return html`<div class="production-tool-grid">${showToolGroups(show).map(
    ({ title, tools }) =>
      html`<section class="panel production-tool-group"><h2>${title}</h2><p class="muted small">${purposeOf(title)}</p><ul>${tools.map((tool) => html`<li>${link(tool, false)}</li>`)}</ul></section>`,
  )}</div>`;
};
