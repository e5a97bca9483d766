/** A band's side of an offer: who may read it, and its answers. Every screen's answer goes through `plannedAnswer`. */
import { moneyLabel } from '../../site/kit/forms/money.ts';
import { dayLabel } from '../../site/kit/time/labels.ts';
import { sceneZone } from '../../site/kit/time/scene-clock.ts';
import type { ArtistRights, OfferAnswer, OfferedShow } from '../../site/records/role-records.ts';
import type { Account } from '../account/people.ts';
import { deskHref } from '../operations/desk-news.ts';
import { tell } from '../posts/notices.ts';
import { producersOf, productionOf } from '../production/productions.ts';
import type { Sent } from '../server/desk-records.ts';
import { keyOf, oneOf, refuse, text } from '../server/http.ts';
import { pageRights, showRights } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import type { ShowRecord } from '../shows/shows.ts';
import { isOff } from '../staffing/shifts/shifts.ts';
import { checkedOffer, type Offer, offerName, offerState, saveOffer } from './offers.ts';

export const bookingGrants = (town: Town, account: Account, band: string): string[] =>
  pageRights(town, account, `artist:${band}`).booking
    ? (town.memberships.get(keyOf(account.id, `artist:${band}`))?.actions ?? []).filter((action) =>
        action.startsWith('organization.booking.'),
      )
    : [];

/** Any booking grant reads the offers; only `respond` accepts or declines them. */
export const artistRights = (town: Town, account: Account, band: string): ArtistRights => {
  const grants = bookingGrants(town, account, band);
  return {
    read: grants.length > 0,
    member: pageRights(town, account, `artist:${band}`).member,
    advance: grants.includes('organization.booking.advance'),
    respond: grants.includes('organization.booking.respond'),
  };
};

/** Those that were put to the band, the waiting ones first. One that went back to being a candidate is internal again. */
export const sentOffersTo = (town: Town, band: string): Offer[] =>
  [...town.offers.values()]
    .filter(
      ({ artistId, show, status }) =>
        artistId === band && town.shows.has(show) && !['candidate', 'contacted'].includes(status),
    )
    .filter(({ history }) => history.some(({ status }) => status === 'offered'))
    .reverse()
    .sort((one, other) => Number(awaitsAnswer(town, other)) - Number(awaitsAnswer(town, one)));

export const awaitsAnswer = (town: Town, offer: Offer): boolean => offerState(town, offer) === 'offered';

const showOf = (town: Town, offer: Offer): ShowRecord =>
  town.shows.get(offer.show) ?? refuse(404, 'This show is no longer available.');

export const offeredShow = (town: Town, offer: Offer): OfferedShow => {
  const { id, title, date, timeZone = sceneZone, status = 'confirmed' } = showOf(town, offer);
  const removed = town.productions.get(id)?.state === 'removed';
  return { title, date, timeZone, removed, status: isOff(town, id) && !removed ? 'cancelled' : status };
};

/** The terms as the band reads them. The desk's own note stays with the desk. */
export const briefOf = (town: Town, offer: Offer): string => {
  const { date, venue } = showOf(town, offer);
  return [
    `${dayLabel(date, { empty: 'Date not set' })} at ${venue || 'a venue that is not set yet'}`,
    `Slot: ${offer.slot}`,
    `Guarantee: ${moneyLabel(offer.guarantee, { empty: 'Not agreed' })}`,
  ].join('\n');
};

const answers = {
  accept: {
    status: 'confirmed',
    news: 'accepted the offer',
    warning:
      'Accepting confirms this act for the slot on exactly these terms. It announces nothing and moves no money.',
  },
  decline: {
    status: 'declined',
    news: 'declined the offer',
    warning: 'Declining ends this offer. Only production can send another.',
  },
  question: {
    status: '',
    news: 'asks about the offer',
    warning: 'A question accepts nothing. The offer and its deadline stay as they are.',
  },
} as const;

/** Checks an answer and changes nothing; `apply` gives it. */
export const plannedAnswer = (town: Town, account: Account, offer: Offer, sent: Sent) => {
  const action = oneOf<OfferAnswer>(['accept', 'decline', 'question'], sent.action, 'Choose a response.');
  const [note, show] = [text(sent.note, 2000), showOf(town, offer)];
  const rights = artistRights(town, account, offer.artistId ?? '');
  if (!(action === 'question' ? rights.read : rights.respond)) refuse(403, 'A current response grant is required.');
  if (!awaitsAnswer(town, offer)) refuse(409, `This offer is ${offerState(town, offer)}, so it takes no response.`);
  if (action === 'question' && !note) refuse(400, 'Write your question.');
  const { status, news, warning } = answers[action];
  const work = {
    town,
    account,
    show,
    production: productionOf(town, show.id),
    rights: showRights(town, account, show.id),
  };
  const change = { status, conflictChecked: offer.conflictChecked };
  if (status) checkedOffer(work, offer, change);
  return {
    ...{ action, note, warning },
    apply(): void {
      if (status) saveOffer(work, offer, change);
      offer.answers = [...(offer.answers ?? []), { action, note, by: account.id, at: town.clock.stamp() }];
      const about = {
        kind: 'work',
        actor: account.id,
        show: show.id,
        href: deskHref(show.id, 'booking'),
        note,
      } as const;
      for (const producer of producersOf(town, show.id))
        tell(town, { ...about, account: producer, text: `${show.title}: ${offerName(town, offer)} ${news}` });
    },
  };
};
