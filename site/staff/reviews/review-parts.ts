/** Shared parts of all review pages. */
import { decisionField } from '../../kit/forms/decisions.ts';
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { outsideLink } from '../../kit/outside-link.ts';
import { button, formFrame, stamp } from '../../kit/parts.ts';
import type { Applicant } from '../../records/review-records.ts';
import { codeWords } from '../shared/staff-words.ts';
import './reviews.css';

/**
 * A missing code reads "unknown", so callers can pass optional fields such as a decision or an
 * outcome without a check.
 */
export const words = (code: string | undefined): string => codeWords(code, 'unknown');

export const statusStamp = (status: string): Markup => stamp(status, words(status));

export const applicant = ({ name, username }: Applicant): Markup =>
  html`${name || 'Account'} <span class="review-handle">@${username}</span>`;

/**
 * The kind does two jobs: handlers recognise the form by it, and it forms the key, so `appeal`
 * gives `review-appeal`. Two forms of one kind on a page would share that key.
 */
export const formHook = (kind: string): Markup => html`data-staff-review-form="${kind}" data-key="review-${kind}"`;

export const reviewForm = (kind: string, body: Value, actions: Value): Markup =>
  formFrame({ body, actions, attributes: formHook(kind) });

export const refreshButton = (label: string): Markup =>
  button(label, { kind: 'text', small: true, action: 'refresh-reviews' });

/**
 * The empty first choice makes the reviewer pick a decision. Revoking has to be asked for by the
 * caller; otherwise the spread of false adds no choice.
 */
export const requestDecision = (mayRevoke = false): Markup =>
  decisionField('decision', 'Decision / required', {
    '': 'Choose a decision',
    approve: 'Approve',
    changes: 'Request changes',
    deny: 'Deny',
    ...(mayRevoke && { revoke: 'Revoke current page access' }),
  });

/** These fields contain pictures and whole records, which cannot be shown as text. */
const unlisted = ['assets', 'photo', 'banner', 'claim'];

/**
 * Raises the first letter of each word, so "member message" becomes "Member Message". The `u` flag
 * is needed for `\p{Ll}` to mean a lower-case letter.
 */
const term = (key: string): string => codeWords(key).replace(/\b\p{Ll}/gu, (first) => first.toUpperCase());

/** Any submitted value, up to four levels deep. */
export const evidence = (value: unknown, level = 1): Markup => {
  // Just these three values count as missing; 0 and false are answers and are printed as text.
  if (value === null || value === undefined || value === '') return html`<span class="muted">Not supplied</span>`;
  if (typeof value !== 'object')
    return String(value).startsWith('https://') ? outsideLink(String(value)) : html`${String(value)}`;
  // Plain values are handled before this check, so a text at level 5 is still shown while an
  // object or list there is left blank. The limit also ends the recursion for a value that
  // contains itself.
  if (level > 4) return nothing;
  if (Array.isArray(value))
    return value.length
      ? html`<ul class="review-listed">${value.map((item) => html`<li>${evidence(item, level + 1)}</li>`)}</ul>`
      : html`<span class="muted">None supplied</span>`;
  // The filter runs again at each level, so a `photo` inside a nested record is left out as well.
  const pairs = Object.entries(value).filter(([key]) => !unlisted.includes(key));
  return html`<dl class="facts review-evidence">${pairs.map(
    ([key, inner]) => html`<div class="agency-line"><dt>${term(key)}</dt> <dd>${evidence(inner, level + 1)}</dd></div>`,
  )}</dl>`;
};
