/** The co-promoters of a show. Its lead and the operations leads add and remove them. */
import { Hono } from 'hono';
import { path } from '../../site/kit/answers.ts';
import type { CoPromoterChange, PromoterTeam, ShowTeam, ShowTeamChange } from '../../site/records/desk-records.ts';
import type { Production } from '../../site/records/production-store-records.ts';
import { tell } from '../posts/notices.ts';
import { changeProduction, producersOf, type ShowAtWork, workOn } from '../production/productions.ts';
import { body, type Call, checkRevision, type Env, oneOf, refuse, revisionFor, text } from '../server/http.ts';
import { showRights } from '../server/rights.ts';
import { audit } from '../staff/audit.ts';
import { crewPeople, personName, personOf } from './crew-members.ts';
import { endProducing } from './end-producing.ts';

/**
 * Being on the team is not enough here: a co-promoter may work on the show but not decide who else
 * does.
 */
export const managesTeam = ({ account, production, rights }: ShowAtWork): boolean =>
  rights.global || production.lead === account.id;

/** The team has its own revision, so that other changes, such as an autosaved phase, do not get in the way. */
export const teamRevision = ({ lead, team, assigners }: Production): number => revisionFor([lead, team, assigners]);

/**
 * The people who can be added: crew who qualify as promoters and do not produce this show yet.
 * `changeTeam` checks against the same list, so the page offers exactly what the server accepts.
 */
const choicesFor = ({ town, show }: ShowAtWork) => {
  const taken = producersOf(town, show.id);
  return crewPeople(town)
    .filter(({ id, qualifies }) => qualifies.includes('promoter') && !taken.includes(id))
    .map(({ id, name, username }) => ({ id, name, username }));
};

/**
 * The caller supplies `openTasksOf`, so this method needs no knowledge of how tasks are read or
 * which of them the viewer sees.
 */
export const promoterTeamOf = (work: ShowAtWork, openTasksOf: (account: string) => string[]): PromoterTeam => {
  const { town, production } = work;
  const lead = personOf(town, production.lead);
  const manage = managesTeam(work);
  return {
    ...(lead && { lead }),
    team: production.team.map((id) => {
      // A team member whose person cannot be found stays in the list with the bare id, so that
      // they can still be taken off.
      const person = personOf(town, id);
      return { id, ...(person && { person }), openTasks: openTasksOf(id) };
    }),
    manage,
    choices: manage ? choicesFor(work) : [],
    revision: teamRevision(production),
  };
};

/** Adds a co-promoter or takes one off. Their tasks stay theirs. */
export const changeTeam = (work: ShowAtWork, action: 'add' | 'remove', member: string, assigns = false): void => {
  const { town, account, show, production } = work;
  const adds = action === 'add';
  // Adding is checked against the choices, which also rules out adding somebody twice. Removing is
  // checked against the team alone, so somebody who has lost the promoter qualification can still
  // be removed.
  if (adds && !choicesFor(work).some(({ id }) => id === member))
    refuse(400, 'Choose a promoter who is not on this show yet.');
  if (!adds && !production.team.includes(member)) refuse(400, 'This promoter is not on the show.');
  // Serves both lists below. The member is first taken out of the assigners and put back only if
  // `assigns` is set while adding. With assigners `a` and `b`, adding `b` without that right
  // leaves `a`, so an old right does not come back with the person.
  const others = (people: string[]) => people.filter((id) => id !== member);
  // The team and the assigners change in one call, so a removed promoter does not linger among the
  // assigners.
  changeProduction(
    town,
    show.id,
    account.id,
    `${personName(town, member)} ${adds ? 'added' : 'removed'} as co-promoter`,
    {
      team: adds ? [...production.team, member] : others(production.team),
      assigners: [...others(production.assigners), ...(adds && assigns ? [member] : [])],
    },
  );
  // The production has changed by now. A member without an account can be taken off, but there is
  // nobody to notify.
  if (!town.accounts.has(member)) return;
  if (!adds) endProducing(town, member, show.id, 'You are no longer a co-promoter of this show.');
  // A removed promoter is sent to the list of shows rather than to the page of the show they have
  // just left.
  tell(town, {
    account: member,
    kind: 'work',
    actor: account.id,
    show: show.id,
    text: `You are ${adds ? 'now' : 'no longer'} a co-promoter of ${show.title}.`,
    href: adds ? path`#/work/show/${show.id}` : '#/work/shows',
  });
};

const teamOf = (work: ShowAtWork): ShowTeam => {
  const { town, show, production } = work;
  const canManage = managesTeam(work);
  // Unlike `promoterTeamOf`, this list leaves out producers without an account or a person,
  // because rights can only be worked out for an account.
  const members = producersOf(town, show.id).flatMap((id) => {
    const account = town.accounts.get(id);
    const person = personOf(town, id);
    if (!account || !person) return [];
    const rights = showRights(town, account, show.id);
    // Turns the rights into action names in this fixed order. Somebody who may view and assign,
    // but neither edit nor review, gets `show.view` and `show.assign`.
    const held = (['view', 'edit', 'review', 'assign'] as const).filter((right) => rights[right]);
    return { ...person, lead: id === production.lead, actions: held.map((right) => `show.${right}`) };
  });
  const { id, title } = show;
  return {
    id,
    title,
    revision: teamRevision(production),
    canManage,
    members,
    people: canManage ? choicesFor(work) : [],
  };
};

/** The checks that come first, whichever way the team is changed. */
const teamChange = async <Change extends ShowTeamChange | CoPromoterChange>(call: Call) => {
  const sent = await body<Change>(call);
  const work = workOn(call, 'manage');
  // The `manage` right lets somebody work on the show, but changing the team takes more, hence
  // this second check.
  if (!managesTeam(work)) refuse(403, 'The show’s lead changes its promoter team.');
  const changed = 'The promoter team changed since you opened it. Review it and try again.';
  // Compares the revision the page was given with the present one before anything is written. Two
  // people who change the team from the same state cannot overwrite each other: the second is
  // refused and has to look again.
  checkRevision(sent.revision, teamRevision(work.production), changed);
  return { sent, work, action: oneOf(['add', 'remove'], sent.action, 'Choose whether to add or remove.') };
};

export const routes = new Hono<Env>()
  .post('/workspace/shows/:id/co-promoters', async (call) => {
    // This route does not pass `assigns`, so a co-promoter who is added here is not put among the
    // assigners.
    const { sent, work, action } = await teamChange<CoPromoterChange>(call);
    changeTeam(work, action, text(sent.member));
    return call.json({});
  })
  .get('/workspace/shows/:id/team', (call) => call.json(teamOf(workOn(call))))
  .post('/workspace/shows/:id/team', async (call) => {
    const { sent, work, action } = await teamChange<ShowTeamChange>(call);
    const { town, account, show } = work;
    const member = text(sent.userId);
    // Only a literal `true` grants the right to assign. A missing value or a string such as "true"
    // does not.
    const assigns = sent.canAssign === true;
    // The reason is checked before the team changes, so a request without one leaves everything as
    // it was.
    const reason = text(sent.reason, 1000) || refuse(400, 'Give a reason for this change.');
    changeTeam(work, action, member, assigns);
    // Comes after `changeTeam`, which may still refuse, so that the audit holds only changes that
    // took place.
    audit(town, {
      actor: account,
      action: 'production.team',
      did: `${action === 'add' ? 'added' : 'removed'} ${personName(town, member)} as editor of ${show.title}`,
      object: { id: `event:${show.id}`, name: show.title, href: path`#/work/show-team/${show.id}` },
      reason,
    });
    return call.json({});
  });
