/** The routes of a member's notification preferences and mutes. */
import { Hono } from 'hono';
import type { NotificationChoices, NotificationPreferences } from '../../../site/records/notification-records.ts';
import { countsOf } from '../../community/standing.ts';
import { body, checkRevision, type Env, member, oneOf, ownedBy, refuse, text, zoneFrom } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { categoryKeys, categoryLabels, changeSettings, muteKeys, type NoticeSettings, settingsOf } from './alerts.ts';
import { muteTarget } from './reach.ts';

/**
 * A source to mute or unmute; kind and id together make the key that is stored.
 */
interface Mute {
  kind: string;
  id: string;
  enabled: boolean;
}

/**
 * The revision stays among the settings, because the client has to send it back with its next
 * change. The account is left out.
 */
const preferencesOf = (town: Town, id: string): NotificationPreferences => {
  const { account, ...settings } = settingsOf(town, id);
  return {
    ...settings,
    categoriesLabels: categoryLabels,
    supportedChannels: { email: true },
    mutedItems: settings.muted.map((key) => muteTarget(town, key)),
    securityNotice: 'Security and sign-in emails are always sent. Nothing on this page turns them off.',
  };
};

/**
 * Hours need two digits: `08:00` and `23:59` pass, `8:00` and `24:00` are refused. Both times are
 * checked even when quiet hours are turned off.
 */
const clockTime = (value: unknown): string =>
  /^(?:[01]\d|2[0-3]):[0-5]\d$/.exec(text(value))?.[0] ?? refuse(400, 'Enter a start and an end for quiet hours.');

/**
 * Categories that are not sent keep their held modes, but the quiet times, digest hour and preview
 * must be sent each time.
 */
const choicesFrom = (sent: Partial<NotificationChoices>, held: NoticeSettings): Partial<NoticeSettings> => {
  const mode = (value: unknown) => oneOf(['immediate', 'digest', 'off'], value, 'Choose how each alert reaches u.');
  const quiet = {
    enabled: sent.quiet?.enabled === true,
    start: clockTime(sent.quiet?.start),
    end: clockTime(sent.quiet?.end),
    timeZone: zoneFrom(sent.quiet?.timeZone),
  };
  // A start later than the end is fine, as in 22:00 to 08:00, which runs past midnight.
  if (quiet.enabled && quiet.start === quiet.end) refuse(400, 'Quiet hours need a start and an end that differ.');
  // A missing hour becomes -1, which the range check refuses; 0 is midnight and valid.
  const { digestHour = -1 } = sent;
  if (!Number.isInteger(digestHour) || digestHour < 0 || digestHour > 23) refuse(400, 'Choose a daily digest time.');
  // A copy, so the held settings stay as they were if a later check refuses the request.
  const categories = { ...held.categories };
  for (const key of categoryKeys) {
    const chosen = sent.categories?.[key];
    if (chosen) categories[key] = { inApp: mode(chosen.inApp), email: mode(chosen.email) };
  }
  const preview = oneOf(['private', 'public_details'], sent.preview, 'Choose how much an email may show.');
  return { categories, quiet, digestHour, preview, urgentEmail: sent.urgentEmail === true };
};

/** Only sources that have sent this member a notice can be muted, so that the label of a mute reveals no new name. */
const mutedAfter = (town: Town, { account, muted }: NoticeSettings, { kind, id, enabled }: Mute): string[] => {
  const key = `${kind}:${id}`;
  // The key is taken out first, so muting twice still leaves one entry. Unmuting needs no notice
  // from the source.
  const others = muted.filter((held) => held !== key);
  if (!enabled) return others;
  const known = ownedBy(town.notices, account).some((notice) => muteKeys(notice).includes(key));
  return known ? [...others, key] : refuse(404, 'This show or source is no longer available.');
};

export const routes = new Hono<Env>()
  .get('/notifications/preferences', (call) => call.json(preferencesOf(call.var.town, member(call).id)))
  .put('/notifications/preferences', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const { id } = account;
    const { mute, ...sent } = await body<NotificationChoices & { mute: Mute }>(call);
    const held = settingsOf(town, id);
    // Checked before any change, so an outdated page cannot overwrite newer choices.
    checkRevision(sent.revision, held.revision, 'Your notification preferences were changed elsewhere.');
    // A request with a mute changes the mutes alone, and other choices sent with it are ignored.
    changeSettings(town, id, mute ? { muted: mutedAfter(town, held, mute) } : choicesFrom(sent, held));
    // The choice can change which alerts count, so the counts are sent too.
    return call.json({ ...preferencesOf(town, id), ...countsOf(town, account) } satisfies NotificationPreferences);
  });
