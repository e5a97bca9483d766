/*
 * Checks which addresses, tickets and stored choices the analytics accept, then plays a visitor's
 * clicks on a small page. The first tests call the functions directly with tables of cases. The
 * later ones go through `openAt`, which builds a window, a document and a spy in place of the tag
 * loader, starts the analytics, and reads the queued commands back from `dataLayer`. All of them
 * use one `localStorage`, so the stored choice is removed before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { fill, html } from '../kit/markup.ts';
import type { PublicShow } from '../records/show-records.ts';
import { isAnalyticsPreview, landingAnalyticsAllowed } from './analytics-address.ts';
import { analyticsPage, ticketAnalytics } from './analytics-fields.ts';
import { ANALYTICS_CONSENT_KEY, initLandingAnalytics, readAnalyticsChoice } from './landing-analytics.ts';

const home = 'https://morvane-nightfold.example/';
const show: PublicShow = {
  id: 'moth-ball',
  title: 'Moth Ball',
  date: '2026-06-06',
  status: 'available',
  url: 'https://www.tickettailor.com/e/1',
};

test('analytics run on the live home page alone, and can be tried on this machine', () => {
  // Each address differs from the live home page in one respect: a hash route, another path, the
  // protocol, the port or the host. A plain `#shows` is accepted below, while `#/shows` is
  // refused.
  const refused = [
    `${home}#/shows`,
    `${home}community/`,
    'http://morvane-nightfold.example/',
    'https://morvane-nightfold.example:8443/',
    'https://evil.example/',
  ];
  expect([home, `${home}index.html?a=1#shows`, ...refused].map(landingAnalyticsAllowed)).toEqual([
    true,
    true,
    ...refused.map(() => false),
  ]);
  // The preview needs both the local host and the query parameter; the live address with the same
  // parameter is no preview.
  expect(
    ['http://localhost:4173/?analytics-preview=1', 'http://localhost:4173/', `${home}?analytics-preview=1`].map(
      isAnalyticsPreview,
    ),
  ).toEqual([true, false, false]);
});

test('addresses lose everything but the campaign', () => {
  // Only `utm_source` survives. The medium `..`, a term of 101 characters and the unknown `reset`
  // are dropped, and so is the hash.
  const query = `utm_source=flyer wall&utm_medium=..&utm_term=${'a'.repeat(101)}&reset=secret`;
  expect(analyticsPage(`${home}?${query}#shows?q=me`, 'https://www.instagram.com/p/1?u=2')).toMatchObject({
    page_location: `${home}?utm_source=flyer+wall`,
    page_referrer: 'https://www.instagram.com/',
  });
  // A referrer that carries a user name and password is given up entirely, not shortened to its
  // origin.
  expect(analyticsPage(home, 'https://me:pw@a.example/').page_referrer).toBe('');
});

// Each row changes at most one property of `show`, so a refusal can be traced to the placement,
// the id, the port or the host.
test.each<[Partial<PublicShow>, string, boolean]>([
  [{}, 'show_list', true],
  [{}, 'somewhere', false],
  [{ id: 'moth.ball' }, 'show_list', false],
  [{ url: 'https://tickettailor.com:8443/e/1' }, 'show_list', false],
  [{ url: 'https://tickets.example/' }, 'show_list', false],
])('tickets of %j from %s are told: %s', (more, placement, told) => {
  expect(Boolean(ticketAnalytics({ ...show, ...more }, placement))).toBe(told);
});

const day = 86_400_000;
// The times are offsets from "now". Exactly 180 days ago is already expired, and one millisecond
// ahead is refused because a choice cannot come from the future.
test.each([
  [{ version: 1, accepted: true, time: -day }, true],
  [{ version: 1, accepted: false, time: -day }, false],
  [{ version: 1, accepted: true, time: -180 * day }, undefined],
  [{ version: 1, accepted: true, time: 1 }, undefined],
  [{ version: 2, accepted: true, time: -day }, undefined],
  [{ version: 1, accepted: 'yes', time: -day }, undefined],
])('a stored %j is the choice %s', (record, choice) => {
  // A fixed "now" of 1e12 is used for writing and reading, so the limit is hit to the millisecond.
  const getItem = () => JSON.stringify({ ...record, time: 1e12 + record.time });
  expect(readAnalyticsChoice({ getItem }, 1e12)).toBe(choice);
});

/* ---- On a page ---- */

const markup = html`<section data-analytics-consent hidden><p data-analytics-preview-note hidden></p><button type="button" data-analytics-choice="accept">yes</button><button type="button" data-analytics-choice="decline">no</button></section><button type="button" data-analytics-settings hidden>counting</button>`;

/** A separate document at any address. */
const openAt = (address: string, privacy = false) => {
  const { origin, hostname, protocol, href } = new URL(address);
  // Keeps the window's listeners by event name, so that a test can call one itself.
  const listeners: Record<string, (event: Event) => void> = {};
  // Holds only the parts of a window that the analytics touch. The storage is the shared one,
  // which lets tests read the choice back.
  const win = {
    location: { origin, hostname, protocol, href },
    navigator: { globalPrivacyControl: privacy },
    localStorage,
    addEventListener: (name: string, listener: (event: Event) => void) => {
      listeners[name] = listener;
    },
  } as unknown as Window & { dataLayer?: ArrayLike<unknown>[]; [flag: string]: unknown };
  const doc = document.implementation.createHTMLDocument();
  // The markup must be in place before the analytics start, because they look up the banner once
  // and reveal the settings button right away.
  fill(doc.body, markup);
  const loadTag = vi.fn();
  const analytics = initLandingAnalytics({ win, doc, loadTag });
  const find = (hook: string) => doc.querySelector(`[data-analytics-${hook}]`) as HTMLElement;
  /** The names of the events; for a consent, what it allows to be stored. */
  const sent = () =>
    [...(win.dataLayer ?? [])].map((command) => {
      // A command is an `arguments` object, which has to become an array before it can be taken
      // apart.
      const [name, about, more] = Array.from(command);
      if (name === 'consent') return (more as Record<string, string>).analytics_storage;
      return name === 'event' ? about : name;
    });
  return { win, doc, loadTag, analytics, find, sent, listeners };
};

// Without this, a yes from one test would start the analytics in the next one.
beforeEach(() => localStorage.removeItem(ANALYTICS_CONSENT_KEY));

test('nothing is loaded or sent before the visitor says yes; a no stops it, a second yes needs no second tag', () => {
  const { win, doc, loadTag, analytics, find, sent } = openAt(home);
  // This view comes before the consent and is dropped, not queued: no `view_item` turns up in the
  // list of commands below.
  analytics.showView(show);
  expect([find('consent').hidden, loadTag.mock.calls.length, win.dataLayer]).toEqual([false, 0, undefined]);

  find('choice="accept"').click();
  analytics.ticketClick(show, 'show_list');
  expect(loadTag).toHaveBeenCalledOnce();
  // The order matters: consent is denied by default before anything else is queued, and granted
  // only just before `config`.
  expect(sent()).toEqual(['denied', 'set', 'set', 'js', 'granted', 'config', 'page_view', 'ticket_click']);
  expect([find('consent').hidden, win['ga-disable-G-MORVANE000']]).toEqual([true, false]);

  const expired = vi.fn();
  // Of the three cookies, two belong to the analytics. Each is expired for four domains, which
  // gives the 8 writes expected below.
  Object.defineProperty(doc, 'cookie', { get: () => '_ga=1; _ga_ABC=2; other=3', set: expired });
  find('settings').click();
  expect(find('consent').hidden).toBe(false);
  find('choice="decline"').click();
  // Refused after the no, so `denied` stays the last command.
  analytics.photoView('arms-up');
  expect([sent().at(-1), win['ga-disable-G-MORVANE000'], expired.mock.calls.length]).toEqual(['denied', true, 8]);

  find('choice="accept"').click();
  analytics.photoView('arms-up');
  // No `page_view` stands between the two, as the page was already counted after the first yes.
  expect(sent().slice(-2)).toEqual(['granted', 'photo_view']);
  expect(loadTag).toHaveBeenCalledOnce();
});

test('a privacy signal answers for the visitor', () => {
  const { loadTag, find, sent } = openAt(home, true);
  expect(find('consent').hidden).toBe(true);
  // Even a pressed "yes" is stored as a no while the signal is on.
  find('choice="accept"').click();
  expect([readAnalyticsChoice(localStorage), loadTag.mock.calls.length, sent()]).toEqual([false, 0, []]);
});

test('the preview keeps the choice and sends nothing', () => {
  const { loadTag, find } = openAt('http://localhost/?analytics-preview=1');
  expect(find('preview-note').hidden).toBe(false);
  // The choice is stored as on the live page, but the address does not permit loading the tag.
  find('choice="accept"').click();
  expect([readAnalyticsChoice(localStorage), loadTag.mock.calls.length]).toEqual([true, 0]);
});

test('another tab’s no counts here too', () => {
  const { find, listeners, sent } = openAt(home);
  find('choice="accept"').click();
  // Browsers send `storage` events only to other documents, so the test writes the record and then
  // calls the listener by hand. The listener reads the record again, hence both steps.
  localStorage.setItem(ANALYTICS_CONSENT_KEY, JSON.stringify({ version: 1, accepted: false, time: Date.now() }));
  listeners.storage?.(new StorageEvent('storage', { key: ANALYTICS_CONSENT_KEY }));
  expect(sent().at(-1)).toBe('denied');
});
