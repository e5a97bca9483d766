/** Sharing for one show: a member's own work contacts, and the link to its Discord channel. */
import { path } from '../../kit/answers.ts';
import { area, checked, input } from '../../kit/forms/form-controls.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { formGrid, hint, linkButton, panel, recordList, recordRow, stack, toned } from '../../kit/parts.ts';
import { pageBackLink } from '../../kit/return-links.ts';
import { instantOf, localDateTime } from '../../kit/time/local-date-time.ts';
import { now } from '../../kit/time/scene-clock.ts';
import type {
  ChannelHandoff,
  ContactShare,
  ContactShareChange,
  IntegrationToolsView,
  SharedContacts,
} from '../../records/interop-records.ts';
import { recordedAt } from '../shared/health-overview.ts';
import { webLink } from '../shared/web-link.ts';
import { type InteropPage, intentButton, interopForm } from './interop-page.ts';
import { dateOf } from './show-export.ts';

/**
 * Builds the pages for sharing work contacts and for linking a Discord channel, each as a list of
 * shows and a page for one show. The lists only link onward. The pages for one show also carry a
 * `write`, whose body holds the `version` of the record they were drawn from, and this `renewed`
 * message, which marks them as pages that can be read again after a conflict. The pressed button
 * supplies the `intent`.
 */
const renewed = 'Current source loaded. Your fields are retained; review consent and preview again.';

/* ---- Work contacts ---- */

export const contactsPage = ({ contactNotice, contactShows }: IntegrationToolsView): InteropPage => ({
  markup: html`${hint(contactNotice)}
    ${panel(
      'Your assigned shows',
      recordList(
        contactShows.map(({ id, title, date }) =>
          recordRow({
            title,
            line: dateOf(date),
            onward: linkButton(path`#/work/exports/contact/${id}`, 'Manage my share'),
          }),
        ),
        {
          empty: 'No current assignments or prior contact shares. Nobody can enable a share for u.',
          columns: true,
        },
      ),
    )}`,
});

/**
 * Each name is at once a key of the shared entry and the name of its checkbox, and the request
 * body reads the same names. Changing one here alone would lose that permission from the request.
 */
const ways = [
  ['emailAllowed', 'Allow show coordination by work email'],
  ['phoneAllowed', 'Allow show coordination by phone'],
  ['smsAllowed', 'Allow show coordination SMS; not marketing'],
] as const;

/**
 * Saved contacts and permissions fill the form, but `consent` gets no saved value and so must be
 * given for each change. Sharing needs `canShare`, while revoking needs only an existing share, so
 * either button can stand alone.
 */
const shareForm = (entry: Partial<SharedContacts>, canShare: boolean): Markup =>
  interopForm(
    'contact',
    [
      formGrid(
        [
          input('workEmail', 'Work email (optional; login email is never copied)', entry.workEmail, 'email'),
          input('workPhone', 'Work phone (optional)', entry.workPhone, 'tel'),
          input('expiresAt', 'Share until / device time', localDateTime(entry.expiresAt), 'datetime-local'),
        ],
        { columns: 3 },
      ),
      stack(
        ways.map(([name, label]) => checked(name, label, entry[name])),
        { gap: 'tight' },
      ),
      checked('consent', 'I explicitly allow this show’s current production editors to export these work contacts.'),
    ],
    [
      canShare && intentButton('share', 'Review this show share', 'primary'),
      entry.shared && intentButton('revoke', 'Review revoking this share'),
    ],
  );

export const contactPage = (
  { contactNotice }: IntegrationToolsView,
  route: string,
  share: ContactShare,
): InteropPage => {
  const { show, notice, version, canShare } = share;
  // With no share yet, the empty entry leaves the fields blank and the permissions without a
  // value.
  const entry: Partial<SharedContacts> = share.entry ?? {};
  // The flag alone is not enough, since a share can outlast its expiry. A missing date parses to
  // NaN, which is never greater than the current time, so it reads as not shared.
  const state =
    entry.shared && Date.parse(entry.expiresAt ?? '') > now()
      ? toned('good', `Shared until ${recordedAt(entry.expiresAt)}`)
      : 'Not shared / expired';
  // The form tests `entry.shared`, not the displayed state. A share that expired yesterday is
  // therefore called expired but can still be revoked, even when `canShare` is false.
  return {
    markup: html`${pageBackLink('#/work/exports/contacts', 'Back to my contact choices')}
      ${panel(show.title, [hint(contactNotice), html`<p>Current share: <b>${state}</b></p>`], { line: notice })}
      ${(canShare || entry.shared) && shareForm(entry, canShare)}`,
    write: {
      route,
      // An unticked checkbox is absent from the form data, so `has` gives a plain true or false.
      // `expiresAt` was shown as device time and is turned back into an instant here. `version`
      // comes from the loaded share, so reading the page again also renews the version that is
      // sent.
      body: (data) =>
        ({
          ...textsOf(data, 'intent'),
          version,
          consent: data.has('consent'),
          entry: {
            ...textsOf(data, 'workEmail', 'workPhone'),
            emailAllowed: data.has('emailAllowed'),
            phoneAllowed: data.has('phoneAllowed'),
            smsAllowed: data.has('smsAllowed'),
            expiresAt: instantOf(data, 'expiresAt'),
          },
        }) satisfies ContactShareChange,
    },
    renewed,
  };
};

/* ---- The channel ---- */

export const channelsPage = ({ shows }: IntegrationToolsView): InteropPage => ({
  markup: html`${hint('No channel is automatically created. Choose a show u edit.')}
    ${recordList(
      shows.map(({ id, title, date }) =>
        recordRow({ title, href: path`#/work/exports/discord/${id}`, line: dateOf(date) }),
      ),
      { columns: true },
    )}`,
});

/**
 * Without a recorded URL, saving is the only action; confirming and removing need a link to act
 * on. If `webLink` gives no link for the stored URL, the URL is shown as text.
 */
export const channelPage = (route: string, { show, notice, version, entry }: ChannelHandoff): InteropPage => ({
  markup: html`${panel(
    show,
    [
      html`<p>Status: <b>${entry?.status || 'No channel recorded'}</b></p>`,
      entry?.url && html`<p>${webLink(entry.url, 'Open existing channel (Discord controls access)') ?? entry.url}</p>`,
    ],
    { line: notice },
  )}
  ${interopForm(
    'discord',
    [
      input('url', 'Existing Discord channel URL', entry?.url, 'url'),
      area('reason', 'Handoff context / manual access evidence', '', html`maxlength="1000" rows="2"`),
      // The confirmation is for one channel, so it is not restored for another.
      checked('accessChecked', 'I checked actual channel access in Discord.', false, html`data-consent`),
    ],
    [
      intentButton('save', 'Review saving existing link', 'primary'),
      entry?.url && [
        intentButton('confirm', 'Review manual access confirmation'),
        intentButton('remove', 'Review removing reference'),
      ],
    ],
  )}`,
  write: {
    route,
    // The three intents share this body, so the URL and reason in the form are sent with a
    // confirmation or removal too.
    body: (data) => ({
      ...textsOf(data, 'intent', 'url', 'reason'),
      version,
      accessChecked: data.has('accessChecked'),
    }),
  },
  renewed,
});
