/** The fields of a band page in its shared draft, and what publishing checks of them. */
import { hometownChoice } from '../../site/account/shared/community-customization.ts';
import { validDay } from '../../site/kit/time/show-days.ts';
import { musicConfirmationKey, musicServices, musicTarget } from '../../site/posts/shared/music-context.ts';
import type { BookingAvailability, EditedKit, PressPhoto, TourDate } from '../../site/records/band-records.ts';
import type { DraftValues } from '../../site/records/shared-edit-records.ts';
import { isTagged } from '../posts/tagged-photos.ts';
import { homeScene } from '../sample/places.ts';
import type { BandRecord } from '../sample/roster.ts';
import { keyOf, oneOf, refuse, texts } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import { type DraftedPage, linkIn, linksIn, textIn } from './drafted-page.ts';
import { type BandDetails, changeDetails, detailsOf, purposes } from './kits.ts';
import { carryName } from './renamed-band.ts';

const mostPressPhotos = 6;
const availabilities: BookingAvailability[] = ['unknown', 'open', 'limited', 'unavailable'];

/**
 * A starting value for each kit field, so a band with no saved kit still opens with a complete
 * draft. Publishing relies on it: featureIn turns featureStart into text with String, and a
 * missing value would become the word 'undefined', which counts as filled in.
 */
const blankKit = {
  ...Object.fromEntries(musicServices.map(([service]) => [`${service}Url`, ''])),
  musicUrl: '',
  musicLabel: '',
  musicConfirmation: '',
  musicEmbedApproved: false,
  musicContext: '',
  musicContextSource: 'artist',
  musicContextCredit: '',
  musicContextCreditUrl: '',
  bookingAvailability: 'unknown',
  bookingNotes: '',
  tourDates: [],
  pressPhotos: [],
  featureTitle: '',
  featureUrl: '',
  featureStart: '',
  featureEnd: '',
};

/**
 * Draft values arrive untyped, so a value that is not an array gives no rows, and a null row
 * becomes an empty object whose fields can be read without throwing. The fields themselves stay
 * unchecked, hence Partial.
 */
const rowsOf = <Row>(list: unknown): Partial<Row>[] => (Array.isArray(list) ? list.map((row) => row ?? {}) : []);

/**
 * Asks isTagged with no viewer, so the answer is the same whoever edits the page. An id without a
 * stored picture gives false.
 */
const isPublicPhotoOf = (town: Town, band: string, id: string): boolean => {
  const media = town.media.get(id);
  return Boolean(media && isTagged(town, undefined, `artist:${band}`, media));
};

const instagramIn = (value: unknown): string => {
  const typed = textIn(value, 'Instagram', 300);
  const handle = /^(?:@|(?:https:\/\/)?(?:www\.)?instagram\.com\/)?([\w.]{1,30})\/?(?:\?.*)?$/i.exec(typed)?.[1];
  if (typed && !handle) refuse(400, 'Instagram: use a profile link or an @handle.');
  return handle ? `https://www.instagram.com/${handle}/` : '';
};

/**
 * Checks the music part of the kit and decides whether its confirmation still holds. 'held' is the
 * kit saved before this publish, or undefined for a first one, and serves only to keep an earlier
 * confirmation time.
 */
const musicIn = (values: DraftValues, held: EditedKit | undefined, now: string): EditedKit => {
  const links = musicServices.map(([service, label]) => {
    const url = linkIn(values[`${service}Url`], `${label} artist page`);
    const example = service === 'bandcamp' ? ', like https://name.bandcamp.com/music' : '';
    // The link has to resolve to the very service whose field it was typed in, so a Spotify link
    // in the Bandcamp field is refused. An empty field passes.
    if (url && musicTarget(url)?.service !== service)
      refuse(400, `${label} artist page: use a link to a page on ${label}${example}.`);
    return [`${service}Url`, url];
  });
  // Anything other than true leaves the embed unapproved, and any source other than 'editorial'
  // counts as 'artist'.
  const kit: EditedKit = {
    ...Object.fromEntries(links),
    musicUrl: linkIn(values.musicUrl, 'Music sample'),
    musicLabel: textIn(values.musicLabel, 'Sample label', 80),
    musicEmbedApproved: values.musicEmbedApproved === true,
    musicConfirmation: String(values.musicConfirmation),
    musicContext: textIn(values.musicContext, 'Short music context', 240),
    musicContextSource: values.musicContextSource === 'editorial' ? 'editorial' : 'artist',
    musicContextCredit: textIn(values.musicContextCredit, 'Editorial writer', 160),
    musicContextCreditUrl: linkIn(values.musicContextCreditUrl, 'Writer credit link'),
  };
  // Unlike the artist pages above, the sample may come from whichever service musicTarget
  // recognizes.
  if (kit.musicUrl && !musicTarget(kit.musicUrl))
    refuse(400, 'Music sample: use a link to Spotify, Bandcamp, SoundCloud, YouTube or Apple Music.');
  if (kit.musicContext && kit.musicContextSource === 'editorial' && !kit.musicContextCredit)
    refuse(400, 'Name the editorial writer of the music context.');
  // The key is computed from the kit as it is about to be saved. If the confirmation in the draft
  // does not equal it, the kit goes back without musicConfirmedAt, and since publish replaces the
  // whole kit, an earlier time is lost too.
  if (kit.musicConfirmation !== musicConfirmationKey(kit)) return kit;
  // Publishing again with the same confirmation keeps the time at which it was first given. A new
  // confirmation, or one saved without a time, gets the present stamp.
  return {
    ...kit,
    musicConfirmedAt: (kit.musicConfirmation === held?.musicConfirmation && held.musicConfirmedAt) || now,
  };
};

/**
 * The featured link is all or nothing: four empty fields are saved as empty strings, four filled
 * ones have their window checked, and a mixture is refused.
 */
const featureIn = (values: DraftValues): EditedKit => {
  const feature = {
    featureTitle: textIn(values.featureTitle, 'Feature title', 100),
    featureUrl: linkIn(values.featureUrl, 'Featured link'),
    featureStart: String(values.featureStart),
    featureEnd: String(values.featureEnd),
  };
  if (!Object.values(feature).some(Boolean)) return feature;
  if (!Object.values(feature).every(Boolean))
    refuse(400, 'Give the featured link a title, a link, a start and an end, or clear all four.');
  // Date.parse gives NaN for text it cannot read, and a comparison with NaN is false, so an
  // unreadable start or end is refused here along with a window of no length.
  const isWindow = Date.parse(feature.featureStart) < Date.parse(feature.featureEnd);
  return isWindow ? feature : refuse(400, 'The featured link must end after it starts.');
};

/**
 * 'place' is the row's index from zero, so the first row is called 'External date 1' in messages.
 */
const tourDateIn = (row: Partial<TourDate>, place: number): TourDate => {
  const label = `External date ${place + 1}`;
  const date = textIn(row.date, label, 10);
  const time = textIn(row.time, label, 5);
  // Date and time may each be empty. A given time needs two digits on both sides and lies between
  // 00:00 and 23:59, so '9:30' and '24:00' are refused.
  if ((date && !validDay(date)) || !/^(?:(?:[01]\d|2[0-3]):[0-5]\d)?$/.test(time))
    refuse(400, `${label}: check its date and time.`);
  // The source is set here and not read from the row, so a draft cannot give its dates another
  // one.
  return {
    id: textIn(row.id, label, 80),
    title: textIn(row.title, label, 160) || refuse(400, `${label}: name the show, or remove the date.`),
    date,
    time,
    timeZone: textIn(row.timeZone, label, 80),
    location: textIn(row.location, label, 160),
    venue: textIn(row.venue, label, 150),
    url: linkIn(row.url, label),
    source: 'artist',
  };
};

/**
 * Turns one draft row into a press photo, taking the id from the stored picture. For a public
 * photo that carries a credit, that credit wins over the typed one; otherwise the editor has to
 * type one.
 */
const pressPhotoIn = (town: Town, band: string, row: Partial<PressPhoto>, place: number): PressPhoto => {
  const label = `Press photo ${place + 1}`;
  const media = town.media.get(row.id ?? '');
  const isPublic = isPublicPhotoOf(town, band, row.id ?? '');
  // Checked again at publishing, because a picture chosen earlier may since have been hidden,
  // removed or untagged. A picture that is not publicly tagged with the band passes only if it is
  // among the page uploads.
  if (!media || media.hidden || !(isPublic || town.pageUploads.has(media.id)))
    return refuse(400, `${label} is no longer available. Remove it from the press kit.`);
  // An unknown or missing usage falls back to the stricter 'permission_required'. Only
  // 'press_with_credit' demands the confirmation below.
  const usage = row.usage === 'press_with_credit' ? row.usage : 'permission_required';
  const rightsConfirmed = row.rightsConfirmed === true;
  if (usage === 'press_with_credit' && !rightsConfirmed)
    refuse(400, `${label}: confirm that u may authorize its press use.`);
  // A photographer's own credit stays on their picture.
  const credit = (isPublic && media.credits.credit) || textIn(row.credit, label, 200);
  if (!credit) refuse(400, `${label}: credit its photographer.`);
  return { id: media.id, credit, creditUrl: linkIn(row.creditUrl, label), usage, rightsConfirmed };
};

/**
 * Reads the flat fields, one '<purpose>Contact' for each purpose, back into one record. Both
 * opening and publishing go through it, so someone who has left the band is emptied out in either
 * direction instead of causing a refusal.
 */
const contactsIn = (town: Town, band: string, values: DraftValues): BandDetails['contacts'] =>
  Object.fromEntries(
    purposes.map((purpose) => {
      const person = String(values[`${purpose}Contact`] ?? '');
      return [purpose, town.memberships.has(keyOf(person, `artist:${band}`)) ? person : ''];
    }),
  ) as BandDetails['contacts'];

/**
 * values() flattens the band record, its details and its kit into one draft, and publish() checks
 * such a draft and splits it over the same three places. A field added to one side needs its
 * counterpart in the other.
 */
export const bandDraft: DraftedPage = {
  values(town, id) {
    const { name, bio, genres, hometown, local, links } = town.bands.get(id) as BandRecord;
    const { contacts, rosterInactive, ...details } = detailsOf(town, id);
    // The confirmation time stays out of the draft because musicIn works it out from the held kit
    // when publishing.
    const { musicConfirmedAt, ...kit } = town.bandKits.get(id) ?? {};
    const named = contactsIn(town, id, Object.fromEntries(purposes.map((one) => [`${one}Contact`, contacts[one]])));
    // The order of the spreads matters: blankKit comes before the saved kit, so saved fields
    // replace the blanks. The Instagram link is taken out of the list because it has its own
    // field, and publish() adds it back.
    return {
      name,
      bio,
      genres,
      hometown: hometownChoice(hometown),
      homeSceneId: local ? homeScene : '',
      links: links.filter((link) => link !== details.instagramUrl).join('\n'),
      ...details,
      ...blankKit,
      ...kit,
      ...Object.fromEntries(purposes.map((purpose) => [`${purpose}Contact`, named[purpose]])),
    };
  },

  pictures: (values) => rowsOf<PressPhoto>(values.pressPhotos).map(({ id }) => String(id)),
  offers: isPublicPhotoOf,

  // Everything is read and checked before the first write near the end, so a refused field leaves
  // the band, its details and its kit as they were.
  publish(town, id, values, editor) {
    const band = town.bands.get(id) as BandRecord;
    // Has to be read before Object.assign below, which changes this same record and would leave
    // only the new name to pass to carryName.
    const formerName = band.name;
    const instagramUrl = instagramIn(values.instagramUrl);
    const hometown = hometownChoice(String(values.hometown));
    const page: Partial<BandRecord> = {
      name: textIn(values.name, 'Band name', 120) || refuse(400, 'Give the band a name.'),
      bio: textIn(values.bio, 'About the band', 1200),
      genres: texts(values.genres),
      // A town that the list does not offer stays until another one is chosen.
      hometown: hometown === hometownChoice(band.hometown) ? band.hometown : hometown.replace('MV', 'Morvane'),
      local: values.homeSceneId === homeScene,
      links: linksIn(`${values.links}\n${instagramUrl}`, 'Links'),
    };
    const details: Partial<BandDetails> = {
      instagramUrl,
      history: textIn(values.history, 'Band history', 5000),
      pastMembers: textIn(values.pastMembers, 'Past members', 2000),
      historyVisible: values.historyVisible === true,
      contacts: contactsIn(town, id, values),
    };
    const pressPhotos = rowsOf<PressPhoto>(values.pressPhotos);
    if (pressPhotos.length > mostPressPhotos) refuse(400, `Choose up to ${mostPressPhotos} press photos.`);
    const kit: EditedKit = {
      ...musicIn(values, town.bandKits.get(id), town.clock.stamp()),
      ...featureIn(values),
      bookingAvailability: oneOf(availabilities, values.bookingAvailability, 'Choose your booking availability.'),
      bookingNotes: textIn(values.bookingNotes, 'Public booking note', 350),
      tourDates: rowsOf<TourDate>(values.tourDates).map(tourDateIn),
      pressPhotos: pressPhotos.map((row, place) => pressPhotoIn(town, id, row, place)),
    };
    // The band record is changed in place and keeps the fields that 'page' does not name, whereas
    // the kit is replaced whole, so a kit field that is not built above disappears. carryName
    // comes last, when the new name is already stored.
    Object.assign(band, page);
    changeDetails(town, id, details);
    town.bandKits.set(id, kit);
    carryName(town, id, formerName, editor.id);
  },
};
