/** Moderation has had a busy month: a review at every stage, and enough older ones for a second page. */
import type { TargetType } from '../../../site/records/moderation-records.ts';
import type { Account } from '../../account/people.ts';
import { addPost } from '../../posts/posts.ts';
import { samplePicture } from '../../posts/sample-media.ts';
import { addPeople, everywhere, open, sampleId } from '../../sample/sample-people.ts';
import { createClock, hour } from '../../server/clock.ts';
import type { Town } from '../../server/town.ts';
import { audit } from '../audit.ts';
import { openCase } from '../cases.ts';
import { appeal } from './appeals.ts';
import { beginReview, planChange } from './changes.ts';
import { reviewVersion } from './reviews.ts';

/**
 * The optional fields decide how far a sample gets: with none of them it is a review that was
 * opened and not taken by anyone.
 */
interface Sample {
  id: string;
  type: TargetType;
  target: string;
  daysAgo: number;
  /** Who reported it, under which category and in what words. */
  report?: [username: string, category: string, words: string];
  /** The reviewer. */
  by?: string;
  assessed?: [severity: string, urgency: string];
  decided?: [decision: string, policy: string, message: string];
  /**
   * Counted from the present, not from daysAgo: 12 on a review of 2 days ago gives a date 12 days
   * ahead.
   */
  reviewInDays?: number;
  appealed?: string;
}

const review = (present: Town, { id, type, target, daysAgo, report, by, assessed, decided, ...more }: Sample): void => {
  // The copy is shallow: it has a clock of its own, but its maps are those of the real town, so
  // records land there with past dates.
  const town = { ...present, clock: createClock() };
  town.clock.set(present.clock.now() - daysAgo * 24 * hour);
  // Notices about old decisions would be stale news, so they go to a store that is thrown away.
  if (daysAgo > 7) town.notices = new Map();
  // Without a reviewer, this default account opens the review and does nothing more.
  const actor = town.accounts.get(sampleId(by ?? 'sol')) as Account;
  // These words must agree with reportedAs in targets.ts, or targetsFor would not see the target
  // as reported.
  const targetType = { post: 'post', media: 'photo', account: 'profile' }[type];
  const source =
    report &&
    openCase(town, {
      account: sampleId(report[0]),
      category: 'report',
      subject: `Reported ${targetType}: ${report[1]}`,
      body: report[2],
      report: { targetType, targetId: target, category: report[1] },
    });
  const opened = beginReview(town, actor, { id, type, target }, 'This needs a second look.', source);
  // The version is read again for each change, since a change can raise it, as recordDecision does
  // by 1. The plan is applied before its audit entry is written.
  const change = (sent: Record<string, unknown>) => {
    const plan = planChange(town, opened, actor, { ...sent, version: reviewVersion(town, opened) });
    plan.apply();
    audit(town, { ...plan.audit, actor });
  };
  // The transfer comes before the decision because mayDecide accepts nobody but the owner of a
  // review.
  if (by) change({ intent: 'transfer', owner: actor.id, reason: 'I have time for this one today.' });
  if (assessed) change({ intent: 'triage', severity: assessed[0], urgency: assessed[1], reason: 'Read it twice.' });
  if (decided) {
    const [decision, policy, message] = decided;
    // Taken from the present clock, as the one in the copy is set back by daysAgo.
    const reviewAt = more.reviewInDays ? present.clock.stamp(more.reviewInDays * 24 * hour) : '';
    change({ intent: 'decision', decision, policy, message, reviewAt, reason: 'Checked against the house rules.' });
  }
  // Comes last, since an appeal needs a decision to object to.
  if (more.appealed) appeal(town, opened, more.appealed);
};

/**
 * Eleven offers for each of two accounts make 22 decided reviews, more than the 20 that a page of
 * the queue holds.
 */
const offers = 'cables pedals tapes posters strings stands cases tickets patches zines amps'.split(' ');

export const seed = (town: Town): void => {
  // The new moderator has to exist before the samples run, because review looks up its actor by
  // id.
  addPeople(town, {
    'vera.m': {
      name: 'Vera Molnar',
      about: 'Second moderator: hears appeals',
      permissions: everywhere('moderation'),
      page: open,
    },
  });
  // This post and this account are blocked again by the decisions below, so that they have a review.
  Object.assign(town.posts.get('post-hidden') ?? {}, { hidden: false });
  // If the account is missing, the assignment goes to a throwaway object and nothing happens.
  Object.assign(town.accounts.get(sampleId('danab')) ?? {}, { entry: 'accepted' });
  // Stored before the samples run, because one of them has this picture as its target.
  samplePicture(town, {
    id: 'photo-backstage',
    account: sampleId('lou.b'),
    shot: 'hands',
    caption: 'Backstage, through the curtain',
  });

  const older = ['ada', 'bo'].flatMap((first, turn) =>
    offers.map((thing, place): Sample => {
      // Runs from 60 days for the first offer down to 18 for the last (60 - 2 × 21). All are above
      // 7, so review discards their notices.
      const daysAgo = 60 - 2 * (turn * offers.length + place);
      // The post is dated a day before its review: 61 days ago for a review of 60 days ago.
      const at = town.clock.now() - (daysAgo + 1) * 24 * hour;
      const body = `Cheap ${thing}, best prices in town, write to me now.`;
      const { id } = addPost(town, { account: sampleId(`${first}.nash`), body, at });
      const message = 'Repeated offers crowd out the scene. This one is hidden.';
      return {
        id: `review-${first}-${thing}`,
        type: 'post',
        target: id,
        daysAgo,
        by: turn ? 'vera.m' : 'gus.m',
        decided: ['hide', 'No repeated offers', message],
      };
    }),
  );
  // Listed from the oldest to the newest, so that the maps, which keep the order of insertion, end
  // with the latest. Code such as recordDecision relies on the newest being last.
  const samples: Sample[] = [
    ...older,
    {
      id: 'review-door-code',
      type: 'post',
      target: 'post-hidden',
      daysAgo: 4,
      report: ['dev.p', 'safety', 'This gives away the code of the practice rooms. People keep their gear there.'],
      by: 'gus.m',
      assessed: ['moderate', 'high'],
      decided: ['hide', 'Keep other people’s doors closed', 'Your post gave away a door code, so it is hidden.'],
      appealed: 'I never wrote the code itself, it was a joke.\nNobody can get in with that post.',
    },
    {
      id: 'review-backstage',
      type: 'media',
      target: 'photo-backstage',
      daysAgo: 3,
      report: ['marisol', 'harassment', 'Taken through the curtain while we were changing. Nobody asked us.'],
      by: 'gus.m',
      assessed: ['high', 'urgent'],
    },
    {
      id: 'decision-1',
      type: 'account',
      target: sampleId('danab'),
      daysAgo: 2,
      by: 'vera.m',
      decided: [
        'restrict',
        'Be kind in replies',
        'Your account is paused after three unkind replies in one evening. You can write to us about it.',
      ],
      reviewInDays: 12,
    },
    { id: 'review-tickets', type: 'account', target: sampleId('lou.b'), daysAgo: 1 },
  ];
  for (const sample of samples) review(town, sample);
};
