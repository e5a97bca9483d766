/** What the staff recognises a member for: badges, stickers given by hand and verified contributions. */
import { recognitionRoles } from '../../../site/account/shared/community-customization.ts';
import type { ChangeEffect, MemberRecord, RecognitionChange } from '../../../site/records/member-desk-records.ts';
import { capabilityName } from '../../../site/staff/shared/capabilities.ts';
import { bulkRecognitions, contributionKinds } from '../../../site/staff/shared/member-vocabulary.ts';
import { codeWords } from '../../../site/staff/shared/staff-words.ts';
import type { Account } from '../../account/people.ts';
import { stickerFinder } from '../../book/sticker-catalogue.ts';
import { awardSticker, bookOf, creditContribution } from '../../book/stickers.ts';
import { keyOf, oneOf, refuse, text, texts } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { hasRow, setPermission } from './permissions.ts';
import { type ChangePlan, type Changing, itemsFrom, mustBeLetIn, type Planner, tellMember } from './plans.ts';

/**
 * Plans and applies what the staff recognises: badges with the work access or bands that go with
 * them, stickers and verified contributions. Each planner checks the request against the town as
 * it is and returns a plan, whose `apply` does the writing later. For badges, every item becomes a
 * step that holds both its preview and its own `apply`, and recognitionPlan joins the steps into
 * one plan. Badges live on the member's profile page, while the bands of a manager are kept by
 * account id in the store created here.
 */
export const stores = () => ({
  /** The ids of the bands that a member manages, by account. */
  managedBands: new Map<string, string[]>(),
});

/**
 * The manager is added to the bulk list here; it is the one role for which recognitionStep asks
 * for bands.
 */
const choices = [...bulkRecognitions, 'manager'];

/** The right that a recognition can bring, if the reviewer chooses so. */
const workflowAccess: Record<string, string> = {
  ambassador: 'street_team',
  crew_lead: 'staffing_manager',
  vendor_coordinator: 'vendor_coordinator',
};

/**
 * An account without a profile page counts as having no badges.
 */
export const rolesOf = (town: Town, { id }: Account): string[] => town.profiles.get(id)?.roles ?? [];

export const recognitionsOf = (town: Town, account: Account): Partial<MemberRecord> => ({
  choices,
  selected: rolesOf(town, account),
  managerBands: town.managedBands.get(account.id) ?? [],
  awards: bookOf(town, account.id).map(({ definition, earned }) => ({ name: definition.name, created: earned })),
});

const setBadge = (changing: Changing, role: string, assigned: boolean): void => {
  const page = changing.town.profiles.get(changing.account.id);
  // Without a page, or if the badge is already as wanted, nothing is written and no message goes
  // out.
  if (!page || page.roles.includes(role) === assigned) return;
  // Takes the role out before adding it at the end, so it cannot appear twice. Adding `ambassador`
  // to `crew_lead` gives `crew_lead, ambassador`.
  const changed = (roles: string[]) => [...roles.filter((held) => held !== role), ...(assigned ? [role] : [])];
  page.roles = changed(page.roles);
  // A new badge is shown until its owner hides it, even if they had chosen which badges to show.
  if (page.publicRoles) page.publicRoles = changed(page.publicRoles);
  // Goes up once for each badge changed, so a plan with two new badges raises it by two.
  page.editRevision++;
  const badge = recognitionRoles[role];
  tellMember(changing, assigned ? `You have a new badge: ${badge}.` : `Your badge was removed: ${badge}.`, '#/me');
};

const accessWords = (capability: string | undefined, follows: boolean, assigned: boolean): string => {
  if (!capability) return 'No workflow access goes with this recognition.';
  const name = capabilityName(capability);
  return follows ? `Also ${assigned ? 'grants' : 'removes'} ${name} for all shows.` : `${name} access stays as it is.`;
};

/** Plans the change of one recognition. */
export const recognitionStep = (
  changing: Changing,
  { role, assigned, accessChoice, bandIds }: Omit<RecognitionChange, 'expectedAssigned'>,
): { change: ChangeEffect; apply(): void } => {
  // What is decided here is fixed for the later `apply`, so the preview and the change rest on the
  // same choices.
  const { town, account } = changing;
  const choice = oneOf(['keep', 'change'], accessChoice, 'Choose explicitly whether work access changes too.');
  const isHeld = rolesOf(town, account).includes(role);
  const right = { capability: workflowAccess[role] ?? '', eventId: '*', granted: assigned };
  // Access changes only if the reviewer chose so, the role has a right, and the member's row
  // differs from the goal. A new ambassador without `street_team` gets it with `change`; one who
  // has it already keeps it, and the preview says that access stays as it is.
  const follows = choice === 'change' && right.capability !== '' && hasRow(account, right) !== assigned;
  const bands = role === 'manager' && assigned ? [...new Set(texts(bandIds))] : [];
  // The length is tested as well because `every` is true for an empty list. Otherwise a manager
  // could be assigned with no band at all.
  if (role === 'manager' && assigned && !(bands.length && bands.every((id) => town.bands.has(id))))
    refuse(400, 'Choose the bands that this manager manages.');
  // A band that no longer exists is shown by its id, so the earlier state can still be described.
  const words = (held: boolean, managed: readonly string[] = []) =>
    held ? ['Assigned', ...managed.map((id) => town.bands.get(id)?.name ?? id)].join(' · ') : 'Not assigned';
  return {
    change: {
      field: recognitionRoles[role] ?? role,
      before: words(isHeld, role === 'manager' ? town.managedBands.get(account.id) : []),
      after: words(assigned, bands),
      access: accessWords(right.capability, follows, assigned),
    },
    // The three parts are independent: setBadge may find nothing to do while access or bands still
    // change. The new bands replace the old set and are not added to it, and removing the role
    // stores an empty list.
    apply() {
      setBadge(changing, role, assigned);
      if (follows) setPermission(town, account, right);
      if (role === 'manager') town.managedBands.set(account.id, bands);
    },
  };
};

export const recognitionPlan = (steps: ReturnType<typeof recognitionStep>[], takesAway: boolean): ChangePlan => ({
  effect: 'Badges change on the profile and the member is told. Earned stickers stay.',
  changes: steps.map(({ change }) => change),
  did: 'changed the recognitions of',
  takesAway,
  apply() {
    for (const step of steps) step.apply();
  },
});

export const planRecognitions: Planner<'recognitions'> = (changing, sent) => {
  const { town, account } = changing;
  const items = itemsFrom(sent.items, ({ role }) => role, 'Change at least one recognition.');
  const steps = items.map((item) => {
    const role = oneOf(choices, item.role, 'There is no such recognition.');
    // Only an outdated view is refused, not a badge that stays as it is. A present manager sent
    // with expectedAssigned and assigned both true can so be given other bands.
    if (rolesOf(town, account).includes(role) !== item.expectedAssigned)
      refuse(409, `${recognitionRoles[role]} was changed in the meantime.`);
    if (item.assigned === true) mustBeLetIn(account);
    return recognitionStep(changing, { ...item, assigned: item.assigned === true });
  });
  // One removal among the items is enough to mark the whole plan as taking something away.
  return recognitionPlan(
    steps,
    items.some(({ assigned }) => assigned !== true),
  );
};

export const planAward: Planner<'award'> = ({ town, actor, account }, { achievementId }) => {
  const sticker = stickerFinder(town)(text(achievementId));
  if (!sticker?.published) return refuse(400, 'Choose a sticker.');
  const held = town.awards.get(keyOf(account.id, sticker.id));
  // An award whose credit was reversed does not block a new one; the preview then starts from
  // `Credit withdrawn`.
  if (held && !held.reversed) refuse(400, `This member has ${sticker.name} already.`);
  return {
    effect: 'The sticker goes into the member’s book. No attendance is recorded.',
    changes: [{ field: sticker.name, before: held ? 'Credit withdrawn' : 'Not earned', after: 'Approved' }],
    did: `approved the sticker ${sticker.name} for`,
    apply: () => void awardSticker(town, { account: account.id, sticker: sticker.id, by: actor.id }),
  };
};

export const planContribution: Planner<'contribution'> = (changing, sent) => {
  const { town, account } = changing;
  const kind = oneOf(contributionKinds, sent.kind, 'Choose a contribution.');
  const reference = text(sent.reference, 1000) || refuse(400, 'Name the source that verifies this contribution.');
  // The reference is lower-cased for the key only, so `Ride-Share Thread` and `ride-share thread`
  // count as one source, while the preview shows it as typed. The kind is part of the key, so one
  // source can verify two kinds.
  const id = keyOf(account.id, `${kind}:${reference.toLowerCase()}`);
  if (town.contributions.has(id)) refuse(400, 'This contribution is verified from this source already.');
  return {
    effect: 'It counts once towards the stickers for this kind of contribution. It gives no badge and no access.',
    changes: [{ field: `Contribution: ${codeWords(kind)}`, before: 'Not recorded', after: `Verified · ${reference}` }],
    did: 'verified a contribution by',
    apply() {
      creditContribution(town, id, account.id, kind);
      tellMember(changing, `K.X verified your contribution: ${codeWords(kind)}.`, '#/book');
    },
  };
};
