/** The bands, venues and shows that a member is linked with. A link gives no right. */
import { path } from '../../../site/kit/answers.ts';
import type { MemberAssociation } from '../../../site/records/member-desk-records.ts';
import type { Account } from '../../account/people.ts';
import { endMembership, recordChange } from '../../pages/access/membership.ts';
import { isArchived, join, ownersOf, pageCard } from '../../pages/teams.ts';
import { keyOf, oneOf, ownedBy, refuse } from '../../server/http.ts';
import { isAdministrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { type ChangePlan, type Changing, mustBeLetIn, type Planner, tellMember } from './plans.ts';

/**
 * The key joins member and show, so linking the same pair again replaces the entry instead of
 * doubling it. The value repeats the account so that `ownedBy` can find a member's links.
 */
export const stores = () => ({
  /** By member and show. */
  showAssociations: new Map<string, { account: string; show: string }>(),
});

/**
 * Joining the owners compares the whole list at once. With the single owner `a` the text is `a`
 * and matches that member; `a,b` matches neither of the two, and a page without owners matches
 * nobody.
 */
const isOnlyOwner = (town: Town, page: string, { id }: Account): boolean => ownersOf(town, page).join() === id;

/**
 * A page without a card gives an empty array, which `flatMap` drops, so the list holds names only.
 */
export const pagesOwnedAlone = (town: Town, account: Account): string[] =>
  ownedBy(town.memberships, account.id).flatMap(({ page }) =>
    isOnlyOwner(town, page, account) ? (pageCard(town, page)?.name ?? []) : [],
  );

export const associationsOf = (town: Town, viewer: Account, { id }: Account): MemberAssociation[] => [
  ...ownedBy(town.memberships, id).flatMap(({ page }): MemberAssociation[] => {
    const card = pageCard(town, page);
    // Memberships of other kinds of page, or of a page without a card, are left out.
    // `planAssociation` accepts no other page kinds either.
    if (card?.kind !== 'artist' && card?.kind !== 'venue') return [];
    return [{ label: card.name, kind: card.kind, href: card.href, editable: isAdministrator(viewer), target: card.id }];
  }),
  ...ownedBy(town.showAssociations, id).flatMap(({ show }): MemberAssociation[] => {
    // A link to a show that is no longer in the store is skipped.
    const label = town.shows.get(show)?.title;
    return label ? [{ label, kind: 'event', href: path`#/event/${show}`, editable: true, target: show }] : [];
  }),
];

/**
 * The part of the plan that shows and pages have in common; the caller adds `effect` and `apply`.
 * Refusing a change that is already in place keeps empty entries out of the history.
 */
const linking = (name: string, isLinked: boolean, assigned: boolean): Omit<ChangePlan, 'apply'> => {
  if (assigned && isLinked) refuse(400, `This member is associated with ${name} already.`);
  if (!assigned && !isLinked) refuse(409, `This member is no longer associated with ${name}.`);
  const words = (linked: boolean) => (linked ? 'Associated' : 'Not associated');
  return {
    changes: [{ field: name, before: words(isLinked), after: words(assigned) }],
    did: assigned ? `associated ${name} with` : `removed the association of ${name} with`,
    takesAway: !assigned,
  };
};

const withShow = (changing: Changing, id: string, assigned: boolean): ChangePlan => {
  const { town, account } = changing;
  const { title } = town.shows.get(id) ?? refuse(400, 'Choose a show from the list.');
  const key = keyOf(account.id, id);
  return {
    ...linking(title, town.showAssociations.has(key), assigned),
    effect: 'An association appears on the profile until the show. It is not attendance and gives no access.',
    apply() {
      // Taking the link away ends here, so the member is told only when one is added.
      if (!assigned) return void town.showAssociations.delete(key);
      town.showAssociations.set(key, { account: account.id, show: id });
      tellMember(changing, `K.X associated your page with ${title}.`, '#/me');
    },
  };
};

const withPage = (changing: Changing, page: string, assigned: boolean): ChangePlan => {
  const { town, actor, account, reason } = changing;
  // The `association` change asks for the content right alone, which is enough for shows. Pages
  // need more, because joining one makes the member part of its team.
  if (!isAdministrator(actor)) refuse(403, 'Band and venue memberships are for full administrators.');
  const { name, href } = pageCard(town, page) ?? refuse(400, 'Choose a band or venue from the list.');
  // Only joining is refused for an archived page. A member can still be taken off its team.
  if (assigned && isArchived(town, page)) refuse(400, `${name} is archived.`);
  // Without this check the page would be left with no owner. A page with two owners can lose one
  // of them here.
  if (!assigned && isOnlyOwner(town, page, account))
    refuse(400, `This member is the only owner of ${name}. Transfer the ownership on its team page first.`);
  return {
    ...linking(name, town.memberships.has(keyOf(account.id, page)), assigned),
    effect: assigned
      ? 'The member joins the team without editing, publishing or ownership.'
      : 'The member leaves the team and loses every right on its page. They and its team read the reason.',
    apply() {
      // `endMembership` receives the actor and the reason itself, so nothing after this line
      // applies to leaving.
      if (!assigned) return endMembership(town, page, account.id, actor, reason);
      // Joins with the plain role and no positions, as the preview promises. Further rights are
      // not given by this change.
      join(town, { account: account.id, page, role: 'Member', positions: [] });
      recordChange(town, page, actor, 'add', `@${account.username} was added by K.X.`);
      tellMember(changing, `K.X added you to ${name}.`, href);
    },
  };
};

export const planAssociation: Planner<'association'> = (changing, { kind, target, assigned }) => {
  const type = oneOf(['artist', 'venue', 'event'], kind, 'Choose a link type.');
  const id = typeof target === 'string' && target ? target : refuse(400, 'Choose a band, venue or show.');
  // Only a new link requires that the member has been let in. A link can be taken from somebody
  // who has lost access. Anything but a literal true in `assigned` counts as taking it away.
  if (assigned === true) mustBeLetIn(changing.account);
  // Pages are keyed by kind and id together: kind `venue` with target `cellar` becomes
  // `venue:cellar`. A show is looked up by its bare id.
  return type === 'event'
    ? withShow(changing, id, assigned === true)
    : withPage(changing, `${type}:${id}`, assigned === true);
};
