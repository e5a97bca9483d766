/** Reading and saving the directory choices of a person or an organization. */

import { Hono } from 'hono';
import { httpsAddress } from '../../../site/kit/outside-link.ts';
import {
  capabilitiesOf,
  contactChoices,
  serviceRoles,
  workAvailability,
  workKinds,
} from '../../../site/pages/shared/directory-options.ts';
import { keysOf } from '../../../site/pages/shared/page-vocabulary.ts';
import type { DirectoryEditorView, DirectorySettings, WorkLink } from '../../../site/records/directory-records.ts';
import { type Account, cardOf } from '../../account/people.ts';
import { sceneChoices } from '../../cities/scenes.ts';
import { genres } from '../../sample/roster.ts';
import {
  body,
  type Call,
  checkRevision,
  type Env,
  member,
  oneOf,
  ownedBy,
  refuse,
  text,
  texts,
} from '../../server/http.ts';
import { pageRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { identityOf } from '../access/pages.ts';
import { teamOf } from '../teams.ts';
import { isAdult, type Listing, listingFrom, listingOf, publicSamples, whoIs } from './listings.ts';

/**
 * Both routes pass through here, so reading the settings needs the same right as saving them. A
 * personal listing is open to its own person alone, whatever pageRights says, and canManage stays
 * false for it. Other listings need the edit right of the page.
 */
const editedIn = (call: Call) => {
  const { town } = call.var;
  const viewer = member(call);
  const key = listingFrom(town, call.req.param());
  const isPerson = key === `person:${viewer.id}`;
  const { edit, manage } = pageRights(town, viewer, key);
  if (key.startsWith('person:') ? !isPerson : !edit) refuse(403, 'U may not edit this listing.');
  return { town, viewer, key, isPerson, canManage: !isPerson && manage };
};

/** The confirmed adults of a team. */
const candidates = (town: Town, page: string): DirectoryEditorView['people'] =>
  teamOf(town, page).flatMap(({ account: id }) => {
    // A membership can name an account that is gone, or one without a confirmed age. Both are left
    // out, so they cannot be chosen as the inquiry contact either.
    const account = town.accounts.get(id);
    return account && isAdult(town, id)
      ? { id, name: cardOf(town, account).display_name, username: account.username }
      : [];
  });

/**
 * One value outside the choices refuses the whole list. Repeated values are dropped and the first
 * order is kept: b, a, b becomes b, a.
 */
const among = (choices: readonly string[], sent: unknown, refusal: string): string[] => [
  ...new Set(texts(sent).map((value) => oneOf(choices, value, refusal))),
];

/**
 * Anything but an array counts as no records. Object turns a null entry into an empty object, so
 * reading a field of it gives undefined and the field's own check can answer.
 */
const recordsIn = <Item>(sent: Item[] | undefined): Partial<Item>[] => (Array.isArray(sent) ? sent.map(Object) : []);

const linkFrom = (sent: Partial<WorkLink>): WorkLink => {
  // The address is settled first because an empty label borrows its host name.
  const url =
    httpsAddress(text(sent.url, 1000)) || refuse(400, `Work links begin with https://, unlike “${text(sent.url)}”.`);
  return { label: text(sent.label, 80) || new URL(url).hostname, url };
};

/**
 * Works in two stages. The form of every field is checked in any case, and whether the settings
 * are complete only when work is being published. A draft without roles can be saved, but one with
 * an unknown role cannot. Only the fields named here are taken from what was sent.
 */
const settingsFrom = (town: Town, viewer: Account, key: string, sent: Partial<DirectorySettings>) => {
  // Read before the rest, as the chosen roles decide which capabilities are allowed.
  const roles = among(keysOf(serviceRoles), sent.roles, 'Choose service roles from the list.');
  const eligible = publicSamples(town, viewer, key).map(({ id }) => id);
  const settings = {
    workEnabled: sent.workEnabled === true,
    sceneId: oneOf(
      ['', ...sceneChoices(town).map(({ id }) => id)],
      sent.sceneId ?? '',
      'Choose a scene from the list.',
    ),
    location: text(sent.location, 120),
    roles,
    capabilities: among(capabilitiesOf(roles), sent.capabilities, 'Each capability needs its service role.'),
    genres: among(genres, sent.genres, 'Choose genres from the list.'),
    summary: text(sent.summary, 600),
    aliases: texts(sent.aliases).map((alias) => text(alias, 80)),
    availability: oneOf(keysOf(workAvailability), sent.availability, 'Choose your availability.'),
    contactPreference: oneOf(keysOf(contactChoices), sent.contactPreference, 'Choose how people should contact u.'),
    workLinks: recordsIn(sent.workLinks).map(linkFrom),
    samples: recordsIn(sent.samples).map((sample) => ({
      id: oneOf(eligible, sample.id, 'One of the samples is no longer public. Choose another.'),
      roles: among(keysOf(serviceRoles), sample.roles, 'Choose sample roles from the list.'),
    })),
  };
  // These two limits stand before the early return, so they hold for unpublished settings too.
  if (settings.workLinks.length > 10) refuse(400, 'Give up to ten work links.');
  if (settings.samples.length > 6) refuse(400, 'Choose up to six work samples.');
  // Unpublished settings may be incomplete.
  if (!settings.workEnabled) return settings;
  if (!roles.length) refuse(400, 'Choose at least one service role before publishing.');
  // The roles of a sample must be a part of the chosen roles, and not an empty one. With only role
  // A chosen, a sample for A and B is refused, and so is a sample for none.
  if (settings.samples.some((sample) => !sample.roles.length || sample.roles.some((role) => !roles.includes(role))))
    refuse(400, 'Each sample needs a matching service role.');
  if (settings.contactPreference === 'links_only' && !settings.workLinks.length)
    refuse(400, 'Add a work link, or choose another way to be contacted.');
  return settings;
};

/** Chosen photos that are not public just now. The form cannot show them, so saving it does not take them back. */
const unofferedSamples = (town: Town, viewer: Account, key: string): Listing['samples'] => {
  // A photo that has left town.media is dropped for good. One that is still there but not offered
  // is kept.
  const offered = publicSamples(town, viewer, key).map(({ id }) => id);
  return listingOf(town, key).samples.filter(({ id }) => town.media.has(id) && !offered.includes(id));
};

export const routes = new Hono<Env>()
  .get('/directory-settings/:kind/:id', (call) => {
    const { town, viewer, key, isPerson, canManage } = editedIn(call);
    // The revision travels beside the settings, and the account is not sent.
    const { revision, account, ...settings } = listingOf(town, key);
    const { href, ...who } = whoIs(town, key);
    // The kind is compared with its colon, so that it has to match as a whole. Pages that the
    // viewer belongs to but may not edit are left out.
    const organizations = ownedBy(town.memberships, viewer.id)
      .filter(
        ({ page }) => workKinds.some((kind) => page.startsWith(`${kind}:`)) && pageRights(town, viewer, page).edit,
      )
      .map(({ page }) => identityOf(town, page))
      .map(({ kind, id, name }) => ({ kind, id, name }));
    return call.json({
      ...who,
      ...(isPerson && { privacy: town.profiles.get(viewer.id)?.privacy ?? 'private' }),
      adultConfirmed: isAdult(town, viewer.id),
      revision,
      settings,
      scenes: sceneChoices(town),
      genres,
      samples: publicSamples(town, viewer, key),
      canManage,
      people: canManage ? candidates(town, key) : [],
      organizations,
    } satisfies DirectoryEditorView);
  })
  .put('/directory-settings/:kind/:id', async (call) => {
    // The body is awaited before anything is looked up. From the revision check to the write there
    // is no further wait, so another save cannot slip in between.
    const sent = await body<DirectorySettings & { revision: number }>(call);
    const { town, viewer, key, isPerson, canManage } = editedIn(call);
    const held = listingOf(town, key);
    checkRevision(sent.revision, held.revision, 'These directory choices changed since you opened them.');
    // The held listing comes first, so what settingsFrom does not return, such as the inquiry
    // contact, survives the save.
    const next: Listing = { ...held, ...settingsFrom(town, viewer, key, sent), revision: held.revision + 1 };
    // The stored listing must still be the old one here, as the unoffered samples are read from
    // it. They go last and are the first to be cut: four chosen and three unoffered make seven,
    // and one of the three is lost.
    next.samples = [...next.samples, ...unofferedSamples(town, viewer, key)].slice(0, 6);
    if (isPerson)
      Object.assign(next, {
        account: viewer.id,
        listed: sent.listed === true,
        adultConfirmed: sent.adultConfirmed === true,
      });
    // A person can confirm their age and publish in the same save, because the new value counts.
    // For an organization it is the stored confirmation of the editor that counts.
    if (next.workEnabled && !(isPerson ? next.adultConfirmed : isAdult(town, viewer.id)))
      refuse(400, 'Confirm that u are 18 or older in your personal work settings before publishing work.');
    // Leaving the field out keeps the present contact, and an empty string clears it. On a
    // personal listing canManage is false, so sending the field at all is refused.
    if (sent.contactUserId !== undefined) {
      if (!canManage) refuse(403, 'Only those who manage team access choose the inquiry contact.');
      const ids = candidates(town, key).map(({ id }) => id);
      next.contactUserId = oneOf(['', ...ids], sent.contactUserId, 'Choose a confirmed adult on the team.');
    }
    // The only write comes after all the checks, so a refused save leaves the old listing whole.
    town.workListings.set(key, next);
    return call.json({});
  });
