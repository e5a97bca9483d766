/** Logs the activities of tonight's show up to now, and all of yesterday's. */
import { wallClock } from '../../../site/kit/time/show-clock.ts';
import type { VendorSetup } from '../../../site/records/show-day-records.ts';
import { guestsOf } from '../../production/guide/guest-list.ts';
import { type ShowAtWork, showAtWork } from '../../production/productions.ts';
import { samplePerson } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import { changeRow } from '../../server/desk-records.ts';
import type { Town } from '../../server/town.ts';
import { earlier } from '../../staffing/shifts/sample-shifts.ts';
import { inboxItems } from '../inbox/inbox-items.ts';
import { askReconfirmation } from '../inbox/reconfirmation.ts';
import { respond } from '../inbox/responses.ts';
import { type Partner, savePartner } from '../partners.ts';
import { saveNotice } from './day-notices.ts';
import { logVendorArrival } from './day-routes.ts';
import { admitGuest } from './door.ts';
import { logProgress, timingRowsOf } from './progress.ts';

/** Logs everything up to now as planned. What is on now is left for the reader to start. */
const runUntilNow = (work: ShowAtWork): void => {
  const { town, show, production } = work;
  // The revision is read afresh at each call, because logProgress checks it against the production
  // and ends in changeProduction. No `at` is passed, so the logged time is whatever town.clock
  // gives while earlier runs the callback.
  const log = (step: number, status: string, at: number) =>
    earlier(town, at, () => logProgress(work, { step, status, revision: production.revision }));
  for (const { step, planned, end } of timingRowsOf(town, show)) {
    // The first activity without planned times, or with an end still ahead, stops the whole loop,
    // so nothing after it is logged. At 21:00 an activity planned until 20:30 or 21:00 is logged,
    // and one until 21:30 is not.
    if (planned === null || end === null || end > town.clock.now()) return;
    // The start is logged a minute after the plan. Both calls must stay in this order and in the
    // same pass: logProgress refuses to finish what is not running, and refuses a start while
    // another activity runs.
    log(step, 'running', planned + 60_000);
    log(step, 'done', end);
  }
};

/** An offer that its recipient has accepted. */
const engage = (work: ShowAtWork, username: string, offer: Record<string, string>): Partner => {
  const { town, show } = work;
  const account = samplePerson(town, username);
  // The status comes after the spread, so the row begins as an offer whatever was passed in. The
  // owner must be set here, because the offer is then looked up in that account's inbox.
  const partner = savePartner(work, undefined, { ...offer, owner: account.id, status: 'offered' });
  const item = inboxItems(town, account).find(({ id }) => id === partner.id);
  // The answer is given as the recipient, not as the member in `work`. If the inbox does not hold
  // the offer, it simply stays unanswered.
  if (item) respond({ town, account, show }, item, { action: 'accept', revision: item.revision });
  return partner;
};

/**
 * The setup holds only what differs from the usual values in seedTonight. The order matters: the
 * first vendor is the one whose arrival is logged.
 */
const vendors: [title: string, confirmed: boolean, setup: Partial<VendorSetup>][] = [
  ['Voss Prints', true, { spot: 'Left of the bar', category: 'Prints', dimensions: '6 × 3 ft', outlets: 1 }],
  ['Second Pressing Tapes', true, { spot: 'By the coat rail', category: 'Records', needs: 'One chair, step-free.' }],
  ['Darkroom Zine Table', false, { spot: 'Hallway', category: 'Zines' }],
];

const seedTonight = (work: ShowAtWork): void => {
  const { town, show } = work;
  const now = town.clock.now();
  // Replaces the last digit of the time with 0, which rounds down to ten minutes: at 19:47,
  // timeIn(0) gives 19:40 and timeIn(-2) gives 17:40.
  const timeIn = (hours: number) => `${wallClock(now + hours * hour).time.slice(0, 4)}0`;
  // The offers are dated four days back, but timeIn still counts from the `now` taken above, so
  // call and leave times fall around tonight. Of the rows returned, only the first is kept.
  const [arrived] = earlier(town, now - 96 * hour, () =>
    vendors.map(([title, confirmed, setup]) => {
      const vendor = engage(work, 'mara.voss', { type: 'vendor', title, brief: 'Unload at the alley door.' });
      if (confirmed) savePartner(work, vendor, { status: 'confirmed' });
      const usual = { call: timeIn(-2), leave: timeIn(3), tables: 1, phone: '555-0142', confirmed };
      // The vendor's own setup is spread last, so it wins over the usual values.
      return changeRow(vendor, { setup: { ...usual, ...setup } });
    }),
  );
  // The notice is spread last, so a `status` of its own replaces `open`. Its time is worked out
  // from the same minutes: at 19:47, 45 minutes ago is 19:02, shown as 19:00.
  const post = (minutesAgo: number, notice: Record<string, unknown>) =>
    earlier(town, now - minutesAgo * 60_000, () =>
      saveNotice(work, undefined, { status: 'open', time: timeIn(-minutesAgo / 60), ...notice }),
    );
  post(110, { title: 'Card reader is back', audience: 'door', status: 'resolved', message: 'It was the cable.' });
  post(45, { title: 'Shared bass amp', audience: 'production', message: 'The last band plays through the house amp.' });
  post(8, {
    title: 'Keep the alley door clear',
    audience: 'all',
    urgent: true,
    message: 'The fire marshal comes by within the hour. Move the cases behind the stage now.',
  });
  earlier(town, now - 5 * 60_000, () => {
    // The revision is that of the row changeRow returned, after the setup was added.
    logVendorArrival(work, { id: arrived?.id, revision: arrived?.revision });
    // An empty guest list gives the id '', which guestsAtDoor does not list, so admitGuest refuses
    // it.
    admitGuest({ town, show, account: samplePerson(town, 'tomas.r') }, guestsOf(town, show.id)[0]?.id ?? '');
  });
};

export const seed = (town: Town): void => {
  const tonight = showAtWork(town, samplePerson(town, 'ines.k'), 'low-tide-signal');
  runUntilNow(tonight);
  runUntilNow(showAtWork(town, samplePerson(town, 'rafa.d'), 'coat-check-blues'));
  seedTonight(tonight);
  const shift = town.shifts.get('rust-carnival-sound');
  if (shift) earlier(town, town.clock.now() - hour, () => askReconfirmation(town, tonight.account.id, shift));
};
