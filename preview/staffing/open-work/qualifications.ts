/** Reading and recording the checks of somebody's skills. */
import { Hono } from 'hono';
import { httpsAddress } from '../../../site/kit/outside-link.ts';
import { validDay } from '../../../site/kit/time/show-days.ts';
import type { QualificationList } from '../../../site/records/open-work-records.ts';
import type { Account } from '../../account/people.ts';
import { personOf } from '../../crew/crew-members.ts';
import { tell } from '../../posts/notices.ts';
import { body, checkRevision, type Env, keyOf, member, oneOf, refuse, text, zoneFrom } from '../../server/http.ts';
import { holds } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { skills } from '../skills.ts';

/**
 * Either right is enough. The same test decides who may read other members' records, who may
 * record a check, and who can search beyond the crew in the options for open work.
 */
export const verifiesSkills = (account: Account): boolean =>
  holds(account, 'staffing_manager') || holds(account, 'operations_lead');

/**
 * An empty date is allowed and stays an empty string, which stands for no limit given.
 */
const dayFrom = (sent: unknown): string => {
  const day = text(sent, 10);
  return !day || validDay(day) ? day : refuse(400, 'Enter dates as year, month and day.');
};

/** The caller must check that `by` may verify skills. */
export const recordCheck = (town: Town, by: string, sent: Record<string, unknown>): void => {
  const owner = personOf(town, text(sent.owner))?.id ?? refuse(404, 'This member is no longer here.');
  // Applies to everybody, including those who may verify others.
  if (owner === by) refuse(403, 'Somebody else must verify your own skills.');
  const skill = oneOf(Object.keys(skills), sent.skill, 'Choose a skill.');
  const state = oneOf(['verified', 'revoked'], sent.status, 'Choose the result.');
  // There is one record per member and skill. The first check must send revision 0, and the next
  // one the revision that is stored, so two people who verify at the same time cannot overwrite
  // each other unnoticed.
  const before = town.qualifications.get(keyOf(owner, skill));
  checkRevision(sent.revision, before?.revision ?? 0, 'This verification was changed since u opened it.');
  const validFrom = dayFrom(sent.validFrom);
  const expires = dayFrom(sent.expires);
  // Days are compared as text, so an empty `validFrom` comes before any date and an expiry alone
  // is accepted. Expiring on the first valid day is accepted too.
  if (expires && expires < validFrom) refuse(400, 'A verification cannot expire before it is valid.');
  const evidenceLink = text(sent.evidenceLink, 2000);
  if (evidenceLink && !httpsAddress(evidenceLink)) refuse(400, 'The evidence link must begin with https://.');
  const reason = text(sent.reason, 2000) || refuse(400, 'Say what u checked, or why verification is revoked.');
  const at = town.clock.stamp();
  // Replaces the whole record, but carries the history over and adds this result to it. `state`
  // and `reason` at the top are therefore those of the latest entry.
  town.qualifications.set(keyOf(owner, skill), {
    id: before?.id ?? crypto.randomUUID(),
    owner,
    state,
    revision: (before?.revision ?? 0) + 1,
    data: {
      skill,
      validFrom,
      expires,
      reason,
      evidenceLink,
      verifiedAt: at,
      timeZone: zoneFrom(sent.timeZone),
      history: [...(before?.data.history ?? []), { state, reason, at }],
    },
  });
  const news = `Qualification ${state}: ${skills[skill]}`;
  tell(town, { account: owner, actor: by, kind: 'work', text: news, href: '#/work/qualifications' });
};

export const routes = new Hono<Env>()
  .get('/workspace/qualifications', (call) => {
    const { town } = call.var;
    const viewer = member(call);
    // An empty `member` parameter means the viewer's own records, just like a missing one.
    const id = call.req.query('member') || viewer.id;
    const canVerify = verifiesSkills(viewer);
    // Comes before the lookup, so a viewer without the right gets the same answer whether or not
    // the member exists.
    if (id !== viewer.id && !canVerify) refuse(403, 'Only staffing staff see the records of others.');
    const owner = personOf(town, id) ?? refuse(404, 'This member is no longer here.');
    const items = [...town.qualifications.values()].filter((item) => item.owner === id);
    return call.json({ owner, own: id === viewer.id, items, skills, canVerify } satisfies QualificationList);
  })
  .post('/workspace/qualifications', async (call) => {
    const viewer = member(call);
    // `recordCheck` does not test this right itself, so it has to be settled here.
    if (!verifiesSkills(viewer)) refuse(403, 'Only staffing staff verify skills.');
    recordCheck(call.var.town, viewer.id, await body(call));
    return call.json({ ok: true });
  });
