/** The routes of the ambassador workspace. */
import { Hono } from 'hono';
import type {
  AmbassadorEntry,
  AmbassadorFile,
  AmbassadorList,
  AmbassadorOptions,
  AmbassadorView,
} from '../../../site/records/ambassador-records.ts';
import { fold } from '../../../site/shows/shared/fold-text.ts';
import { personName, personOf } from '../../crew/crew-members.ts';
import { showsWith } from '../../production/productions.ts';
import { body, type Call, type Env, member, once, refuse, text } from '../../server/http.ts';
import { plainPicture } from '../../server/plain-picture.ts';
import { privateFileAnswer } from '../../server/private-files.ts';
import { mayMeet, runsShow } from '../../server/rights.ts';
import { audit } from '../../staff/audit.ts';
import { actOnApplication, requestAccess } from './applications.ts';
import { factsOf, fundsAdmission, isOfferedTo, isOn, type Offer, offerFor, offerHref, publishOffer } from './offers.ts';
import { entryView, offerView, submissionFor } from './views.ts';

/**
 * With 45 matches there are three pages, and the last one holds five items, from index 40.
 */
const pageLength = 20;

/** Which offers each view lists. */
const views: Record<AmbassadorView, (entry: AmbassadorEntry, isOffered: boolean) => unknown> = {
  // The entry's state is `cancelled` when the show is gone or disrupted, so such an offer leaves
  // this view even before its deadline.
  offers: ({ state, expired }, isOffered) => isOffered && state === 'published' && !expired,
  // The entry has `access: null` until there is something to show, so a request that is still
  // waiting does not appear here. Expiry plays no part: access outlives the deadline of the offer.
  access: ({ application }) => application?.access && application.state !== 'cancelled',
  // Nothing handed in yet counts as work still due, because an undefined status also differs from
  // `accepted`. Once the work is accepted, the entry moves to `history`.
  deliverables: ({ application }) => application?.state === 'accepted' && application.submission?.status !== 'accepted',
  // Denied and cancelled requests come here at once, accepted ones when their work is accepted,
  // and the others, such as a request that nobody answered, when the offer expires. Without an
  // application, an expired invitation is listed.
  history: ({ application, invitation, expired }) =>
    application
      ? ['denied', 'cancelled'].includes(application.state) ||
        (application.state === 'accepted' ? application.submission?.status === 'accepted' : expired)
      : invitation && expired,
  // `entryView` sets this key just for people who run the show. An empty array is truthy, so an
  // offer that nobody has asked for yet is listed too.
  review: ({ applications }) => applications,
};

/** An application. Refuses everybody but its member and those who run the show. */
const applicationAt = (call: Call) => {
  const { town } = call.var;
  const account = member(call);
  const application = town.ambassadorApplications.get(call.req.param('id') ?? '');
  // The cast hides that there is no offer when the application is unknown. The next check must
  // therefore test `application` before it reads `offer.show`.
  const offer = town.ambassadorOffers.get(application?.offer ?? '') as Offer;
  // An unknown id and somebody else's application get the same answer, so the caller cannot tell
  // which of the two it was.
  if (!application || (application.account !== account.id && !runsShow(town, account, offer.show)))
    return refuse(404, 'This request is not available to your account.');
  return { town, account, application, offer };
};

/**
 * Three routes share this. The two file routes pass their action in, and the general one takes it
 * from the body.
 */
const act = async (call: Call, action?: string): Promise<Response> => {
  const { town, account, application, offer } = applicationAt(call);
  const sent = await body(call);
  await once(town, account, sent.requestId, async () => {
    // The picture is converted before the application is touched, so an image that fails to
    // convert leaves no half-done change.
    const bytes = action === 'attachment' ? await plainPicture(sent.base64) : undefined;
    // `action` and `bytes` come after the spread on purpose: a body cannot replace the route's
    // action or pass in bytes that skipped `plainPicture`.
    actOnApplication(town, account, application, { ...sent, action: action ?? sent.action, bytes });
    // Steps that members take on their own application are not audited, only those that somebody
    // else takes on it.
    if (account.id === application.account) return;
    // This has to run after the action, since the text quotes the latest entry of the
    // application's history.
    audit(town, {
      actor: account,
      action: `benefit.ambassador_${sent.action}`,
      did: `recorded “${application.history.at(-1)?.action}” on the ambassador request of ${personName(town, application.account)}`,
      object: { id: application.id, name: offer.title, href: `${offerHref(offer)}?application=${application.id}` },
      reason: text(sent.reason),
    });
  });
  return call.json({ id: application.id });
};

export const routes = new Hono<Env>()
  .get('/workspace/ambassador', (call) => {
    const { town } = call.var;
    const account = member(call);
    const { q = '', show = '', ...query } = call.req.query();
    // The keys of `views` are the list of valid names. An unknown or absent view becomes `offers`.
    const view = (Object.keys(views) as AmbassadorView[]).find((name) => name === query.view) ?? 'offers';
    // Each offer stays paired with its entry until the view has judged both, since `isOfferedTo`
    // needs the offer itself. Open entries sort before expired ones, because false counts as 0 and
    // true as 1, and within each group the earlier deadline comes first.
    const found = [...town.ambassadorOffers.values()]
      .filter((offer) => !show || offer.show === show)
      .map((offer) => ({ offer, entry: entryView(town, account, offer) }))
      .filter(({ offer, entry }) => views[view](entry, isOfferedTo(offer, account.id)))
      .map(({ entry }) => entry)
      .filter(({ title, event }) => fold(`${title} ${event?.title ?? ''}`).includes(fold(q.trim())))
      .sort((one, other) => Number(one.expired) - Number(other.expired) || one.deadline.localeCompare(other.deadline));
    // Brings any input into range. With 45 matches, page 99 becomes 3, while `abc`, 0 and -4
    // become 1. With no matches the upper bound is 0, and the outer `Math.max` still gives page 1.
    const page = Math.max(1, Math.min(Math.floor(Number(query.page)) || 1, Math.ceil(found.length / pageLength)));
    return call.json({
      view,
      q,
      ...(show && { show }),
      page,
      total: found.length,
      hasMore: found.length > page * pageLength,
      items: found.slice((page - 1) * pageLength, page * pageLength),
      canManage: showsWith(town, account, 'manage').length > 0,
    } satisfies AmbassadorList);
  })
  .post('/workspace/ambassador', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const sent = await body(call);
    const { id } = await once(town, account, sent.requestId, () => publishOffer(town, account, sent));
    return call.json({ id });
  })
  .get('/workspace/ambassador/options', (call) => {
    const { town } = call.var;
    const account = member(call);
    const managed = showsWith(town, account, 'manage');
    // An account that manages no show stops here, which is why `canManage` can be a plain `true`
    // in the answer below.
    if (!managed.length) refuse(403, 'Only the people who produce a show can make ambassador offers.');
    const rewards = [...town.benefits.values()].filter((reward) => fundsAdmission(town, reward));
    // Shows that are not on are left out, so `shows` can be empty although the account manages
    // some. An account without a person record is dropped by the `?? []` inside `flatMap`.
    return call.json({
      shows: managed
        .filter((show) => isOn(town, show))
        .map((show) => ({
          id: show.id,
          title: show.title,
          date: show.date,
          publicEventId: show.id,
          facts: factsOf(show),
        })),
      rewards: rewards.map(({ id, definition: { name, allocation, eventIds } }) => ({
        id,
        name,
        allocation,
        eventIds,
      })),
      people: [...town.accounts.values()]
        .filter((other) => mayMeet(town, account, other))
        .flatMap(({ id }) => personOf(town, id) ?? [])
        .sort((one, other) => one.name.localeCompare(other.name)),
      canManage: true,
    } satisfies AmbassadorOptions);
  })
  .get('/workspace/ambassador/offer/:id', (call) => {
    const { town } = call.var;
    const account = member(call);
    return call.json(offerView(town, account, offerFor(town, account, call.req.param('id'))));
  })
  .post('/workspace/ambassador/offer/:id', async (call) => {
    const { town } = call.var;
    const account = member(call);
    // The offer is looked up for this account before the body is read, and `requestAccess` gets
    // that offer, not an id that the body names.
    const offer = offerFor(town, account, call.req.param('id'));
    const sent = await body(call);
    const { id } = await once(town, account, sent.requestId, () => requestAccess(town, account, offer, sent));
    return call.json({ id });
  })
  .post('/workspace/ambassador/application/:id', (call) => act(call))
  .post('/workspace/ambassador/application/:id/attachment', (call) => act(call, 'attachment'))
  .post('/workspace/ambassador/application/:id/remove_file', (call) => act(call, 'remove_file'))
  .get('/workspace/ambassador/application/:id/file/:file', async (call) => {
    const { town, account, application } = applicationAt(call);
    // Searching what `submissionFor` returns, not the stored submission, keeps a draft's files and
    // unsent images from a reviewer who knows their ids.
    const file = submissionFor(account, application)?.files.find(({ id }) => id === call.req.param('file'));
    return call.json((await privateFileAnswer(town, file?.id ?? '')) satisfies AmbassadorFile);
  });
