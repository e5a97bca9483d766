/** Where on the public home page somebody was when they opened a show, kept for as long as the tab lives. */

export interface LandingReturn {
  id: string;
  /** The home page's filters: `#shows`, with or without a query. */
  hash: string;
  top: number;
  /** The show was opened from the calendar's agenda, not from the list. */
  agenda: boolean;
}

const key = 'kx-public-show-return';
const isListAddress = (hash: unknown): hash is string => typeof hash === 'string' && /^#shows(?:\?[^#]*)?$/.test(hash);

export const rememberLandingShow = (id: string, hash: string, top: number, { agenda = false } = {}): void => {
  if (!isListAddress(hash)) return;
  try {
    sessionStorage.setItem(key, JSON.stringify({ id, hash, top, agenda } satisfies LandingReturn));
  } catch {
    // The way back then leads to the top of the list.
  }
};

export const landingOrigin = (): LandingReturn | undefined => {
  try {
    const { id, hash, top, agenda } = JSON.parse(sessionStorage.getItem(key) ?? 'null') as Partial<LandingReturn>;
    if (typeof id !== 'string' || !isListAddress(hash) || !Number.isFinite(top)) return undefined;
    return { id, hash, top: top as number, agenda: agenda === true };
  } catch {
    return undefined;
  }
};

/** The address that leads back from a show's public page. */
export const landingShowReturn = (id: string): string => {
  const origin = landingOrigin();
  return `/${origin?.id === id ? origin.hash : '#shows'}`;
};
