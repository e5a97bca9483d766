/** The reader's place on the public home page when they opened a show, kept until the tab is closed. */
import { deviceStore } from '../../kit/sync/device-store.ts';

export interface LandingReturn {
  id: string;
  /** The home page's filters: `#shows`, with or without a query. */
  hash: string;
  top: number;
  /** The show was opened from the calendar's agenda, not from the list. */
  agenda: boolean;
}

const kept = deviceStore<Partial<LandingReturn>>('kx-public-show-return', { tab: true });
const isListAddress = (hash: unknown): hash is string => typeof hash === 'string' && /^#shows(?:\?[^#]*)?$/.test(hash);

export const rememberLandingShow = (id: string, hash: string, top: number, { agenda = false } = {}): void => {
  if (isListAddress(hash)) kept.set('', { id, hash, top, agenda });
};

export const landingOrigin = (): LandingReturn | undefined => {
  const { id, hash, top, agenda } = kept.get() ?? {};
  if (typeof id !== 'string' || !isListAddress(hash) || !Number.isFinite(top)) return undefined;
  return { id, hash, top: top as number, agenda: agenda === true };
};

/** The address for the way back from a show's public page. */
export const landingShowReturn = (id: string): string => {
  const origin = landingOrigin();
  return `/${origin?.id === id ? origin.hash : '#shows'}`;
};
