/** The screen of Booking & advance: loads the data of its six pages, and handles their forms and buttons. */

import { path } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { downloadFile } from '../../kit/forms/files.ts';
import { errorLine, sending } from '../../kit/forms/form-sender.ts';
import { hasTyping } from '../../kit/forms/typing.ts';
import { differsFromRecord } from '../../kit/forms/written-fields.ts';
import { fill, html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { copyText } from '../../kit/page/copy.ts';
import { unfold } from '../../kit/page/folds.ts';
import { saveFile } from '../../kit/page/save-file.ts';
import { asTyped } from '../../kit/parts.ts';
import { pathOf, queryOf, type WayBack, withQuery } from '../../kit/return-links.ts';
import type { Visit } from '../../kit/room.ts';
import { reviewPage } from '../../kit/sync/review-page.ts';
import { signed } from '../../kit/sync/reviewed-write.ts';
import { type DeskPage, type DeskShell, granted, liveDesk } from '../../operations/shared/live-desk.ts';
import type { BandDocumentFile } from '../../records/band-records.ts';
import type {
  AdvanceView,
  ArtistBookings,
  BookingBoard,
  BookingConfirmed,
  BookingPreview,
  OfferView,
  PacketCopy,
  WindowComparison,
} from '../../records/booking-records.ts';
import { backToArtists, backToWork } from '../shared/ways-back.ts';
import { boardPage } from './board.ts';
import { backToArtist, backToBooking, showRoute } from './booking-markup.ts';
import { followResponse, leavesOutTerms } from './counter-terms.ts';
import { bookingBody, lineupFrom, windowsFrom } from './form-body.ts';
import './booking-workspace.css';

const every = 4000;
/**
 * For views that carry their rights at the top level. The offer page passes its own options,
 * because its rights sit on `view.offer`.
 */
const polled = { every, rights: granted };

/**
 * The server path that `bookingForm` wrote into the form when it was drawn.
 */
const routeOf = (form: HTMLFormElement): string => form.dataset.bookingRoute ?? '';

/**
 * Searches the whole document, not just the booking section. A form without a booking action
 * counts as an empty name and so matches none of the names passed in this code.
 */
const formsOf = (...actions: string[]): HTMLFormElement[] =>
  [...document.forms].filter(({ dataset }) => actions.includes(dataset.bookingAction ?? ''));

/** Refuses to decide or share something that has unsaved edits. */
const checkNothingUnsaved = (form: HTMLFormElement): void => {
  // Blocks when another draft or packet form has been typed in and its fields differ from the
  // record, so typing a value and restoring it does not block. The form being sent is exempt,
  // otherwise a draft could not be saved while it holds edits.
  if (
    formsOf('save_draft', 'save_packet').some((other) => other !== form && hasTyping(other) && differsFromRecord(other))
  )
    throw new Error('Save your proposed terms or packet edits before taking another action.');
};

/**
 * The order matters: a hidden element cannot take the focus, so the area is filled and shown
 * before it is focused. The area also has to be focusable, which the comparison's place achieves
 * with its `tabindex`. A missing area is ignored.
 */
const reveal = (area: HTMLElement | null, markup: Markup): void => {
  if (!area) return;
  fill(area, markup);
  area.hidden = false;
  area.focus();
};

/**
 * Taken from the form once and then passed through every step of the review, so that what is
 * confirmed is what was previewed, even if the fields change in between.
 */
interface Decision {
  route: string;
  body: { intent: string };
  /** The member typed terms that this response does not include. */
  leavesOutTerms: boolean;
}

/**
 * All pages and forms share one `desk`, one `review` and the address in `standsAt`, so one
 * instance serves one visible page at a time. `legacyLineup` is a function, which lets the board
 * fetch the roster tools when they are needed.
 */
export const createBookingUI = (shell: DeskShell, legacyLineup: (show: string) => Promise<Markup>) => {
  const { api } = shell;
  const desk = liveDesk(shell, {
    title: 'Booking',
    back: backToBooking,
    root: 'data-booking-workspace',
    hooks: {
      root: html`data-booking-workspace`,
      success: html`data-booking-status`,
      live: html`data-booking-live`,
      retry: html`data-booking-retry`,
    },
    texts: {
      newer: 'Updates are ready. Your input stays here.',
      down: () => '',
      ended: 'This booking access is no longer available.',
      retry: 'Retry',
    },
    review: 'Review latest / keep my input',
    news: 'offered',
  });
  // The address at the latest `mount`, by which a new arrival is told from a redraw of the same
  // page.
  let standsAt = '';

  // Sends a form in one step, without a preview. The unsaved check throws before anything is sent.
  // The body is spread first, so a field named `action` or `requestId` could not replace the real
  // ones.
  const direct = (form: HTMLFormElement, data: FormData, requestId: string) => {
    checkNothingUnsaved(form);
    return api<PacketCopy>(routeOf(form), 'POST', {
      ...bookingBody(form, data),
      action: form.dataset.bookingAction,
      requestId,
    });
  };

  // Built anew from the decision for the preview and again for the confirmation, so it keeps
  // nothing in between. Sharing has a preview action of its own; the other intents use the common
  // one.
  const stepsOf = ({ route, body: { intent } }: Decision) =>
    signed<Decision['body'], BookingPreview, BookingConfirmed>(
      api,
      route,
      intent,
      intent === 'share' ? 'share_preview' : 'preview',
    );

  // The steps run from `input` through `preview` and `panel` to `apply` and `done`. Each receives
  // what the earlier ones produced, so a field added to `Decision` is available in all of them up
  // to the confirmation.
  const review = reviewPage<Decision, BookingPreview & { summary: Value }, BookingConfirmed>(shell, {
    input(form, data) {
      checkNothingUnsaved(form);
      // A form without an `intent` field is taken as sharing. The value is written after the rest
      // of the body, so the body and the choice of preview in `stepsOf` agree.
      const intent = String(data.get('intent') ?? 'share');
      return {
        route: routeOf(form),
        body: { ...bookingBody(form, data), intent },
        leavesOutTerms: leavesOutTerms(form, intent),
      };
    },
    // Adds the drawn summary to the server's answer. An offer brings `terms` and a packet brings
    // `content`; whichever is absent leaves its place in the list empty.
    async preview(input) {
      const { termsSummary, packetSummary } = await import('./summaries.ts');
      const preview = await stepsOf(input).preview(input.body);
      const { terms, content } = preview;
      return { ...preview, summary: [terms && termsSummary(terms), content && packetSummary(content)] };
    },
    // Hands over the same body and the preview that the member saw, so the confirmation refers to
    // exactly that preview.
    apply: (input, preview, requestId) => stepsOf(input).apply(input.body, preview, requestId),
    // The reminder about typed terms comes first, before the server's own warnings. When it does
    // not apply it is false, and `filter(Boolean)` removes it.
    panel: ({ effect, warning, summary, warnings }, { body: { intent }, leavesOutTerms }) => ({
      title: `Review exact ${spaced(intent)}`,
      body: [asTyped(effect || warning), summary],
      warnings: [
        leavesOutTerms && 'The terms u typed are not part of this. To send them, choose “Propose revised terms”.',
        ...(warnings ?? []),
      ].filter(Boolean),
      tick: 'I approve this exact action and its stated effect.',
      unticked: { name: 'exactConfirm', message: 'Confirm this exact reviewed action.' },
      confirm: `Confirm ${spaced(intent)}`,
    }),
    texts: { refused: '', failed: '' },
    hooks: { panel: html`data-booking-preview` },
    // There are three outcomes. Without a link the action is reported as saved. A new link is
    // shown in its place on the page. A link that was already created comes without its address,
    // so the server's message goes to the error line of the share form instead.
    async done(answer) {
      if (!answer.oneTimeUrl && !answer.alreadyCreated) return desk.saved('Exact booking action recorded.');
      const { createdLink } = await import('./advance-page.ts');
      // A redraw leaves the place of the link unchanged, so the list below it can be updated at once.
      if (answer.oneTimeUrl) reveal(document.querySelector('[data-booking-link]'), createdLink(answer));
      else for (const form of formsOf('share')) errorLine(form).textContent = answer.message ?? '';
      return desk.renew();
    },
  });

  const board = (visit: Visit<{ show: string }>): Promise<Markup> => {
    // Filled by `beside` and read by the drawing function. The function reads the variable at each
    // draw and not when it is created, so it picks up the latest value.
    let rosterTools: Value;
    const code = async () => {
      const draw = await boardPage(visit.params.show, visit.hash);
      return (view: BookingBoard) => draw(view, rosterTools);
    };
    // `pageOf` is declared further down as a constant. That works because `board` is first called
    // after `createBookingUI` has run to its end.
    return pageOf<BookingBoard>(visit, showRoute(visit.params.show), code, {
      ...polled,
      async beside({ rights }) {
        // The roster is fetched for members with edit rights and on the offers panel alone, the
        // one panel that draws it. Otherwise this is false, and `offersPanel` leaves out its fold.
        rosterTools = rights.edit && visit.query.get('panel') === 'offers' && (await legacyLineup(visit.params.show));
      },
    });
  };

  /** Loads a page's code and data in parallel. */
  const pageOf = <View>(
    visit: Visit,
    route: string,
    code: () => Promise<(view: View) => Value>,
    polling: Pick<DeskPage<View>, 'every' | 'rights' | 'beside' | 'back'> = {},
  ): Promise<Markup> => {
    // Set by `load` before the view is returned, so drawing relies on a load having finished.
    let draw: (view: View) => Value;
    return desk.page<View>(visit, {
      ...polling,
      async load() {
        // If either the data or the code fails, the whole load fails and `draw` keeps its earlier
        // value. `code` runs again with each load, but the browser keeps imported modules, so they
        // are not fetched anew.
        const [view, drawing] = await Promise.all([api<View>(withQuery(route, visit.query)), code()]);
        draw = drawing;
        return view;
      },
      // Wrapped in a function because `draw` is still undefined while these options are being put
      // together.
      draw: (view) => draw(view),
    });
  };

  // Both sides of the advance come through here and differ in route and way back. The `request`
  // part of the address becomes `focused`, the entry that receives the focus on arrival.
  const advanceAt = (visit: Visit<{ show: string; band: string }>, route: string, back: WayBack): Promise<Markup> =>
    pageOf<AdvanceView>(
      visit,
      route,
      async () =>
        (await import('./advance-page.ts')).advancePage(
          visit.params.show,
          visit.params.band,
          visit.query.get('request'),
        ),
      { ...polled, back: () => back },
    );

  return {
    // Passes no polling options, unlike the other pages here.
    list: (visit: Visit): Promise<Markup> =>
      pageOf(visit, '/workspace/booking', async () => (await import('./lists.ts')).indexPage(visit.hash)),
    board,
    offer: (visit: Visit<{ show: string; offer: string }>): Promise<Markup> =>
      pageOf<OfferView>(
        visit,
        showRoute(visit.params.show) + path`/offer/${visit.params.offer}`,
        async () => {
          const { offerPage } = await import('./offer-page.ts');
          return (view) => offerPage(view, visit.params.show);
        },
        {
          every,
          // An offer's view has no rights at the top level, so the check is given the offer
          // itself.
          rights: ({ offer }) => granted(offer),
          // Both sides use this address. Only the offer tells whose page it is.
          back: (view) => (!view ? backToWork : view.offer.rights.production ? backToBooking : backToArtists),
        },
      ),
    advance: (visit: Visit<{ show: string; band: string }>): Promise<Markup> =>
      advanceAt(visit, showRoute(visit.params.show) + path`/advance/${visit.params.band}`, backToBooking),

    /* ---- The band's own side ---- */

    band: (visit: Visit<{ band: string }>): Promise<Markup> =>
      pageOf<ArtistBookings>(
        visit,
        path`/workspace/booking/artist/${visit.params.band}`,
        async () => (await import('./lists.ts')).artistPage(visit.hash),
        { every, back: () => backToArtists },
      ),
    // The parameters come in the other order than in the address of `advance`, but both end as the
    // same show and band in `advanceAt`.
    bandAdvance: (visit: Visit<{ band: string; show: string }>): Promise<Markup> =>
      advanceAt(
        visit,
        path`/workspace/booking/artist/${visit.params.band}/show/${visit.params.show}`,
        backToArtist(visit.params.band),
      ),

    // Connects a drawn page. The comparison with `standsAt` must come before the new address is
    // stored, or `arrives` would be false each time. Mounting `#/a` twice in a row gives true and
    // then false.
    mount(container: HTMLElement): void {
      const section = desk.mount(container);
      // A redraw after a save keeps the scroll position.
      const arrives = standsAt !== location.hash;
      standsAt = location.hash;
      if (!section) return;
      // Opens the folds around forms that hold typing, so that input kept through a redraw is not
      // left out of sight. It runs at once and again after each `kx-redrawn`.
      const showTyping = () => {
        for (const form of section.querySelectorAll('form')) if (hasTyping(form)) unfold(form);
      };
      section.addEventListener('kx-redrawn', showTyping);
      showTyping();
      // Moves the focus to the requested entry on arrival alone. Doing so on each redraw would
      // pull the member out of a field.
      if (arrives) requestAnimationFrame(() => section.querySelector<HTMLElement>('[data-booking-focus]')?.focus());
      // Input events bubble, so one listener on the section serves all its fields, including those
      // drawn later.
      section.addEventListener('input', ({ target }) => {
        followResponse(target);
        const compared = (target as Element).closest('form')?.querySelector<HTMLElement>('[data-booking-preview]');
        // The comparison was made for the earlier dates, so it is hidden as soon as a field of its
        // form changes.
        if (compared) compared.hidden = true;
      });
    },

    stop(): void {
      desk.stop();
      review.stop();
    },

    // The button's attribute holds the server path, written by `approvedPacket`. The button stays
    // disabled during the request, so a second click cannot start another download. The record
    // calls the file's name `name`, while the download expects `filename`.
    openDocument: (button: HTMLButtonElement): Promise<void> =>
      whileDisabled([button], async () => {
        const { name, ...file } = await api<BandDocumentFile>(button.dataset.bookingDocument ?? '');
        downloadFile({ ...file, filename: name });
      }),

    async copyLink(button: HTMLElement): Promise<void> {
      const field = button.closest('[data-booking-link]')?.querySelector('input');
      // The button's text changes once the copy has succeeded; otherwise it stays, and the field
      // still holds the link.
      if (field && (await copyText(field.value, field)))
        button.textContent = 'Private link copied. No message was sent.';
    },

    forms: {
      search: sending({
        staysUnsaved: true,
        send(form) {
          const query = queryOf(location.hash);
          // A new search may have fewer pages than the old list. Someone on page 4 who searches
          // for a single artist would otherwise land beyond the result.
          for (const name of ['page', 'offerPage', 'showPage']) query.set(name, '1');
          desk.search(form, pathOf(location.hash), query);
        },
      }),
      compare: sending({
        staysUnsaved: true,
        // Nothing is recorded by a comparison, so the typed dates still count as unsaved and the
        // answer is drawn inside the same form.
        send: (form, data) => api<WindowComparison>(routeOf(form), 'POST', { windows: windowsFrom(data) }),
        async saved({ windows }, form) {
          const { comparison } = await import('./compare-panel.ts');
          reveal(form.querySelector('[data-booking-preview]'), comparison(windows));
        },
      }),
      lineup: sending({
        onConflict: 'kept',
        async send(form, data, requestId) {
          await api(routeOf(form), 'POST', { ...lineupFrom(data), requestId });
          // Finds out which button sent the form. “Later” on artist B gives `{ name: 'later',
          // value: 'B' }`, while the general save button gives undefined. `saved` receives this
          // result as `pressed`.
          return ['earlier', 'later'].map((name) => ({ name, value: data.get(name) })).find(({ value }) => value);
        },
        async saved(pressed) {
          // Must be awaited, because the buttons searched for below belong to the redrawn list. If
          // B has become last, its “Later” is disabled and “Earlier” is the one match left. After
          // a general save `pressed` is undefined, no button matches, and the focus is left alone.
          await desk.saved('Lineup order updated. Public announcement remains separate.');
          // The focus follows the moved artist. At either end it moves to the other button.
          const moves = [...document.querySelectorAll<HTMLButtonElement>('.booking-lineup button:enabled')].filter(
            ({ value }) => value === pressed?.value,
          );
          (moves.find(({ name }) => name === pressed?.name) ?? moves[0])?.focus();
        },
      }),
      download: sending({
        onConflict: 'kept',
        send: direct,
        // An answer without `html` means that this request was already recorded, so no file is
        // saved and the status line says how to get a current copy. The page is not redrawn here,
        // so the line stays visible.
        saved({ html: page, filename = 'advance.html' }, form) {
          if (page) saveFile(new Blob([page], { type: 'text/html;charset=utf-8' }), filename);
          (form.querySelector('[data-booking-success]') as Element).textContent = page
            ? 'Private copy downloaded. Printed/downloaded copies cannot be remotely revoked.'
            : 'This download request was already recorded. Reopen this page to request a current copy.';
        },
      }),
      reviewed: review.form,
      direct: sending({
        onConflict: 'kept',
        send: direct,
        // Unlike the download, these actions change the records shown on the page, so they end
        // with the desk's own handling of a save.
        saved: () => desk.saved('Saved in the original booking / advance records.'),
      }),
    },
  };
};

/**
 * Derived from the function, so a page or form added to the returned object appears in the type
 * without a second declaration.
 */
export type BookingUI = ReturnType<typeof createBookingUI>;
