/**
 * Counts what visitors of the home page look at, but only after they have agreed. Until then, no script of the
 * analytics is loaded, nothing is stored and nothing is sent.
 */
import { LANDING_MEASUREMENT_ID, siteDomain } from '../kit/deployment.ts';
import './landing-analytics.css';
import type { PublicShow } from '../records/show-records.ts';
import { landingAnalyticsAllowed } from './analytics-address.ts';
import { analyticsPage, type Fields, isId, sellerDomains, ticketAnalytics } from './analytics-fields.ts';

/**
 * The record under this key holds `version`, `accepted` and `time`. `choose` writes it, and other
 * tabs watch for changes to it.
 */
export const ANALYTICS_CONSENT_KEY = 'kx-landing-analytics-v1';

const tagLoader = 'https://www.googletagmanager.com/gtag/js';
/**
 * 180 days in milliseconds: 15,552,000,000.
 */
const consentLasts = 180 * 86_400_000;

/**
 * Ids of the elements to watch; they are also sent as `section_id`.
 */
const sections = ['shows', 'photos', 'community'];
/**
 * Looked up by the complete host name of a link, so a host has to be written here exactly as the
 * links have it.
 */
const networks: Record<string, string> = {
  'www.instagram.com': 'instagram',
  'discord.gg': 'discord',
  'www.youtube.com': 'youtube',
  'www.facebook.com': 'facebook',
};

/** What the analytics script keeps on `window`. */
interface TaggedWindow {
  /**
   * A queue: commands wait here until the script has loaded and works through them.
   */
  dataLayer?: unknown[];
  gtag?: (...command: unknown[]) => void;
}

/** The choice that the visitor made before. An expired, unknown or unreadable record counts as none. */
export const readAnalyticsChoice = (storage: Pick<Storage, 'getItem'>, now = Date.now()): boolean | undefined => {
  // Covers both a storage that refuses access and a text that is not JSON.
  try {
    // A missing record becomes `{}`, which fails the version check below and so counts as no
    // choice.
    const { version, accepted, time } = JSON.parse(storage.getItem(ANALYTICS_CONSENT_KEY) ?? '{}') as Fields;
    const counts = version === 1 && typeof accepted === 'boolean' && typeof time === 'number';
    // A time in the future is refused, or a wrong clock could make a consent last longer than 180
    // days.
    return counts && time <= now && now - time < consentLasts ? accepted : undefined;
  } catch {
    return undefined;
  }
};

interface AnalyticsPlace {
  win?: Window;
  doc?: Document;
  /** Used by tests in place of loading the script. */
  loadTag?: (address: string) => void;
}

/**
 * Derived from what `initLandingAnalytics` returns, so callers of `measure` follow its methods
 * without a second list.
 */
export type LandingAnalytics = ReturnType<typeof initLandingAnalytics>;

/**
 * Reads the stored choice, binds the listeners, and starts at once if the visitor agreed earlier.
 * Whatever is reported later passes through `send`, which checks the permission again. Each call
 * adds its own listeners and observer, and nothing removes them, so one call per page is enough.
 */
export const initLandingAnalytics = ({ win = window, doc = document, loadTag }: AnalyticsPlace = {}) => {
  const tagged = win as Window & TaggedWindow & Record<string, unknown>;
  const address = win.location.href;
  const isLive = landingAnalyticsAllowed(address);
  // Worked out once and added to every event, so later changes of the address do not show up in
  // the reports.
  const page = analyticsPage(address, doc.referrer);
  const wantsPrivacy = (): boolean =>
    Boolean((win.navigator as { globalPrivacyControl?: boolean }).globalPrivacyControl);

  // Reading `win.localStorage` can itself throw where storage is blocked. The wrapper delays that
  // until `getItem` runs, inside the `try` of `readAnalyticsChoice`.
  const storage = { getItem: (key: string) => win.localStorage.getItem(key) };
  // Three states: yes, no, and `undefined` for a visitor who has not answered, who gets the
  // banner.
  let choice = readAnalyticsChoice(storage);
  // Tells that the commands were queued and the tag was requested, not that it has loaded. It
  // stays true after a no, so a second yes adds no second script.
  let configured = false;
  // Keys of the events that may be sent once per page. A no does not clear them.
  const told = new Set<string>();
  // Sections seen enough right now. It is kept up without consent too, so that `start` can report
  // what is in view when the visitor agrees.
  const inView = new Set<string>();

  // Asked anew each time, so a withdrawn choice or a privacy signal works from the next event on.
  const permitted = (): boolean => isLive && choice === true && !wantsPrivacy();
  const setDisabled = (disabled: boolean): void => {
    // Google Analytics reads this flag on `window` and sends nothing for the id while it is true.
    tagged[`ga-disable-${LANDING_MEASUREMENT_ID}`] = disabled;
  };

  const send = (name: string, fields: Fields = {}): void => {
    // Events that come too early are dropped, not kept for later.
    if (!permitted() || !configured) return;
    // Event fields come after the page's and win over them, but neither can replace `send_to`. The
    // beacon lets an event out even when the click leaves the page.
    tagged.gtag?.('event', name, {
      ...page,
      ...fields,
      send_to: LANDING_MEASUREMENT_ID,
      transport_type: 'beacon',
    });
  };
  const sendOnce = (key: string, name: string, fields?: Fields): void => {
    // The permission is checked before the key is noted. Otherwise an event refused before the
    // consent would count as told and never be sent.
    if (told.has(key) || !permitted() || !configured) return;
    told.add(key);
    send(name, fields);
  };
  const tellSections = (): void => {
    for (const id of inView) sendOnce(`section ${id}`, 'section_view', { section_id: id });
  };

  const denied = {
    analytics_storage: 'denied',
    ad_storage: 'denied',
    ad_user_data: 'denied',
    ad_personalization: 'denied',
  };
  // Only the storage for analytics is granted; the three settings for advertising stay denied.
  const granted = { ...denied, analytics_storage: 'granted' };

  const configure = (): void => {
    // Keeps a queue that is already there, along with its entries.
    tagged.dataLayer ??= [];
    const commands = tagged.dataLayer;
    // The analytics script expects the `arguments` object of the call, not an array.
    tagged.gtag = function gtag() {
      // biome-ignore lint/complexity/noArguments: the tag tells commands from other entries by it
      commands.push(arguments);
    };
    const { gtag } = tagged;
    // The default has to be queued before the other commands, so that nothing is handled without a
    // consent state.
    gtag('consent', 'default', denied);
    gtag('set', 'linker', {
      domains: [siteDomain, ...Object.keys(sellerDomains)],
      decorate_forms: false,
      accept_incoming: true,
    });
    gtag('set', page);
    gtag('js', new Date());
    gtag('consent', 'update', granted);
    // The automatic page view is off because `start` sends its own; with both, a visit would count
    // twice.
    gtag('config', LANDING_MEASUREMENT_ID, {
      ...page,
      send_page_view: false,
      allow_google_signals: false,
      allow_ad_personalization_signals: false,
    });
    configured = true;
    // Catches only an error thrown while the tag is being added, not a failed download. With
    // `configured` false again, `start` marks no event as told, and the next yes tries once more.
    try {
      (loadTag ?? addTag)(`${tagLoader}?id=${LANDING_MEASUREMENT_ID}`);
    } catch {
      configured = false;
    }
  };

  const addTag = (source: string): void => {
    const script = doc.createElement('script');
    script.id = 'kx-google-analytics';
    script.async = true;
    script.src = source;
    doc.head.append(script);
  };

  // Runs on opening the page, after a yes here, and after a yes in another tab. Repeating it is
  // harmless: the tag is set up once and the page view is sent once.
  const start = (): void => {
    if (!permitted()) return;
    setDisabled(false);
    if (configured) tagged.gtag?.('consent', 'update', granted);
    else configure();
    sendOnce('page', 'page_view');
    tellSections();
  };

  const clearCookies = (): void => {
    const { hostname, protocol } = win.location;
    // Turns `_ga=1; other=3` into `_ga` and `other`. Without cookies the result is one empty name,
    // which the pattern below rejects.
    const names = doc.cookie.split(/;\s*/).map((cookie) => cookie.split('=', 1)[0] as string);
    const ended = `Max-Age=0; Path=/; SameSite=Lax${protocol === 'https:' ? '; Secure' : ''}`;
    // Matches `_ga` and names such as `_ga_ABC`, but not `_gat`.
    for (const name of names.filter((known) => /^_ga(?:_.*)?$/.test(known)))
      for (const domain of ['', hostname, siteDomain, `.${siteDomain}`]) {
        // A cookie is deleted only if the domain matches the one it was set with, which a page
        // cannot read. So each name is tried without a domain, with the host, and with the site's
        // domain with and without the dot.
        doc.cookie = `${name}=; ${ended}${domain && `; Domain=${domain}`}`;
      }
  };

  // Also works when nothing was ever configured: the flag is set, and cookies left from an earlier
  // visit go.
  const decline = (): void => {
    setDisabled(true);
    clearCookies();
    if (configured) tagged.gtag?.('consent', 'update', denied);
  };

  /* The banner. */

  const banner = doc.querySelector<HTMLElement>('[data-analytics-consent]');
  const showBanner = (shown: boolean): void => {
    if (banner) banner.hidden = !shown;
  };

  const choose = (accepted: boolean): void => {
    // A privacy signal turns a yes into a no, and that no is what gets stored.
    choice = accepted && !wantsPrivacy();
    try {
      const record = { version: 1, accepted: choice, time: Date.now() };
      win.localStorage.setItem(ANALYTICS_CONSENT_KEY, JSON.stringify(record));
    } catch {
      // Without storage, the choice is valid until the page is closed.
    }
    showBanner(false);
    if (choice) start();
    else decline();
  };

  // One listener on the document serves the banner, the settings and the links, including elements
  // that are added later. It does not stop the links from being followed.
  doc.addEventListener('click', (event) => {
    const target = event.target as Element;
    const button = target.closest<HTMLElement>('[data-analytics-choice]');
    if (button) choose(button.dataset.analyticsChoice === 'accept');
    if (target.closest('[data-analytics-settings]')) {
      showBanner(true);
      // The banner must be visible first, as a hidden button cannot take the focus.
      banner?.querySelector('button')?.focus();
    }
    const link = target.closest<HTMLAnchorElement>('a[href]');
    if (!link) return;
    if (link.origin === win.location.origin && link.pathname === '/community/') send('community_open');
    const network = networks[link.hostname];
    if (network) send('social_click', { network });
  });

  win.addEventListener('storage', ({ key }) => {
    // The key is null when the other tab cleared the whole storage.
    if (key !== ANALYTICS_CONSENT_KEY && key !== null) return;
    // A cleared record gives `undefined`: the analytics stop as after a no, and the banner asks
    // again.
    choice = readAnalyticsChoice(storage);
    if (choice) start();
    else decline();
    showBanner(choice === undefined);
  });

  win.addEventListener(
    'scroll',
    () => {
      const { scrollHeight, clientHeight } = doc.documentElement;
      const scrollable = scrollHeight - clientHeight;
      // With a page of 3000 pixels in a window of 1000, 2000 can be scrolled and 1800 is enough. A
      // page that fits the window never reports.
      if (scrollable > 0 && win.scrollY >= scrollable * 0.9) sendOnce('scroll', 'scroll', { percent_scrolled: 90 });
    },
    { passive: true },
  );

  // A quarter of a long list never fits into the window, so half a window full of it counts as seen too.
  const watcher = new IntersectionObserver(
    (entries) => {
      for (const { target, intersectionRatio, intersectionRect, rootBounds } of entries) {
        // In a window of 800 pixels, a section of 4000 counts once 400 are visible, though that is
        // only a tenth of it. The thresholds below, one per hundredth, make the observer call
        // every 40 pixels there, so that this moment is noticed.
        const fills = intersectionRect.height >= (rootBounds?.height ?? win.innerHeight) / 2;
        if (intersectionRatio >= 0.25 || fills) inView.add(target.id);
        else inView.delete(target.id);
      }
      tellSections();
    },
    { threshold: Array.from({ length: 26 }, (_, hundredth) => hundredth / 100) },
  );
  for (const id of sections) {
    const section = doc.getElementById(id);
    if (section) watcher.observe(section);
  }

  for (const control of doc.querySelectorAll<HTMLElement>('[data-analytics-settings]')) control.hidden = false;
  for (const note of doc.querySelectorAll<HTMLElement>('[data-analytics-preview-note]')) note.hidden = isLive;
  // Comes before the banner and `start`, so that the signal overrides a stored yes and no question
  // is shown.
  if (wantsPrivacy()) {
    choice = false;
    decline();
  }
  showBanner(choice === undefined);
  start();

  return {
    showView(show: PublicShow): void {
      // Without a result, such as for a ticket link to an unknown shop, nothing is sent.
      const ticket = ticketAnalytics(show, 'show_details');
      if (!ticket) return;
      const item = { item_id: ticket.show_id, item_name: ticket.show_name, item_category: 'live_show' };
      send('view_item', { show_id: ticket.show_id, items: [item] });
    },
    ticketClick(show: PublicShow, placement: string): void {
      const ticket = ticketAnalytics(show, placement);
      if (ticket) send(show.status === 'available' ? 'ticket_click' : 'event_info_click', ticket);
    },
    ticketShop: () => send('ticket_shop_open', { ticket_provider: 'Ticket Tailor' }),
    photoView(id: string): void {
      // Only an id of the accepted form is passed on, so free text cannot slip in.
      if (isId(id)) send('photo_view', { photo_id: id });
    },
    displayChange(view: string): void {
      if (view === 'list' || view === 'calendar') send('show_display_change', { display_mode: view });
    },
    filter({ hasSearch, month, count }: { hasSearch: boolean; month: string; count: number }): void {
      // Tells that a search was used, but not its words. A month not shaped like "2026-06" becomes
      // "all", and a count such as -1 or 2.5 becomes 0.
      send('show_filter', {
        used_search: hasSearch,
        month_filter: /^\d{4}-\d{2}$/.test(month) ? month : 'all',
        result_count: Number.isInteger(count) && count >= 0 ? count : 0,
      });
    },
  };
};
