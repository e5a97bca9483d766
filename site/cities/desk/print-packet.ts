/** The outage packet in a window of its own, as plain text, ready for the printer. */
import { type Api, messageOf, path } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { inTime } from '../../kit/sync/poller.ts';
import type { OutagePacketView } from '../../records/cue-records.ts';

/** `sheet` must be opened during the press itself: browsers block windows that open later. */
export const printPacket = (button: HTMLButtonElement, sheet: Window | null, api: Api): Promise<void> =>
  whileDisabled([button], async () => {
    const control = button.parentElement;
    const say = (text: string) => control?.querySelector('[data-packet-status]')?.replaceChildren(text);
    if (!sheet) return say('Allow the print window and try again.');
    say('');
    const query = control?.querySelector('[data-packet-guests]:checked') ? '?guests=1' : '';
    try {
      const route = path`/workspace/staff/show/${button.dataset.packet ?? ''}/packet` + query;
      const { text } = await inTime(api<OutagePacketView>(route), 15_000);
      sheet.opener = null;
      sheet.document.title = 'K.X outage packet';
      const lines = sheet.document.createElement('pre');
      lines.textContent = text;
      Object.assign(lines.style, { whiteSpace: 'pre-wrap', overflowWrap: 'anywhere' });
      sheet.document.body.replaceChildren(lines);
      sheet.focus();
      sheet.print();
    } catch (failure) {
      sheet.close();
      say(messageOf(failure));
    }
  });
