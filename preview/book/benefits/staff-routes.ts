/** The staff's list of reservations, and the editor of benefits. */
import { Hono } from 'hono';
import { recognitionRoles } from '../../../site/account/shared/community-customization.ts';
import { path } from '../../../site/kit/answers.ts';
import type {
  BenefitDefinition,
  BenefitOptions,
  BenefitReservation,
  HeldDefinition,
  StaffBenefits,
} from '../../../site/records/benefit-records.ts';
import { fold } from '../../../site/shows/shared/fold-text.ts';
import { cardOf, isHere } from '../../account/people.ts';
import { body, checkRevision, type Env, member, once, refuse, text } from '../../server/http.ts';
import { administrator, holds, isAdministrator, isDeleted } from '../../server/rights.ts';
import { soonestFirst } from '../../shows/listings.ts';
import { audit } from '../../staff/audit.ts';
import { pageFrom } from '../participation/paging.ts';
import { definitionFrom, saveBenefit } from './definitions.ts';
import { isAhead, remainingOf, termsOf } from './offers.ts';
import { openStates } from './reservations.ts';
import { handlesReservation, isBenefitsStaff, reservationView } from './views.ts';

/**
 * Answers the staff desk with the reservations that the reader handles, and gives administrators
 * what they need to edit benefits. The list narrows the town's reservations to the reader's own,
 * then searches, sorts and pages them. The editor loads its choices and a definition with its
 * revision, and sends that revision back when it saves. A save checks everything first, then
 * writes the audit entry, and stores the benefit last.
 */
const recognitions = Object.keys(recognitionRoles);

/** Reservations that staff can act on come before those that have ended, so that they are on the first page. */
const urgency = ({ needsHelp, ready, state }: BenefitReservation): number =>
  Number(needsHelp || ready) + Number(needsHelp || openStates.includes(state));

export const routes = new Hono<Env>()
  .get('/benefits/staff', (call) => {
    const { town } = call.var;
    const account = member(call);
    if (!isBenefitsStaff(town, account)) refuse(403, 'This is for staff who handle benefits.');
    const { q = '', status, eventId, offset } = call.req.query();
    // A scanned or pasted prefix, or the @ of a username, is cut off before the search. An empty
    // search matches every reservation, because every text includes an empty one.
    const words = fold(q.trim().replace(/^(?:kx:benefit:|@)/i, ''));
    // Kept apart from `found`, so that the benefits and shows offered below do not shrink with the
    // search.
    const handled = [...town.reservations.values()].filter((held) => handlesReservation(town, account, held));
    // `ready` is a flag and not a state, hence its own case. Ids are searched only with more than
    // 8 characters, since `benefit-` alone has 8 and begins each new id. The map keeps the order
    // of insertion, so `reverse` puts the newest first, and the stable sort keeps that order among
    // equals: 2 for stuck or ready, 1 for other open ones, 0 for ended ones.
    const found = handled
      .filter(({ show }) => !eventId || show === eventId)
      .map((held) => ({ ...reservationView(town, held, true), history: [] }))
      .filter(({ state, ready }) => !status || (status === 'ready' ? ready : state === status))
      .filter(
        ({ id, name, holder }) =>
          fold(`${name} ${holder?.display_name} ${holder?.username}`).includes(words) ||
          (words.length > 8 && fold(id).includes(words)),
      )
      .reverse()
      .sort((one, other) => urgency(other) - urgency(one));
    // A benefit is listed for its owner, for those who check in at one of its shows or under `*`,
    // and for those who handle a reservation of it. The last case covers a former owner, whom the
    // accepted terms still name.
    const definitions = [...town.benefits.values()].filter(
      ({ id, definition: { benefit, eventIds } }) =>
        benefit.fulfillmentOwnerId === account.id ||
        ['*', ...eventIds].some((show) => holds(account, 'checkin', show)) ||
        handled.some(({ reward }) => reward === id),
    );
    // Owning a benefit does not bring in all its shows, only those where the reader checks in.
    // Reservations without a show add an id that finds nothing and drops out at the lookup.
    const shows = new Set([
      ...handled.map(({ show }) => show ?? ''),
      ...definitions.flatMap(({ definition }) => definition.eventIds).filter((show) => holds(account, 'checkin', show)),
    ]);
    return call.json({
      canConfigure: isAdministrator(account),
      configured: town.benefits.size > 0,
      total: found.length,
      ...pageFrom(found, offset),
      events: [...shows]
        .flatMap((id) => town.shows.get(id) ?? [])
        .sort(soonestFirst)
        .map(({ id, title, date }) => ({ id, title, date })),
      definitions: definitions.map((stored) => {
        const { name, allocation, benefit } = stored.definition;
        return { name, allocation, remaining: remainingOf(town, stored), details: termsOf(town, benefit) };
      }),
    } satisfies StaffBenefits);
  })
  .get('/benefits/options', (call) => {
    const { town } = call.var;
    administrator(call);
    // Shows that a benefit already names stay among the choices even when they are over or
    // cancelled, so that editing an old benefit does not lose them.
    const chosen = new Set([...town.benefits.values()].flatMap(({ definition }) => definition.eventIds));
    return call.json({
      people: [...town.accounts.values()]
        .filter(isHere)
        .map((account) => ({
          id: account.id,
          username: account.username,
          display_name: cardOf(town, account).display_name,
        }))
        .sort((one, other) => one.display_name.localeCompare(other.display_name)),
      events: [...town.shows.values()]
        .filter(
          (show) =>
            chosen.has(show.id) || (isAhead(town, show) && show.status !== 'cancelled' && !isDeleted(town, show.id)),
        )
        .sort(soonestFirst)
        .map(({ id, title, date }) => ({ id, title, date })),
      achievements: [...town.stickers.values()]
        .filter(({ published }) => published)
        .map(({ id, name }) => ({ id, name })),
      recognitions,
    } satisfies BenefitOptions);
  })
  .get('/benefits/definitions/:id', (call) => {
    administrator(call);
    // An unknown id is not an error: it answers with revision 0 and no definition. The save below
    // also counts a missing benefit as 0, so a new one passes the same check.
    const { definition, revision = 0 } = call.var.town.benefits.get(call.req.param('id')) ?? {};
    return call.json({ ...(definition && { definition }), revision } satisfies HeldDefinition);
  })
  .put('/benefits/definitions/:id', async (call) => {
    const { town } = call.var;
    const actor = administrator(call);
    const id = text(call.req.param('id'), 100);
    const sent = await body<BenefitDefinition & { revision: number; reason: string; requestId: string }>(call);
    // The check, the audit entry and the save run together under the request's id, and the answer
    // is built from what they return.
    const { definition, revision } = await once(town, actor, sent.requestId, () => {
      const held = town.benefits.get(id);
      // An editor who opened revision 3 is refused once the benefit is at 4, so nobody overwrites
      // a change they have not seen.
      checkRevision(sent.revision, held?.revision ?? 0, 'This benefit was changed since you opened it.');
      // Runs before the audit, so that a refused definition leaves no entry behind.
      const checked = definitionFrom(town, id, sent);
      const reason = text(sent.reason, 1000) || refuse(400, 'Enter the reason for this change.');
      const { name } = checked;
      const object = { id, name, href: path`#/work/benefits/config/${id}` };
      // `held` was read before the save, which is how the entry can tell a changed benefit from a
      // new one.
      audit(town, {
        actor,
        action: 'benefit.configure',
        did: `${held ? 'changed' : 'configured'} the benefit ${name}`,
        object,
        reason,
      });
      return saveBenefit(town, id, checked);
    });
    return call.json({ definition, revision } satisfies HeldDefinition);
  });
