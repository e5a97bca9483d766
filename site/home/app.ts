/** Starts the public home page. Dialogs, the calendar, the photos and the analytics load only when they are needed. */
import './site-invite.ts';
import { landingOrigin } from '../shows/shared/landing-return.ts';
import { mountPublicShowClock } from '../shows/shared/public-show-status.ts';
import { bindFeatureSlider } from './feature-slider.ts';
import { refreshShows } from './feed-refresh.ts';
import { prepareLandingGallery } from './gallery-start.ts';
import { landing, part } from './landing.ts';
import { initLandingPlans } from './landing-plans.ts';
import { measure, startAnalytics } from './measure.ts';
import { openShow } from './open-show.ts';
import { noteLink, restoreLandingOrigin } from './return-point.ts';
import { restoreShowFilters } from './show-controls.ts';
import { wholeList } from './show-list.ts';
import { bindShowViews, chooseDay, jumpToMonth, openCalendar } from './views.ts';

const refreshEvery = 45_000;

const openHome = async (): Promise<void> => {
  startAnalytics();
  mountPublicShowClock();
  initLandingPlans({ getShows: () => landing.shows, openShow });
  bindFeatureSlider();
  bindShowViews();
  bindMenu();
  bindDialogs();
  document.addEventListener('click', serveClick);
  part('copyright-year').textContent = String(new Date().getFullYear());
  restoreShowFilters();
  prepareLandingGallery();

  await refreshShows(true);
  document.documentElement.dataset.opened = '';
  void import('./logo-motion.ts').then(({ initLogoMotion }) => initLogoMotion());
  void placeVisitor();
  addEventListener('pageshow', ({ persisted }) => persisted && restoreLandingOrigin());
  setInterval(() => void refreshShows(), refreshEvery);
  document.addEventListener('visibilitychange', () => void refreshShows());
};

/**
 * Scrolls to the show that a visitor came back from, or to the section in the address, unless they have already started
 * to scroll or press.
 */
const placeVisitor = async (): Promise<void> => {
  const { hash } = location;
  let isUnderWay = false;
  for (const move of ['wheel', 'pointerdown', 'keydown'])
    addEventListener(move, () => (isUnderWay = true), { once: true, passive: true });
  // The top of the list is there at once. A show further down, and everything below the list, is only in place when the
  // whole list is.
  if (landingOrigin()?.hash === hash || !/^(?:#shows\b|$)/.test(hash)) await wholeList();
  if (!isUnderWay && !restoreLandingOrigin()) goToSection();
};

/** The browser could not jump to these sections itself, as they were not there when the page loaded. */
const goToSection = (): void => {
  const section = /^#(shows(?=\?)|[\w-]+$)/.exec(location.hash)?.[1];
  if (section) document.getElementById(section)?.scrollIntoView();
};

/** Handles every click on shows and photos, wherever it happens on the page. */
const serveClick = (event: MouseEvent): void => {
  const target = event.target as Element;
  const at = (hook: string): HTMLElement | null => target.closest<HTMLElement>(hook);

  const page = at('a[href^="/community/show/"]');
  if (page) noteLink(page);
  const ticket = at('[data-analytics-show]');
  const sold = landing.shows.find(({ id }) => id === ticket?.dataset.analyticsShow);
  if (ticket && sold) measure((analytics) => analytics.ticketClick(sold, ticket.dataset.analyticsPlacement as string));
  if (at('[data-analytics-ticket-shop]')) measure((analytics) => analytics.ticketShop());

  const { show } = at('[data-show]')?.dataset ?? {};
  const { date } = at('[data-date]')?.dataset ?? {};
  const { matchingMonth } = at('[data-matching-month]')?.dataset ?? {};
  const { photoIndex } = at('[data-photo-index]')?.dataset ?? {};
  const { photo } = at('[data-photo]')?.dataset ?? {};
  if (show) void openShow(show);
  else if (date) void chooseDay(date);
  else if (matchingMonth) void jumpToMonth(matchingMonth);
  else if (photoIndex) void import('./photo-viewer.ts').then(({ showPhoto }) => showPhoto(Number(photoIndex)));
  else if (photo) void import('./photo-viewer.ts').then(({ openPhoto }) => openPhoto(photo));
  else if (at('[data-calendar-link]')) {
    event.preventDefault();
    void openCalendar();
  } else if (at('[data-when]')) part('shows').scrollIntoView();
};

const bindMenu = (): void => {
  const toggle = document.querySelector<HTMLElement>('.menu-toggle') as HTMLElement;
  const menu = part('site-nav');
  const isOpen = (): boolean => menu.classList.contains('is-open');
  const setOpen = (open: boolean): void => {
    toggle.setAttribute('aria-expanded', String(open));
    menu.classList.toggle('is-open', open);
  };
  toggle.addEventListener('click', () => setOpen(!isOpen()));
  menu.addEventListener('click', ({ target }) => (target as Element).closest('a') && setOpen(false));
  document.addEventListener('keydown', ({ key }) => {
    if (key !== 'Escape' || !isOpen()) return;
    setOpen(false);
    toggle.focus();
  });
  document.querySelector('.skip-link')?.addEventListener('click', () => {
    requestAnimationFrame(() => part('main').focus());
  });
};

/** Dialogs close by their button, by Escape, and by a click outside. */
const bindDialogs = (): void => {
  document.addEventListener('click', ({ target, clientX, clientY }) => {
    const element = target as Element;
    const dialog = element.closest('dialog');
    if (element.closest('.dialog-close')) dialog?.close();
    if (!dialog || element !== dialog) return;
    const { left, right, top, bottom } = dialog.getBoundingClientRect();
    if (clientX < left || clientX > right || clientY < top || clientY > bottom) dialog.close();
  });
};

void openHome();
