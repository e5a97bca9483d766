/**
 * Credits for the organizers of a show. The show's editors propose them, the organization accepts. They give no rights.
 */

import { Hono } from 'hono';
import type {
  OrganizationRecord,
  OrganizationShowCredits,
  OrganizerCredit,
  OrganizerCreditList,
  PublicCredit,
} from '../../../site/records/organization-records.ts';
import type { Account } from '../../account/people.ts';
import { tell } from '../../posts/notices.ts';
import { body, type Call, checkRevision, digest, type Env, member, oneOf, refuse, text } from '../../server/http.ts';
import { canEditShow, pageRights, runsShow } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { paged } from '../access/listing.ts';
import { isArchived, pageCard, teamOf } from '../teams.ts';

/**
 * One row stands for one page on one show. `page` tells which organization is credited, and `date`
 * ties the credit to the day it was asked for or decided on: once the show's own date differs, an
 * accepted credit is no longer public and can be decided again.
 */
export interface StoredCredit extends Pick<OrganizerCredit, 'id' | 'role' | 'state' | 'reason' | 'revision'> {
  show: string;
  /** The date of the show at that time. */
  date: string;
  /** As in `promoter:<id>`. */
  page: string;
  /** Who proposed it. */
  proposer: string;
}

export const stores = () => ({
  /** By show. */
  organizerCredits: new Map<string, StoredCredit[]>(),
});

const creditsOn = (town: Town, show: string): StoredCredit[] => town.organizerCredits.get(show) ?? [];

/** Puts a credit on a show, in the place of an earlier one for the same page. */
export const putCredit = (town: Town, given: Omit<StoredCredit, 'id' | 'revision'>): void => {
  // The id comes from show and page alone: `promoter:loud-library` on `exit-sign` gives
  // `credit-exit-sign-promoter-loud-library`. A replaced credit therefore keeps its id, and only
  // the revision tells the two apart.
  const id = `credit-${given.show}-${given.page.replace(':', '-')}`;
  const held = creditsOn(town, given.show);
  // Counts on from the credit being replaced: none gives 1, revision 3 gives 4. Starting again at
  // 1 could let a decision made on the old credit pass the revision check of the new one.
  const revision = (held.find((credit) => credit.page === given.page)?.revision ?? 0) + 1;
  // `creditsOn` returns a fresh empty list for a show without credits, so the result has to be set
  // in the map. The new credit goes last.
  town.organizerCredits.set(given.show, [
    ...held.filter(({ page }) => page !== given.page),
    { ...given, id, revision },
  ]);
};

/* ---- Public credits ---- */

/** If the show moves to another date, its credits must be accepted again. */
const acceptedCredits = (town: Town, { id, date, teaser }: ShowRecord): StoredCredit[] =>
  teaser ? [] : creditsOn(town, id).filter((credit) => credit.state === 'accepted' && credit.date === date);

export const creditedPages = (town: Town, show: ShowRecord): string[] =>
  acceptedCredits(town, show).map(({ page }) => page);

/**
 * Only the promoter prefix is cut off. A page that matches no organizer adds nothing to the
 * result.
 */
export const creditedPromoters = (town: Town, show: ShowRecord): OrganizationRecord[] =>
  creditedPages(town, show).flatMap((page) => town.organizers.get(page.replace(/^promoter:/, '')) ?? []);

export const publicCredits = (town: Town, show: ShowRecord): PublicCredit[] =>
  acceptedCredits(town, show).flatMap(({ page, role }) => {
    const card = pageCard(town, page);
    return card ? { name: card.name, href: card.href, role } : [];
  });

/* ---- Requests ---- */

const showOf = (town: Town, id: string): ShowRecord | undefined => {
  // A show merged into another counts as gone, so its credits can be neither proposed nor decided.
  const show = town.shows.get(id);
  return show?.mergedInto ? undefined : show;
};

const proposes = (town: Town, account: Account, show: string): boolean =>
  canEditShow(town, account, show) || runsShow(town, account, show);

/**
 * The credit as one viewer sees it. `canResolve` depends on that viewer's rights, so the result
 * must not be reused for somebody else.
 */
const creditFor = (town: Town, viewer: Account, credit: StoredCredit): OrganizerCredit & { date: string } => {
  // Keeps the proposer's account and the raw page key out of the answer; the page goes out as
  // `organizationId` without its prefix.
  const { show: id, page, proposer, ...told } = credit;
  const show = showOf(town, id);
  // Only pending and accepted credits go stale when the show moves. A declined or removed one
  // stays settled whatever the date.
  const isStale = show && show.date !== credit.date && ['pending', 'accepted'].includes(credit.state);
  return {
    ...told,
    organizationId: page.replace(/^\w+:/, ''),
    canResolve: pageRights(town, viewer, page).manage,
    ...(show && { show: { title: show.title, date: show.date } }),
    ...(isStale && { staleDate: true }),
  };
};

/**
 * Covers the date and every credit of the show, so a change to another organization's credit also
 * makes an open proposal form out of date.
 */
const revisionOf = (town: Town, { id, date }: ShowRecord): string => digest([date, creditsOn(town, id)]).slice(0, 16);

/**
 * Both refusals end the request, so a route that gets a show back needs no further check of its
 * existence or of the member's right to propose.
 */
const proposedShow = (call: Call): ShowRecord => {
  const { town } = call.var;
  const show = showOf(town, call.req.param('id') ?? '') ?? refuse(404, 'This show is no longer available.');
  return proposes(town, member(call), show.id) ? show : refuse(403, 'Organizer credits are for the show’s editors.');
};

/**
 * An accepted credit becomes open again when its show has moved, which lets managers accept it for
 * the new date.
 */
const isOpen = ({ state, staleDate }: OrganizerCredit): boolean => state === 'pending' || Boolean(staleDate);

const managersOf = (town: Town, page: string): string[] =>
  teamOf(town, page).flatMap(({ account }) =>
    pageRights(town, town.accounts.get(account), page).manage ? account : [],
  );

const tellManagers = (town: Town, page: string, text: string, actor: Account, note: string): void => {
  const href = `${pageCard(town, page)?.href}/manage/credits`;
  for (const account of managersOf(town, page))
    tell(town, { account, kind: 'work', text, href, note, actor: actor.id });
};

const outcomes = { accept: 'accepted', decline: 'declined', remove: 'removed' } as const;

export const routes = new Hono<Env>()
  .get('/organization-profiles/promoter/:id/credits', (call) => {
    const { town } = call.var;
    const viewer = member(call);
    const page = `promoter:${call.req.param('id')}`;
    if (!pageRights(town, viewer, page).manage) refuse(403, 'Credit requests are for the organization’s managers.');
    // Credits are kept by show, so one page's list has to be gathered from all shows. Open
    // requests come first, and within each group the later date leads.
    const credits = [...town.organizerCredits.values()]
      .flat()
      .filter((credit) => credit.page === page)
      .map((credit) => creditFor(town, viewer, credit))
      .sort((one, other) => Number(isOpen(other)) - Number(isOpen(one)) || other.date.localeCompare(one.date));
    return call.json(paged(credits, call.req.query('page'), 12) satisfies OrganizerCreditList);
  })
  .get('/organization-show-credits/:id', (call) => {
    const { town } = call.var;
    const viewer = member(call);
    const show = proposedShow(call);
    // `canPropose` can be fixed because `proposedShow` has already refused everybody else.
    // `credits` may include partner pages, while `requests` holds promoters only.
    return call.json({
      credits: publicCredits(town, show),
      canPropose: true,
      requests: creditsOn(town, show.id)
        .filter(({ page }) => page.startsWith('promoter:'))
        .map((credit) => creditFor(town, viewer, credit)),
      choices: [...town.organizers.values()].flatMap(({ id, name }) =>
        isArchived(town, `promoter:${id}`) ? [] : { id, name },
      ),
      revision: revisionOf(town, show),
      date: show.date,
    } satisfies OrganizationShowCredits);
  })
  .post('/organization-show-credits/:id', async (call) => {
    const sent = await body(call);
    const { town } = call.var;
    const actor = member(call);
    const show = proposedShow(call);
    const page = `promoter:${text(sent.organizationId)}`;
    const held = creditsOn(town, show.id).find((credit) => credit.page === page);
    const stale = 'The credits of this show changed since you opened them.';
    // The first check covers the whole show, the second the credit of the chosen organization,
    // where 0 means that it had none.
    checkRevision(sent.revision, revisionOf(town, show), stale);
    checkRevision(sent.previousRevision ?? 0, held?.revision ?? 0, stale);
    if (!pageCard(town, page) || isArchived(town, page)) refuse(400, 'Choose an active promoter organization.');
    const role = oneOf(['presenter', 'co_promoter'], sent.role, 'Choose the public role.');
    // Only a credit that is public right now blocks the same role. A pending, declined or outdated
    // one may be proposed again.
    if (held?.role === role && acceptedCredits(town, show).includes(held))
      refuse(400, 'This organization already has that credit.');
    const reason = text(sent.reason, 1000) || refuse(400, 'Say why this organization is credited.');
    // Replaces the held credit at once: proposing `presenter` for an accepted `co_promoter` takes
    // the old credit off the show until a manager accepts the new one.
    putCredit(town, { show: show.id, page, role, reason, state: 'pending', date: show.date, proposer: actor.id });
    tellManagers(town, page, `${show.title} would like to credit ${pageCard(town, page)?.name}.`, actor, reason);
    return call.json({});
  })
  .post('/organization-credit-decisions/:id', async (call) => {
    const { town } = call.var;
    const actor = member(call);
    const sent = await body(call);
    const credit = [...town.organizerCredits.values()].flat().find(({ id }) => id === call.req.param('id'));
    const show = credit && showOf(town, credit.show);
    if (!credit || !show) return refuse(404, 'This credit is no longer available.');
    const told = creditFor(town, actor, credit);
    const action = oneOf(['accept', 'decline', 'remove'], sent.action, 'Choose a decision.');
    // Those who may propose credits for the show can also take one back, but accepting and
    // declining stay with the page's managers.
    if (!told.canResolve && !(action === 'remove' && proposes(town, actor, show.id)))
      refuse(403, 'The organization’s managers decide about its credits.');
    checkRevision(sent.revision, credit.revision, 'This credit changed since you opened it.');
    // An acceptance holds for a date, so it must be the date that the manager saw.
    checkRevision(sent.date, show.date, 'The show’s date changed since you opened it.');
    // Removing works from every state but `removed`. The other two need an open credit: an
    // accepted one can be accepted again only after its show moved.
    if (action === 'remove' ? credit.state === 'removed' : !isOpen(told))
      refuse(400, `This credit is already ${credit.state}.`);
    if (action === 'accept' && isArchived(town, credit.page))
      refuse(400, 'New credits cannot be added to an archived page.');
    const note = text(sent.reason, 1000) || refuse(400, 'Write a note for this decision.');
    // Changes the stored row in place, after all refusals, so a refused decision leaves nothing
    // half done. Taking over the show's date is what makes a stale credit current again.
    Object.assign(credit, { state: outcomes[action], date: show.date, revision: credit.revision + 1 });
    const news = `The credit of ${pageCard(town, credit.page)?.name} on ${show.title} was ${credit.state}.`;
    tellManagers(town, credit.page, news, actor, note);
    // A proposer who also manages the page has just been told with the managers and gets no second
    // notice.
    if (!managersOf(town, credit.page).includes(credit.proposer))
      tell(town, {
        account: credit.proposer,
        kind: 'work',
        text: news,
        note,
        href: `#/event/${show.id}`,
        actor: actor.id,
      });
    return call.json({});
  });
