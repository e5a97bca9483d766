/** Notification preferences, and what they mean for one notice at this moment. */
import { dayInZone, sceneZone } from '../../../site/kit/time/scene-clock.ts';
import { startInstant } from '../../../site/kit/time/show-clock.ts';
import { dayAfter } from '../../../site/kit/time/show-days.ts';
import type { AlertMode, NotificationChoices } from '../../../site/records/notification-records.ts';
import type { Town } from '../../server/town.ts';
import type { Notice } from '../notices.ts';

/** The name of each category in the preferences, and that of a single notice. */
export const categories = {
  shows: ['Saved show changes', 'Show change'],
  community: ['Follows & community activity', 'Activity'],
  offers: ['Offers & bookings', 'Offer'],
  assignments: ['Assignments & shifts', 'Assignment'],
  feedback: ['Feedback & decisions', 'Feedback'],
  briefs: ['Operational show updates', 'Show update'],
  support: ['Account & support', 'Account'],
  digest: ['Scene digest', 'Scene digest'],
} as const;

export type Category = keyof typeof categories;

export const categoryKeys = Object.keys(categories) as Category[];
export const categoryLabels = Object.fromEntries(categoryKeys.map((key) => [key, categories[key][0]]));

export interface NoticeSettings extends NotificationChoices {
  account: string;
  categories: Record<Category, { inApp: AlertMode; email: AlertMode }>;
  muted: string[];
}

export const stores = () => ({
  /** By account; absent until they choose something. */
  noticeSettings: new Map<string, NoticeSettings>(),
});

/** A member's settings. Without any there is no e-mail. */
export const settingsOf = (town: Town, account: string): NoticeSettings =>
  town.noticeSettings.get(account) ?? {
    account,
    revision: 0,
    categories: Object.fromEntries(
      categoryKeys.map((key) => [key, { inApp: key === 'digest' ? 'digest' : 'immediate', email: 'off' }]),
    ) as NoticeSettings['categories'],
    quiet: { enabled: false, start: '22:00', end: '08:00', timeZone: sceneZone },
    digestHour: 9,
    urgentEmail: false,
    preview: 'private',
    muted: [],
  };

export const changeSettings = (town: Town, account: string, change: Partial<NoticeSettings>): void => {
  const held = settingsOf(town, account);
  town.noticeSettings.set(account, { ...held, ...change, revision: held.revision + 1 });
};

export const muteKeys = ({ show, source }: Pick<Notice, 'show' | 'source'>): string[] => [
  ...(show ? [`event:${show}`] : []),
  ...(source ? [source] : []),
];

export const isMuted = ({ muted }: NoticeSettings, about: Pick<Notice, 'show' | 'source'>): boolean =>
  muteKeys(about).some((key) => muted.includes(key));

/** The last instant at which it was this time in a zone. Days on which the clocks skip that time do not count. */
const lastShown = (time: string, zone: string, now: number): number => {
  const today = dayInZone(now, zone);
  const instants = [0, -1, -2].map((days) => startInstant(dayAfter(today, days), time, zone));
  return instants.find((instant) => instant !== undefined && instant <= now) ?? 0;
};

/** Why a notice is delayed on a channel: its digest is still to come, or quiet hours began before it was due. */
export const holdOf = (
  { quiet, digestHour }: NoticeSettings,
  now: number,
): ((at: number, mode: AlertMode) => 'digest_pending' | 'quiet' | undefined) => {
  const digest = lastShown(`${String(digestHour).padStart(2, '0')}:00`, quiet.timeZone, now);
  const began = quiet.enabled ? lastShown(quiet.start, quiet.timeZone, now) : 0;
  const isQuiet = quiet.enabled && began > lastShown(quiet.end, quiet.timeZone, now);
  return (at, mode) => {
    if (mode === 'digest' && at > digest) return 'digest_pending';
    // A notice in the latest digest was due with that. Older ones were in an earlier digest.
    const due = mode === 'digest' && digest - at < 86_400_000 ? digest : at;
    return isQuiet && due >= began ? 'quiet' : undefined;
  };
};

export type AlertState = 'muted' | 'off' | 'digest_pending' | 'quiet' | 'alerted';

/** How each of somebody's notices reaches them in the app right now. */
export const alertsFor = (town: Town, account: string): ((notice: Notice) => AlertState) => {
  const settings = settingsOf(town, account);
  const held = holdOf(settings, town.clock.now());
  return (notice) => {
    const { inApp } = settings.categories[notice.category];
    if (isMuted(settings, notice)) return 'muted';
    return inApp === 'off' ? 'off' : (held(notice.at, inApp) ?? 'alerted');
  };
};
