/**
 * Hands a city to a new operator: the operator offers, the replacement accepts, an administrator confirms. Also makes
 * the city's continuity file.
 */
import { path } from '../../../site/kit/answers.ts';
import type { CityChangePreview, IncomingHandoff } from '../../../site/records/city-records.ts';
import { type Account, isHere } from '../../account/people.ts';
import { producersOf } from '../../production/productions.ts';
import { refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import {
  acceptedMember,
  cityHref,
  type Intents,
  nameIn,
  nameOf,
  requiredText,
  tellOf,
  type Working,
} from './changes.ts';
import { listedIn } from './perspectives.ts';
import { basisOf, type City, type Handoff, hasInvitation, openHandoff, rolesOf, setupOf } from './pilots.ts';
import { allow, type CityAtWork } from './rights.ts';
import { teamEffects } from './setup.ts';

/**
 * Enough for offering, closing and exporting. Confirming asks for platform rights instead, so an
 * operator cannot complete a handoff on that role alone.
 */
const mayHandOver = ({ account, city, rights }: CityAtWork): void =>
  allow(rights.platform || city.setup.team.operator === account.id);

/**
 * The link names the offer as well as the city, because `offerTo` would otherwise open the newest
 * offer made to that account.
 */
const incomingHref = (city: City, { id }: Handoff): string => path`#/work/cities/incoming/${city.id}?handoff=${id}`;

/**
 * The offer keeps the basis of the setup it was made on. Both acceptance and confirmation compare
 * it again, so nobody agrees to, or receives, a city whose setup differs from the one offered.
 */
const checkCurrent = (town: Town, city: City, { basis }: Handoff): void => {
  if (basis !== basisOf(town, city))
    refuse(400, 'The setup changed since this offer. It has to be closed and offered again.');
};

const incomingOf = (town: Town, { incoming, plan }: Pick<Handoff, 'incoming' | 'plan'>) => ({
  incomingId: incoming,
  incomingName: nameIn(town, incoming, 'Unavailable'),
  plan,
});

/** Rights and show teams that the outgoing operator has for other reasons, and keeps. */
const independentOf = (town: Town, city: City, id: string): NonNullable<CityChangePreview['independentOutgoing']> => [
  ...(town.accounts.get(id)?.permissions ?? []).map(({ capability, event_id }) => ({
    action: capability,
    ...(event_id === '*' ? { scopeType: 'platform', scopeId: 'all shows' } : { scopeType: 'show', scopeId: event_id }),
  })),
  ...[...town.shows.values()]
    .filter((show) => show.sceneId === city.id && producersOf(town, show.id).includes(id))
    .map((show) => ({ action: 'show_team', scopeType: 'show', scopeId: show.id })),
  ...(hasInvitation(city, id, 'approved')
    ? [{ action: 'city.create_shows', scopeType: 'city', scopeId: city.id }]
    : []),
];

/** The setup without its people, and links to its listed shows. */
const continuityFile = (town: Town, city: City) => {
  // Only `team` is held back. Whatever else the setup contains goes into the file, so a new field
  // with personal data would have to be taken out here too.
  const { team, ...configuration } = city.setup;
  const events = listedIn(town, city).map(({ id, title, date }) => ({ title, date, url: path`/community/show/${id}` }));
  return { scene: city.id, version: city.version, configuration, events };
};

/**
 * An offer goes from 'proposed' to 'accepted' to 'confirmed', or ends as 'closed'. Acceptance is
 * the replacement's step and stands in `incomingIntents`. Each handler only checks and describes;
 * the writes wait in `apply`.
 */
export const handoffIntents: Intents = {
  propose_handoff(work, sent) {
    const { town, city } = work;
    mayHandOver(work);
    const outgoing =
      setupOf(town, city).team.operator ||
      refuse(400, 'This city has no operator yet. Name one under Operator & team.');
    // One open offer at a time: confirming and closing take whatever `openHandoff` finds, without
    // an id from the request.
    if (openHandoff(city)) refuse(400, 'Close the open offer first.');
    const { id: incoming } = acceptedMember(town, sent.incomingUsername);
    if (incoming === outgoing) refuse(400, 'Choose somebody other than the current operator.');
    const plan = requiredText(sent.plan, 'Write the continuity plan.');
    return {
      preview: {
        effect:
          'Offers operator responsibility. No access moves until the replacement accepts and a platform administrator confirms.',
        ...incomingOf(town, { incoming, plan }),
      },
      did: 'offered operator responsibility for',
      // The random id and the time are made here and not during the check. `planOf` uses the
      // preview as the plan's revision, so a value that differs on each check must stay out of it.
      apply() {
        const handoff: Handoff = {
          id: crypto.randomUUID(),
          state: 'proposed',
          incoming,
          outgoing,
          plan,
          // The role "escalation" is for administrators, so an operator cannot hand it on.
          roles: rolesOf(city, outgoing).filter((role) => role !== 'escalation'),
          basis: basisOf(town, city),
          proposedAt: town.clock.stamp(),
        };
        // Offers are appended, so the newest is last. The search in `offerTo` relies on that
        // order.
        city.handoffs.push(handoff);
        tellOf(work, incoming, 'operator responsibility is offered to you.', incomingHref(city, handoff));
      },
    };
  },

  confirm_handoff(work) {
    const { town, city, rights } = work;
    allow(rights.platform);
    const handoff = openHandoff(city);
    // This also covers the case that no offer is open, since `state` is then undefined.
    if (handoff?.state !== 'accepted') return refuse(400, 'The replacement has to accept first.');
    // The setup can change between acceptance and confirmation, so the check made on acceptance is
    // not enough.
    checkCurrent(town, city, handoff);
    const incoming = town.accounts.get(handoff.incoming);
    if (!incoming || !isHere(incoming)) return refuse(400, 'The replacement is no longer available. Close this offer.');
    const before = setupOf(town, city).team;
    // Only the roles recorded in the offer move. If it lists operator and references, both get the
    // replacement's id and the other roles keep their holders.
    const team = { ...before, ...Object.fromEntries(handoff.roles.map((role) => [role, incoming.id])) };
    return {
      preview: {
        effect: `Moves these roles, in ${nameOf(city)} only. Show teams, personal accounts, history and event URLs stay intact.`,
        teamEffects: teamEffects(before, team),
        ...incomingOf(town, handoff),
        independentOutgoing: independentOf(town, city, handoff.outgoing),
      },
      did: 'confirmed the new operator of',
      apply() {
        // `acceptedBy` has to move together with the team. With the old operator's id in it, the
        // team step of the checklist would report that the new operator has yet to accept.
        Object.assign(city, { setup: { ...city.setup, team }, acceptedBy: incoming.id });
        handoff.state = 'confirmed';
        tellOf(work, incoming.id, 'you are now its operator.', cityHref(city));
        tellOf(work, handoff.outgoing, 'your operator responsibility has been handed over.', '#/work/cities');
      },
    };
  },

  // There is no `checkCurrent` here, on purpose of the flow: an offer whose setup has changed can
  // no longer be accepted or confirmed, and closing it is what makes room for a new one.
  cancel_handoff(work, sent) {
    const { town, city } = work;
    mayHandOver(work);
    const handoff = openHandoff(city) ?? refuse(400, 'No offer is open.');
    return {
      preview: { effect: 'Closes this offer. Nobody’s access changes.', ...incomingOf(town, handoff) },
      did: 'closed the operator offer of',
      reason: requiredText(sent.reason, 'Say why this offer should close.'),
      apply() {
        handoff.state = 'closed';
        tellOf(work, handoff.incoming, 'the operator offer was closed.', incomingHref(city, handoff));
      },
    };
  },

  // Being `aside` and without an `apply`, this raises no version and adds no setup history, though
  // it still gets an audit entry. The preview and the answer carry the same data. Without a slug
  // the file is called kx-city-continuity.json.
  export(work) {
    mayHandOver(work);
    const data = continuityFile(work.town, work.city);
    return {
      preview: { effect: 'Downloads exactly this file. Nothing in the city changes.', data },
      did: 'exported the continuity file of',
      aside: true,
      answer: { data, filename: `kx-${work.city.setup.identity.slug || 'city'}-continuity.json` },
    };
  },
};

/* ---- The replacement's side ---- */

/** An offer that was made to somebody: the one they name, or their newest. */
export const offerTo = (town: Town, account: Account, id: string, record?: string): Working & { handoff: Handoff } => {
  const city = town.cityPilots.get(id);
  // `findLast` gives the newest offer to this account. A named offer must also be addressed to it,
  // and an unknown city, an unknown offer and somebody else's offer all end in the same refusal.
  const handoff = city?.handoffs.findLast((one) => one.incoming === account.id && (!record || one.id === record));
  return city && handoff ? { town, account, city, handoff } : refuse(404, 'This is not addressed to your account.');
};

type Offer = ReturnType<typeof offerTo>;

export const incomingHandoff = ({ town, city, handoff }: Offer): IncomingHandoff => {
  const { plan, state, roles: transferRoles, basis } = handoff;
  const notice = {
    proposed: 'These roles would become yours, in this city only.',
    accepted: 'You have accepted. The roles move once a platform administrator confirms.',
    confirmed: 'The transfer was confirmed. Nothing more is needed for this offer.',
    closed: 'This offer was closed. No access has moved.',
  }[state];
  // False once the setup has moved on from the offer. Accepting would then be refused by
  // `checkCurrent`.
  const current = basis === basisOf(town, city);
  return { city: nameOf(city), notice, handoff: { plan, state, transferRoles, current }, version: city.version };
};

/**
 * These intents check no rights of their own: the `Offer` they work on comes from `offerTo`, which
 * has matched it to the account.
 */
export const incomingIntents: Intents<Offer> = {
  accept_handoff(offer) {
    const { town, city, handoff } = offer;
    // Stops a second acceptance as well as one that comes after the offer was closed or confirmed.
    if (handoff.state !== 'proposed') refuse(409, `This offer is ${handoff.state} already.`);
    checkCurrent(town, city, handoff);
    return {
      preview: {
        effect:
          'You accept operator responsibility on this plan. No access moves until a platform administrator confirms.',
        plan: handoff.plan,
      },
      did: 'accepted the operator offer of',
      apply() {
        Object.assign(handoff, { state: 'accepted', acceptedAt: town.clock.stamp() });
        // The set tells somebody once who is both the outgoing operator and the escalation
        // contact. An unassigned role is skipped by `tellOf`.
        for (const holder of new Set([handoff.outgoing, city.setup.team.escalation]))
          tellOf(
            offer,
            holder,
            'the operator handoff was accepted and waits for confirmation.',
            cityHref(city, 'handoff'),
          );
      },
    };
  },
};
