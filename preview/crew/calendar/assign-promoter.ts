/** Gives a show to a promoter, who leads it from then on. */

import { Hono } from 'hono';
import { path } from '../../../site/kit/answers.ts';
import { nightInZone } from '../../../site/kit/time/scene-clock.ts';
import type { AssignedPromoter, PromoterAssignment } from '../../../site/records/calendar-records.ts';
import { tell } from '../../posts/notices.ts';
import { changeProduction, type ShowAtWork, workOn } from '../../production/productions.ts';
import { assignPractice } from '../../production/tasks/practice.ts';
import { isOpenWork, tasksOn } from '../../production/tasks/tasks.ts';
import { body, type Env, once, refuse, text } from '../../server/http.ts';
import { runsShow } from '../../server/rights.ts';
import { audit } from '../../staff/audit.ts';
import { isOff } from '../../staffing/shifts/shifts.ts';
import { personName } from '../crew-members.ts';
import { endProducing } from '../end-producing.ts';
import { checkListedRevision, promotersOf } from './projects.ts';

/**
 * Every change of a show's lead goes through here. A co-promoter who becomes the lead leaves the team, and returns to it
 * when somebody else leads. Any other former lead loses the show. Both leads are notified.
 */
export const changeLead = ({ town, account: actor, show, production }: ShowAtWork, lead: string, reason = ''): void => {
  const before = production.lead;
  // Choosing the present lead again leaves no audit entry and sends no notice.
  if (lead === before) return;
  // An empty `lead` is allowed and means that nobody leads the show.
  const name = lead ? personName(town, lead) : 'nobody';
  const href = path`#/work/show/${show.id}`;
  const { promoted, team, assigners } = production;
  // `promoted` remembers a lead who was lifted out of the team. That person goes back only while
  // still listed as a promoter.
  const returns = promoted?.lead === before && promotersOf(town).some(({ id }) => id === before);
  const others = (people: string[]) => people.filter((id) => id !== lead);
  // Take a team of A and B where A may assign. Making A the lead leaves the team as B and stores
  // `{ lead: A, assigns: true }`. When C from outside takes over, A rejoins the team and the
  // assigners, and `promoted` is cleared.
  changeProduction(town, show.id, actor.id, `Show assigned to ${name}`, {
    lead,
    team: others(returns ? [...team, before] : team),
    assigners: others(returns && promoted.assigns ? [...assigners, before] : assigners),
    promoted: team.includes(lead) ? { lead, assigns: assigners.includes(lead) } : undefined,
  });
  audit(town, {
    actor,
    action: 'production.lead',
    did: `assigned ${show.title} to ${name}`,
    object: { id: `event:${show.id}`, name: show.title, href },
    reason,
  });
  const news = { kind: 'work', actor: actor.id, show: show.id } as const;
  // Practice moves along with the show. Other work stays with the former lead, who has taken it on.
  const left = tasksOn(town, show.id).filter(
    (task) => before && task.assignee === before && isOpenWork(task) && !task.optionalPhase,
  );
  const note = left.length
    ? `${personName(town, before)} still has: ${left.map(({ title }) => title).join(', ')}.`
    : '';
  // An empty `note` spreads to nothing, so the notice then has no `note` field.
  if (lead) tell(town, { ...news, account: lead, text: `You now lead ${show.title}.`, href, ...(note && { note }) });
  const former = town.accounts.get(before);
  if (!former) return;
  // This must follow `changeProduction`: a former lead who has just returned to the team may still
  // run the show and should not be cut off.
  if (!runsShow(town, former, show.id)) endProducing(town, before, show.id, 'You no longer lead this show.');
  tell(town, {
    ...news,
    account: before,
    text: lead ? `${name} now leads ${show.title}.` : `You no longer lead ${show.title}.`,
    href: '#/work/shows',
  });
};

export const routes = new Hono<Env>().post('/workspace/shows/:id/assign-promoter', async (call) => {
  const sent = await body<PromoterAssignment>(call);
  const work = workOn(call, 'global');
  const { town, account, show, production } = work;
  const assign = (): AssignedPromoter => {
    checkListedRevision(production, sent.revision);
    // The comparison is strict, so a show dated on the current night can still be assigned.
    if (isOff(town, show.id) || production.contentStage === 'cancelled' || show.date < nightInZone(town.clock.now()))
      refuse(409, 'A show that is past or cancelled cannot be assigned.');
    // The sent id has to be on the promoters' list, and it is checked before anything changes.
    const promoter = text(sent.promoter);
    if (!promotersOf(town).some(({ id }) => id === promoter)) refuse(400, 'Choose a promoter from the list.');
    // Read before `changeLead` replaces the lead, because `assignPractice` needs to know who held
    // the show until now.
    const former = production.lead;
    changeLead(work, promoter);
    return assignPractice(town, account.id, show.id, former, Boolean(sent.guided));
  };
  return call.json(await once(town, account, sent.requestId, assign));
});
