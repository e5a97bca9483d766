/** Where the home page's analytics may run at all. */
import { siteDomain } from '../kit/deployment.ts';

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
