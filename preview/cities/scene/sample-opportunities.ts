/** The board by the door: listings in every state, one of them reported. */
import type { OpportunityEntry } from '../../../site/records/scene-listing-records.ts';
import type { Account } from '../../account/people.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import type { Town } from '../../server/town.ts';
import { earlier } from '../../staffing/shifts/sample-shifts.ts';
import { blankOpportunity, contactsFor, type Opportunity, planOpportunity } from './opportunities.ts';
import { reportListing } from './opportunity-routes.ts';

/**
 * `on` is the number of days from today to the event, and `intents` the steps to play through in
 * order. Neither belongs to the entry, so `seed` takes them out before it spreads the rest.
 */
type Sample = Partial<OpportunityEntry> & { intents?: string[]; on?: number };

/**
 * Later keys can override these. The monitor listing spreads `paid(62.5)` and then sets its own
 * purpose, keeping only the amount and its state.
 */
const paid = (budgetAmount: number): Sample => ({ purpose: 'paid_work', budgetState: 'amount', budgetAmount });

/**
 * `closesIn` counts days from today and may be negative: -3 makes a listing that has already
 * closed.
 */
const samples: [id: string, by: string, closesIn: number, title: string, role: string, terms: string, more: Sample][] =
  [
    [
      'second-shooter',
      'mara.voss',
      6,
      'Second camera for a very dark room',
      'Photographer',
      'Two sets, no flash, one staircase. U take the crowd, I take the stage.\n\nBring your own camera and the fastest lens u can borrow. U keep your pictures and your credit; I need twenty of them within a week. Paid on the night, soup included.',
      { ...paid(120), on: 13, genres: ['Noise', 'Punk'] },
    ],
    [
      'bass-wanted',
      'cass.t',
      21,
      'Drummer seeks bassist who counts',
      'Bass player',
      'A side project for Sunday afternoons. Three songs exist, two of them end. No touring, no costumes, and we split the room rent.',
      { purpose: 'band_member', budgetState: 'unpaid', genres: ['Post-punk'] },
    ],
    [
      'van-wanted',
      'remy.s',
      12,
      'A van, for one piano, once',
      'Van and driver',
      'From the parish hall to Old Switchyard, eleven streets. We bring four people and the blankets.',
      { purpose: 'gear_or_space' },
    ],
    [
      'monitor-shadow',
      'remy.s',
      30,
      'Learn monitors beside me',
      'Sound assistant',
      'Three nights of coiling cables and one of really mixing. No experience needed, only patience and closed shoes.',
      { ...paid(62.5), purpose: 'show_support' },
    ],
    [
      'street-posters',
      'yuki.b',
      18,
      'Hang 500 posters by Monday',
      'Poster crew',
      'Any wall will do. Bring your own glue and do not ask the owners.',
      { ...paid(15) },
    ],
    [
      'print-helper',
      'mara.voss',
      -3,
      'Hands for the print sale',
      'Table helper',
      'Four hours behind a table.',
      paid(60),
    ],
    ['darkroom-share', 'mara.voss', 40, 'Half a darkroom', 'Room mate', 'Tuesdays and Fridays.', { intents: ['save'] }],
    ['tripod', 'mara.voss', 9, 'Tripod for a weekend', 'Tripod', 'A tall one.', { intents: ['publish', 'archive'] }],
  ];

/**
 * Keyed by intent, so an intent added to a sample needs its line here or it goes in with an empty
 * reason.
 */
const reasons: Record<string, string> = { save: 'First draft.', publish: 'Ready to go up.', archive: 'Found one.' };

export const seed = (town: Town): void => {
  const day = 24 * hour;
  // A sample that names no intents is simply published.
  for (const [id, by, closesIn, title, role, terms, { intents = ['publish'], on, ...more }] of samples) {
    const owner = town.accounts.get(sampleId(by)) as Account;
    // The cast above hides that the account may be missing. This test catches it, and a sample
    // without an owner or a contact is skipped.
    const [contact] = owner ? contactsFor(town, owner) : [];
    if (!contact) continue;
    const blank = { ...blankOpportunity(owner.id), id };
    // The order of the spreads counts: blank values first, then the sample's own, then closing
    // time and contact, which no sample can override. Closing falls at 02:00 UTC on the day after:
    // with `closesIn` 6 that is day 7, so the last evening is still included.
    const entry = {
      ...blank.entry,
      title,
      role,
      terms,
      ...more,
      expiresAt: `${town.clock.day(closesIn + 1)}T02:00:00.000Z`,
      ...(on && { dateState: 'known', date: town.clock.day(on) }),
      contactKind: contact.kind,
      contactId: contact.id,
      contactRole: contact.roles[0] ?? '',
    };
    // Stored before the steps are planned, so the listing is already in the town when
    // `planOpportunity` runs.
    town.sceneOpportunities.set(id, blank);
    for (const [revision, intent] of intents.entries()) {
      // The index doubles as the revision: 0 for the first step, 1 for the second. Intents must
      // therefore stay in the order they happened.
      const sent = { intent, entry, revision, publicConsent: true, reason: reasons[intent] ?? '' };
      // Steps lie a day apart, starting nine days back: the tripod goes up nine days ago and is
      // archived eight days ago. The closing time was worked out from today beforehand, so the
      // print sale, closed by now, was still open on the day it was published.
      earlier(town, town.clock.now() - (9 - revision) * day, () => planOpportunity(town, owner, id, sent).apply({}));
    }
  }
  // Has to follow the loop, which stores this listing. The report's figure comes from the sample:
  // 15 for 500 posters is 0.03 each, so change them together.
  const doubtful = town.sceneOpportunities.get('street-posters') as Opportunity;
  reportListing(town, sampleId('hugo.lund'), doubtful, 'Three cents a poster, and on walls that are not theirs.');
};
