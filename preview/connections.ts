/** Following people and pages, and answering requests. */
import { Hono } from 'hono';
import { body, type Desk, member, refuse } from './desk.ts';
import { followRecord, follows, startFollowing, stopFollowing } from './follow-graph.ts';
import { tell } from './notices.ts';
import { isBlocked } from './rights.ts';

const followed = ['profile', 'artist', 'venue', 'promoter', 'partner'];

export const connections = new Hono<Desk>()
  .get('/follows', (call) => call.json(followRecord(call.var.town, member(call).id)))
  .post('/follow', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const { type, id, following } = await body<{ type: string; id: string; following: boolean }>(call);
    if (!followed.includes(String(type)) || !id) return refuse(400, 'Choose what to follow.');
    // A follow is kept under the follower's id, ">", and this target, as in "a1>profile:b2". The
    // other routes here build the same key, so its form cannot change in one place alone.
    const target = `${type}:${id}`;
    // Stopping needs no checks. Pages are followed at once, while a person has to pass the checks
    // below. A profile that is followed already skips them, so nobody is notified twice.
    if (!following) stopFollowing(town, account.id, target);
    else if (type !== 'profile') startFollowing(town, account.id, target);
    else if (!follows(town, account.id, target)) {
      const other = town.accounts.get(id);
      const privacy = town.profiles.get(id)?.privacy;
      // One answer covers an unknown id, oneself, a block and a ghost profile, so it does not tell
      // which of them applies.
      if (!other || other.id === account.id || isBlocked(town, account.id, id) || privacy === 'ghost')
        return refuse(403, 'This account cannot be followed.');
      // For a private profile the last argument is true, and the follow waits as a request until
      // its owner answers.
      startFollowing(town, account.id, target, privacy === 'private');
      const asks = privacy === 'private' ? 'asks to follow you' : 'follows you now';
      tell(town, {
        account: id,
        kind: 'notification',
        text: `@${account.username} ${asks}.`,
        href: `#/profile/${account.username}`,
      });
    }
    // Read back from the town, so the button shows what was really stored: following, or only
    // requested.
    return call.json({
      following: follows(town, account.id, target),
      requested: Boolean(town.follows.get(`${account.id}>${target}`)?.requested),
    });
  })
  .post('/follow-requests', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const { requesterId = '', decision } = await body<{ requesterId: string; decision: string }>(call);
    const target = `profile:${account.id}`;
    // The key is built with the signed-in member as the target, so members can answer only the
    // requests made to themselves.
    const request = town.follows.get(`${requesterId}>${target}`);
    // An approved request is no longer `requested`, so approving it twice gets 404 and sends no
    // second notice.
    if (!request?.requested) return refuse(404, 'This request is no longer open.');
    // Without the last argument the request becomes a full follow. Any other decision counts as a
    // refusal, and the person who asked is not notified.
    if (decision === 'approve') {
      startFollowing(town, requesterId, target);
      tell(town, {
        account: requesterId,
        kind: 'notification',
        text: `@${account.username} accepted your follow request.`,
        href: `#/profile/${account.username}`,
      });
    } else stopFollowing(town, requesterId, target);
    return call.json({});
  })
  .post('/remove-follower', async (call) => {
    const account = member(call);
    const { userId = '' } = await body<{ userId: string }>(call);
    // The sides are swapped here: the other person is the follower, and the signed-in member is
    // the one followed.
    stopFollowing(call.var.town, userId, `profile:${account.id}`);
    return call.json({});
  });
