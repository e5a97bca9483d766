/** A show's day as plain text, to be printed before it is needed. */
import { html, type Markup } from '../../kit/markup.ts';
import { factLine } from '../../kit/parts/fact-columns.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import type { OutagePacketView } from '../../records/cue-records.ts';
import { printControl } from '../shared/print-control.ts';
import type { StaffTool } from '../shared/staff-tool.ts';
import './cues.css';

const packetLine = (line: string): Markup =>
  html`<span>${line.includes(' · ') ? factLine(...line.split(' · ')) : line}</span>`;

/** Each line is an element, so that what wraps is set in below it; the lines of a passage stay together. */
const setInPassages = (text: string): Markup =>
  html`${text
    .split(/(?<=\n\n)/)
    .map((passage) => html`<span class="packet-passage">${passage.split(/(?<=\n)/).map(packetLine)}</span>`)}`;

export const outagePacket: StaffTool<OutagePacketView> = {
  draw: ({ title, canPrintGuests, text }, { kit, show }) => [
    kit.showTop('Outage packet', title, kit.dayLink(show)),
    kit.panel('Print a crew copy', [
      printControl(show, canPrintGuests, 'primary'),
      html`<pre class="outage-packet">${setInPassages(clockText(text))}</pre>`,
    ]),
  ],
};
