/**
 * The way to the page's analytics. Their code loads only at addresses where they may run; elsewhere, nothing happens.
 */
import { isAnalyticsPreview, landingAnalyticsAllowed } from './analytics-address.ts';
import type { LandingAnalytics } from './landing-analytics.ts';

let analytics: Promise<LandingAnalytics> | undefined;

export const startAnalytics = (): void => {
  if (!landingAnalyticsAllowed(location.href) && !isAnalyticsPreview(location.href)) return;
  analytics = import('./landing-analytics.ts').then(({ initLandingAnalytics }) => initLandingAnalytics());
  analytics.catch(() => {
    analytics = undefined;
  });
};

/** Reports something to the analytics, once they have loaded. */
export const measure = (tell: (analytics: LandingAnalytics) => void): void => void analytics?.then(tell, () => {});
