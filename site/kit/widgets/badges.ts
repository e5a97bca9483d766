/** The counts on badges: whole numbers from 1 to 99. */

import type { Session } from '../../records/session-records.ts';
import { html, type Markup, nothing } from '../markup.ts';
import { canReview } from '../session.ts';

export const badgeCount = (value: unknown): number =>
  typeof value === 'number' && Number.isInteger(value) && value > 0 ? Math.min(value, 99) : 0;

/** Polls often bring the same count again, so only a changed one is written. */
export const showCount = (badge: HTMLElement, count: number): void => {
  if (badge.textContent !== String(count)) badge.textContent = String(count);
  badge.toggleAttribute('hidden', !count);
};

/** Shows a count on every element that matches the selector. At 0 the elements are hidden. */
export const showCounts = (selector: string, value: unknown): void => {
  const count = badgeCount(value);
  for (const badge of document.querySelectorAll<HTMLElement>(selector)) showCount(badge, count);
};

const hiddenAt = (count: number): Markup => (count ? nothing : html` hidden`);

export const approvalBadge = (session: Session, { inline = false } = {}): Markup => {
  if (!canReview(session)) return nothing;
  const count = badgeCount(session.pendingApprovals);
  return html`<b class="${inline ? 'navigation-count' : 'approval-count'}" data-admin-approval-badge aria-hidden="true"${hiddenAt(count)}>${count}</b>`;
};

export const approvalSourceBadge = (session: Session, source: string): Markup => {
  if (!canReview(session)) return nothing;
  const count = badgeCount(session.approvalCounts?.[source]);
  return html`<b class="approval-count approval-source-count" data-admin-approval-source="${source}" aria-label="${count} pending"${hiddenAt(count)}>${count}</b>`;
};
