/** A member's own requests: their state, sending one again, and asking for an independent review. */
import { path } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import type { Sending } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { typedLinks } from '../../kit/forms/typed-lists.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { pager } from '../../kit/parts/pager.ts';
import {
  cluster,
  deskHead,
  emptyLine,
  hint,
  linkButton,
  panel,
  recordList,
  recordRow,
  section,
  stack,
  submitButton,
} from '../../kit/parts.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { liveLine } from '../../kit/sync/live-page.ts';
import type { OwnReview, OwnReviewList } from '../../records/review-records.ts';
import { linksField, requiredText } from '../shared/desk-fields.ts';
import { pacificTime } from '../shared/staff-words.ts';
import { type Following, followingItem, followingList, retained } from './review-live.ts';
import { refreshButton, reviewForm, statusStamp, words } from './review-parts.ts';

/**
 * Derived from the function below, so a change to what it returns reaches this type without a
 * second edit.
 */
export type OwnReviews = ReturnType<typeof createOwnReviews>;

/**
 * Makes the screen for a member's list of requests and for a single one. The calls have an order:
 * `page` loads and draws, `mount` starts the polling once the markup is in the document, and
 * `stop` ends it. The form handlers take route and version from the mounted page, so they depend
 * on `mount` having run.
 */
export const createOwnReviews = (shell: ScreenHelpers) => {
  const { api } = shell;
  // What `page` has prepared but not yet started: polling needs the root element, which does not
  // exist while the markup is still being made.
  let coming: { route: string; follow: Following } | undefined;
  // The page now being followed. It is kept apart from `coming` so that loading the next page does
  // not change the route to which a form on the present one is sent.
  let page: { route: string; live: ReturnType<Following> } | undefined;

  // The shared path for list and item. The same `load` and `markup` serve the first drawing and
  // the later polls, so a redrawn page cannot differ in form from a freshly loaded one.
  const drawn = async <Shown>(
    visit: Visit,
    route: string,
    markup: (record: Shown) => Markup,
    follow: (shown: Shown, load: () => Promise<Shown>, markup: (record: Shown) => Markup) => Following,
  ): Promise<Markup> => {
    const load = () => api<Shown>(route);
    const record = await visit.fresh(load());
    // Set after the record has arrived, since following starts from the record that was drawn. A
    // load that fails leaves `coming` as it was.
    coming = { route, follow: follow(record, load, markup) };
    // The attribute is more than a style hook: `mount` finds its root by it, and the polling and
    // the manual refresh look for it when they collect edited forms.
    return stack(markup(record), {
      gap: 'loose',
      className: 'reviews form-width',
      attributes: html`data-staff-reviews="own"`,
    });
  };
  // Tells the two forms apart by the kind that `formHook` writes on them. Renaming a kind in
  // `reviewForm` without changing it here would send an appeal as a resubmission.
  const isAppeal = (form: HTMLFormElement) => form.dataset.staffReviewForm === 'appeal';

  return {
    // A review key in the address opens that request; without one the list is loaded with the
    // visit's query. The list's markup closes over the hash, so redraws after a poll still give
    // the pager the same address.
    page: (visit: Visit<{ review?: string }>): Promise<Markup> =>
      visit.params.review
        ? drawn<OwnReview>(visit, path`/entry/reviews/${visit.params.review}`, itemPage, followingItem)
        : drawn<OwnReviewList>(
            visit,
            `/entry/reviews?${visit.query}`,
            (list) => listPage(list, visit.hash),
            followingList,
          ),

    // Starts following if the root is really there. On a page without it nothing is started, and
    // `page` stays as it was.
    mount(main: HTMLElement): void {
      const root = main.querySelector<HTMLElement>('[data-staff-reviews="own"]');
      if (root && coming) page = { route: coming.route, live: coming.follow(root) };
    },

    // Ends the polling and forgets the page, so a second call finds nothing to stop and does no
    // harm.
    stop(): void {
      page?.live.stop();
      page = undefined;
    },

    form: {
      inert: true,
      tail: retained,
      onConflict: 'kept',
      // Read at the moment of the call, so it is the version of the record being followed then,
      // not one fixed when the form was drawn.
      beside: () => page?.live.record.version,
      send(form, data, requestId) {
        // An appeal carries just its reason; a resubmission carries the statement and the links,
        // which `typedLinks` turns from typed text into the value to send.
        const said = isAppeal(form)
          ? { action: 'appeal', ...textsOf(data, 'reason') }
          : {
              action: 'resubmit',
              ...textsOf(data, 'statement'),
              evidenceLinks: typedLinks(textsOf(data, 'evidenceLinks').evidenceLinks),
            };
        // Posts to the route the page was read from, along with the version of the followed
        // record. The list of approved actions is empty on purpose for both forms: a member's own
        // request does not name page actions to approve.
        return api(page?.route ?? '', 'POST', {
          ...said,
          approvedActions: [],
          version: page?.live.record.version,
          requestId,
        });
      },
      saved: (_, form) =>
        drawAfterWrite(shell, {
          message: isAppeal(form) ? 'Appeal recorded. Access stays unchanged.' : 'Updated request submitted.',
          session: true,
        }),
    } satisfies Sending<unknown>,
  };
};

const row = ({ key, label, pageName, status, received }: OwnReviewList['items'][number]): Markup =>
  recordRow({
    title: label,
    line: [pageName, pacificTime(received)],
    stamp: statusStamp(status),
    onward: linkButton(path`#/reviews/${key}`, 'Read your status and explanation'),
    attributes: html`data-key="${key}"`,
  });

/**
 * An account without requests gets a sentence instead of an empty list, while the heading, the
 * refresh button and the pager are drawn in both cases.
 */
const listPage = ({ notice, items, page, more }: OwnReviewList, hash: string): Markup =>
  html`${deskHead({
    back: { href: '#/me', label: 'Back to your account' },
    title: 'Your private reviews',
    line: notice,
    actions: refreshButton('Refresh status'),
  })}
    ${liveLine()}
    ${items.length ? recordList(items.map(row)) : emptyLine('No requests have been recorded for this account.', { className: 'empty' })}
    ${pager({ hash, page, more, previous: 'Previous page', next: 'Next page' })}`;

/**
 * Status and next step are shown for every request; the page name, the message and the link to a
 * reopened request appear just when they have a value.
 */
const statusPanel = ({ status, pageName, memberMessage, next, followupKey, verification }: OwnReview): Markup =>
  panel(
    '',
    html`${cluster([statusStamp(status), pageName && html`<strong>${pageName}</strong>`])}
    ${memberMessage && html`<blockquote class="review-letter">${memberMessage}</blockquote>`}
    <p>${next}</p>
    ${followupKey && linkButton(path`#/reviews/${followupKey}`, 'Read the reopened request')}
    ${cluster([hint(verification), refreshButton('Refresh status')], { apart: true })}`,
  );

/**
 * The record's own flags decide which forms appear, and nothing is concluded from the status here.
 * The flags are independent: both forms, one or neither can be on the page, next to an appeal that
 * was already made.
 */
const itemPage = (item: OwnReview): Markup => {
  const { label, canResubmit, canAppeal, appeal, history } = item;
  const update = [
    requiredText('statement', 'Updated information / what u changed', 4000, 4),
    linksField('evidenceLinks'),
  ];
  const plea = requiredText('reason', 'What should be reconsidered and why?', 2000, 4);
  const entries = history.map(({ at, decision, memberMessage }) =>
    recordRow({ title: `${pacificTime(at)} · ${words(decision)}`, line: memberMessage }),
  );
  return html`${deskHead({ back: { href: '#/reviews', label: 'Back to your reviews' }, title: label })}
    ${liveLine()}
    ${statusPanel(item)}
    ${canResubmit && panel('Update your request', reviewForm('resubmit', update, submitButton('Resubmit for review')))}
    ${canAppeal && panel('Ask for an independent review', reviewForm('appeal', plea, submitButton('Submit private appeal')))}
    ${
      appeal &&
      panel(
        `Appeal · ${words(appeal.state)}`,
        html`<blockquote class="review-said">${appeal.reason}</blockquote><p class="review-text">${appeal.memberMessage || 'Waiting for an eligible independent admin.'}</p>`,
      )
    }
    ${section('Your decision history', recordList(entries, { empty: 'Nothing has been decided yet.' }))}`;
};
