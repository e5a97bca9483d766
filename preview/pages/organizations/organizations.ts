/**
 * The pages of promoters and partners: their contents and editors, and whether K.X has confirmed who represents them.
 */

import { Hono } from 'hono';
import { isUpcoming } from '../../../site/pages/shared/coming-shows.ts';
import { contactPurposes, partnerTypes } from '../../../site/pages/shared/organization-vocabulary.ts';
import type {
  OrganizationContacts,
  OrganizationKind,
  OrganizationPageView,
  OrganizationRecord,
  OrganizationValues,
  PartnerType,
  PublicOrganization,
  RepresentationDecision,
} from '../../../site/records/organization-records.ts';
import { follows } from '../../account/follow-graph.ts';
import { type Account, cardOf, isHere } from '../../account/people.ts';
import { cityOf, sceneChoices } from '../../cities/scenes.ts';
import { mediaUrl, ownMedia } from '../../posts/media.ts';
import { changeSettings, settingsOf } from '../../posts/notifications/alerts.ts';
import { postsFrom } from '../../posts/posts.ts';
import {
  body,
  type Call,
  checkRevision,
  digest,
  type Env,
  keyOf,
  member,
  oneOf,
  refuse,
  text,
  texts,
} from '../../server/http.ts';
import { administrator, isAdministrator, pageRights } from '../../server/rights.ts';
import type { ShowsMedia, Town } from '../../server/town.ts';
import { withoutEmpty } from '../../server/without-empty.ts';
import { soonestFirst } from '../../shows/listings.ts';
import { audit } from '../../staff/audit.ts';
import { evidenceLinksFrom } from '../../staff/cases.ts';
import { paged } from '../access/listing.ts';
import { linkIn, linksIn } from '../drafted-page.ts';
import { datedShows, pageShow } from '../page-shows.ts';
import { isArchived, ownersOf, pagesOf, shownTeam, teamOf } from '../teams.ts';
import { creditedPages } from './organizer-credits.ts';

/**
 * A removed badge keeps its entry with confirmed set to false. That tells a revoked badge from one
 * that was never reviewed, and lets the revision go on counting.
 */
interface Representation extends RepresentationDecision {
  confirmed: boolean;
  /** A digest of the name and links that the reviewer checked. */
  identity: string;
  /**
   * Counts the decisions about the badge, apart from the revision of the page's contents.
   */
  revision: number;
}

export const stores = () => ({
  partnerPages: new Map<string, OrganizationRecord>(),
  /** The last decision about a badge, by page. */
  representations: new Map<string, Representation>(),
});

/**
 * The record is the stored object itself, so saving changes it in place.
 */
interface Organization {
  kind: OrganizationKind;
  /** As in `promoter:<id>`. */
  page: string;
  record: OrganizationRecord;
}

/**
 * A kind other than the two leaves record false and ends in the same refusal as an unknown id.
 * This is also what makes the cast of kind below hold.
 */
const organizationOf = (call: Call): Organization => {
  const { kind = '', id = '' } = call.req.param();
  const { organizers, partnerPages } = call.var.town;
  const record = kind === 'promoter' ? organizers.get(id) : kind === 'partner' && partnerPages.get(id);
  if (!record) return refuse(404, 'This organization is not available.');
  return { kind: kind as OrganizationKind, page: `${kind}:${id}`, record };
};

/**
 * Takes off what is not an editable value and fills the gaps, so that a sparse record, such as a
 * sample promoter without links, reads like a full one. The stored values come last and win over
 * the defaults. Name and scene have no default and must be in the record.
 */
const valuesOf = ({ id, contacts, revision, ...values }: OrganizationRecord): OrganizationValues => ({
  serviceArea: '',
  partnerType: '',
  bio: '',
  genres: [],
  website: '',
  contactUrl: '',
  supportUrl: '',
  links: [],
  photo: '',
  banner: '',
  photoCredit: '',
  bannerCredit: '',
  ...values,
});

/**
 * Every known purpose gets an entry, and other keys in the input are dropped.
 */
const contactsOf = (ids: Partial<Record<string, unknown>> = {}): OrganizationContacts =>
  Object.fromEntries(contactPurposes.map((purpose) => [purpose, text(ids[purpose])])) as OrganizationContacts;

/**
 * Somebody whose account is gone or not here is passed over although their membership remains. The
 * lists made from this can thus be shorter than the team.
 */
const peopleIn = (town: Town, team: { account: string }[]) =>
  team.flatMap(({ account: id }) => {
    const account = town.accounts.get(id);
    if (!account || !isHere(account)) return [];
    return { id, name: cardOf(town, account).display_name, username: account.username };
  });

/* ---- The badge ---- */

export const identityOf = (record: OrganizationRecord): string => {
  // Read through valuesOf, so that a missing field and an empty one give the same digest.
  const { name, partnerType, website, contactUrl, supportUrl, links } = valuesOf(record);
  // Only what is listed here can end a confirmation; bio, genres and pictures may change freely.
  // An empty type counts as “other”, so going from one to the other keeps the badge. Adding a
  // field here would change the digests and send confirmed pages back to review.
  return digest([name, partnerType || 'other', website, contactUrl, supportUrl, links]);
};

/**
 * Goes by the actions a member has now. A representative who stays on the team but loses both of
 * these no longer counts.
 */
const representativesOf = (town: Town, page: string) =>
  peopleIn(
    town,
    teamOf(town, page).filter(
      ({ actions }) => actions.includes('organization.owner') || actions.includes('organization.manage'),
    ),
  ).map(({ id, name }) => ({ id, name }));

/**
 * Whether the representative is confirmed. Ends when the name or links change, or the representative leaves the page.
 */
export const representationOf = (town: Town, { page, record }: Organization): string => {
  // The state is worked out at each reading and never stored. A renamed page needs review, and if
  // it takes its old name back while all else is the same, the digest matches and it is verified
  // again without a new decision.
  const decision = town.representations.get(page);
  if (!decision?.confirmed) return decision ? 'revoked' : 'not_reviewed';
  const isRepresented = representativesOf(town, page).some(({ id }) => id === decision.representativeId);
  return isRepresented && decision.identity === identityOf(record) && !isArchived(town, page)
    ? 'verified'
    : 'needs_review';
};

/* ---- Reading ---- */

const publicPage = (town: Town, viewer: Account, organization: Organization): PublicOrganization => {
  const { kind, page, record } = organization;
  // These four are taken out because they are not shown as stored: the scene and pictures are
  // turned into a city and addresses, and the name is set outside withoutEmpty.
  const { name, sceneId, photo, banner, ...values } = valuesOf(record);
  const verified = representationOf(town, organization) === 'verified';
  // A contact is shown only if the viewer may see them on the team, they are here and their
  // profile is public. When one of these ends, they vanish from the page while the record still
  // names them.
  const listed = peopleIn(town, shownTeam(town, viewer, page)).filter(
    ({ id }) => town.profiles.get(id)?.privacy === 'public',
  );
  const contacts = contactPurposes.flatMap((purpose) => {
    // The empty object stands in for a contact who is unset or not listed, and the purpose is then
    // skipped.
    const { name, username } = listed.find(({ id }) => id === record.contacts?.[purpose]) ?? {};
    return name && username ? { purpose, name, username, href: `#/profile/${username}` } : [];
  });
  // Holds back the support and contact links and the contact people, but not the website. Editors
  // still find the links in their form, which is filled from the record.
  const isWithheld = values.partnerType === 'ticket_provider' && !verified;
  return {
    ...withoutEmpty({
      ...values,
      scene: cityOf(town, sceneId),
      image: mediaUrl(town, photo),
      bannerUrl: mediaUrl(town, banner),
      // Nobody is sent to a help desk that may not be the seller's.
      ...(isWithheld && { supportUrl: '', contactUrl: '' }),
    }),
    kind,
    id: record.id,
    name,
    status: isArchived(town, page) ? 'archived' : 'active',
    claimed: ownersOf(town, page).length > 0,
    contacts: isWithheld ? [] : contacts,
    verification: {
      verified,
      summary: `K.X has ${verified ? '' : 'not '}confirmed that the people who run this page represent ${record.name}.`,
      explanation: 'The badge says who speaks here. It is not a recommendation, cannot be bought and grants no access.',
    },
  };
};

const showsOf = (town: Town, page: string, asked: Record<string, string>) => {
  const shows = datedShows(town)
    .filter((show) => creditedPages(town, show).includes(page))
    .sort(soonestFirst)
    .map((show) => ({ ...pageShow(show), ...withoutEmpty({ venue: show.venue }) }));
  // The shows are sorted once, soonest first, and then split. The test for past shows compares the
  // same objects, so each show lands in exactly one of the two lists.
  const ahead = shows.filter((show) => isUpcoming(show, town.clock.now()));
  const { items: coming, ...upcoming } = paged(ahead, asked.upcoming, 6);
  // Past shows run backwards from the latest. With shows on days 1, 5 and 9 and today day 6, day 9
  // is ahead and the past reads 5, 1. filter has made a new array, so reverse leaves shows as it
  // was.
  const { items: gone, ...past } = paged(shows.filter((show) => !ahead.includes(show)).reverse(), asked.past, 8);
  return { shows: [...coming, ...gone], pagination: { upcoming, past } };
};

/**
 * Everybody who may open the page gets the public part and their own rights. The editor's form is
 * added only with the edit right, and the evidence and representatives only for an administrator.
 * Without the right, the key is absent and not empty.
 */
const viewOf = (
  town: Town,
  viewer: Account,
  organization: Organization,
  asked: Record<string, string>,
): OrganizationPageView => {
  const { page, record } = organization;
  const { member, edit, publish, manage } = pageRights(town, viewer, page);
  const canVerify = isAdministrator(viewer);
  const decision = town.representations.get(page);
  const { at = '', reason = '', representativeId = '', evidence = [] } = decision ?? {};
  const people = peopleIn(town, teamOf(town, page));
  return {
    page: publicPage(town, viewer, organization),
    ...showsOf(town, page, asked),
    posts: postsFrom(town, viewer, page),
    followPreference: {
      sceneOnly: town.sceneOnlyFollows.has(keyOf(viewer.id, page)),
      notifications: !settingsOf(town, viewer.id).muted.includes(page),
    },
    member,
    canEdit: edit,
    canPublish: publish,
    canManage: manage,
    canVerify,
    managedVenues: pagesOf(town, viewer.id, 'venue').flatMap(({ id, name }) =>
      pageRights(town, viewer, `venue:${id}`).edit ? { id, name } : [],
    ),
    revision: record.revision ?? 1,
    verificationRevision: decision?.revision ?? 0,
    ...(edit && {
      editor: {
        raw: withoutEmpty(valuesOf(record)),
        scenes: sceneChoices(town),
        people,
        contacts: withoutEmpty(contactsOf(record.contacts)),
      },
    }),
    ...(canVerify && {
      verification: {
        state: representationOf(town, organization),
        ...(decision && { stored: { at, reason, representativeId, evidence } }),
      },
      representatives: representativesOf(town, page),
    }),
  };
};

/**
 * The viewer plays no part: a picture can be seen for as long as some organization uses it as its
 * photo or banner.
 */
export const showsMedia: ShowsMedia = (town, _, media) =>
  [...town.organizers.values(), ...town.partnerPages.values()].some(({ photo, banner }) =>
    [photo, banner].includes(media),
  );

/* ---- Saving ---- */

const valuesFrom = (
  town: Town,
  editor: Account,
  { kind, record }: Organization,
  sent: Record<string, unknown>,
): OrganizationValues => {
  // A picture that stays the same is not checked for its owner, so an editor can save a page whose
  // photo a colleague uploaded. A new one must be the editor's own, and an empty value removes it.
  const image = (key: 'photo' | 'banner') =>
    !sent[key] || sent[key] === record[key] ? text(sent[key]) : ownMedia(town, editor, sent[key]).id;
  const genres = [...new Set(texts(sent.genres))];
  // Called for its refusal alone, as the result is not used. The limit is on all genres together,
  // commas included: “folk,punk” counts as nine.
  text(genres.join(','), 500);
  return {
    name: text(sent.name, 140) || refuse(400, 'Give the organization a name.'),
    sceneId: oneOf(['', ...sceneChoices(town).map(({ id }) => id)], sent.sceneId, 'Choose a scene from the list.'),
    serviceArea: text(sent.serviceArea, 160),
    partnerType:
      kind === 'partner'
        ? oneOf(Object.keys(partnerTypes) as PartnerType[], sent.partnerType, 'Choose the organization’s type.')
        : '',
    bio: text(sent.bio, 1200),
    genres,
    website: linkIn(sent.website, 'The official website'),
    contactUrl: linkIn(sent.contactUrl, 'The contact destination'),
    supportUrl: linkIn(sent.supportUrl, 'The support destination'),
    links: linksIn(texts(sent.links).join('\n'), 'Other official links'),
    photo: image('photo'),
    banner: image('banner'),
    photoCredit: text(sent.photoCredit, 200),
    bannerCredit: text(sent.bannerCredit, 200),
  };
};

const changed = 'This organization changed since you opened it.';

export const routes = new Hono<Env>()
  .get('/organization-profiles/:kind/:id', (call) =>
    call.json(viewOf(call.var.town, member(call), organizationOf(call), call.req.query())),
  )
  .put('/organization-profiles/:kind/:id', async (call) => {
    const { town } = call.var;
    const editor = member(call);
    const organization = organizationOf(call);
    const sent = await body(call);
    const { page, record } = organization;
    if (!pageRights(town, editor, page).edit) refuse(403, 'You need permission to edit this organization.');
    // A record that was never saved counts as revision 1, as viewOf also reports it, and its first
    // save stores 2.
    checkRevision(sent.revision, record.revision ?? 1, changed);
    // Object makes missing contacts an empty object, so leaving them out clears every contact.
    const contacts = contactsOf(Object(sent.contacts));
    // Membership is enough to be saved as a contact. Whether the person is shown is decided at
    // each reading, in publicPage.
    if (Object.values(contacts).some((id) => id && !town.memberships.has(keyOf(id, page))))
      refuse(400, 'Public contacts must be members of the team.');
    // valuesFrom runs before the record is touched, so a refusal in it leaves the page unchanged.
    // Optional fields that were not sent end up empty, so the whole form has to be sent.
    Object.assign(record, valuesFrom(town, editor, organization, sent), {
      contacts,
      revision: (record.revision ?? 1) + 1,
    });
    return call.json({});
  })
  .post('/organization-profiles/:kind/:id/verify', async (call) => {
    const { town } = call.var;
    const actor = administrator(call);
    const { page, record } = organizationOf(call);
    const sent = await body(call);
    const held = town.representations.get(page);
    // Two revisions are compared. This one makes sure that the reviewer saw the present contents,
    // and the next that nobody else has decided since.
    checkRevision(sent.revision, record.revision ?? 1, changed);
    checkRevision(
      sent.verificationRevision,
      held?.revision ?? 0,
      'Somebody else decided about this badge in the meantime.',
    );
    const confirmed =
      oneOf(['verify', 'revoke'], sent.action, 'Confirm the representation or remove the badge.') === 'verify';
    const representativeId = text(sent.representativeId);
    const evidence = evidenceLinksFrom(sent.evidence);
    if (confirmed && isArchived(town, page)) refuse(400, 'An archived page cannot be confirmed.');
    // Uses the same list that representationOf consults, so a fresh confirmation is not at once in
    // need of review.
    if (confirmed && !representativesOf(town, page).some(({ id }) => id === representativeId))
      refuse(400, 'Choose an approved owner or access manager of this page.');
    if (confirmed && !evidence.length) refuse(400, 'Give at least one official link as evidence.');
    // Looks at the stored decision and not at the present state, so a badge that needs review can
    // still be removed. A removal needs neither a representative nor evidence.
    if (!confirmed && !held?.confirmed) refuse(400, 'This page has no badge to remove.');
    const reason = text(sent.reason, 1000) || refuse(400, 'Write the reason for this decision.');
    // Replaces the earlier decision as a whole. The digest is taken from the record as it is now,
    // which the revision check has tied to what the reviewer saw.
    town.representations.set(page, {
      at: town.clock.stamp(),
      reason,
      representativeId,
      evidence,
      confirmed,
      identity: identityOf(record),
      revision: (held?.revision ?? 0) + 1,
    });
    audit(town, {
      actor,
      action: `pages.representation_${confirmed ? 'confirmed' : 'removed'}`,
      did: `${confirmed ? 'confirmed who represents' : 'removed the representation badge of'} ${record.name}`,
      object: { id: page, name: record.name, href: `#/organization/${page.replace(':', '/')}` },
      reason,
    });
    return call.json({});
  })
  .put('/organization-profiles/:kind/:id/follow-settings', async (call) => {
    const { town } = call.var;
    const { id } = member(call);
    const { page } = organizationOf(call);
    const sent = await body(call);
    if (!follows(town, id, page)) refuse(400, 'Follow this page first.');
    // Anything but true counts as off.
    town.sceneOnlyFollows[sent.sceneOnly === true ? 'add' : 'delete'](keyOf(id, page));
    // The page is taken out of the muted list first and put back only when notifications are off,
    // so that it is never in there twice.
    const others = settingsOf(town, id).muted.filter((source) => source !== page);
    changeSettings(town, id, { muted: sent.notifications === true ? others : [...others, page] });
    return call.json({});
  });
