/** A show's day as plain text, to print in advance for an outage. */
import { html } from '../../kit/markup.ts';
import { panel } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import type { OutagePacketView } from '../../records/cue-records.ts';
import { printControl } from '../shared/print-control.ts';
import * as kit from '../shared/staff-ops-kit.ts';
import type { StaffTool } from '../shared/staff-tool.ts';
import './cues.css';

/**
 * Draws one screen for the show: a day link at the top, then a panel with a print control, which
 * is told whether guests may be printed, and the server's text in a preformatted block that keeps
 * its line breaks.
 */
export const outagePacket: StaffTool<OutagePacketView> = {
  draw: ({ title, canPrintGuests, text }, { show }) => [
    kit.showTop('Outage packet', title, kit.dayLink(show)),
    panel('Print a crew copy', [
      printControl(show, canPrintGuests, 'primary'),
      html`<pre class="outage-packet">${clockText(text)}</pre>`,
    ]),
  ],
};
