/**
 * The button that prints a show's outage packet. It works on any page of the staff desk, whose room handles the press.
 */
import { html, type Markup } from '../../kit/markup.ts';
import { button, cluster, statusLine } from '../../kit/parts.ts';

export const printControl = (show: string, canPrintGuests: boolean, kind?: 'primary'): Markup =>
  cluster([
    button('Print outage packet', { kind, attributes: html`data-packet="${show}"` }),
    canPrintGuests &&
      html`<label class="checkbox-line"><input type="checkbox" data-packet-guests> Include guest names for the door</label>`,
    statusLine('', { attributes: html`data-packet-status` }),
  ]);
