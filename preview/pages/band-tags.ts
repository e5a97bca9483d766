/** Posts and photos in which a band is tagged, for its members. */
import { Hono } from 'hono';
import { plainText } from '../../site/kit/widgets/rich-text.ts';
import type { BandTags } from '../../site/records/show-repost-records.ts';
import type { Account } from '../account/people.ts';
import { publicPhotos } from '../posts/album.ts';
import { livePosts } from '../posts/posts.ts';
import { body, type Call, type Env, keyOf, member, refuse, texts } from '../server/http.ts';
import { pageRights } from '../server/rights.ts';
import type { Town } from '../server/town.ts';

/**
 * Only what was seen is stored. The tags themselves are worked out anew at each request, so a tag
 * counts as unread until its key is in this set.
 */
export const stores = () => ({
  /** The member and tag of every tag that was seen. */
  seenTags: new Set<string>(),
});

/**
 * Lists what this viewer may see now, so a tag disappears when its photo or post is no longer
 * shown to them, without any cleaning up.
 */
const tagsOf = (town: Town, viewer: Account, band: string): BandTags['items'] => {
  // The id joins band, type and target, so a photo and a post with the same id stay apart. A photo
  // without a known time gets 0, the start of 1970, and sorts last.
  const tag = (type: 'photo' | 'post', targetId: string, title: string, at = 0) => {
    const id = `${band}:${type}:${targetId}`;
    const href = `#/${type}/${encodeURIComponent(targetId)}`;
    const unread = !town.seenTags.has(keyOf(viewer.id, id));
    return { id, type, targetId, href, title, unread, created: new Date(at).toISOString() };
  };
  const photos = publicPhotos(town, viewer)
    .filter(({ bandId }) => bandId === band)
    .map((photo) => ({ ...tag('photo', photo.id, photo.caption || photo.alt, town.media.get(photo.id)?.at), photo }));
  // Posts that the band published itself are left out, since they are no news to its members.
  const posts = livePosts(town, viewer)
    .filter(({ bandId, publisher }) => bandId === band && publisher !== `artist:${band}`)
    .map(({ id, body, at }) => tag('post', id, plainText(body).slice(0, 120) || 'A post with a photo', at));
  // The ISO strings all have the same UTC form, so comparing them as text puts them in order of
  // time, newest first.
  return [...photos, ...posts].sort((one, other) => other.created.localeCompare(one.created));
};

/**
 * Both routes go through this check, so marking tags as seen needs the same rights as reading
 * them.
 */
const tagsFor = (call: Call): BandTags['items'] => {
  const { town } = call.var;
  const viewer = member(call);
  const band = call.req.param('id') ?? '';
  const rights = pageRights(town, viewer, `artist:${band}`);
  return rights.member || rights.manage
    ? tagsOf(town, viewer, band)
    : refuse(403, 'Tagged posts are for the band’s own people.');
};

export const routes = new Hono<Env>()
  .get('/bands/:id/tag-notifications', (call) => {
    const items = tagsFor(call);
    return call.json({ count: items.filter(({ unread }) => unread).length, items } satisfies BandTags);
  })
  .post('/bands/:id/tag-notifications/seen', async (call) => {
    const ids = texts((await body(call)).ids);
    // Goes through the tags the member really has and picks the sent ids from those, so an unknown
    // id is ignored and never stored.
    for (const { id } of tagsFor(call)) if (ids.includes(id)) call.var.town.seenTags.add(keyOf(member(call).id, id));
    return call.json({});
  });
