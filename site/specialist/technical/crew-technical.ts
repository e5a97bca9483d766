/** The technical packet: polling, writes, and its files and copies. */
import { path, statusOf, withoutNull } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { sending } from '../../kit/forms/form-sender.ts';
import { rememberedTyping } from '../../kit/forms/remembered-typing.ts';
import { printSheet } from '../../kit/page/print-sheet.ts';
import { saveFile } from '../../kit/page/save-file.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { type LivePage, livePage } from '../../kit/sync/live-page.ts';
import type { TechnicalPacket } from '../../records/technical-records.ts';
import { chosenDocument, downloadPrivate } from '../shared/private-documents.ts';
import { packetPage } from './packet-page.ts';
import { packetText } from './packet-text.ts';

/**
 * Addresses the packet of a whole show, or of one artist in it: show `tide` with band `hinge` ends
 * in `/show/tide/artist/hinge`. A missing or empty band gives the address of the whole show.
 */
const addressOf = (show: string, band?: string): string =>
  path`/workspace/technical/show/${show}` + (band ? path`/artist/${band}` : '');

/** Values that a form sends in addition to its fields, taken from the packet on the page. */
const besideEntries = (
  { dataset: { techAction = '', about } }: HTMLFormElement,
  packet: TechnicalPacket,
): object | undefined =>
  ({
    section: { key: about, revision: packet.sections.find(({ key }) => key === about)?.revision },
    contact: { revision: packet.contactRevision },
    ack: { basis: packet.basis },
    issue: { shiftId: about, packetVersion: packet.version },
    resolve: { revision: packet.issues.find(({ id }) => id === about)?.revision },
  })[techAction];

/**
 * Keeps one current packet for the whole screen. `page` loads it, and `mount`, `press` and the
 * form sender read the same variable, so `page` must have succeeded before they run.
 */
export const createTechnicalUI = (shell: ScreenHelpers) => {
  const { api } = shell;
  /** Typing is stored until another packet is opened, so the page asks no question when it is left. */
  const typing = rememberedTyping(shell, { asks: 'never' });
  // Address of the packet that the stored typing belongs to. It starts empty, so the first mount
  // also counts as opening another packet.
  let typedOn = '';
  let packet: TechnicalPacket;
  let live: LivePage<TechnicalPacket> | undefined;

  const action = sending({
    async send(form, data, requestId) {
      const { techAction: kind, about = '' } = form.dataset;
      // The chosen file is taken out of the entries, so the body carries it only as the name and
      // base64 text from `chosenDocument`.
      const { document, ...entries } = Object.fromEntries(data);
      // A review of issue `i` is posted to `/issue/i` below the packet's address. The other forms
      // are posted to their own kind, such as `/ack`.
      const address =
        addressOf(packet.event.id, packet.artistId) + (kind === 'resolve' ? path`/issue/${about}` : `/${kind}`);
      // Later spreads win, so values from the packet replace fields of the same name. The ticks
      // are sent as true or false, because an unticked checkbox has no entry at all. Production
      // details and the contact go without a request id; they carry the revision they were based
      // on.
      const body = {
        ...entries,
        ...besideEntries(form, packet),
        ...(kind === 'ack' && { confirm: data.has('confirm') }),
        ...(kind === 'attachment' && {
          ...(await chosenDocument(document ?? null)),
          confirmShare: data.has('confirmShare'),
        }),
        ...(kind !== 'section' && kind !== 'contact' && { requestId }),
      };
      return api(address, 'POST', body);
    },
    // For an attachment `besideEntries` gives `undefined`, as its table has no row for that kind.
    beside: (form) => [packet.event.id, besideEntries(form, packet)],
    saved: () => drawAfterWrite(shell, { message: 'Saved.' }),
    onConflict: 'drawn',
  });

  return {
    async page({ params: { show, band }, fresh }: Visit<{ show: string; band?: string }>) {
      // The shared packet is replaced before the page is drawn, so forms, downloads and polling
      // work on the packet that is shown.
      packet = withoutNull(await fresh(api<TechnicalPacket>(addressOf(show, band))));
      return packetPage(packet);
    },

    mount(root: HTMLElement): void {
      const section = root.querySelector('[data-tech-stale]')?.closest<HTMLElement>('[data-technical-packet]');
      // A page without the live line inside a packet section gets no polling, and the stored
      // typing stays as it is.
      if (!section) return;
      const address = addressOf(packet.event.id, packet.artistId);
      // This comes before `follow`, so that typing from another packet is gone when the new page's
      // forms are followed. A redraw of the same packet has the same address and keeps its typing.
      if (address !== typedOn) typing.forget();
      typedOn = address;
      typing.follow(section);
      const bands = packet.artists.map(({ name }) => name).join(', ');
      live = livePage(section, {
        every: 1000,
        shown: packet,
        load: () => api<TechnicalPacket>(address),
        // Only these two values decide whether a packet is news: basis `b` and activity revision
        // `a` compare as `b a`. A new `generatedAt` alone changes nothing.
        compare: ({ basis, activityRevision }) => `${basis} ${activityRevision}`,
        draw: () => shell.render({ again: 'read' }),
        news: 'drawn',
        // No answer ends the polling from here, not even a cancelled show; `stop` does that.
        ends: () => false,
        texts: {
          newer: `Packet changed · ${bands}. Your edits are kept; save or leave them before reviewing the updated packet.`,
          // A failure without a status counts as 0 and so reads as a lost connection. Only 403 and
          // 404 are told as changed access.
          down: (_, failure) =>
            [403, 404].includes(statusOf(failure) ?? 0)
              ? 'Technical packet access changed. Your local edits have not been submitted.'
              : 'Connection interrupted · viewing the last loaded packet.',
        },
      });
    },
    // `live` is unset if no packet was ever mounted.
    stop: () => live?.stop(),

    press(pressed: HTMLElement): unknown {
      if (pressed.matches('[data-tech-print]')) return printSheet();
      if (pressed.matches('[data-tech-file]')) return downloadPrivate(api, pressed, pressed.dataset.techFile);
      // Whatever is neither print nor file is taken as the download button, so a new kind of
      // button needs its own test above. Version 3 of show `tide` is saved as
      // `kx-technical-packet-tide-3.txt`.
      return saveFile(
        new Blob([packetText(packet)], { type: 'text/plain' }),
        `kx-technical-packet-${packet.event.id}-${packet.version}.txt`,
      );
    },
    action,
  };
};

export type TechnicalUI = ReturnType<typeof createTechnicalUI>;
