/** Style sheets that are switched on when a page first needs them, and then stay on. */

const loading = new WeakMap<HTMLLinkElement, Promise<void>>();

/** A sheet that cannot be loaded holds nothing up; the next page that needs it tries again. */
export const switchOn = (link: HTMLLinkElement): Promise<void> => {
  const known = loading.get(link);
  if (known) return known;
  const settled = new Promise<void>((settle) => {
    link.onload = () => settle();
    link.onerror = () => {
      link.removeAttribute('rel');
      loading.delete(link);
      settle();
    };
  });
  loading.set(link, settled);
  // Asked for as the head start asks, or it would be fetched twice.
  link.crossOrigin = '';
  link.rel = 'stylesheet';
  return settled;
};

const links = new Map<string, HTMLLinkElement>();

const linkTo = (href: string): HTMLLinkElement => {
  const known = links.get(href);
  if (known) return known;
  const link = document.createElement('link');
  link.href = href;
  links.set(href, link);
  document.head.append(link);
  return link;
};

/** Fetches the sheet at an address, once. */
export const loadSheet = (href: string): Promise<void> => switchOn(linkTo(href));
