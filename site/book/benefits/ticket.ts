/** A benefit is drawn as a ticket: a paper stub with the mark of its type, and the words beside it. */
import { html, type Markup, type Value } from '../../kit/markup.ts';
import type { BenefitType } from '../../records/benefit-records.ts';
import './benefits.css';

const marks: Record<BenefitType, string> = {
  admission: 'M4 12h40v8a4 4 0 0 0 0 8v8H4v-8a4 4 0 0 0 0-8zM32 12v4m0 6v4m0 6v4M13 21h11m-11 6h7',
  voucher: 'M6 6h18l19 19-18 18L6 24zM14 14h.1M20 31l11-11m-10 1h.1M30 30h.1',
  merch: 'M9 17h30l2 26H7zM17 23V12a7 7 0 0 1 14 0v11M19 33l5 4 5-4',
  early_access: 'M24 43a17 17 0 1 0 0-34 17 17 0 0 0 0 34zM24 17v9l-6 4M5 12l7-7m31 7-7-7',
  ambassador_eligibility: 'm24 5 5.5 12.5L43 19l-10 9 3 14-12-7-12 7 3-14-10-9 13.5-1.5z',
};

export const benefitMark = (type: BenefitType): Markup =>
  html`<svg class="benefit-mark" data-type="${type}" viewBox="0 0 48 48" aria-hidden="true"><path d="${marks[type] ?? marks.admission}"/></svg>`;

/** `spent`: the benefit cannot be reserved or used now. */
export const ticket = ({ stub, body, spent }: { stub: Value; body: Value; spent: boolean }): Markup =>
  html`<article class="benefit-ticket${spent && ' spent'}"><div class="benefit-words">${body}</div><div class="benefit-stub">${stub}</div></article>`;
