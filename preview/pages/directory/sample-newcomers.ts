/** Small rooms and promoters that are listed and have no show yet. They fill a second page of their tabs. */
import { cityOf } from '../../cities/scenes.ts';
import { boroughs, homeScene } from '../../sample/places.ts';
import { genres, slug } from '../../sample/roster.ts';
import type { Town } from '../../server/town.ts';

/**
 * Both the order and the names carry meaning. seed takes an entry's position to pick its borough
 * and its name to make its id, so a row put in the middle moves the later ones to other boroughs,
 * and a renamed room gets another id.
 */
const rooms = {
  'Barber’s Back Room': 'Two chairs that spin and thirty that fold.',
  'Bell Tower Landing': 'Sets end at five to the hour, for obvious reasons.',
  'Bicycle Kitchen': 'Get a flat tire fixed during the support act.',
  'Cold Store 2': 'A former fish freezer. Bring a coat, even in August.',
  'Drained Pool': 'The band plays in the deep end.',
  'Ferry Waiting Room': 'Open after the last boat has left.',
  'Hat Factory Loft': 'Four flights up, and a hoist for the amplifiers.',
  'Lock Keeper’s Yard': 'Outdoors, between two gates and one heron.',
  'Mill Office': 'Quiet songs among the filing cabinets.',
  'Pigeon Club': 'The members have the hall on Sundays. The birds have it always.',
  'Rope Walk': 'Three hundred feet long and nine feet wide.',
  'Seed Library': 'Pay at the door in coins or in beans.',
  'Tram Shed Canteen': 'Tea from an urn, punk from the serving hatch.',
  'Upholstery Shop': 'The driest sound and the softest seats in town.',
  'Weighbridge Hut': 'Holds eighteen people, and can prove it.',
  'Window Cleaners’ Guild': 'A small hall with a very clear view.',
};

/**
 * Here the position also decides the genres, as well as the service area. There are more promoters
 * than the 17 groups that seed deals out, so the eighteenth, at position 17, has the same genres
 * as the first.
 */
const promoters = {
  'After the Dishes': 'Weeknight shows that start when the washing-up is done.',
  'Bring a Chair': 'Outdoor sets in places with nowhere to sit.',
  'Cassette Day Every Day': 'Each night is taped, and the tape is the next ticket.',
  'Cousin of a Friend': 'Touring bands that somebody’s relative vouches for.',
  'Damp Flyer Society': 'Puts its posters up in all weathers.',
  'Early Finish': 'Three bands, and home by half past nine.',
  'Extension Lead': 'Music at the far end of fifty yards of cable.',
  'First Gig Fund': 'Only books bands that have never played.',
  'Guest List of None': 'Everybody pays, the promoter first.',
  'Half a Generator': 'Shares its power with a fairground.',
  'Honest Start Times': 'Eight means eight.',
  'Ink on the Hand': 'No tickets, only a stamp that lasts until Wednesday.',
  'Jam Jar Takings': 'Pay what u can into something that once held plums.',
  'Matinee Parents': 'Loud afternoons, with ear defenders in small sizes.',
  'No Headliner': 'The running order is drawn from a hat.',
  'One More Song': 'Has never been known to say no to it.',
  'Pass the Kettle': 'Folk nights with an interval as long as the sets.',
  'Sofa for Five': 'Finds a stage and a bed for bands on the road.',
  'Tuesday Is Underrated': 'A weekly argument, with guitars.',
  'Upstairs Neighbors': 'Began by complaining, and now books the bands.',
  'Wrong Side of the River': 'Worth the ferry.',
};

/**
 * Goes round the list again when the positions run past its end: with five boroughs, position 7
 * would give the third. An empty list gives an empty name and no error.
 */
const borough = (at: number): string => boroughs[at % boroughs.length]?.name ?? '';

export const seed = (town: Town): void => {
  for (const [at, [name, bio]] of Object.entries(rooms).entries()) {
    const id = slug(name);
    const location = { neighborhood: borough(at), municipality: cityOf(town, homeScene) };
    // Made anew for each room, so that no two venues share one aliases array or guide object.
    const unknown = { aliases: [], address: '', addressPrivate: false, guide: {} };
    town.venues.set(id, { id, name, bio, location, sceneId: homeScene, ...unknown });
    // They are old listings, so they are not announced as new.
    town.arrivals.set(`venue:${id}`, undefined);
  }
  for (const [at, [name, bio]] of Object.entries(promoters).entries()) {
    const id = slug(name);
    // Takes every seventeenth genre from the promoter's own starting point: position 2 gets the
    // genres at 2, 19, 36 and so on. A starting point beyond the end of the list leaves the
    // promoter without genres.
    const played = genres.filter((_, index) => index % 17 === at % 17);
    // No revision is set. The organization page counts a missing one as 1.
    town.organizers.set(id, { id, name, bio, genres: played, serviceArea: borough(at), sceneId: homeScene });
  }
};
