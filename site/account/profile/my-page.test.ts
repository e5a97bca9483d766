/*
 * Draws the member's own page in a made-up shell with canned answers and checks the resulting
 * elements. Most tests go through `open`, which sets the clock, opens the profile room, draws the
 * page and only then mounts its behaviour. The review notice needs no shell and is tested directly
 * from a profile. The answers can still be changed after opening, which the last test uses to turn
 * a failed request into a successful one.
 */
import { expect, test, vi } from 'vitest';
import { madeUpShell } from '../../../testing/made-up-shell.ts';
import { isEmpty } from '../../kit/markup.ts';
import { observeServerTime } from '../../kit/time/scene-clock.ts';
import type { Profile, ProfileReview } from '../../records/profile-records.ts';
import { approvalNotice, createMyPage } from './my-page.ts';
import { openRoom as openProfileRoom } from './profile-room.ts';

const profile: Profile = { id: 'u1', username: 'nell', display_name: 'Nell', privacy: 'private' };
const sticker = (id: string, published: boolean) => ({ id, definition: { id, name: id, published } });

const open = async (own: Partial<Profile>, answers = {}) => {
  const today = '2027-01-08';
  // Show 'b' has the same date as this server time, so its night is not over; show 'a' from 2020
  // is long past.
  observeServerTime(`${today}T20:00:00Z`);
  const events = [
    { id: 'a', title: 'Long ago', date: '2020-01-01' },
    { id: 'b', title: 'Tonight', date: today, status: 'cancelled', planGroup: 'changed' },
  ];
  const made = madeUpShell(
    { '/saves': { events }, '/posts?mine=1': { posts: [] }, ...answers },
    {
      user: { id: 'u1', username: 'nell', email: '', verified: true, permissions: [] },
      profile: { ...profile, ...own } as Profile,
    },
  );
  // The own page borrows `loadLook` and `profileMarkup` from the profile screen, so that room is
  // opened before anything is drawn.
  made.open(openProfileRoom);
  const mine = createMyPage(made.shell);
  await made.page(() => mine.myPage());
  // Mounting searches the drawn markup for the rewards fold, so it has to follow the drawing.
  mine.mount(made.main);
  return { ...made, mine, text: (selector: string) => made.main.querySelector(selector)?.textContent ?? '' };
};

test.each<[Partial<Profile>, string]>([
  [{ public: true, publicVisible: true }, 'Public profile'],
  [{ public: true }, 'Profile awaiting approval'],
  [{}, 'Private profile · approve new followers'],
  [{ privacy: 'ghost' }, 'Ghost profile · hidden from search'],
])('the page says who can open it: %o', async (own, words) => {
  expect((await open(own)).text('.my-head p')).toBe(words);
});

test('a show of today is still to come, also when it was called off; the pocket counts every sticker', async () => {
  // One of the two stickers is unpublished. The card leaves it out, but the pocket counts the
  // whole book and says 2.
  const { text } = await open({ book: [sticker('one', true), sticker('two', false)] as never });
  expect(text('.my-saved > p + div')).toContain('Tonight');
  expect(text('.my-saved details')).toMatch(/^past saved shows \/ 1.*Long ago/s);
  expect(text('[data-profile-rewards]')).toContain('2 collected');
});

test.each<[string, ProfileReview['status'][], boolean, string]>([
  ['nothing once all was approved and seen', ['approved'], true, ''],
  ['a fold while the approval is news', ['approved', 'approved'], false, 'profile approved'],
  ['what waits', ['approved', 'pending'], false, 'review your submitted page'],
  ['what is to be done', ['draft'], false, 'finish + submit your page'],
])('the review notice tells %s', (_, statuses, approvalNoticeSeen, words) => {
  const notice = approvalNotice({
    ...profile,
    approvalNoticeSeen,
    reviews: statuses.map((status) => ({ type: 'vendor', status })),
  });
  // Empty words stand for an empty notice. This line carries that case, because every string
  // contains the empty string and the next check would pass anyway.
  expect(isEmpty(notice)).toBe(!words);
  expect(notice.toString()).toContain(words);
});

test('the pocket counts rewards once, and tries again after a failure', async () => {
  const wallet = { rewards: [{ eligible: true }, { eligible: false }], history: [{ state: 'reserved' }] };
  const { answers, main, calls, text } = await open({});
  // There is no '/wallet' answer yet, so the first look has to end in the failure text.
  const pocket = main.querySelector('[data-profile-rewards]') as HTMLDetailsElement;
  const look = async (words: string) => {
    pocket.open = true;
    await vi.waitFor(() => expect(text('[data-reward-counts]')).toBe(words));
    pocket.open = false;
    // A details element reports its toggle in a later task and merges quick changes. Waiting a
    // turn lets the closing be reported before the next opening.
    await new Promise((settled) => setTimeout(settled));
  };
  await look('Reward counts unavailable.');
  answers['/wallet'] = wallet;
  await look('1 available • 1 reserved');
  await look('1 available • 1 reserved');
  // Opening the fold again after a success must not ask for the wallet once more.
  expect(calls().filter((call) => call === '/wallet')).toHaveLength(1);
});
