/** The board of open commissions, the page to claim one, and a claim that has ended. */
import { path } from '../../kit/answers.ts';
import { consent, input } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { httpsAddress, outsideLink } from '../../kit/outside-link.ts';
import { pager } from '../../kit/parts/pager.ts';
import { searchBar } from '../../kit/parts/search-bar.ts';
import {
  actions,
  asTyped,
  button,
  cards,
  deskHead,
  dotted,
  emptyLine,
  type Fact,
  facts,
  fold,
  hint,
  linkButton,
  panel,
  recordList,
  recordRow,
  section,
  stamp,
} from '../../kit/parts.ts';
import type {
  ClaimQuote,
  OfferedQuote,
  OpenBoardView,
  OpenFlyerCard,
  PriorClaimView,
} from '../../records/flyer-records.ts';
import { commissionPath } from './flyer-rules.ts';
import { amountOf, boardForm, boardPath, flyerNavigation, toBoard, when } from './flyer-words.ts';
import { histories } from './list-page.ts';
import { unknownTerms, wholeTerms } from './whole-commission.ts';

/** A card that is no longer available gets no quote. */
export interface ClaimView {
  card: OpenFlyerCard;
  quote?: ClaimQuote;
}

/**
 * Shared by the board and the claim panel, so both ask for fresh data in the same way.
 */
const refresh = (label: string): Markup => button(label, { action: 'page-retry', attributes: html`data-open-refresh` });

/**
 * Words the rule without working out a date. With 3 days it reads "3 × 24 hours from claim", which
 * means 72 elapsed hours and not the end of the third calendar day. The actual instant comes with
 * the quote.
 */
const ruleOf = ({ rule, days, fixedDue, timeZone }: OpenFlyerCard): string =>
  rule === 'fixed'
    ? `Fixed first draft: ${when(fixedDue, timeZone)}`
    : `${days} × 24 hours from claim, rounded up to the minute`;

/**
 * Claiming and managing are decided by separate flags, so a card may show both links, one or none.
 * The reason for being unavailable is shown whenever there is one, independently of the claim
 * link.
 */
const boardCard = (card: OpenFlyerCard): Markup => {
  const { id, state, title, show, terms, eligibility, missing, available, unavailableReason, manage } = card;
  return panel(
    title,
    [
      html`<p class="flyer-amount">${amountOf(terms)}</p><p>${ruleOf(card)}</p>`,
      asTyped(dotted(terms.sizes, terms.formats)),
      asTyped(`Eligibility: ${eligibility}`),
      hint(missing.length ? `Unconfirmed show facts: ${missing.join(', ')}` : 'Brief facts confirmed'),
      unavailableReason && hint(unavailableReason),
      actions([
        available && linkButton(path`#/work/flyers/claim?job=${id}`, 'Review brief / Claim', { kind: 'primary' }),
        manage && linkButton(commissionPath(id), 'Manage brief / deadline'),
      ]),
    ],
    { line: show.title, actions: stamp(state), className: 'flyer-card' },
  );
};

export const boardPage = (view: OpenBoardView): Value => {
  // The scope falls back to "open" here, and the search bar and the pager both use the result. If
  // either lost it, searching or paging from the manage view would land on another list.
  const { scope = 'open', q, page, hasMore, total, canCreate, items } = view;
  // An empty result after a search blames the search; otherwise the text points to where direct
  // offers and active work are found.
  const none = q
    ? 'No commissions match this search.'
    : 'No open commissions in this view. Direct offers and your active work stay in My flyers.';
  return [
    flyerNavigation({ canManage: canCreate }, 'Open commissions'),
    deskHead({
      title: 'Open flyer commissions',
      line: 'One artist per commission. Check the brief, fee and exact first-draft deadline before claiming.',
      ways: canCreate && linkButton(`${boardPath}?scope=manage`, 'Manage open commissions'),
      actions: [
        refresh('Refresh board'),
        canCreate && linkButton('#/work/flyers/open-new', 'Create open commission', { kind: 'primary' }),
      ],
    }),
    searchBar({
      attributes: html`data-open-filter data-scope="${scope}"`,
      search: input('q', 'Search shows or briefs', q, 'search', html`maxlength="200"`),
      apply: 'Search',
      count: `${total} matching commissions`,
    }),
    items.length ? cards(items.map(boardCard)) : emptyLine(none),
    pager({ hash: `${boardPath}?${new URLSearchParams({ scope, q })}`, page, more: hasMore, next: 'More commissions' }),
    histories(view),
  ];
};

/**
 * Shows what is being agreed to beside the form that agrees to it. Everything is drawn from the
 * terms inside the quote, and the form carries the quote's id, so the consent refers to the fee,
 * usage and deadline on screen.
 */
const consentPanels = (card: OpenFlyerCard, { quoteId, deadline, expiresAt, ...quote }: OfferedQuote): Markup => {
  const terms = wholeTerms(quote.terms);
  // Instants are shown in the zone of the terms, not that of the device, so the deadline reads the
  // same for everyone.
  const at = (instant: string) => when(instant, terms.timeZone);
  // Value and confirmation are independent: a fact can have a value and still be "Waiting on K.X".
  // The two maps are matched by key, and a key without a confirmation counts as waiting.
  const showFacts = Object.entries(terms.facts).map(
    ([key, value]): Fact => [key, value || 'Unconfirmed', terms.confirmations[key] ? 'Confirmed' : 'Waiting on K.X'],
  );
  const brief = section(card.title, [
    html`<p class="flyer-amount">${amountOf(terms)}</p>`,
    asTyped(card.brief),
    facts([
      ...showFacts,
      ['Deliverables:', dotted(terms.sizes, terms.formats)],
      ['Logos:', terms.logos],
      ['Usage:', terms.usage],
      ['Included revisions:', terms.revisions],
      ['Public artist credit:', terms.credit.name],
      ['Final:', at(terms.finalDue)],
      ['Payment due:', dotted(at(terms.paymentDue), terms.paymentTerms)],
    ]),
  ]);
  // Two times are in play: `expiresAt` limits how long this confirmation can be used, while
  // `deadline` is when the first draft is due after claiming.
  const commitment = [
    consent(
      'confirm',
      `I commit to brief v${terms.version}, this exact fee, usage, revision allowance and displayed deadline.`,
    ),
    hint(`Confirmation expires ${at(expiresAt)}. Refresh the confirmation if it expires.`),
  ];
  // The deadline is taken from the quote and not computed here, so it stays as quoted while the
  // page is open. Refreshing asks for a new one.
  const claiming = panel(
    'Your first-draft deadline',
    [
      html`<p>${ruleOf(card)}</p><p>${dotted(html`<strong class="flyer-amount">${at(deadline)}</strong>`, terms.timeZone)}</p>
        <p>${card.submissionRule}</p><p>${card.reopeningRule}</p>`,
      hint(
        'K.X can pause or extend for missing information with a reason and notice. Earlier artists’ work is private; claiming does not grant reuse rights.',
      ),
      // The quote identifies the form, so a new quote starts without the old messages.
      boardForm('claim', commitment, 'Claim commission', { about: quoteId }),
      actions(refresh('Refresh deadline confirmation')),
    ],
    { className: 'next-step' },
  );
  return cards([brief, claiming], { className: 'flyer-pair' });
};

/**
 * Has three outcomes. A quote to confirm leads to the consent panels; any other quote shows its
 * message, with a default if that is empty; no quote at all shows the card's own reason. The first
 * test must come before the others, because `consentPanels` needs the deadline and expiry of an
 * offered quote.
 */
export const claimPage = ({ card, quote }: ClaimView): Value => {
  if (quote?.outcome === 'confirm')
    return [
      flyerNavigation({}),
      deskHead({ title: 'Claim this commission', back: toBoard, attributes: html`data-way-out` }),
      consentPanels(card, quote),
    ];
  const line = quote ? quote.message || 'Check your active commissions.' : card.unavailableReason;
  return [
    flyerNavigation({}),
    deskHead({ title: 'Commission unavailable', line }),
    actions(linkButton(boardPath, quote ? 'Return to board' : 'Return to open commissions')),
  ];
};

/**
 * A record to read: it offers downloads and links but no form. The terms come from the commission
 * stored with the attempt, so the page shows what was accepted then.
 */
export const pastClaim = ({ title, attempt, files }: PriorClaimView): Value => {
  const { terms, acceptedVersion, payment } = attempt.commission;
  const at = (instant?: string) => when(instant, terms.timeZone);
  // The recorded terms are spread last, so they win and the defaults fill just the gaps. Show
  // facts and their confirmations are split off to keep them out of the full list.
  const { facts: _, confirmations, ...listed } = { ...unknownTerms, ...terms };
  // Nested values such as the credit are written as JSON, since plain conversion would give
  // "[object Object]". An empty text becomes "Unconfirmed", but a 0 stays "0", because the test is
  // made on the text and not on the number.
  const whole = Object.entries(listed).map(
    ([name, value]): Fact => [name, typeof value === 'object' ? JSON.stringify(value) : String(value) || 'Unconfirmed'],
  );
  // An attempt that ended before any upload may have no deliveries, which gives the empty message
  // below. The list keeps the stored order, unlike the artwork tab, which puts the newest first.
  const versions = (attempt.deliveries ?? []).map(({ label, version, note, fileId, url }) => {
    const file = files?.find(({ id }) => id === fileId);
    const link = httpsAddress(url) && outsideLink(url, 'Open your source link');
    // This page draws no preview box, so the button leads to a download instead of an image in
    // place.
    const download =
      file && button('Download your artwork', { small: true, attributes: html`data-open-file="${file.href}"` });
    return recordRow({
      title: `${label || 'Artwork'} · v${version}`,
      line: note,
      actions: download || link ? [download, link] : hint('File unavailable'),
    });
  });
  // The two deadlines can differ: the original is part of the accepted terms, the effective one
  // belongs to the attempt. Underscores in the payment state become spaces, so a state like
  // "in_review" reads "in review", and a missing payment is shown as "unrecorded" in both the
  // stamp and its label.
  const agreement = panel(
    title,
    [
      html`<p>Accepted ${amountOf(terms)} · terms v${acceptedVersion}</p>`,
      facts([
        ['Usage:', terms.usage],
        ['Original draft deadline:', at(terms.draftDue)],
        ['Effective deadline:', at(attempt.deadline)],
      ]),
      hint(
        'Your accepted agreement, evidence and payment record remain with this attempt. Expiry does not mark a payment settled or grant reuse to another artist.',
      ),
      html`<p>${stamp(payment?.state ?? 'unrecorded', `Payment: ${payment?.state.replaceAll('_', ' ') ?? 'unrecorded'}`)}</p>`,
      fold('Full accepted terms', facts(whole)),
    ],
    { line: [attempt.reason, at(attempt.endedAt)].join(' · ') },
  );
  const saved = section('Your saved versions', recordList(versions, { empty: 'No saved artwork in this attempt.' }));
  return [
    flyerNavigation({}),
    deskHead({ title: 'Your prior claim', back: toBoard, attributes: html`data-way-out` }),
    cards([agreement, saved], { className: 'flyer-pair' }),
  ];
};
