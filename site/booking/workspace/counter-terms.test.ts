import { beforeEach, expect, test } from 'vitest';
import { watchTyping } from '../../kit/forms/typing.ts';
import { fill, html } from '../../kit/markup.ts';
import type { ArtistOffer, OfferTerms, OfferVersion, OfferView } from '../../records/booking-records.ts';
import { counterFault, followResponse, leavesOutTerms, takeProposed } from './counter-terms.ts';
import { offerPage } from './offer-page.ts';

const open: OfferTerms = {
  basis: 'to_be_agreed',
  guarantee: null,
  percent: null,
  expensesCap: null,
  deposit: null,
  setMinutes: null,
  splitBasis: '',
  expenses: '',
  depositDue: '',
  paymentDue: '',
  contactName: '',
  contactMethod: '',
  notes: '',
  timeZone: 'America/Los_Angeles',
  responseDate: '',
  responseTime: '',
};

const version = (number: number, direction: OfferVersion['direction'], terms: OfferTerms): OfferVersion => ({
  id: `v${number}`,
  at: '2026-12-20T20:00:00.000Z',
  number,
  direction,
  terms,
});

const drawn = (offer: Partial<ArtistOffer>): HTMLElement => {
  const rights = { production: false, admin: false, respond: false, board: false };
  const view = {
    event: { id: 's1', title: 'Rust Carnival', date: '2027-01-20', venue: '', timeZone: '', published: false },
    offer: {
      id: 'o1',
      name: 'Marrow',
      artistId: 'marrow',
      status: 'offered',
      slot: 'primary',
      revision: 1,
      publicState: '',
      warning: '',
      versions: [],
      questions: [],
      ...offer,
      rights: { ...rights, ...offer.rights },
    },
  } satisfies OfferView;
  fill(document.body, html`<main>${offerPage(view)}</main>`);
  return document.querySelector('main') as HTMLElement;
};

const control = (name: string) =>
  document.querySelector(`[name="${name}"], [data-clock-input="${name}"]`) as HTMLInputElement;

const type = (name: string, value: string): void => {
  control(name).value = value;
  control(name).dispatchEvent(new Event('input', { bubbles: true }));
};

beforeEach(watchTyping);

test('terms that a band types are proposed, and left out only with a word about it', () => {
  const rights = { production: false, admin: false, respond: true, board: false };
  const page = drawn({ rights, versions: [version(1, 'production_offer', open)], pendingVersionId: 'v1' });
  page.addEventListener('input', ({ target }) => followResponse(target));
  const form = page.querySelector('form') as HTMLFormElement;
  expect([control('intent').value, leavesOutTerms(form, 'accept')]).toEqual(['accept', false]);
  type('term.guarantee', '200');
  expect(control('intent').value).toBe('counter');
  expect(counterFault(form)).toMatchObject({ field: 'term.guarantee', message: /has no guarantee/ });
  type('term.basis', 'flat');
  expect(counterFault(form)).toBeUndefined();
  type('intent', 'accept');
  expect([counterFault(form), leavesOutTerms(form, 'accept')]).toEqual([undefined, true]);
});

test('production reads what a counterproposal changes, and takes it into its draft over nothing else', () => {
  const asked: OfferTerms = { ...open, basis: 'flat', guarantee: 20_000, responseTime: '18:00' };
  const rights = { production: true, admin: false, respond: false, board: true };
  const versions = [version(1, 'production_offer', open), version(2, 'artist_counter', asked)];
  const page = drawn({ rights, versions });
  expect(page.querySelector('.booking-asked')?.textContent).toMatch(/Not agreed\s*→ \$200\.00/);
  expect(control('term.guarantee').value).toBe('');
  type('term.notes', 'Bring a lamp.');
  takeProposed(page.querySelector('[data-booking-take]') as Element);
  expect(['basis', 'guarantee', 'notes'].map((name) => control(`term.${name}`).value)).toEqual([
    'flat',
    '$200.00',
    'Bring a lamp.',
  ]);
  expect(document.activeElement).toBe(control('term.responseDate'));
});
