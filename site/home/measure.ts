/** The way to the page's analytics. Their code loads only where they may run at all; everywhere else nothing happens. */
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

/** Tells the analytics what happened, once they are there. */
export const measure = (tell: (analytics: LandingAnalytics) => void): void => void analytics?.then(tell, () => {});
