/** The co-promoters of a show. Its lead and the operations leads add and remove them. */
import { Hono } from 'hono';
import { path } from '../../site/kit/answers.ts';
import type { PromoterTeam } from '../../site/records/desk-records.ts';
import { endAccess, tell } from '../posts/notices.ts';
import { changeProduction, checkProduction, producersOf, type ShowAtWork, workOn } from '../production/productions.ts';
import { body, type Env, oneOf, refuse, text } from '../server/http.ts';
import { crewPeople, personName, personOf } from './crew-members.ts';

export const managesTeam = ({ account, production, rights }: ShowAtWork): boolean =>
  rights.global || production.lead === account.id;

const choicesFor = ({ town, show }: ShowAtWork) => {
  const taken = producersOf(town, show.id);
  return crewPeople(town)
    .filter(({ id, qualifies }) => qualifies.includes('promoter') && !taken.includes(id))
    .map(({ id, name }) => ({ id, name }));
};

export const promoterTeamOf = (work: ShowAtWork, openTasksOf: (account: string) => string[]): PromoterTeam => {
  const { town, production } = work;
  const [lead, manage] = [personOf(town, production.lead), managesTeam(work)];
  return {
    ...(lead && { lead }),
    team: production.team.map((id) => {
      const person = personOf(town, id);
      return { id, ...(person && { person }), openTasks: openTasksOf(id) };
    }),
    manage,
    choices: manage ? choicesFor(work) : [],
    revision: production.revision,
  };
};

/** Adds a co-promoter or takes one off. Their tasks stay theirs. */
export const changeTeam = (work: ShowAtWork, action: 'add' | 'remove', member: string): void => {
  const { town, account, show, production } = work;
  const adds = action === 'add';
  if (adds && !choicesFor(work).some(({ id }) => id === member))
    refuse(400, 'Choose a promoter who is not on this show yet.');
  if (!adds && !production.team.includes(member)) refuse(400, 'This promoter is not on the show.');
  const others = (people: string[]) => people.filter((id) => id !== member);
  changeProduction(
    town,
    show.id,
    account.id,
    `${personName(town, member)} ${adds ? 'added' : 'removed'} as co-promoter`,
    {
      team: adds ? [...production.team, member] : others(production.team),
      assigners: others(production.assigners),
    },
  );
  if (!town.accounts.has(member)) return;
  if (!adds) endAccess(town, member, path`#/production/${show.id}`, 'You are no longer a co-promoter of this show.');
  tell(town, {
    ...{ account: member, kind: 'work', actor: account.id, show: show.id },
    text: `You are ${adds ? 'now' : 'no longer'} a co-promoter of ${show.title}.`,
    href: adds ? path`#/work/show/${show.id}` : '#/work/shows',
  });
};

export const routes = new Hono<Env>().post('/workspace/shows/:id/co-promoters', async (call) => {
  const sent = await body(call);
  const work = workOn(call, 'manage');
  if (!managesTeam(work)) refuse(403, 'The show’s lead changes its promoter team.');
  checkProduction(work.production, sent.revision);
  changeTeam(work, oneOf(['add', 'remove'], sent.action, 'Choose to add or to remove.'), text(sent.member));
  return call.json({});
});
