/** The public calendar: choose a scope and preview it, then copy its feed or its embed code. */

import { input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { copyBox } from '../../kit/parts/copy-box.ts';
import { actions, formGrid, hint, linkButton, panel, recordList, recordRow, submitButton } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { capitalised, counted } from '../../kit/words.ts';
import type { IntegrationToolsView, PublicCalendarPreview } from '../../records/interop-records.ts';
import { type InteropPage, interopForm } from './interop-page.ts';

/**
 * Draws the form for the scope of the public calendar and, separately, the result of its preview.
 * `calendarPage` takes its choices from the loaded view, with `pairs` turning records into value
 * and label pairs. It leaves an empty result area below the form; `calendarResult` draws what is
 * later put there, from the server's preview.
 */
const pairs = (items: { id: string; name: string }[]) => items.map(({ id, name }) => [id, name] as const);

/**
 * There is no `write` here, because this form reads a preview and changes nothing. The result area
 * lies outside the form and has `tabindex="-1"`, so that a script can move focus to it without
 * adding a tab stop. An empty value in the last three lists stands for no restriction.
 */
export const calendarPage = ({
  calendar: { scenes, genres, venues, promoters },
}: IntegrationToolsView): InteropPage => ({
  markup: html`${hint('Preview the exact public scope before copying. Saved plans and private crew records never appear.')}
    ${interopForm(
      'public',
      formGrid(
        [
          selectField('scene', 'Scene', pairs(scenes)),
          input('from', 'From (optional)', '', 'date'),
          input('to', 'Through (optional)', '', 'date'),
          selectField('genre', 'Genre', [['', 'All genres'], ...genres.map((genre) => [genre, genre] as const)]),
          selectField('venue', 'Venue', [['', 'All venues'], ...pairs(venues)]),
          selectField('promoter', 'Organizer', [['', 'All organizers'], ...pairs(promoters)]),
        ],
        { columns: 3 },
      ),
      submitButton('Preview public calendar'),
    )}
    <div data-public-result tabindex="-1"></div>`,
});

export const calendarResult = ({
  total,
  notice,
  attribution,
  rows,
  feed,
  embed,
  code,
}: PublicCalendarPreview): Markup => {
  // Both links open in a new tab, so the chosen scope stays on this page.
  const apart = { attributes: html`target="_blank" rel="noopener"` };
  // A missing status and an empty one both read "Status not recorded", because `||` also catches
  // the empty string.
  const listed = rows.map(({ date, title, status }) =>
    recordRow({
      title,
      due: dayLabel(date),
      stamp: capitalised(status ?? '') || 'Status not recorded',
    }),
  );
  return panel(
    counted(total, 'public show'),
    [
      hint(attribution),
      recordList(listed, { label: 'Public shows' }),
      actions([linkButton(feed, 'Open calendar feed', apart), linkButton(embed, 'Open exact embed', apart)]),
      copyBox('Embed code', code),
    ],
    { line: notice },
  );
};
