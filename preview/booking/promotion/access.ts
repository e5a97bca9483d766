/** Who takes part in a show's promotion. */
import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import type { Named, Paged, PromoShow, PromoShowFacts } from '../../../site/records/promotion-records.ts';
import { isHere } from '../../account/people.ts';
import { packFactsOf } from '../../operations/show-facts.ts';
import { producersOf, type ShowAtWork, workOn } from '../../production/productions.ts';
import { type Call, refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { namedPerson, pageFrom } from '../../staff/paging.ts';
import { promoItemsOn } from '../promo-items.ts';

/** A media coordinator can follow a show's promotion without running the show. */
export const promotionRights = ({ account, production, rights }: ShowAtWork) => ({
  assign: rights.assign || rights.edit,
  edit: rights.edit,
  coordinate: rights.global || Boolean(production.positions.marketing?.includes(account.id)),
});

export const promotes = (work: ShowAtWork): boolean => work.rights.manage || promotionRights(work).coordinate;

/** The show of a call. Refuses callers who do not promote it or lack all `needed` rights. */
export const promotionOn = (call: Call, ...needed: (keyof ReturnType<typeof promotionRights>)[]): ShowAtWork => {
  // Asks only for the right to view, since a coordinator may have no more than that on the show;
  // the promotion rights are checked below.
  const work = workOn(call, 'view');
  // One of the named rights is enough: with `edit` and `coordinate` named, a coordinator who
  // cannot edit gets through. With none named, taking part in the promotion suffices.
  const mayDo = !needed.length || needed.some((right) => promotionRights(work)[right]);
  return promotes(work) && mayDo ? work : refuse(403, 'This promotion work is not granted to your account.');
};

/**
 * Repeated ids are merged and ids without a person are dropped, so the result can be shorter than
 * the list given.
 */
export const namedPeople = (town: Town, ids: string[]): Named[] =>
  [...new Set(ids)].flatMap((id) => namedPerson(town, id) ?? []).sort((a, b) => a.name.localeCompare(b.name));

/** Those who can be given an item of this show. */
export const possibleOwners = ({ town, account, show, production }: ShowAtWork): Named[] =>
  namedPeople(
    town,
    [
      ...[account.id, ...producersOf(town, show.id), ...(production.positions.marketing ?? [])],
      ...promoItemsOn(town, show.id).map(({ owner }) => owner),
    ].filter((id) => {
      // Drops the empty owner of unassigned items, and accounts that are gone or no longer here,
      // even if they still own an item.
      const person = town.accounts.get(id);
      return person && isHere(person);
    }),
  );

export const promoShow = ({ id, title, date, timeZone = sceneZone }: ShowRecord): PromoShow => ({
  id,
  title,
  date,
  timeZone,
});

export const promoFacts = (town: Town, show: ShowRecord): PromoShowFacts => {
  // Takes out the description alone, so a fact added to `packFactsOf` also reaches the callers of
  // this function.
  const { description: _, ...facts } = packFactsOf(town, show);
  return facts;
};

/**
 * The total counts all the rows given, not those on the page, so filter them before calling this.
 */
export const paged = <Row>(call: Call, rows: Row[], length: number): Paged<Row> => ({
  ...pageFrom(call, rows, length),
  total: rows.length,
});
