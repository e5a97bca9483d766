/** The moderation desk: loads its pages, follows an open review, and sends changes to it. */

import { path } from '../../kit/answers.ts';
import { goOn, sending } from '../../kit/forms/form-sender.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { linkButton, note, stack } from '../../kit/parts.ts';
import { redraw } from '../../kit/redraw.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { isAdministrator } from '../../kit/session.ts';
import { type LivePage, livePage } from '../../kit/sync/live-page.ts';
import { reviewPage } from '../../kit/sync/review-page.ts';
import { signed } from '../../kit/sync/reviewed-write.ts';
import type {
  ModerationCase,
  ModerationPreview,
  ModerationQueue,
  UnmanagedReport,
} from '../../records/moderation-records.ts';
import type { Made } from '../../records/plain-answers.ts';
import { closeEvidence, openEvidence } from '../shared/evidence-files.ts';
import { exactChange, refusalTexts } from './exact-change.ts';
import { retained, reviewing } from './moderation-words.ts';
import { bindTargetSearch } from './opening-form.ts';
import { queuePage } from './queue-page.ts';
import { reportPage, reviewMarkup } from './review-page.ts';

export type ModerationDesk = ReturnType<typeof createModerationDesk>;

/**
 * The base address for the queue, for opening a case and, with an id added, for one review.
 */
const cases = '/admin/moderation-cases';

/**
 * The texts for a review that is followed while somebody types. They tell the reader that the
 * typing is kept when a newer version appears or a check fails.
 */
const liveTexts = {
  newer: 'This case changed. Your typing stays here.',
  take: 'Use latest source / keep my text',
  taken: 'Latest source loaded; your text is retained. Review current evidence and preview again.',
  down: 'Update check failed. Last successful data and your text are retained.',
  ended: note('error', 'Private details have been cleared. Your current account no longer has access to this case.', {
    title: 'Moderation access ended',
    actions: linkButton('#/me', 'Back to your account'),
  }),
};

/**
 * The page, its updates and its form share two variables: contentOf sets `loaded`, mount starts
 * `live` from it, and the change form reads its id and version from `live`. The page must
 * therefore be drawn before it is mounted, and mounted before a change is sent.
 */
export const createModerationDesk = (shell: ScreenHelpers) => {
  const { api } = shell;
  /** The review that was last loaded, and the one on the page. */
  let loaded: ModerationCase | undefined;
  // Undefined until a review is mounted, and again after stop.
  let live: LivePage<ModerationCase> | undefined;
  // Without an id it takes the review being followed, so a change goes to the case on the page.
  const caseRoute = (id = live?.record.id ?? '') => cases + path`/${id}`;

  // The address is passed as a function because no review is followed when the desk is created; it
  // has to be worked out when a request is made.
  const review = reviewPage<Record<string, unknown>, ModerationPreview>(shell, {
    ...signed(api, () => caseRoute()),
    // The form's texts come first and the computed values after them, so the latter win. An
    // unticked checkbox is absent from the form data, so `has` turns both boxes into a definite
    // true or false. The version is that of the review being followed.
    input(form, data) {
      // An empty time skips the conversion, since toISOString throws on an invalid date. Typed in
      // a zone two hours ahead of UTC, 2030-05-01T14:00 is sent as 2030-05-01T12:00:00.000Z.
      const reviewAt = data.get('reviewAt');
      return {
        ...Object.fromEntries(data),
        // The time was typed in the device's time zone, which the server does not know.
        ...(reviewAt && { reviewAt: new Date(String(reviewAt)).toISOString() }),
        intent: form.dataset.mdForm,
        version: live?.record.version,
        handoffAcknowledged: data.has('handoffAcknowledged'),
        operatorDispute: data.has('operatorDispute'),
      };
    },
    panel: exactChange,
    texts: { ...refusalTexts, done: 'Reviewed change saved.' },
    hooks: { panel: html`data-md-preview`, confirm: html`data-md="confirm"`, cancel: html`data-md="cancel"` },
  });

  // Chooses among three pages: the queue without a case in the route, a report that is not managed
  // as a case, or the full review.
  const contentOf = async ({ params, hash, query, fresh }: Visit<{ case?: string }>): Promise<Markup> => {
    if (!params.case) return queuePage(await api<ModerationQueue>(`${cases}?${query}`), hash);
    const entry = await fresh(api<ModerationCase | UnmanagedReport>(caseRoute(params.case)));
    // The presence of the key tells the two answers apart. A report returns before `loaded` is
    // set, so it is never followed as a review.
    if ('unmanaged' in entry) return reportPage(entry, hash, isAdministrator(shell.state.session));
    // Kept for mount, which needs the same version that is drawn here as its starting point.
    loaded = entry;
    return reviewMarkup(entry, hash);
  };

  return {
    change: reviewing(review.form),
    create: reviewing(
      sending({
        inert: true,
        tail: retained,
        onConflict: 'kept',
        // Opening a case has no preview step, so the confirmation is sent with the form's own
        // fields.
        send: (_, data, requestId) =>
          api<Made>(cases, 'POST', { ...Object.fromEntries(data), confirm: true, requestId }),
        // Goes on to the page of the new case, using the id from the answer.
        saved: ({ id }, form) => goOn(form, path`#/admin/moderation/${id}`, shell.go),
        elsewhere: 'Case opened.',
      }),
    ),

    async page(visit: Visit<{ case?: string }>): Promise<Markup> {
      const desk = stack(await contentOf(visit), { attributes: html`data-moderation-desk` });
      return shell.staffFrame('moderation', desk);
    },

    // Runs on the drawn page and starts only what it finds there: the search for a target in the
    // opening form, or the updates of a review.
    mount(root: HTMLElement): void {
      const opening = root.querySelector<HTMLFormElement>('[data-md-form=create]');
      if (opening) bindTargetSearch(opening, api);
      // `loaded` may still hold an earlier case when another page is shown, so the live marker
      // inside the desk must be present too.
      const desk = root.querySelector<HTMLElement>('[data-moderation-desk]:has([data-md-live])');
      if (!desk || !loaded) return;
      // Fixed when the page is mounted, so the checks keep asking for this case even if `loaded`
      // changes later.
      const route = caseRoute(loaded.id);
      // Starts from the version already on the page and compares version numbers only. A newer
      // record redraws the desk with the current hash, and the loss of access also closes any open
      // evidence.
      live = livePage(desk, {
        every: 7000,
        shown: loaded,
        load: () => api<ModerationCase>(route),
        compare: ({ version }) => version,
        draw: (newest) => redraw(desk, reviewMarkup(newest, location.hash)),
        ended: closeEvidence,
        texts: liveTexts,
      });
    },

    // The last argument is a function, so the caller can find out later whether the pressed button
    // is still on the page.
    openFile: (pressed: HTMLElement) => openEvidence(api, pressed.dataset.mdFile ?? '', () => pressed.isConnected),

    // Ends the review form, the evidence and the updates together. Clearing `live` keeps the id
    // and version of the case that was left from being used again; the queue has no live page, so
    // that call is optional.
    stop(): void {
      review.stop();
      closeEvidence();
      live?.stop();
      live = undefined;
    },
  };
};
