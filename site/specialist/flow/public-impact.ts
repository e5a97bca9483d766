/** A preview of how a change would look to fans. Nothing is saved. */

import { path } from '../../kit/answers.ts';
import { clockControl } from '../../kit/forms/clock-fields.ts';
import { input } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { actions, cards, formGrid, linkButton, note, panel, section } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { capitalised } from '../../kit/words.ts';
import type { PublicImpact } from '../../records/flow-records.ts';
import { choice, dateLabel, factRows, form, list, muted, outlet } from './flow-forms.ts';
import type { FlowTool } from './tools.ts';

/**
 * The keys are the submitted values, so "Keep current" sends an empty status.
 */
const statuses = { '': 'Keep current', available: 'Available', unavailable: 'Unavailable', cancelled: 'Cancelled' };

/**
 * Draws both the first view and the answer to the form, so the two cannot differ in layout. It
 * reads what would be published from `proposed`, whereas the form in `draw` is filled from
 * `actual`.
 */
const publicPreview = ({
  proposed,
  publicId,
  flyer,
  draft,
  notice,
  archived,
  sticker,
  gallery,
}: PublicImpact): Markup => {
  const { title, date, time, venue, age, lineup, status } = proposed;
  // The four panels sit under the section's own heading, so their titles go one level deeper.
  const side = { level: 3 } as const;
  // Empty parts are dropped before joining, so a show without a time text reads "Mar 5" and not
  // "Mar 5 · ". An empty date still contributes "Date TBD".
  const when = [dateLabel(date), clockText(time)].filter(Boolean).join(' · ');
  // Without a `src` there is no image at all, rather than a broken one. An empty `alt` falls back
  // to a general text, since the flyer is content here and not decoration.
  const picture =
    flyer?.src && html`<img class="flow-flyer" src="${flyer.src}" alt="${flyer.alt || 'Current show flyer'}">`;
  // Optional parts depend on the data: the draft note on `draft`, and the link to the current
  // listing on `publicId`. For an empty gallery `list` returns `false`, so the `||` brings in the
  // sentence that none is linked.
  return section('What fans will see', [
    draft && note('info', 'This show is a private draft. This is a preview of a possible public listing.'),
    cards(
      [
        panel(
          'Landing page',
          html`<div class="flow-landing">${factRows({ Show: title, 'Date and time': when, Venue: venue })}${picture}</div>`,
          side,
        ),
        panel(
          'Community show page',
          [
            factRows({ Lineup: lineup, 'Age policy': age, Status: capitalised(status) }),
            publicId && actions(linkButton(path`#/event/${publicId}`, 'Open current public listing')),
          ],
          side,
        ),
        panel(
          'Saved-show notice',
          notice ? note('warning', notice) : muted('No public changes in this preview.'),
          side,
        ),
        panel(
          'Archive and sticker',
          [
            muted(archived ? 'This show appears in the archive.' : 'Review again after the show for the archive.'),
            factRows({ 'Flyer sticker': sticker ? 'Uses the current published flyer' : 'Flyer needed' }),
            list(gallery.map(({ id, title }) => html`<a href="${path`#/gallery/${id}`}">${title}</a>`)) ||
              muted('No published gallery linked.'),
          ],
          side,
        ),
      ],
      { className: 'flow-surfaces' },
    ),
  ]);
};

/**
 * The page opens with a preview already in the outlet. Submitting the form replaces it, because
 * the mode `public-preview` ends in `preview` and its answer is drawn there by the same function.
 */
export const publicPage: FlowTool<PublicImpact, PublicImpact> = {
  draw(view, id) {
    // The fields start from the show's actual values, so the member edits only what should differ
    // and the rest is submitted as it stands.
    const { title, date, time, venue, age, lineup, status } = view.actual;
    const fields = [
      input('title', 'Title', title),
      input('date', 'Date', date, 'date'),
      html`<label>Time${clockControl('time', time)}</label>`,
      input('venue', 'Venue', venue),
      input('age', 'Age policy', age),
      input('lineup', 'Lineup', lineup),
      choice('status', 'Listing status', statuses, status),
    ];
    return [
      panel(
        'Try a public change',
        form(path`public/${id}`, formGrid(fields, { columns: 3 }), 'Preview public impact', { mode: 'public-preview' }),
      ),
      outlet(publicPreview(view)),
    ];
  },
  preview: publicPreview,
};
