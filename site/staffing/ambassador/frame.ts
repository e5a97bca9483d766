/*
 * Builds the shell and the shared pieces of the ambassador pages. A page hands its body to
 * `frame`, which adds the tabs and the last success message, while `failedPage` stands in when
 * loading fails. Both wrap their result in the same marked section, by which the workspace code
 * finds the page to follow. The label and badge helpers turn records into words with a fallback
 * for missing values, and the form helpers write the offer's id and revision into each action
 * form.
 */
import { area, sentByButton } from '../../kit/forms/form-controls.ts';
import { moneyLabel } from '../../kit/forms/money.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { type ActionOptions, actionForms } from '../../kit/parts/action-forms.ts';
import { judged } from '../../kit/parts/meanings.ts';
import { tryAgain } from '../../kit/parts/try-again.ts';
import { badge, cluster, deskHead, facts, linkButton, note, tabs, workSpace } from '../../kit/parts.ts';
import { returnFrom, scopedReturn, withQuery } from '../../kit/return-links.ts';
import { liveLine } from '../../kit/sync/live-page.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { dayLabel, instantLabel } from '../../kit/time/labels.ts';
import type { AmbassadorApplication, AmbassadorEntry, AmbassadorPerson } from '../../records/ambassador-records.ts';
import './ambassador.css';

/**
 * The root of this screen's addresses. `wayBack` also hands it to `scopedReturn` as the limit for
 * return links.
 */
export const home = '#/work/ambassador';

/** The way back can only be this screen's own list. */
export const wayBack = (hash: string, manages: boolean): string =>
  scopedReturn(returnFrom(hash), home) || (manages ? `${home}?view=review` : home);

/** The address of the list's first page for a search text. */
export const listAddress = (query: URLSearchParams, q: string): string => {
  // This changes the caller's own object, so pass one that is not needed unchanged afterwards.
  query.delete('page');
  // An empty text removes the parameter instead of leaving an empty "q" in the address. The list's
  // "Clear search" link relies on this.
  if (q) query.set('q', q);
  else query.delete('q');
  return withQuery(home, query);
};

/**
 * `mount` looks for `data-ambassador`, and `framed` checks it before it lets a failed redraw leave
 * the page alone. Failed pages carry it too, so they can be polled back to life.
 */
const space = (body: Value): Markup =>
  workSpace(body, { className: 'crew-ambassador', attributes: html`data-ambassador` });

/**
 * The keys are the `view` values in the addresses, and `frame` compares them with the view the
 * page reports.
 */
const views = { offers: 'Available offers', access: 'My access', deliverables: 'Deliverables', history: 'History' };

export interface Framed {
  body: Value;
  manages: boolean | undefined;
  /**
   * Only the list page sets this. On the others no view tab is marked as current.
   */
  view?: string;
  success: string | undefined;
}

export const frame = ({ body, manages, view, success }: Framed): Markup => {
  // Spreading `false` or `undefined` adds nothing, so the review tab appears, as the last one,
  // only for those who manage.
  const links = Object.entries({ ...views, ...(manages && { review: 'Review access & work' }) }).map(
    ([key, label]) => ({
      href: `${home}?view=${key}`,
      label,
      current: key === view,
    }),
  );
  // The mark on the success note is needed by `send`, which removes the note before the next
  // action, and by the rule that checks whether it is in sight.
  return space([
    tabs('Ambassador workspace', [{ href: '#/work/home', label: 'My work' }, ...links], {
      level: 2,
      attributes: html`data-specialist-nav`,
    }),
    liveLine(html`data-amb-live`),
    success && note('saved', success, { attributes: html`data-amb-success` }),
    body,
  ]);
};

/**
 * There are no view tabs here, since a failed read tells neither the view nor whether the user
 * manages.
 */
export const failedPage = (failure: unknown): Markup =>
  space([
    deskHead({ title: 'Ambassador workspace' }),
    tryAgain(failure, html`data-amb-retry`, linkButton('#/work/home', 'My work')),
  ]);

/* ---- Words ---- */

export const personLabel = (person: AmbassadorPerson | null | undefined): string =>
  person ? `${person.name} · @${person.username}` : 'Not assigned';

/**
 * Times are shown in the show's own zone. Without an event no zone is passed on.
 */
export const instantIn = ({ event }: AmbassadorEntry, instant: string | undefined): string =>
  instantLabel(instant, { zone: event?.timeZone, empty: 'Not recorded' });

/** A text with its line breaks. */
export const prose = (text: Value): Value => text && html`<p class="amb-text">${text}</p>`;

/**
 * Denied and cancelled share the warning look. Any other state is passed on as its own tone.
 */
export const stateBadge = (state: string, label?: string): Markup =>
  badge(state, label, state === 'denied' || state === 'cancelled' ? 'warning' : state);

/** The state of submitted work, and of its credit: accepted work counts as finished. */
export const workBadge = (status: string, label?: string): Markup => badge(status, label, judged(status));

/**
 * The first badge takes the most personal state there is: the application's, else the invitation,
 * else the state of the offer itself.
 */
export const badgeRow = (
  { state, invitation, expired }: AmbassadorEntry,
  application?: AmbassadorApplication | null,
): Markup => {
  // The fallback covers both `null` and a missing application, so `access` and `submission` are
  // then undefined.
  const { access, submission } = application ?? {};
  const offered = invitation
    ? stateBadge('invited', 'Invitation')
    : stateBadge(state, state === 'published' ? 'Available offer' : undefined);
  // The entry badge is drawn even without an access record. It then says that no entry is
  // confirmed, so that the application's state is not mistaken for admission.
  return cluster([
    application ? stateBadge(application.state) : offered,
    access ? stateBadge(access.state, `Access: ${spaced(access.state)}`) : stateBadge('none', 'No confirmed entry'),
    submission && workBadge(submission.status, `Deliverables: ${spaced(submission.status)}`),
    expired && stateBadge('expired', 'Offer deadline passed'),
  ]);
};

const payLabel = ({ compensation, payout }: AmbassadorEntry): string => {
  if (compensation === 'paid') return `${moneyLabel(payout)} flat`;
  // Whatever is neither "paid" nor "benefit" reads as unpaid.
  return compensation === 'benefit' ? 'Benefit only' : 'Unpaid advocacy';
};

export const offerFacts = (offer: AmbassadorEntry): Markup => {
  const { event, benefit } = offer;
  // Each row holds a term, its value and an optional remark. The show may be missing, so its
  // title, date and zone are each read with `?.`.
  return facts([
    [
      'Show',
      event?.title || 'Unavailable',
      `${dayLabel(event?.date, { empty: 'Date not supplied' })} · ${eventLocalTimeLabel(event?.timeZone)}`,
    ],
    ['Access', benefit.name, benefit.value],
    ['Party', benefit.plusOne ? `Holder + optional one guest · ${benefit.plusOneRules}` : 'Holder only'],
    ['Compensation', payLabel(offer), offer.compensationTerms],
    ['Offer deadline', instantIn(offer, offer.deadline)],
    ['Reviewer / contact', personLabel(offer.reviewer), `Contact: ${personLabel(offer.contact)}`],
  ]);
};

/* ---- Forms ---- */

const ownForm = actionForms('amb');

/**
 * The options are spread first, so the `about` and `attributes` built here win. `about` is taken
 * out beforehand to be joined to the id, which tells apart forms with the same action on different
 * records.
 */
export const actionForm = (
  { id, revision }: { id: string; revision: number },
  action: string,
  body: Value,
  label: string,
  { about = '', ...options }: ActionOptions = {},
): Markup =>
  ownForm(action, body, label, {
    ...options,
    about: `${id} ${about}`,
    attributes: html`data-amb-id="${id}" data-amb-revision="${revision}" ${sentByButton}`,
  });

/**
 * A prefilled field gets 6 rows and an empty one 3. The browser applies `maxlength` to what the
 * user types, not to a value set by the page.
 */
export const neededText = (name: string, label: string, longest: number, value = ''): Markup =>
  area(name, label, value, html`required maxlength="${longest}" rows="${value ? 6 : 3}"`);
