/*
 * Draws a whole offer page into the test document and types into it, to check how a
 * counterproposal and the chosen response affect each other. `drawn` fills in a minimal offer
 * around whatever a test passes, and `control` and `type` then work on the page drawn last. The
 * page has to be drawn before either is used, since both look controls up in the shared document.
 */
import { beforeEach, expect, test } from 'vitest';
import { watchTyping } from '../../kit/forms/typing.ts';
import { fill, html } from '../../kit/markup.ts';
import type { ArtistOffer, OfferTerms, OfferVersion, OfferView } from '../../records/booking-records.ts';
import { followResponse, leavesOutTerms } from './counter-terms.ts';
import { offerPage } from './offer-page.ts';

/**
 * Nothing is agreed here: amounts are null and texts are empty, so a test can spread this and
 * change just the term it is about.
 */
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
  const rights = { production: false, admin: false, respond: false };
  // `rights` comes after the spread of `offer`, so the defaults are merged with the given rights
  // and stay in place when a test passes none.
  const view = {
    event: { title: 'Rust Carnival', date: '2027-01-20', venue: '', timeZone: '', published: false },
    offer: {
      id: 'o1',
      name: 'Marrow',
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
  fill(document.body, html`<main>${offerPage(view, 's1')}</main>`);
  return document.querySelector('main') as HTMLElement;
};

/**
 * The second selector finds a control that is marked with `data-clock-input` instead of carrying
 * the name itself.
 */
const control = (name: string) =>
  document.querySelector(`[name="${name}"], [data-clock-input="${name}"]`) as HTMLInputElement;

/**
 * Setting `value` from a script fires no event, so the input event is sent by hand. It has to
 * bubble, because the test listens on `main` and not on the control.
 */
const type = (name: string, value: string): void => {
  control(name).value = value;
  control(name).dispatchEvent(new Event('input', { bubbles: true }));
};

beforeEach(watchTyping);

test('terms that a band types are proposed, and left out only with a word about it', () => {
  // The response form needs both the `respond` right and a `pendingVersionId` that matches a
  // listed version. Without either, `page.querySelector('form')` would find nothing.
  const rights = { production: false, admin: false, respond: true };
  const page = drawn({ rights, versions: [version(1, 'production_offer', open)], pendingVersionId: 'v1' });
  page.addEventListener('input', ({ target }) => followResponse(target));
  const form = page.querySelector('form') as HTMLFormElement;
  expect([control('intent').value, leavesOutTerms(form, 'accept')]).toEqual(['accept', false]);
  type('term.guarantee', '200');
  expect(control('intent').value).toBe('counter');
  // Going back to "accept" closes the fold but keeps the typed 200, which still differs from the
  // recorded empty guarantee. That difference is what `leavesOutTerms` reports.
  type('intent', 'accept');
  expect(leavesOutTerms(form, 'accept')).toBe(true);
});

test('a split that is only described, without a percentage, is still read', () => {
  // With no rights and no pending version neither side's form is drawn, so the text can only come
  // from the version history.
  const splitBasis = '60/40 of the door';
  const page = drawn({ versions: [version(2, 'artist_counter', { ...open, splitBasis })] });
  expect(page.textContent).toContain(splitBasis);
});
