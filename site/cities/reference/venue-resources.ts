/** The production resources of the Ashen Crow. Its diagrams are private, so they are only loaded on request. */
import { type Api, messageOf, path } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { fileBlob } from '../../kit/forms/files.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { button, fold, foldList, statusLine } from '../../kit/parts.ts';
import type { VenueDiagram, VenueProductionPack } from '../../records/reference-records.ts';
import { prose } from './reference-frame.ts';

/**
 * An empty table draws nothing but still uses up its position, so tables 1 and 3 keep their
 * numbers when table 2 is empty. The `tabindex` lets keyboard users focus the frame around the
 * table.
 */
const plot = (rows: string[][], at: number): Markup | false =>
  rows.length > 0 &&
  html`<div class="reference-plot sideways" role="group" tabindex="0" aria-label="Lighting plot ${at + 1}"><table class="desk-table">
    <caption>Lighting plot · ${at + 1}</caption>
    <tbody>${rows.map((cells) => html`<tr>${cells.map((cell) => html`<td>${cell}</td>`)}</tr>`)}</tbody>
  </table></div>`;

/**
 * Each button must be followed directly by its status line, because `showDiagram` finds that line
 * as the button's next sibling.
 */
export const venueResourceMarkup = (pack?: VenueProductionPack): Markup =>
  pack
    ? fold(
        'Ashen Crow production resources',
        [
          foldList([
            fold('Tech, load-in and merch package', prose(pack.tech)),
            fold('Lighting patch and fixture plot', [pack.lighting.map(plot), pack.notes && prose(pack.notes)]),
          ]),
          pack.files.map(
            ({ id, label }) =>
              html`<div class="reference-diagram">${button(`Open ${label}`, { small: true, attributes: html`data-venue-diagram="${id}"` })}${statusLine()}</div>`,
          ),
        ],
        { boxed: true },
      )
    : nothing;

const showDiagram = (pressed: HTMLButtonElement, api: Api): Promise<void> =>
  whileDisabled([pressed], async () => {
    const line = pressed.nextElementSibling as Element;
    line.textContent = 'Loading diagram…';
    try {
      const diagram = await api<VenueDiagram>(
        path`/workspace/staff/reference/diagram/${pressed.dataset.venueDiagram ?? ''}`,
      );
      const image = new Image();
      // The alternative text is the button's label without its verb: "Open Stage plot" gives
      // "Stage plot".
      image.alt = pressed.textContent.replace(/^Open /, '');
      // Set before `src`, so neither outcome is missed. The object URL keeps the file's bytes in
      // memory until it is revoked, and the image no longer needs it once loading has ended.
      image.onload = image.onerror = () => URL.revokeObjectURL(image.src);
      image.src = URL.createObjectURL(fileBlob(diagram));
      line.replaceChildren(image);
    } catch (failure) {
      // The message takes the place of the loading text, beside the button that was pressed.
      line.textContent = messageOf(failure);
    }
  });

/**
 * Remembers the roots that already listen, without keeping removed elements in memory.
 */
const bound = new WeakSet<Element>();

export const mountVenueDiagrams = (root: Element, api: Api): void => {
  // A second listener on the same root would fetch the diagram twice for each press.
  if (bound.has(root)) return;
  bound.add(root);
  root.addEventListener('click', ({ target }) => {
    // The listener sits on the root, so buttons drawn into it later work too, and `closest` also
    // catches a click on something inside the button.
    const pressed = (target as Element).closest<HTMLButtonElement>('[data-venue-diagram]');
    if (pressed) showDiagram(pressed, api);
  });
};
