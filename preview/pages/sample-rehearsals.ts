/** Velvet Hinge rehearses: a poll in every phase, and one over the night the clocks go back. */
import { sceneZone } from '../../site/kit/time/scene-clock.ts';
import { instantsAt } from '../../site/kit/time/show-clock.ts';
import type { ReplyState } from '../../site/records/rehearsal-records.ts';
import { addPeople, open, sampleId } from '../sample/sample-people.ts';
import { createClock, hour } from '../server/clock.ts';
import type { Town } from '../server/town.ts';
import { makeMove, planRehearsal, respond } from './rehearsal-moves.ts';
import { join } from './teams.ts';

const band = 'velvet-hinge';
const manager = sampleId('marisol');
/**
 * The order matters: replies are matched to players by place, and the first two are required while
 * the third is optional.
 */
const players = [manager, sampleId('cass.t'), sampleId('jude.w')];

interface Sample {
  id: string;
  title: string;
  purpose?: string;
  /** The number of days since it was planned. */
  ago?: number;
  /** The proposed evenings, in days after the planning. */
  days?: number[];
  /**
   * Replaces the evenings made from days, because the remaining fields of a sample are spread last
   * into the plan.
   */
  slots?: object[];
  /** One text for each player, with one letter for each time. */
  replies?: string[];
  ends?: 'draft' | 'close' | 'confirm' | 'cancel';
}

const letters: Record<string, ReplyState> = { a: 'available', u: 'unavailable', m: 'maybe' };

/**
 * Plays one poll from planning to its final move. The copy of the town is shallow: it has a clock
 * of its own, but shares the other stores, so the poll ends up in the present town.
 */
const rehearse = (present: Town, { id, ago = 1, days = [], replies = [], ends, ...plan }: Sample): void => {
  const town = { ...present, clock: createClock() };
  // Sets the copied clock back, so that the poll is planned, sent and answered at that past time
  // while the real clock stays untouched.
  town.clock.set(present.clock.now() - ago * 24 * hour);
  // Notifications about old polls would be stale news, so they go to a store that is thrown away.
  if (ago > 7) town.notices = new Map();
  const poll = planRehearsal(
    town,
    band,
    {
      timeZone: sceneZone,
      reminderHours: 24,
      participants: players.map((player, place) => ({ id: player, required: place < 2 })),
      slots: days.map((day) => ({ date: town.clock.day(day), start: '19:00', end: '21:30' })),
      ...plan,
    },
    id,
  );
  // A draft ends here, before it is sent. A sample without an end is sent and answered, and stays
  // open.
  if (ends === 'draft') return;
  makeMove('send', { town, poll, actor: manager, sent: {} });
  for (const [place, reply] of replies.entries()) {
    // The letter at a position answers the slot at that position: "au" means available for the
    // first and unavailable for the second.
    const answers = Object.fromEntries([...reply].map((letter, at) => [poll.slots[at]?.id, letters[letter]]));
    const note = reply.includes('m') ? 'I can make the maybe if somebody brings the cymbals.' : '';
    // An empty text is a player who has not answered, so no response is made.
    if (reply) respond({ town, poll, actor: players[place] ?? '', sent: { responseRevision: 0, answers, note } });
  }
  // One body serves whichever final move is made. The first slot is the chosen one: for full-set
  // the replies "au", "aa" and "ua" make it suit both required players.
  const sent = {
    slotId: poll.slots[0]?.id,
    location: 'Room 3, above the laundromat',
    notes: 'The key is with the night attendant.\nBring your own extension cord.',
    reason: 'The van is in the shop.',
  };
  if (ends) makeMove(ends, { town, poll, actor: manager, sent });
};

const nightOfTwoHours = (town: Town): string => {
  // A local time that occurs twice gives two instants. The loop has no upper limit, so it ends
  // only if the clocks do go back over 01:30 on some night.
  for (let days = 2; ; days++) if (instantsAt(town.clock.day(days), '01:30').length > 1) return town.clock.day(days);
};

export const seed = (town: Town): void => {
  // The third player has to exist and belong to the band before the polls below name him as a
  // participant.
  addPeople(town, {
    'jude.w': { name: 'Jude Whitlock', about: 'Plays in a band, keeps none of its page', page: open },
  });
  join(town, { account: sampleId('jude.w'), page: `artist:${band}`, role: 'member', positions: ['Guitar'] });
  const date = nightOfTwoHours(town);
  const samples: Sample[] = [
    ...Array.from({ length: 11 }, (_, week): Sample => {
      // Runs from 90 down to 20 days ago. With the evening four days after planning, the
      // rehearsals fall 86 to 16 days ago, and the notices of these polls are dropped.
      const ago = 90 - week * 7;
      return {
        id: `weekly-${week + 1}`,
        title: `Weekly run-through ${week + 1}`,
        ago,
        days: [4],
        replies: ['a', 'a', 'a'],
        ends: 'confirm',
      };
    }),
    { id: 'van-night', title: 'Load-in practice', ago: 9, days: [3, 4], ends: 'cancel' },
    {
      id: 'full-set',
      title: 'Full set, no stopping',
      ago: 4,
      days: [7, 8],
      replies: ['au', 'aa', 'ua'],
      ends: 'confirm',
    },
    { id: 'harmonies', title: 'Harmonies only', ago: 3, days: [12, 13], replies: ['aa', 'ua', 'am'], ends: 'close' },
    {
      id: 'clock-change',
      title: 'The long night of recording',
      ago: 2,
      slots: [
        { date, start: '00:30', end: '01:30', endFold: 'later' },
        { date, start: '01:15', startFold: 'earlier', end: '03:00' },
      ],
      replies: ['aa'],
    },
    {
      id: 'new-songs',
      title: 'Three new songs',
      purpose: 'Learn the bridge of “Hinge” before you come.\nWe record the last hour.',
      days: [6, 7, 9],
      replies: ['aau', '', 'ama'],
    },
    { id: 'spring-set', title: 'Set list for spring', ago: 0, days: [20, 21], ends: 'draft' },
  ];
  for (const sample of samples) rehearse(town, sample);
};
