/** The way from visitor to member: what people may do and see before they are let in. */

import { Hono } from 'hono';
import { csv } from '../../site/kit/forms/typed-lists.ts';
import type { EntryShow, EntryShows, ModerationNotice } from '../../site/records/account-records.ts';
import { eventAdmission, hasEnded } from '../../site/shows/shared/event-admission.ts';
import { isInPublicScene } from '../cities/scenes.ts';
import { genres } from '../sample/roster.ts';
import { body, type Env, refuse, signedIn, text, texts } from '../server/http.ts';
import { opensShow } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { lineupOf, listedShows, publicListing, soonestFirst } from '../shows/listings.ts';
import { setSave } from '../shows/saves.ts';
import { accountKey, receiveRequest } from '../staff/reviews/review-files.ts';
import { freeEmail, provePassword, sendConfirmation } from './accounts.ts';
import { choose } from './identity.ts';

/** A decision of staff about an account, with everything the person was told about it. */
export interface Decision {
  id: string;
  account: string;
  notices: ModerationNotice[];
}

export const stores = () => ({ decisions: new Map<string, Decision>() });

/**
 * Lists shows for people who are not let in yet, the soonest first. A show that has ended is
 * dropped unless it is postponed, because its old date says nothing about when it takes place. The
 * lineup is cut down to names.
 */
const entryShows = (town: Town): EntryShow[] => {
  return listedShows(town)
    .filter(isInPublicScene)
    .filter((show) => !hasEnded(show, town.clock.now()) || show.occurrence?.state === 'postponed')
    .sort(soonestFirst)
    .map((show) => {
      // `disrupted` joins cancelled and postponed into one flag; the admission state is sent
      // beside it.
      const { state, cancelled, postponed } = eventAdmission(show, town.clock.now());
      return {
        ...publicListing(show),
        lineup: lineupOf(town, show).map(({ name }) => name),
        disrupted: cancelled || postponed,
        admissionState: state,
      };
    });
};

export const routes = new Hono<Env>()
  .get('/entry/shows', (call) => call.json({ shows: entryShows(call.var.town) } satisfies EntryShows))
  .post('/entry/email', async (call) => {
    const { town } = call.var;
    const account = signedIn(call);
    const { email, currentPassword } = await body(call);
    // This route serves only addresses that are still unconfirmed.
    if (account.verified) return refuse(409, 'Your email is confirmed already. Change it in your settings.');
    // The password is proved before the address changes, and the confirmation goes out last, when
    // the account already holds the new address.
    provePassword(account, currentPassword);
    account.email = freeEmail(town, email, account);
    sendConfirmation(town, account);
    return call.json({});
  })
  .put('/entry/preparation', async (call) => {
    const account = signedIn(call);
    const { bio, shows } = await body(call);
    // An empty bio counts as something to keep, so it can clear the old one; only a bio that was
    // not sent is ignored here.
    if (bio === undefined && !shows) refuse(400, 'There is nothing to keep.');
    // Unknown shows and those that the account may not open are left out silently. The answer
    // contains the list that was really kept.
    const open = texts(shows).filter((id) => {
      const show = call.var.town.shows.get(id);
      return show && opensShow(call.var.town, account, show);
    });
    // Both parts are replaced together, so a caller who changes one must send the other again.
    account.preparation = { bio: text(bio), shows: open };
    return call.json(account.preparation);
  })
  .post('/entry/resubmit', (call) => {
    const account = signedIn(call);
    // The state moves on just below, so a second call is refused and the request is not handed in
    // twice.
    if (account.entry !== 'changes_requested') return refuse(409, 'K.X is no longer waiting for changes from you.');
    account.entry = 'waiting_review';
    delete account.memberMessage;
    receiveRequest(call.var.town, accountKey(account.id), account.id);
    return call.json({});
  })
  .post('/entry/onboarding', async (call) => {
    const { town } = call.var;
    const account = signedIn(call);
    const { homeScene, interests, savePrepared } = await body(call);
    const page = town.profiles.get(account.id);
    // A known genre takes the spelling of the list whatever its case: if the list has “Dub”, a
    // typed “dub” becomes “Dub”. Other words stay as typed.
    const named = csv(text(interests)).map(
      (typed) => genres.find((genre) => genre.toLowerCase() === typed.toLowerCase()) ?? typed,
    );
    if (page && named.length) {
      // The set drops genres that the page has already and keeps the old ones in front. The
      // revision rises only when at least one genre was named.
      page.favorite_genres = [...new Set([...page.favorite_genres, ...named])];
      page.editRevision++;
    }
    // These shows passed the check for opening when the preparation was kept.
    if (savePrepared) for (const show of account.preparation.shows) setSave(town, account.id, show, true);
    // An absent or unknown scene is skipped, not refused, so the rest of the onboarding still
    // completes.
    if (town.scenes.has(String(homeScene))) choose(town, account, 'homeScene', String(homeScene));
    account.onboarded = true;
    return call.json({});
  });
