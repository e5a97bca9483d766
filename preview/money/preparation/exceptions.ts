/** Open problems of next week's shows: the Lead Desk's items, uncovered roles, reconfirmations and briefs. */

import { Hono } from 'hono';
import { path } from '../../../site/kit/answers.ts';
import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import { briefTitles } from '../../../site/money/shared/brief-roles.ts';
import type { ShowWeekException, ShowWeekExceptionList } from '../../../site/records/preparation-records.ts';
import { crewRoleName } from '../../../site/staffing/shared/crew-roles.ts';
import type { Account } from '../../account/people.ts';
import { personName, personOf } from '../../crew/crew-members.ts';
import { isShowDay } from '../../operations/day/progress.ts';
import { deskHref } from '../../operations/desk-news.ts';
import { reconfirmHref } from '../../operations/inbox/reconfirmation.ts';
import { leadRights, type ShowOnDesk, seesRole, showOnDesk } from '../../operations/lead/command.ts';
import { issuesOn } from '../../operations/lead/issues.ts';
import { showsWith } from '../../production/productions.ts';
import { type Env, member, refuse } from '../../server/http.ts';
import { isCrew } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { pageFrom } from '../../staff/paging.ts';
import { fellThrough, isOff, shiftsOn } from '../../staffing/shifts/shifts.ts';
import { uncoveredRoles } from '../../staffing/shifts/views.ts';
import { briefStates, briefsHref } from './briefs.ts';
import { reconfirmationsOn } from './reconfirm.ts';

/**
 * Sent to the page as labels, while the keys are also the only values that the `kind` filter
 * accepts.
 */
const categories = {
  coverage: 'Coverage',
  door: 'Door access',
  reconfirm: 'Reconfirmation',
  briefs: 'Briefs',
  tasks: 'Tasks',
  readiness: 'Readiness',
  advance: 'Advance',
  day: 'Show day',
};

type Kind = keyof typeof categories;

/**
 * What the four sources below have in common. `exceptionsOn` turns it into the public row, with a
 * name for the owner and a final status.
 */
interface Found {
  kind: Kind;
  label: string;
  /** An account, or empty. */
  owner: string;
  /** A day, an instant, or empty. */
  due: string;
  /**
   * Set only where the deadline is the start of a shift, so that the page gets the day and the
   * call time apart.
   */
  call?: string;
  href: string;
  /**
   * Left out when the source has no verdict of its own. `exceptionsOn` then derives it from the
   * deadline and the owner.
   */
  status?: string;
}

/** By the first word of the key of a Lead Desk item. */
const kindsOfIssues: Record<string, Kind> = {
  shift: 'coverage',
  door: 'door',
  task: 'tasks',
  ready: 'readiness',
  advance: 'advance',
};

const fromLeadDesk = (desk: ShowOnDesk): Found[] =>
  issuesOn(desk).map(({ key, label, owner, due, href, opens, severity }) => {
    // A key such as “shift:abc” splits into the word “shift” and the id “abc”. A word that
    // `kindsOfIssues` does not know is filed under “day”.
    const [word = '', id = ''] = key.split(':');
    // Many items are not about a shift. The defaults then apply, `startsAt` stays undefined, and
    // the deadline is passed on unchanged.
    const { startsAt, date = '', call = '' } = desk.town.shifts.get(id)?.terms ?? {};
    return {
      kind: kindsOfIssues[word] ?? 'day',
      label,
      owner,
      ...(due === startsAt ? { due: date, call } : { due }),
      href: (opens && href) || path`#/work/lead/${desk.show.id}?panel=attention`,
      ...(severity === 3 && { status: 'urgent' }),
    };
  });

/** Roles that are needed and have no shift yet. */
const unplaced = ({ town, show, production, rights }: ShowOnDesk): Found[] =>
  (rights.assignShifts ? uncoveredRoles(town, show.id) : [])
    .filter((role) => !shiftsOn(town, show.id).some((shift) => shift.terms.role === role && !fellThrough(shift)))
    .map((role) => ({
      kind: 'coverage',
      status: 'missing',
      label: `${crewRoleName(role)}: nobody is asked yet`,
      owner: production.lead,
      due: show.date,
      href: deskHref(show.id, 'crew'),
    }));

/**
 * Gives nothing to a reader who cannot assign shifts, and otherwise only overdue answers for roles
 * that this reader may see.
 */
const unanswered = (desk: ShowOnDesk): Found[] =>
  (desk.rights.assignShifts ? reconfirmationsOn(desk.town, desk.show.id) : [])
    .filter(({ shift, status }) => status === 'overdue' && seesRole(desk, shift.terms.role))
    .map(({ shift: { terms, account: owner = '' }, due }) => ({
      kind: 'reconfirm',
      owner,
      due,
      href: reconfirmHref(desk.show.id),
      label: `${crewRoleName(terms.role)}: ${personName(desk.town, owner)} has not reconfirmed`,
    }));

const unread = ({ town, show, production, rights }: ShowOnDesk): Found[] =>
  (rights.manage ? briefStates(town, show) : []).flatMap(({ role, brief, stale, waiting }) => {
    // Being out of date outranks the rest: a stale brief that also waits for people is reported
    // once, as stale. A current brief that waits for two people lists both names. If it waits for
    // nobody, `fault` is false and the brief yields no row.
    const [status, fault] = stale
      ? ['stale', 'is out of date']
      : brief
        ? ['waiting', waiting.length > 0 && `waits for ${waiting.join(', ')}`]
        : ['missing', 'is not published'];
    // `as const` keeps `kind` as the literal “briefs”. As a plain string it would not fit `Kind`.
    const about = { kind: 'briefs', owner: production.lead, due: show.date, href: briefsHref(show.id) } as const;
    return fault ? { ...about, status, label: `The ${briefTitles[role]} brief ${fault}` } : [];
  });

const exceptionsOn = (desk: ShowOnDesk): ShowWeekException[] => {
  const { town, show } = desk;
  const { title, date, timeZone = sceneZone } = show;
  // A deadline with a “T” is an instant and is compared with the present moment. Any other is a
  // day and is compared with today in the show's time zone, so something due today is not late
  // until tomorrow. An empty deadline is never late.
  const isLate = (due: string) => due && due < (due.includes('T') ? town.clock.stamp() : town.clock.day(0, timeZone));
  // On a cancelled show, the only task left is to release people from their work.
  const found = isOff(town, show.id)
    ? fromLeadDesk(desk).filter(({ kind }) => kind === 'coverage')
    : [fromLeadDesk, unplaced, unanswered, unread].flatMap((source) => source(desk));
  // The owner's id is taken out of `rest` so that it is not sent in place of a name. The order of
  // the status matters: the source's own word wins, then lateness, and only then whether there is
  // an owner. An item that is late and has no owner reads “overdue”, not “unassigned”.
  return found.map(({ status, owner, due, call, ...rest }) => {
    const { name } = personOf(town, owner) ?? {};
    return {
      ...rest,
      show: title,
      date,
      timeZone,
      ...(name && { owner: name }),
      ...(due && { due }),
      ...(call && { call }),
      status: status ?? (isLate(due) ? 'overdue' : owner ? 'open' : 'unassigned'),
    };
  });
};

/**
 * Takes today up to and including the seventh day from now, plus shows that `isShowDay` still
 * counts as running. Drafts and shows without lead rights are removed before their problems are
 * collected. Shows without a problem drop out last.
 */
const weekOf = (town: Town, account: Account) =>
  showsWith(town, account)
    .filter((show) => isShowDay(town, show) || (show.date >= town.clock.day() && show.date <= town.clock.day(7)))
    // The day of a private draft is only a wish.
    .filter(({ id }) => !town.productions.get(id)?.privateDraft && leadRights(town, account, id))
    .map(({ id, title, date }) => ({ id, title, date, items: exceptionsOn(showOnDesk(town, account, id)) }))
    .filter(({ items }) => items.length);

export const routes = new Hono<Env>().get('/workspace/show-tools/exceptions', (call) => {
  const { town } = call.var;
  const account = member(call);
  if (!isCrew(town, account)) refuse(403, 'Show-week exceptions are for the people who lead or staff a show.');
  const week = weekOf(town, account);
  // An unknown kind becomes empty and so filters nothing, instead of causing an error.
  const kind = Object.keys(categories).find((key) => key === call.req.query('kind')) ?? '';
  const show = call.req.query('show') ?? '';
  // Searches only the reader's own week, so asking for a show outside it gives an empty list and
  // reveals nothing about that show.
  const all = week.flatMap(({ id, items }) => (!show || id === show ? items : []));
  const matching = all.filter((item) => !kind || item.kind === kind);
  // `total` counts the matches after both filters, not just those on the page sent. `shows` comes
  // from the unfiltered week, so the reader can still switch to another show while a filter is on.
  return call.json({
    ...pageFrom(call, matching, 24),
    total: matching.length,
    categories,
    ...(kind && { kind }),
    ...(show && { show }),
    shows: week.map(({ items, ...one }) => one),
  } satisfies ShowWeekExceptionList);
});
