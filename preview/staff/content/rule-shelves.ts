/** Stickers and benefits on the Content Desk: records with a rule that members have relied on. */
import { stickerShapes } from '../../../site/book/shared/sticker-shapes.ts';
import { path } from '../../../site/kit/answers.ts';
import { sceneDayOf } from '../../../site/kit/time/scene-clock.ts';
import { capitalised } from '../../../site/kit/words.ts';
import type { BenefitDefinition } from '../../../site/records/benefit-records.ts';
import type { BenefitFields, RuleImpact, StickerFields } from '../../../site/records/content-records.ts';
import type { StickerDefinition } from '../../../site/records/sticker-records.ts';
import { contributionKinds, criterionKinds } from '../../../site/staff/shared/content-choices.ts';
import { type Account, cardOf } from '../../account/people.ts';
import { definitionFrom, type StoredBenefit, saveBenefit } from '../../book/benefits/definitions.ts';
import { openStates, placesTaken, reservationsOf } from '../../book/benefits/reservations.ts';
import { grantEarned } from '../../book/stickers.ts';
import { linkIn, textIn } from '../../pages/drafted-page.ts';
import { oneOf, refuse } from '../../server/http.ts';
import { isAdministrator } from '../../server/rights.ts';
import type { ShowsMedia, Town } from '../../server/town.ts';
import { checkChosen } from './choices.ts';
import { counted, type Shelf } from './shelf.ts';

/**
 * Manages stickers and benefits for the desk, where earlier awards and reservations depend on a
 * record's rule. `impact` gathers what already relies on that rule, so it can be shown before a
 * change. `publish` checks the entry and returns a preview sentence with a function that saves;
 * `archive` returns the same pair but keeps the record and only turns `published` off. Publishing
 * a sticker also notes the old rule on awards already given and then grants new ones. The media
 * check here lets accepted members see the artwork of any sticker, published or not.
 */
export const showsMedia: ShowsMedia = (town, viewer, id) =>
  viewer?.entry === 'accepted' && [...town.stickers.values()].some(({ artwork }) => artwork === id);

/** The unused reservations of benefits: somebody looks at each before the rule behind it changes. */
const toReview = (town: Town, benefits: string[]): RuleImpact['reviewRequired'] =>
  benefits
    .flatMap((benefit) => reservationsOf(town, benefit))
    .filter(({ state }) => openStates.includes(state))
    .map(({ id, revision, accepted: { name, terms }, account, state }) => {
      // The account may be gone while its reservation remains, hence the fallback name. The name
      // and terms are those the holder accepted, not the benefit's present ones.
      const holder = town.accounts.get(account);
      return {
        id,
        name,
        terms,
        state,
        version: String(revision),
        holder: holder ? cardOf(town, holder).display_name : 'Former member',
      };
    });

/**
 * Reversed awards are included, so a caller that must pass them over, as `publish` does, tests
 * `reversed` itself.
 */
const awardsOf = (town: Town, id: string) => [...town.awards.values()].filter(({ sticker }) => sticker === id);

/**
 * Keeps only the fields that the chosen kind uses, since the editor sends all four. An attendance
 * rule with threshold 5, an empty `eventId` and a leftover contribution is stored as just its kind
 * and threshold. `heldShow` is the show of the published rule, and is not given for a new sticker.
 */
const criteriaFrom = (
  town: Town,
  sent: StickerFields['criteria'],
  heldShow?: string,
): StickerDefinition['criteria'] => {
  const { threshold, eventId } = sent;
  const kind = oneOf(criterionKinds, sent.kind, 'Choose the verified criterion.');
  // Both ends are allowed. `isInteger` also turns away 2.5, NaN and a number sent as text, such as
  // `"5"`.
  if (!(Number.isInteger(threshold) && threshold >= 1 && threshold <= 10_000))
    refuse(400, 'The required total must be a whole number from 1 to 10000.');
  if (kind === 'contribution')
    return { kind, threshold, contribution: oneOf(contributionKinds, sent.contribution, 'Choose the contribution.') };
  if (kind !== 'event') return { kind, threshold };
  if (threshold !== 1) refuse(400, 'A single show is attended once: set the required total to 1.');
  // A sticker's show may be missing from the catalogue; it is accepted as long as it is not replaced.
  return eventId === heldShow || town.shows.has(eventId)
    ? { kind, threshold, eventId }
    : refuse(400, 'Choose the show of this criterion.');
};

/**
 * `sceneId` is an `own` field: its published value is kept in the desk file and not in the
 * sticker. The fields under `rule` are those that decide who earns it.
 */
export const stickerShelf: Shelf<StickerFields & { sceneId: string }> = {
  kind: 'achievement',
  noun: 'sticker',
  blank: {
    name: '',
    sceneId: '',
    description: '',
    automatic: false,
    artwork: '',
    shape: '',
    artworkRightsConfirmed: false,
    criteria: { kind: 'attendance', threshold: 1, eventId: '', contribution: 'community' },
    artistCredit: { name: '', url: '' },
  },
  own: ['sceneId'],
  rule: ['criteria', 'automatic'],
  ids: (town) => town.stickers.keys(),
  live(town, id) {
    const sticker = town.stickers.get(id);
    return sticker && { entry: sticker as Partial<StickerFields>, published: sticker.published };
  },
  row: (_, { description }) => ({ summary: description }),
  links: () => [],
  impact(town, id) {
    // A sticker can be a requirement of several benefits, so changing it also puts their open
    // reservations up for review.
    const asking = [...town.benefits.values()].filter(({ definition }) => definition.achievementIds.includes(id));
    return {
      earned: awardsOf(town, id).length,
      reviewRequired: toReview(
        town,
        asking.map(({ id }) => id),
      ),
      benefits: asking.map(({ definition: { name } }) => ({ name })),
    };
  },
  publish(town, { id, entry, before, actor }) {
    const { artwork, artistCredit, automatic } = entry;
    const held = town.stickers.get(id);
    checkChosen(town, actor, 'art', [artwork], [before.artwork]);
    // Permission has to be confirmed when the artwork changes, not each time the sticker is
    // published with the same picture or with none.
    if (artwork && artwork !== before.artwork && !entry.artworkRightsConfirmed)
      refuse(400, 'Confirm that you have permission to use this artwork.');
    // These three are taken out of what is carried over, so that they do not return unasked: a
    // cleared credit must vanish, and the other two belong to the old picture. A new sticker
    // starts with a colour alone.
    const { artistCredit: _, placeholder, artworkVersion, ...kept } = held ?? { color: '#c9a274' };
    const credit = {
      name: textIn(artistCredit.name, 'Artwork artist', 200),
      url: linkIn(artistCredit.url, 'Artwork credit link'),
    };
    if (credit.url && !credit.name) refuse(400, 'Name the artist that the credit link leads to.');
    // The old fields are spread first so that the entry's values replace them. The placeholder and
    // artwork version come back only if the artwork is the same as before.
    const sticker: StickerDefinition = {
      ...kept,
      id,
      artwork,
      automatic,
      published: true,
      name: textIn(entry.name, 'Name', 200),
      description: textIn(entry.description, 'Description', 1500),
      criteria: criteriaFrom(town, entry.criteria, held && before.criteria.eventId),
      shape: oneOf(['', ...stickerShapes], entry.shape, 'Choose one of the sticker shapes.'),
      ...(credit.name && { artistCredit: credit }),
      ...(artwork === before.artwork && {
        ...(placeholder && { placeholder }),
        ...(artworkVersion && { artworkVersion }),
      }),
    };
    // The steps depend on their order. Existing awards get the old rule first, because awards
    // granted further down are earned under the new one. The sticker is then stored before
    // anything is granted, so that granting works with the new rule.
    const run = () => {
      // `??=` keeps the first rule noted: an award earned under rule A still says A after the
      // sticker has moved on to B and then C. Reversed awards are left alone.
      if (held) for (const award of awardsOf(town, id)) if (!award.reversed) award.earnedUnder ??= held.criteria;
      town.stickers.set(id, sticker);
      const evidence = [...town.attendance.values(), ...town.contributions.values()];
      // The set makes sure that an account with many attendances and contributions is handled
      // once.
      for (const account of new Set(evidence.map(({ account }) => account))) grantEarned(town, account);
    };
    const given = automatic ? 'Members whose accepted evidence meets its rule get it, sealed.' : 'Only staff award it.';
    return [`The sticker appears in every Sticker Book. ${given} Nobody loses one that they earned.`, run];
  },
  // The rule and the awards are not touched, so the sticker can be published again as it was.
  archive: (town, id) => [
    `The sticker can no longer be earned. ${counted(awardsOf(town, id).length, 'earned sticker')} will be retained.`,
    () => town.stickers.set(id, { ...(town.stickers.get(id) as StickerDefinition), published: false }),
  ],
};

/**
 * Refuses by throwing, so callers run it for its effect and ignore what it returns.
 */
const checkConfigures = (actor: Account): unknown =>
  isAdministrator(actor) || refuse(403, 'Only a full administrator changes a live benefit. Send the draft for review.');

/**
 * Nearly every field counts as part of the rule, because members accepted these terms when they
 * reserved. The name, description and scene do not.
 */
export const benefitShelf: Shelf<BenefitFields & { sceneId: string }> = {
  kind: 'reward',
  noun: 'benefit',
  blank: {
    name: '',
    sceneId: '',
    description: '',
    type: 'merch',
    terms: '',
    limit: 1,
    allocation: 1,
    expires: '',
    eventIds: [],
    achievementIds: [],
    roles: [],
    benefit: {
      schema: 1,
      provider: '',
      sponsor: '',
      value: '',
      fulfillmentOwnerId: '',
      support: '',
      fulfillment: '',
      exclusions: '',
      approval: false,
      plusOne: false,
      plusOneRules: 'Holder only',
      holdMinutes: 30,
      reservationDeadline: '',
      usableFrom: '',
      usableUntil: '',
      cancellationRule: 'staff_review',
    },
  },
  own: ['sceneId'],
  rule: ['type', 'terms', 'limit', 'allocation', 'expires', 'eventIds', 'achievementIds', 'roles', 'benefit'],
  ids: (town) => town.benefits.keys(),
  // The stored definition is reshaped for the editor on a copy, so the times in the original are
  // kept.
  live(town, id) {
    const held = town.benefits.get(id)?.definition;
    if (!held) return undefined;
    // The editor only has dates, so a stored time must not appear as a change.
    const benefit = { ...held.benefit, reservationDeadline: sceneDayOf(held.benefit.reservationDeadline) };
    return { entry: { ...held, benefit, expires: sceneDayOf(held.expires) }, published: held.published };
  },
  row: (town, { type, allocation }, id) => ({
    summary: `${capitalised(type)} · ${placesTaken(town, id)} of ${allocation} taken`,
  }),
  links: (town, id, _, actor) =>
    isAdministrator(actor)
      ? [{ href: path`#/admin/redemptions?q=${town.benefits.get(id)?.definition.name ?? ''}`, label: 'Redemptions' }]
      : [],
  impact: (town, id) => ({
    committedAllocation: placesTaken(town, id),
    reviewRequired: toReview(town, [id]),
  }),
  publish(town, { id, entry, before, actor }) {
    // Comes before the other checks, so that somebody who may not publish hears that first. Drafts
    // do not pass through here.
    checkConfigures(actor);
    checkChosen(town, actor, 'recognition', entry.roles, before.roles);
    const taken = placesTaken(town, id);
    // With 7 places taken, a total of 6 is refused and 7 is accepted. A total below 1 is not
    // judged here but goes on to `definitionFrom`.
    if (entry.allocation >= 1 && entry.allocation < taken)
      refuse(
        400,
        `This benefit already has ${counted(taken, 'reserved or redeemed place')}. The total cannot be lower.`,
      );
    // Built while planning, so a refusal over the fields comes before the preview; the returned
    // function merely saves the result.
    const definition = definitionFrom(town, id, { ...entry, published: true } as BenefitDefinition);
    return [
      'Members who meet its requirements can reserve this benefit. Existing reservations keep the terms they accepted.',
      () => saveBenefit(town, id, definition),
    ];
  },
  // Needs a stored benefit and the same right as publishing. The definition is saved again whole,
  // with `published` as the one difference.
  archive(town, id, actor) {
    checkConfigures(actor);
    const { definition } = town.benefits.get(id) as StoredBenefit;
    return [
      'This benefit can no longer be reserved. Existing reservations keep the terms they accepted.',
      () => saveBenefit(town, id, { ...definition, published: false }),
    ];
  },
};
