/** The settings of a deployment. Change them here and build again. */

/** Where the site is served. The front page counts visits only there. */
export const siteDomain = 'morvane-nightfold.example';

/** The scene's time zone. */
export const sceneZone = 'America/Los_Angeles';

/** The hosts whose pages count as ticket pages, each with the name its platform goes by. */
export const ticketSellers: Readonly<Record<string, string>> = {
  'buytickets.at': 'Ticket Tailor',
  'tickettailor.com': 'Ticket Tailor',
  'www.tickettailor.com': 'Ticket Tailor',
  'eventbrite.com': 'Eventbrite',
  'www.eventbrite.com': 'Eventbrite',
};

/** Where "Ticket shop" on the front page leads. */
export const ticketShop = 'https://buytickets.at/morvane';

/** What the front page's visits are counted under, once a visitor agrees. */
export const LANDING_MEASUREMENT_ID = 'G-MORVANE000';

/** The search page that a street address is handed to. */
export const mapSearch = 'https://www.openstreetmap.org/search';

/** The whole scene with its streets. */
export const streetMap = 'https://www.google.com/maps/@38.4345,-121.874,13z';

/** Where music and video players are loaded from. */
export const playerHosts = {
  spotify: 'https://open.spotify.com',
  soundcloud: 'https://w.soundcloud.com',
  youtube: 'https://www.youtube.com',
  'youtube-private': 'https://www.youtube-nocookie.com',
};
