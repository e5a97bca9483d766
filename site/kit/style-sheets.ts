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
  link.rel = 'stylesheet';
  return settled;
};
