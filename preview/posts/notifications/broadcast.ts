/** An administrator's message to many, sent only to the audience that its preview counted. */
import { Hono } from 'hono';
import type { BroadcastPreview } from '../../../site/records/notification-records.ts';
import { type Account, isHere } from '../../account/people.ts';
import { body, checkRevision, digest, type Env, keyOf, once, oneOf, refuse, text } from '../../server/http.ts';
import { administrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { comingShows } from '../../shows/listings.ts';
import { audit } from '../../staff/audit.ts';
import { tell } from '../notices.ts';
import { categories, isMuted, settingsOf } from './alerts.ts';
import { takesMail } from './notice-mail.ts';

/**
 * One permission for the show is enough, whichever it is.
 */
const worksOn = ({ permissions }: Account, show: string): boolean =>
  permissions.some(({ event_id }) => event_id === show);

/**
 * Checks a request and works out its audience without sending anything. Preview and send both go
 * through here, so the same request gives the same revision as long as the audience stays the
 * same.
 */
const planOf = (town: Town, sender: Account, sent: Record<string, unknown>) => {
  const category = oneOf(['briefs', 'support', 'digest'], sent.category, 'Choose a reason category.');
  const channel = oneOf(['inApp', 'email'], sent.channel, 'Choose a channel.');
  const message = text(sent.body, 1000) || refuse(400, 'Write the message.');
  const reason = text(sent.reason, 500) || refuse(400, 'Say why this audience needs it.');
  const eventId = text(sent.eventId);
  const show = comingShows(town).find(({ id }) => id === eventId);
  // An id that matches no coming show must stop here. Otherwise `show` would be undefined, as for
  // a broadcast without a show, and the message would go to all accepted members.
  if (eventId && !show) refuse(404, 'Updates about this show can no longer be sent.');
  const about = { category, ...(show && { show: show.id }) };

  // Without a show everybody belongs. With one, saving it, going to it or holding a permission for
  // it each suffices.
  const belongs = (account: Account): boolean => {
    const key = keyOf(account.id, eventId);
    return !show || town.saves.has(key) || town.plans.get(key)?.going === true || worksOn(account, show.id);
  };
  // Mail has its own test in `takesMail`. In the app, only a category that is off or a muted show
  // leaves a member out; one who chose a digest still counts.
  const listens = ({ id: account }: Account): boolean => {
    if (channel === 'email') return takesMail(town, { account, ...about });
    const settings = settingsOf(town, account);
    return settings.categories[category].inApp !== 'off' && !isMuted(settings, about);
  };
  // The sender is left out of the count because `tell` drops notices that members cause
  // themselves.
  const audience = [...town.accounts.values()].filter((other) => isHere(other) && other !== sender && belongs(other));
  const included = audience.filter(listens);
  // Holds the ids and not just their number. If one of three members drops out and another joins,
  // the estimate is still 3 but the revision differs, so the sender has to preview again.
  const signed = [sender.id, category, channel, eventId, message, reason, included.map(({ id }) => id)];
  const preview: BroadcastPreview = {
    estimate: included.length,
    excluded: audience.length - included.length,
    includedBecause: `${show ? `Members who saved ${show.title}, are going or hold access to it` : 'Accepted members'}, except those who ${channel === 'email' ? 'did not opt in to this email' : 'turned these alerts off'}${show ? ' or muted the show' : ''}.`,
    channel: channel === 'email' ? 'Opted-in email' : 'In app',
    category: categories[category][0],
    reason,
    body: message,
    privacy:
      channel === 'email'
        ? 'Each email only says that an update is waiting. The message stays in the inbox, and nobody sees who else got it.'
        : 'Each member gets their own copy. Nobody sees who else got it.',
    revision: digest(signed),
  };
  return { preview, included, about, inAppOnly: channel === 'inApp' };
};

export const routes = new Hono<Env>()
  .post('/notifications/broadcast/preview', async (call) =>
    call.json(planOf(call.var.town, administrator(call), await body(call)).preview),
  )
  .post('/notifications/broadcast/send', async (call) => {
    const { town } = call.var;
    const sender = administrator(call);
    const sent = await body(call);
    // The callback has no `await`: the audience that is checked against the revision is the one
    // that the loop below sends to.
    const answer = await once(town, sender, sent.requestId, () => {
      if (sent.confirmed !== true) refuse(400, 'Preview the audience and confirm first.');
      const { preview, included, about, inAppOnly } = planOf(town, sender, sent);
      checkRevision(sent.revision, preview.revision, 'The audience or the message changed. Preview it again.');
      // A preview may show an estimate of 0, but sending to nobody is refused before anything is
      // audited.
      if (!included.length) refuse(400, 'Nobody would get this broadcast. Choose another audience or channel.');
      // Members with a permission for the show get the notice in their Work area, others under
      // Community. The category in `about` keeps `tell` from choosing one by kind. A broadcast by
      // e-mail also puts the notice in the inbox, since `inAppOnly` only holds back the mail.
      for (const account of included)
        tell(town, {
          account: account.id,
          kind: about.show && worksOn(account, about.show) ? 'work' : 'notification',
          text: preview.body,
          href: about.show ? `#/event/${encodeURIComponent(about.show)}` : '#/notifications',
          note: `Why u got this: ${preview.reason}`,
          actor: sender.id,
          urgent: about.category === 'briefs',
          inAppOnly,
          ...about,
        });
      const members = `${included.length} ${included.length === 1 ? 'member' : 'members'}`;
      // Written once for the whole broadcast, after the loop. Without a show, the object is
      // recorded as `members`.
      audit(town, {
        actor: sender,
        action: 'notifications.broadcast',
        did: `sent a broadcast to ${members}`,
        object: { id: about.show ?? 'members' },
        reason: preview.reason,
      });
      return { message: `Broadcast sent to ${members}.` };
    });
    return call.json(answer);
  });
