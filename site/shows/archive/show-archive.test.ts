/*
 * Draws the archive page for one show from a stubbed server answer and checks the words a reader
 * would see. Each case lays a few differing fields over one approved, completed entry, then names
 * the phrases that must appear and those that must not. Only text content is compared, so the
 * address behind a link is not covered.
 */
import { expect, test } from 'vitest';
import type { Api } from '../../kit/answers.ts';
import { built } from '../../kit/markup.ts';
import type { Visit } from '../../kit/room.ts';
import type { ShowArchiveEntry } from '../../records/closeout-records.ts';
import { archivePage } from './show-archive.ts';

/**
 * The unreviewed lineup has its one name in `scheduledArtists` alone, and the empty time zone
 * makes the page fall back to the scene's zone.
 */
const entry: ShowArchiveEntry = {
  eventId: 'tide',
  title: 'Tide',
  date: '2026-03-05',
  timeZone: '',
  venue: 'Dock',
  venueId: '',
  flyer: null,
  outcome: 'completed',
  state: 'approved',
  notice: '',
  summary: 'Loud.',
  recap: '',
  statisticsAt: '',
  lineupReviewed: false,
  artists: [],
  scheduledArtists: [{ id: 'marrow', name: 'Marrow' }],
  flyerCredit: { name: 'Bea', url: 'https://bea.example/' },
  galleries: [],
  videos: [],
  statistics: [],
};

test.each<[string, Partial<ShowArchiveEntry>, string[], string[]]>([
  [
    'a bill that nobody checked',
    {},
    ['performance not verified', 'Marrow', 'Flyer creator', 'America/Los_Angeles'],
    [],
  ],
  ['a checked one', { lineupReviewed: true }, ['Reviewed performing artists'], ['Marrow']],
  [
    'a cancellation',
    { outcome: 'cancelled' },
    ['Cancelled show', 'No completed performance is inferred'],
    ['Verified'],
  ],
  ['a history in doubt', { state: 'needs_review' }, ['History under review', 'Flag a mistake'], ['Verified', 'Loud.']],
  [
    'a credit with a script',
    { flyerCredit: { name: 'Bea', url: 'javascript:alert(1)' } },
    ['Flyer: Bea'],
    ['Flyer creator'],
  ],
])('the history of a night claims no more than is known: %s', async (_, differs, said, unsaid) => {
  const visit = {
    params: { show: 'tide' },
    query: new URLSearchParams(),
    // Passes the work straight through, so the awaited page is the finished one.
    fresh: async (work: unknown) => work,
  } as Visit<{ show: string }>;
  const { textContent } = built(await archivePage((async () => ({ ...entry, ...differs })) as Api, visit));
  for (const words of said) expect(textContent).toContain(words);
  for (const words of unsaid) expect(textContent).not.toContain(words);
});
