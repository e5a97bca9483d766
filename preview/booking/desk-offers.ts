/** Offers that are recorded at the operations desk. The band is notified of terms that it must answer. */
import { path } from '../../site/kit/answers.ts';
import { tellPeople } from '../operations/desk-news.ts';
import { teamIds } from '../pages/advances.ts';
import { lineupNames, setLineup } from '../production/guide/lineup.ts';
import type { ShowAtWork } from '../production/productions.ts';
import type { Sent } from '../server/desk-records.ts';
import { recordEdit } from '../shows/show-edits.ts';
import { tellAsked, tellDelegates } from './offer-answers.ts';
import { addOffers, isUnannounced, type Offer, offerName, saveOffer } from './offers.ts';

/** The desk can record an agreement that was made elsewhere, so the band's people are told of it. */
export const tellConfirmed = (work: ShowAtWork, offer: Offer): void => {
  const { town, show } = work;
  const { artistId = '', status } = offer;
  if (status !== 'confirmed' || show.date < town.clock.day()) return;
  const news = `${offerName(town, offer)} is recorded as confirmed`;
  const note = 'If nobody in the band agreed to this, tell the show’s lead.';
  tellPeople(work, teamIds(town, artistId), news, path`#/band-workspace/${artistId}`, { note });
};

/** Adds acts that production has confirmed to a public bill. A band's own acceptance does not announce it. */
export const announceConfirmed = ({ town, account, show }: ShowAtWork, offers: Offer[]): void => {
  const added = offers.filter((offer) => isUnannounced(town, show, offer));
  if (!added.length) return;
  const names = lineupNames(town, show);
  for (const offer of added) names.splice(offer.place ?? names.length, 0, offerName(town, offer));
  recordEdit(town, show, setLineup(town, show, names), account.id);
};

export const saveDeskOffer = (work: ShowAtWork, before: Offer | undefined, sent: Sent): Offer => {
  const asked = before?.pendingVersionId;
  const wasOn = before?.status === 'offered' || before?.status === 'confirmed';
  const wasConfirmed = before?.status === 'confirmed';
  const offer = saveOffer(work, before, sent);
  announceConfirmed(work, [offer]);
  if (!wasConfirmed) tellConfirmed(work, offer);
  if (offer.pendingVersionId !== asked) tellAsked(work, offer);
  if (wasOn && (offer.status === 'declined' || offer.status === 'withdrawn'))
    tellDelegates(work, offer, `the offer to ${offerName(work.town, offer)} is ${offer.status}`);
  return offer;
};

export const addDeskOffers = (work: ShowAtWork, items: Sent[], localsOnly = false): Offer[] => {
  const offers = addOffers(work, items, localsOnly);
  announceConfirmed(work, offers);
  for (const offer of offers) {
    tellAsked(work, offer);
    tellConfirmed(work, offer);
  }
  return offers;
};
