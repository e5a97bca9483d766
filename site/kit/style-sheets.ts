/** Loads style sheets when a page first needs them. They then stay. */

const loading = new WeakMap<HTMLLinkElement, Promise<void>>();

/** Loads a sheet. If that fails, the page goes on without it, and the next page that needs the sheet tries again. */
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
  // The early request for this sheet has the same setting. Without it, the sheet would load twice.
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
  // In the body, so that it overrides the sheets of late code that are already there.
  document.body.append(link);
  return link;
};

/** Loads the sheet at an address, once. */
export const loadSheet = (href: string): Promise<void> => switchOn(linkTo(href));
