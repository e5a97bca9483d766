/** The settings of a deployment. Change them here and build again. */

/** The domain of the site. The front page only counts visits there. */
export const siteDomain = 'morvane-nightfold.example';

/** The scene's time zone. */
export const sceneZone = 'America/Los_Angeles';

/** The hosts whose pages count as ticket pages, each with the name of its platform. */
export const ticketSellers: Readonly<Record<string, string>> = {
  'buytickets.at': 'Ticket Tailor',
  'tickettailor.com': 'Ticket Tailor',
  'www.tickettailor.com': 'Ticket Tailor',
  'eventbrite.com': 'Eventbrite',
  'www.eventbrite.com': 'Eventbrite',
};

/** The address of "Ticket shop" on the front page. */
export const ticketShop = 'https://buytickets.at/morvane';

/** The id under which visits to the front page are counted, if a visitor agrees. */
export const LANDING_MEASUREMENT_ID = 'G-MORVANE000';

/** The search page for street addresses. */
export const mapSearch = 'https://www.openstreetmap.org/search';

/** A map of the whole scene. */
export const streetMap = 'https://www.google.com/maps/@38.4345,-121.874,13z';

/** Where music and video players are loaded from. */
export const playerHosts = {
  spotify: 'https://open.spotify.com',
  soundcloud: 'https://w.soundcloud.com',
  youtube: 'https://www.youtube.com',
  'youtube-private': 'https://www.youtube-nocookie.com',
};
