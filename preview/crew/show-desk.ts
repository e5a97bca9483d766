/** One show on the production desk. */
import { Hono } from 'hono';
import { path } from '../../site/kit/answers.ts';
import type { DeskShowView } from '../../site/records/desk-records.ts';
import { occurrenceOf } from '../money/completion.ts';
import { type ShowAtWork, workOn } from '../production/productions.ts';
import type { Env } from '../server/http.ts';
import { known } from '../server/known.ts';
import { lineupOf } from '../shows/listings.ts';
import { crewPeople, personName, personOf } from './crew-members.ts';
import { deskOf } from './desk-preferences.ts';
import { deskShowOf } from './desk-show.ts';
import { promoterTeamOf } from './promoter-team.ts';

export const showDeskOf = (work: ShowAtWork): DeskShowView => {
  const { town, account, show, production, rights } = work;
  return {
    show: deskShowOf(work),
    today: town.clock.day(),
    pinned: deskOf(town, account.id).pins.includes(show.id),
    ...known({ lead: personOf(town, production.lead) }),
    lineup: lineupOf(town, show).map(({ id, name }) => ({ href: path`#/band/${id}`, title: name })),
    members: rights.assign ? crewPeople(town) : [],
    activity: (rights.manage ? production.activity.slice(-6).reverse() : []).map(({ label, actor, created }) => ({
      ...{ label, created },
      name: personName(town, actor),
    })),
    ...(rights.manage && { occurrence: occurrenceOf(work), promoterTeam: promoterTeamOf(work, () => []) }),
    ...{ ready: [], milestones: [], decisions: [], partners: [], tasks: [], crew: [], coverageGaps: [], assets: [] },
  };
};

export const routes = new Hono<Env>()
  .get('/workspace/desk/show/:id', (call) => call.json(showDeskOf(workOn(call))))
  .get('/workspace/desk/show/:id/navigation', (call) => call.json(deskShowOf(workOn(call, 'view', 'assignShifts'))));
