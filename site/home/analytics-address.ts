/** The addresses at which the home page's analytics may run. */
import { siteDomain } from '../kit/deployment.ts';

const siteHosts = [siteDomain, `www.${siteDomain}`];

const isHomePage = (path: string): boolean => path === '/' || path === '/index.html';

export const landingAnalyticsAllowed = (address: string): boolean => {
  const { protocol, hostname, port, pathname, hash } = new URL(address);
  return (
    protocol === 'https:' && siteHosts.includes(hostname) && !port && isHomePage(pathname) && !hash.startsWith('#/')
  );
};

/** On a local address the banner can be tried out, but nothing is ever sent. */
export const isAnalyticsPreview = (address: string): boolean => {
  const { hostname, pathname, searchParams } = new URL(address);
  return (
    ['127.0.0.1', 'localhost'].includes(hostname) &&
    isHomePage(pathname) &&
    searchParams.get('analytics-preview') === '1'
  );
};
