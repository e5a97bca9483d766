/** Shared types of the closeout's pages. */

import type { Api } from '../../kit/answers.ts';
import { area, reasonField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { asTyped, linkButton, recordList, recordRow } from '../../kit/parts.ts';
import { recordedLabel } from '../../kit/time/labels.ts';
import type { CloseoutPreview } from '../../records/closeout-records.ts';
import type { LedgerDesk, LedgerPage } from '../shared/ledger-desk.ts';
import { ledgerFrame } from '../shared/ledger-parts.ts';
import './closeout.css';

/**
 * What a page's draw function returns. `watch` is left out because `watched` in the workspace adds
 * it, and the list goes without.
 */
export type CloseoutPage = Omit<LedgerPage<CloseoutPreview>, 'watch'>;

/** The context in which a page is drawn. */
export interface Context {
  /** The server path from which the page was loaded. */
  route: string;
  /** Empty for a redraw, so that the scroll position stays. */
  query: URLSearchParams;
  /**
   * The shell's own request function, passed on by `read`.
   */
  api: Api;
  frame: LedgerDesk<CloseoutPreview>['frame'];
}

/**
 * Also handed to `createLedgerDesk`; pages get the desk's `frame` through their context.
 */
export const frame = ledgerFrame({
  marker: 'data-closeout-workspace',
  hook: 'co',
  home: '#/work/closeout',
  eyebrow: 'CREW HQ / CLOSEOUT',
  motto: 'Keep the history. Keep unfinished work assigned.',
});

export const { form } = frame;

export const link = (href: string, label: string): Markup => linkButton(href, label, { small: true });

/**
 * The last argument may be left out whole: the field is then optional and 2 rows high.
 */
export const textField = (name: string, label: string, value = '', { required = false, rows = 2 } = {}): Markup =>
  area(name, label, value, html`rows="${rows}" ${required && html`required`}`);

export const reviewReason = reasonField('What u reviewed / reason');

const lines = (texts: string[]): Value => recordList(texts.map((title) => recordRow({ title })));

/**
 * Takes the way to name people first, and returns the function that draws a preview. Without
 * `nameOf`, an owner is shown as stored. Only owners pass through it; `person` in `items` is
 * printed as it is. An empty `effect` also gets the standard sentence, because of `||`. `recap`
 * depends on `facts`, and `replacement` on `current`: without the first, the second is not drawn.
 */
export const previewOf =
  (nameOf: (person: string) => string = String): NonNullable<CloseoutPage['preview']> =>
  ({ effect, summary, facts, recap, outstanding, items, current, replacement, reason }) => ({
    title: 'Review exact effect',
    body: [
      asTyped(effect || 'Records this exact private action.'),
      asTyped(summary),
      facts && [
        html`<p><strong>${facts.title} / ${recordedLabel(facts.date)} / ${facts.venue} / ${spaced(facts.outcome)}</strong></p>`,
        asTyped(recap),
      ],
      lines((outstanding ?? []).map(({ label, owner, due }) => `${label} / ${nameOf(owner)} / ${recordedLabel(due)}`)),
      lines((items ?? []).map(({ person, type, label }) => `${person} / ${spaced(type)} / ${label}`)),
      current && [
        html`<h3>Current private note</h3>`,
        asTyped(current),
        html`<h3>After this decision</h3>`,
        asTyped(replacement),
      ],
      reason && html`<div class="muted">${asTyped(reason)}</div>`,
    ],
  });
