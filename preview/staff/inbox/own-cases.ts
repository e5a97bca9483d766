/** A member's own cases. Restricted and waiting members can read and answer theirs too. */
import { Hono } from 'hono';
import { path } from '../../../site/kit/answers.ts';
import type { OwnCaseList } from '../../../site/records/case-records.ts';
import { isOpenCase } from '../../../site/staff/shared/case-vocabulary.ts';
import type { Account } from '../../account/people.ts';
import { tell } from '../../posts/notices.ts';
import { body, type Call, type Env, emailFrom, once, ownedBy, refuse, signedIn, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { changeCase, evidenceLinksFrom, markSeen, type StoredCase } from '../cases.ts';
import { oldestFirst, pageFrom } from '../paging.ts';
import { addEvidence, checkVersion, evidenceFile, writeResponse } from './both-sides.ts';
import { caseCard, ownCase, takesReplies } from './case-views.ts';

/**
 * Finds the case in the path for the signed-in member. An unknown id and a case of somebody else
 * get the same 404, so the answer does not reveal which ids exist. The `:id` routes below all go
 * through here before they touch a case.
 */
const opened = (call: Call): [StoredCase, Account] => {
  const account = signedIn(call);
  const held = call.var.town.cases.get(call.req.param('id') ?? '');
  return held?.account === account.id ? [held, account] : refuse(404, 'This private case is not available.');
};

/**
 * Everything that can refuse the words, the links or the state of the case comes before the first
 * write, so a refused reply leaves the case unchanged.
 */
const reply = (town: Town, held: StoredCase, account: Account, sent: Record<string, unknown>): void => {
  if (held.mergedInto) refuse(400, 'This case is handled together with another one. Send a new request instead.');
  if (!takesReplies(held)) refuse(400, 'This is decided. Send a new request instead.');
  const words = text(sent.body, 4000) || refuse(400, 'Write your reply.');
  const links = evidenceLinksFrom(sent.links);
  // Decided before the state moves to `waiting_staff` below, because the record has to tell a
  // reply to an open case from one that reopens it.
  const action = isOpenCase(held) ? 'member_reply' : 'member_reopened';
  held.messages.push({ side: 'member', at: town.clock.stamp(), body: words, ...(links.length > 0 && { links }) });
  // A case that is still `new` stays so, and a reply does not make it look as if the staff had
  // already begun.
  if (held.state !== 'new') held.state = 'waiting_staff';
  delete held.outcome;
  changeCase(town, held, { action, actor: account.id });
  // Without an owner there is nobody to notify, but the reply is recorded all the same.
  if (!held.owner) return;
  const news = {
    text: 'A member replied in one of your cases.',
    href: held.moderationHref ?? path`#/admin/inbox/${held.id}`,
  };
  tell(town, { account: held.owner, actor: account.id, kind: 'notification', category: 'support', ...news });
};

/**
 * Gives 1 or 0, so that two cases can be subtracted in a sort.
 */
const waitsForMember = ({ state }: StoredCase): number => Number(state === 'waiting_member');

export const routes = new Hono<Env>()
  .get('/entry/cases', (call) => {
    const { town } = call.var;
    const account = signedIn(call);
    // Newest first, then the cases that wait for the member on top. The last sort is stable and
    // keeps the order within both groups: with cases from Monday, Tuesday and Wednesday, of which
    // Monday's is waiting, the list reads Monday, Wednesday, Tuesday.
    const all = ownedBy(town.cases, account.id)
      .sort(oldestFirst)
      .reverse()
      .sort((one, other) => waitsForMember(other) - waitsForMember(one));
    const { items, ...paging } = pageFrom(call, all, 10);
    return call.json({
      ...paging,
      items: items.map((held) => caseCard(town, held, account)),
      total: all.length,
      unfilteredTotal: all.length,
      notice: 'What u sent to K.X, and what came of it. Nothing here is public.',
      canCreate: true,
    } satisfies OwnCaseList);
  })
  .get('/entry/cases/:id', (call) => call.json(ownCase(call.var.town, ...opened(call))))
  .post('/entry/cases/:id', async (call) => {
    const { town } = call.var;
    const [held, account] = opened(call);
    const sent = await body(call);
    // Marking as seen needs no version from the page, unlike the reply and the change of contact
    // below.
    if (sent.action === 'seen') markSeen(held, account.id);
    else
      await once(town, account, sent.requestId, () => {
        checkVersion(held, account, sent.version);
        if (sent.action === 'reply') return reply(town, held, account, sent);
        if (sent.action !== 'contact') refuse(400, 'There is no such action.');
        // An empty contact is stored without passing through `emailFrom`, so a member can take the
        // address back. Anything else has to get through that check.
        held.contact = text(sent.contact) && emailFrom(sent.contact);
        changeCase(town, held, { action: 'contact_changed', actor: account.id });
      });
    return call.json(writeResponse(town, held, account));
  })
  .post('/entry/cases/:id/files', async (call) => call.json(await addEvidence(call, ...opened(call))))
  .get('/entry/cases/:id/files/:file', (call) => call.json(evidenceFile(...opened(call), call.req.param('file'))));
