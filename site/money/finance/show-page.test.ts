/*
 * Draws the show's finance page into a real DOM element from a made-up view, then checks its text
 * and links. A shared builder supplies one line, two pay revisions and a disputed ticket report,
 * and each test overrides just the fields it cares about. The identifiers are chosen to match or
 * miss one another, because the page decides what to show by comparing them.
 */
import { expect, test } from 'vitest';
import { built, html } from '../../kit/markup.ts';
import type { FinanceShowView } from '../../records/finance-records.ts';
import { showPage } from './show-page.ts';

/**
 * Leaves the currency out, so the expected dollar signs also exercise the fallback to USD.
 */
const pay = (rate: number | null) => ({ basis: 'hourly', rate });
/**
 * The sourceId 'door' pairs this line with the first pay revision, and the sourceKey 'k' pairs it
 * with a commitment in the second test. Changing either one changes which branch the page takes.
 */
const terms = { payee: 'Lena', basis: 'hourly', currency: 'USD', due: '', sourceKey: 'k', sourceId: 'door' } as const;

/**
 * Overrides are spread last and only one level deep, so a field given here replaces the whole
 * default: passing figureSources, for example, would discard the canReviewProvider argument.
 */
const drawnWith = (more: Partial<FinanceShowView>, canReviewProvider = false) => {
  const view: FinanceShowView = {
    event: { id: 'tide', title: 'Tide', date: '2027-01-08', timeZone: 'UTC' },
    rights: { admin: false, edit: false, hours: false },
    projectedCost: null,
    agreedPayable: null,
    actualPaid: 0,
    outstanding: null,
    variance: null,
    revenue: { gross: null, net: null, taxDeduction: null, excluded: null, formula: '', policyNote: '' },
    unresolved: [],
    sources: [],
    sharedBlockers: [],
    people: [],
    basis: '',
    settlement: { status: 'approved', stale: true, versions: [{ version: 1, at: '2027-01-09T10:00:00Z' }] },
    lines: [
      { id: 'a', status: 'estimate', sourceChanged: false, terms, calculation: { amount: null, formula: '' }, paid: 0 },
    ],
    revisedPay: [
      { id: 'door', offerType: 'shift', previous: pay(2000), revised: pay(2200) },
      { id: 'bar', offerType: 'task', previous: pay(null), revised: pay(1800) },
    ],
    ticketFinance: {
      state: 'identity_review',
      providerId: 'ev 1',
      period: '',
      lastSuccess: '',
      checkedAt: '',
      totals: { gross: 10_000, refunds: 2500 },
      issue: 'Two shows claim it.',
    },
    figureSources: { canReviewProvider },
    ...more,
  };
  const section = document.createElement('section');
  section.append(built(html`${showPage(view).body}`));
  return section;
};
const drawn = (canReviewProvider: boolean) => drawnWith({}, canReviewProvider);

test('revised pay warns on its line or waits for review; a disputed report is linked only for its reviewers', () => {
  const page = drawn(true);
  // Reads the href attribute as written, not the link's resolved address, so the expected values
  // can be plain fragments.
  const links = (part: string, on = page) =>
    [...on.querySelectorAll(`a[href*="${part}"]`)].map((link) => link.getAttribute('href'));
  // Revision 'door' matches the line and appears there as a warning, 2000 cents reading $20.00.
  // Revision 'bar' matches no line, so it goes to the review section, and its null former rate
  // reads "Unconfirmed".
  expect(page.textContent).toContain('agreement · $20.00 / hour → $22.00 / hour');
  expect(page.textContent).toContain('Unconfirmed → $18.00 / hour');
  expect(links('pay-changes')).toEqual(['#/work/pay-changes/task/bar']);
  // Gross 10,000 cents less 2,500 in refunds leaves 7,500, or $75.00.
  expect(page.textContent).toMatch(/After buyer refunds\s*\$75\.00/);
  // The provider id 'ev 1' holds a space, which has to arrive in the link as %20. The second
  // drawing differs only in the reviewer flag and must have no such link.
  expect([links('integrations'), links('integrations', drawn(false))]).toEqual([
    ['#/integrations/ticket?identity=ev%201'],
    [],
  ]);
  expect(page.textContent).toContain('Earlier sign-off / source changed');
  // The sample version was approved on 9 January, but the settlement is stale, so that date must
  // not be presented as a current sign-off.
  expect(page.textContent).not.toContain('Jan 9');
});

test('an accepted commitment is linked once', () => {
  const source = (key: string) => ({ key, label: key, evidence: '', kind: 'crew' });
  const pay = { basis: 'flat', currency: 'USD', amount: 5000, rate: null, plannedMinutes: null } as const;
  const share = { percentBps: null, splitPool: '', customPool: null, splitNote: '', benefits: '', due: '' } as const;
  const sources = ['k', 'other'].map((key) => ({ ...source(key), payeeId: '', terms: { ...pay, ...share } }));
  // Commitments are drawn after the obligations, whose own rows also link to a line. Taking the
  // last two links leaves one for each of the two sources: 'k' is already held by line 'a', and
  // 'other' is held by none.
  const ways = [...drawnWith({ sources }).querySelectorAll<HTMLAnchorElement>('[href*="/line/"]')].slice(-2);
  expect(ways.map(({ hash, textContent }) => [textContent?.trim(), hash])).toEqual([
    ['Open linked obligation', '#/work/finance/show/tide/line/a'],
    ['Link this accepted version', '#/work/finance/show/tide/line/new?source=other'],
  ]);
});
