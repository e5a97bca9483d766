/** Private reports of what went wrong at a show. Those that staff have reviewed count towards reliability. */
import { sampleId } from '../sample/sample-people.ts';
import type { Town } from '../server/town.ts';

export interface Incident {
  id: string;
  show: string;
  data: {
    day: string;
    title: string;
    /** The member of the crew that it concerns, or empty. */
    staffId: string;
    /** The band that it concerns. It counts against it at once, unless its score is voided. */
    bandId?: string;
    /** The band said so beforehand. */
    communicated?: boolean;
    scoreVoided?: boolean;
    impact: '' | 'low' | 'medium' | 'high' | 'critical';
    /** For administrators and the show's lead only. */
    sensitive: boolean;
    staffScoreApproved: boolean;
  };
}

export const stores = () => ({ incidents: new Map<string, Incident>() });

export const seed = (town: Town): void => {
  const [id, show] = ['incident-keys', 'last-warm-night'];
  const about = { day: town.clock.day(-6), title: 'Left the keys in the amp', staffId: sampleId('tomas.r') };
  town.incidents.set(id, { id, show, data: { ...about, impact: 'low', sensitive: false, staffScoreApproved: true } });
};
