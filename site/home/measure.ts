/** The way to the page's analytics. Their code loads only where they may run at all; everywhere else nothing happens. */
import type { LandingAnalytics } from './landing-analytics.ts';

export const siteDomain = 'morvane-nightfold.example';
const siteHosts = [siteDomain, `www.${siteDomain}`];

const isHomePage = (path: string): boolean => path === '/' || path === '/index.html';

export const landingAnalyticsAllowed = (address: string): boolean => {
  const { protocol, hostname, port, pathname, hash } = new URL(address);
  return (
    protocol === 'https:' && siteHosts.includes(hostname) && !port && isHomePage(pathname) && !hash.startsWith('#/')
  );
};

/** On this machine the consent can be tried out; nothing is ever sent from there. */
export const isAnalyticsPreview = (address: string): boolean => {
  const { hostname, pathname, searchParams } = new URL(address);
  return (
    ['127.0.0.1', 'localhost'].includes(hostname) &&
    isHomePage(pathname) &&
    searchParams.get('analytics-preview') === '1'
  );
};

let analytics: Promise<LandingAnalytics> | undefined;

export const startAnalytics = (): void => {
  if (!landingAnalyticsAllowed(location.href) && !isAnalyticsPreview(location.href)) return;
  analytics = import('./landing-analytics.ts').then(({ initLandingAnalytics }) => initLandingAnalytics());
  analytics.catch(() => {
    analytics = undefined;
  });
};

/** Tells the analytics what happened, once they are there. */
export const measure = (tell: (analytics: LandingAnalytics) => void): void => void analytics?.then(tell, () => {});
