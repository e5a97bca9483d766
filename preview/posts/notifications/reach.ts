/** What a notice is about, as far as its reader may still know. */
import type { MuteTarget } from '../../../site/records/notification-records.ts';
import { pageCard } from '../../pages/teams.ts';
import { keyOf } from '../../server/http.ts';
import { mayMeet, opensShow } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import type { Notice } from '../notices.ts';
import { readsPost } from '../posts.ts';

/** Why the reader can no longer open what a notice leads to; nothing while they can. */
export const whyEnded = (town: Town, notice: Notice): string | undefined => {
  const { account, ended, href } = notice;
  if (ended && !town.memberships.has(keyOf(account, ended.page ?? ''))) return ended.why;
  const reader = town.accounts.get(account);
  if (href.startsWith('#/post/')) {
    const post = town.posts.get(href.slice('#/post/'.length));
    if (!post || !readsPost(town, reader, post)) return 'This post is no longer available.';
  }
  if (notice.show && href.startsWith('#/event/')) {
    const show = town.shows.get(notice.show);
    // The address of a merged show still works: it leads to the show that replaced it.
    if (!show || !(show.mergedInto || opensShow(town, reader, show))) return 'This show is no longer listed.';
  }
  if (notice.source?.startsWith('profile:') && href.startsWith('#/profile/')) {
    const person = town.accounts.get(notice.source.slice('profile:'.length));
    if (!person || !mayMeet(town, reader, person)) return 'This page is no longer available.';
  }
  return undefined;
};

export const muteTarget = (town: Town, key: string): MuteTarget => {
  const [kind = '', ...rest] = key.split(':');
  const id = rest.join(':');
  const labels: Record<string, string | undefined> = {
    event: town.shows.get(id)?.title,
    profile: town.profiles.get(id)?.display_name,
  };
  return { key, label: labels[kind] ?? pageCard(town, key)?.name ?? 'Unavailable item' };
};
