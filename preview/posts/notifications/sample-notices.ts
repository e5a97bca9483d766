/** An inbox with a notice in every state, and e-mail that needs a person. */

import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import { wallClock } from '../../../site/kit/time/show-clock.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import type { Town } from '../../server/town.ts';
import { pastShows } from '../../shows/listings.ts';
import { type News, type Notice, tell } from '../notices.ts';
import { type Category, changeSettings, type NoticeSettings, settingsOf } from './alerts.ts';
import type { Delivery } from './notice-mail.ts';

type Sample = Pick<News, 'text'> & Partial<Notice>;

/**
 * The sample is spread last, so its own kind, link or time replaces the default. A sample with
 * `at` makes hoursAgo irrelevant.
 */
const told = (town: Town, username: string, hoursAgo: number, sample: Sample): Notice | undefined =>
  tell(town, {
    account: sampleId(username),
    kind: 'notification',
    href: sample.show ? `#/event/${sample.show}` : '#/notifications',
    at: town.clock.now() - hoursAgo * hour,
    ...sample,
  });

/**
 * Changes just the given modes: `{ inApp: 'off' }` keeps the category's e-mail mode, and the other
 * categories stay as they are.
 */
const choose = (
  town: Town,
  username: string,
  category: Category,
  modes: Partial<NoticeSettings['categories'][Category]>,
): void => {
  const { account, categories } = settingsOf(town, sampleId(username));
  changeSettings(town, account, { categories: { ...categories, [category]: { ...categories[category], ...modes } } });
};

const fillFansInbox = (town: Town): void => {
  const juno = (hoursAgo: number, sample: Sample) => told(town, 'juno.park', hoursAgo, sample);
  juno(0, {
    category: 'digest',
    text: 'This week: one carnival, two matinees and a lie-down concert.',
    href: '#/shows',
  });
  // The changes show three cases: a value that was not there before, a list, and a plain text
  // replaced by another.
  juno(3, {
    category: 'shows',
    show: 'rust-carnival',
    source: 'promoter:k-x-presents',
    actor: sampleId('ines.k'),
    text: 'Set times for Rust Carnival are up.',
    changes: [
      {
        key: 'order',
        label: 'Running order',
        before: null,
        after: ['Gravel Psalm', 'The Long Receipts', 'Brass Knuckle Lunch', 'Owl Tax'],
      },
      { key: 'entrance', label: 'Entrance', before: 'Signal Street', after: 'Through the yard' },
    ],
  });
  juno(9, {
    category: 'shows',
    show: 'the-apology-recital',
    text: 'The Apology Recital apologizes for its last update.',
  });
  juno(20, { category: 'offers', text: 'The street team has ten flyers and one staple gun left.' });
  juno(31, { category: 'shows', show: 'kite-hospital-in-daylight', text: 'Kite Hospital in Daylight is cancelled.' });
  juno(50, {
    category: 'shows',
    show: 'porch-show-no-3',
    text: 'Porch Show No. 3 moved to the other porch.',
    seen: true,
  });
  juno(75, { category: 'support', text: 'The community rules now fit on one page.', seen: true, dismissed: true });
  // Skips the first past show and takes up to eighteen after it.
  for (const { id, title, date } of pastShows(town).slice(1, 19)) {
    // The offset is fixed, so 23:45 is 07:45 UTC on the next day in summer and winter alike. This
    // time replaces the one worked out from the 0 below.
    const at = Date.parse(`${date}T23:45:00-08:00`);
    juno(0, { category: 'briefs', show: id, text: `Thanks for coming to ${title}.`, seen: true, at });
  }
  // This category is turned off, and the recital muted, after their notices were told, so those
  // notices were created under the earlier settings.
  choose(town, 'juno.park', 'offers', { inApp: 'off' });
  changeSettings(town, sampleId('juno.park'), { muted: ['event:the-apology-recital'] });
};

/** Nadia works nights, so it is within her quiet hours whenever the sample town starts. */
const keepQuiet = (town: Town): void => {
  // Cuts the time to the full hour. If the town starts at 21:40, quiet hours run from 20:00 to
  // 04:00. The start is thus at least an hour back, and the notice of 0.2 hours (12 minutes) ago
  // falls inside them too.
  const hourIn = (hours: number) => `${wallClock(town.clock.now() + hours * hour).time.slice(0, 2)}:00`;
  const quiet = { enabled: true, start: hourIn(-1), end: hourIn(7), timeZone: sceneZone };
  changeSettings(town, sampleId('nadia.p'), { quiet });
  told(town, 'nadia.p', 0.2, {
    category: 'shows',
    show: 'trio-in-the-vault',
    text: 'Trio in the Vault has six seats left.',
  });
};

/**
 * Each row gives the state, attempts and trouble that loseMail writes over a freshly queued
 * delivery.
 */
const troubles: [username: string, hoursAgo: number, Delivery['state'], attempts: number, trouble: string][] = [
  ['mara.voss', 5, 'uncertain', 1, 'The connection closed before the provider answered. It may have been accepted.'],
  ['dev.p', 26, 'failed', 3, 'The provider refused three times: the mailbox is full.'],
  ['tomas.r', 49, 'failed', 3, 'The recipient’s mail server could not be reached.'],
];

const loseMail = (town: Town): void => {
  for (const [username, hoursAgo, state, attempts, trouble] of troubles) {
    // Must come before the notice: without e-mail turned on, no delivery is queued and the
    // assignment below would fill a throwaway object without any error.
    choose(town, username, 'briefs', { email: 'immediate' });
    const text = 'Load-in for Rust Carnival is through the yard.';
    const notice = told(town, username, hoursAgo, { kind: 'work', category: 'briefs', show: 'rust-carnival', text });
    // Neither `uncertain` nor `failed` is a waiting state, so sendDueMail leaves these deliveries
    // alone until someone reviews them.
    Object.assign(town.noticeDeliveries.get(notice?.id ?? '') ?? {}, { state, attempts, trouble });
  }
};

/**
 * The shows must be in the town already, as fillFansInbox reads the past ones from it.
 */
export const seed = (town: Town): void => {
  fillFansInbox(town);
  keepQuiet(town);
  choose(town, 'quill', 'briefs', { inApp: 'off' });
  loseMail(town);
};
