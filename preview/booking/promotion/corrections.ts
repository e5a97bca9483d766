/** Facts that changed after promotion went out, and the drafts that put them right. */
import { itemChannels } from '../../../site/booking/shared/promo-workflow.ts';
import { clockText } from '../../../site/kit/time/clock-display.ts';
import { dayLabel } from '../../../site/kit/time/labels.ts';
import type { FactChanges, PromoShowFacts } from '../../../site/records/promotion-records.ts';
import { tellPeople } from '../../operations/desk-news.ts';
import { factsBasis } from '../../operations/show-facts.ts';
import type { ShowAtWork } from '../../production/productions.ts';
import { fieldsFrom, read, rowsOn, type Sent, saveRow } from '../../server/desk-records.ts';
import { refuse, texts } from '../../server/http.ts';
import { isOff } from '../../staffing/shifts/shifts.ts';
import { movePromoItem, promoItemsOn } from '../promo-items.ts';
import { possibleOwners, promoFacts } from './access.ts';
import { captionFrom } from './captions.ts';
import { itemHref } from './items.ts';

/**
 * The facts that are compared, in the order the changes are listed. A fact without a wording
 * function is shown through String, and one that is not in this table never counts as a change.
 */
const told: [keyof PromoShowFacts, label: string, inWords?: (value: string) => string][] = [
  ['title', 'Title'],
  ['date', 'Date', dayLabel],
  ['time', 'Public start', clockText],
  ['venue', 'Venue'],
  ['age', 'Age policy'],
  ['lineup', 'Lineup'],
  ['ticketUrl', 'Tickets'],
];

/** The channels that have a correction for the show as it is now. */
const correctedOn = ({ town, show }: ShowAtWork): string[] =>
  promoItemsOn(town, show.id).flatMap(({ corrects, state, channel }) =>
    corrects === factsBasis(town, show.id) && state !== 'cancelled' ? channel : [],
  );

/** Compares with what went out last on each channel: a published correction settles its own channel only. */
export const factChanges = (work: ShowAtWork): FactChanges => {
  const { town, show } = work;
  // Gathers release pack proofs and promo items that were scheduled or published. An item is dated
  // by its last approval, not by its publication; without one it gets an empty date and sorts
  // before every dated entry.
  const wentOut = [
    ...rowsOn(town.releasePacks, show.id).flatMap(({ proofs, snapshot }) =>
      proofs.map(({ at, channel }) => ({ at, channel, facts: snapshot, off: false })),
    ),
    ...promoItemsOn(town, show.id).flatMap(({ state, written, channel, history }) =>
      written && /published|scheduled/.test(state)
        ? { ...written, channel, at: history.findLast(({ to }) => to === 'approved')?.at ?? '' }
        : [],
    ),
  ].sort((one, other) => one.at.localeCompare(other.at));
  // The list is sorted oldest first, so a later entry overwrites an earlier one with the same key.
  // The key is the first word of the channel: a feed post approved at 10:00 and a reel approved at
  // 12:00 share "Instagram", and the reel's facts are the ones compared.
  const lastOnEach = [...new Map(wentOut.map((one) => [one.channel.split(' ')[0], one])).values()];
  const now = promoFacts(town, show);
  const changes = told.flatMap(([key, label, inWords = String]) => {
    // Takes the old value from the first channel that differs, so a fact gives one row at most
    // even when several channels are out of date with different values.
    const before = lastOnEach.find(({ facts }) => facts[key] !== now[key])?.facts[key];
    return before === undefined ? [] : { label, before: inWords(before), after: inWords(now[key]) };
  });
  // The status row stays as long as the last message on at least one channel was not recorded as
  // off. Pack proofs are entered above with off set to false, so they count as announcing a show
  // that is on.
  if (isOff(town, show.id) && lastOnEach.some(({ off }) => !off))
    changes.push({ label: 'Status', before: 'On', after: 'Cancelled' });
  const drafted = correctedOn(work);
  const savedAlerts = `Members who saved this show hear of changes to its listing in the app. Outside channels need a correction of their own.${drafted.length ? ` Prepared already: ${drafted.join(', ')}.` : ''}`;
  return { changes, savedAlerts, basis: factsBasis(town, show.id) };
};

/**
 * Works out and checks everything first, and writes nothing until apply is called. The basis,
 * channels, purpose and owner that apply uses are the ones checked here.
 */
export const plannedCorrections = (work: ShowAtWork, sent: Sent) => {
  const { town, account, show } = work;
  const { changes, basis } = factChanges(work);
  // The page sends back the basis it was given. A different basis means the facts moved on, and an
  // empty list of changes means there is nothing left to correct.
  if (sent.basis !== basis || !changes.length) refuse(409, 'The show facts changed since you opened this page.');
  // Duplicates go before the check, so a channel that is sent twice gets one draft.
  const channels = [...new Set(texts(sent.channels))].map(read.choice(itemChannels, 'Choose a channel.'));
  if (!channels.length) refuse(400, 'Choose at least one channel to correct.');
  // One correction per channel for the same facts. Cancelling that correction, or another change
  // to the facts, makes the channel available again.
  const twice = channels.find((channel) => correctedOn(work).includes(channel));
  if (twice) refuse(400, `${twice} has a correction for these facts already. Untick it.`);
  const { due, reason } = fieldsFrom(sent, {
    due: read.needed(read.day, 'Enter the correction due date.'),
    reason: read.needed(read.text, 'Write the instructions for the correction.'),
  });
  const owner = possibleOwners(work).find(({ id }) => id === sent.owner) ?? refuse(400, 'Choose the correction owner.');
  // Every change other than a cancellation uses this purpose, even a new start time, so its
  // caption opens with "Update: ".
  const purpose = isOff(town, show.id) ? 'cancellation' : 'lineup_change';
  return {
    preview: {
      effect: `Prepares a draft for ${channels.join(', ')}, owned by ${owner.name} and due ${dayLabel(due)}. Nothing is posted, and what went out stays on record.`,
    },
    apply() {
      // Each channel gets its own item and caption, because the text depends on the channel: an
      // Instagram feed post says "link in bio" where an email carries the ticket address.
      for (const channel of channels) {
        const item = saveRow(town.promoItems, show.id, undefined, {
          title: `Correction / ${channel}`,
          channel,
          purpose,
          due,
          owner: owner.id,
          author: account.id,
          state: 'draft',
          metricTag: '',
          proof: '',
          evidence: '',
          history: [],
          corrects: basis,
          copy: captionFrom(promoFacts(town, show), purpose, channel),
        });
        // nextFor in items.ts shows the reason of the first history entry as the instructions of a
        // draft correction. The item was saved with an empty history, so this move comes before
        // any other.
        movePromoItem(town, item, 'draft', reason);
        tellPeople(work, [owner.id], `u were given “${item.title}”`, itemHref(item));
      }
      return { prepared: channels.length };
    },
  };
};
