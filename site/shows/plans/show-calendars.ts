/** Shows in members' own calendars: as a file, as a private subscription, or by public addresses. */

import { messageOf, path } from '../../kit/answers.ts';
import type { Item } from '../../kit/forms/choices.ts';
import { area, input, selectField } from '../../kit/forms/form-controls.ts';
import { type Sending, sending } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { built, fill, html, type Markup } from '../../kit/markup.ts';
import { saveFile } from '../../kit/page/save-file.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type {
  CalendarFile,
  CalendarOptions,
  CalendarSubscription,
  NewSubscription,
  SubscriptionWish,
} from '../../records/show-answers.ts';
import { calendarRange } from '../shared/calendar-range.ts';
import { copy, copyField, plansButton, say, statusLine } from './plans-parts.ts';

/**
 * The new page gets neither a handle on this window nor the address it was opened from.
 */
const awayLink = (address: string, words: string): Markup =>
  html`<a class="pill" href="${address}" target="_blank" rel="noopener noreferrer">${words}</a>`;

/** Calendar apps subscribe to `webcal:` addresses. They would import an `https:` address only once. */
const subscribing = (address: string): string => address.replace(/^https?:/, 'webcal:');

const named = (items: readonly { id: string; name: string }[]): Item[] => items.map(({ id, name }) => [id, name]);

/* ---- Private links ---- */

const linkRow = ({ id, label, state, created }: CalendarSubscription): Markup => {
  const active = state === 'active';
  return html`<li>
    <div><b>${label}</b><small>${active ? 'Active · until revoked' : 'Revoked'} · ${dayLabel(created, { zone: 'device' })}</small></div>
    ${active && plansButton('revoke-calendar', 'Revoke link', { id })}
  </li>`;
};

/**
 * Stands directly before the form in privateLinks, and each case is one element: after a conflict,
 * the element before the form is replaced with a fresh list.
 */
const linkList = ({ subscriptions }: CalendarOptions): Markup =>
  subscriptions.length
    ? html`<ul class="rows">${subscriptions.map(linkRow)}</ul>`
    : html`<p class="muted">No subscription links yet.</p>`;

/**
 * The button's words depend on an active link, not on any link: with only revoked ones, it reads
 * as it does for a first subscription.
 */
const privateLinks = (options: CalendarOptions): Markup =>
  html`<h2>Private saved-show calendars</h2>
    <p>Only the dates u save. Going, tickets and attendance are not included.</p>
    ${linkList(options)}
    <form class="sheet-form" data-subscription-form>
      ${input('label', 'Name for this link', 'My saved shows', 'text', html`required maxlength="80"`)}
      <div class="calendar-secret">
        <h3>This is a secret link</h3>
        <p>Anyone with it can read your saved show dates, including direct-link shows. Keep it private. It does not require your sign-in. Revoking stops future access; it can’t remove copies already imported elsewhere.</p>
        <p>Copy the full calendar link now. It’s shown once.</p>
      </div>
      <label class="checkbox-line"><input type="checkbox" name="privacyConfirmed" required data-consent>I understand and want to create a private calendar link.</label>
      <p class="form-error" role="alert"></p>
      <div class="actions"><button class="pill primary">${options.subscriptions.some(({ state }) => state === 'active') ? 'Create another private link' : 'Create private subscription'}</button></div>
    </form>
    ${statusLine}`;

/**
 * The address is in the copy field and, as webcal, in the link to the calendar app. Both are
 * inside the section, because closing the dialog empties that section to remove them.
 */
const newLink = (url: string): Markup =>
  html`<section data-secret-calendar>
    <h2>Private calendar link created</h2>
    <p>Keep this link secret. It is shown only once. Revoke it here if it gets shared.</p>
    ${copyField('feed', 'Private subscription URL', url, html`data-calendar-link`)}
    <div class="actions">
      ${plansButton('copy-calendar', 'Copy secret link', { loud: true })}
      ${awayLink(subscribing(url), 'Open calendar app')}
      ${plansButton('private-calendars', 'Manage / revoke links')}
    </div>
    <p class="muted">Add this as a subscribed calendar URL in your calendar app. Updates depend on that app’s refresh schedule. This is not a one-time download.</p>
    ${statusLine}
  </section>`;

/**
 * For an answer without an address: the link exists, but its address can't be shown again.
 */
const toldBefore = 'This link was already created. If u lost it, revoke it and create a new one.';

/* ---- Public addresses ---- */

const publicCalendar = (show: string, { scenes, genres, venues, promoters }: CalendarOptions['public']): Markup =>
  html`<h2>Public show calendar</h2>
    <p>Listed public shows only. No personal saves, private production, unlisted shows or private addresses. Default range: ${calendarRange.back.words} through ${calendarRange.ahead.words}.</p>
    <form class="sheet-form" data-public-calendar>
      ${show && html`<label class="checkbox-line"><input type="checkbox" name="event" value="${show}" checked>Only this show · later date/status changes stay on the same calendar item</label>`}
      <div class="pair">
        ${selectField('scene', 'Scene', named(scenes), 'scene-morvane')}
        ${selectField('genre', 'Genre', [['', 'All genres'], ...genres.map((genre): Item => [genre, genre])])}
        ${selectField('venue', 'Venue', [['', 'All venues'], ...named(venues)])}
        ${selectField('promoter', 'Promoter', [['', 'All promoters'], ...named(promoters)])}
      </div>
      <p class="muted">Source: K.X public show catalog. Provider/artist credits remain on each show.</p>
      <div class="actions"><button class="pill primary">Show calendar links</button></div>
    </form><div class="calendar-result" data-public-calendar-result></div>${statusLine}`;

/**
 * The same query goes to the feed and to the page, so both cover the same choice. The frame is
 * passed on as a string, because members copy its code. Its sandbox runs no scripts, but lets
 * links open windows that are free of the sandbox.
 */
const publicLinks = ({ feed, embed }: CalendarOptions['public'], query: string): Markup => {
  const calendar = `${feed}?${query}`;
  const page = `${embed}?${query}`;
  const frame = html`<iframe title="K.X public show calendar" src="${page}" width="100%" height="650" loading="lazy" referrerpolicy="no-referrer" sandbox="allow-popups allow-popups-to-escape-sandbox"></iframe>`;
  return html`${copyField('publicFeed', 'Public calendar feed', calendar)}${copyField('publicEmbed', 'Public embed URL', page)}
    ${area('embedCode', 'Embed code', frame.toString(), html`rows="4" readonly`)}
    <div class="actions">${awayLink(subscribing(calendar), 'Subscribe in calendar app')}${awayLink(page, 'Preview public embed')}</div>`;
};

/* ---- The dialogs ---- */

export const createShowCalendars = ({ api, dialog, modal }: Pick<ScreenHelpers, 'api' | 'dialog' | 'modal'>) => {
  /** The options of the open dialog, and its show; empty for all saved shows. */
  let options: CalendarOptions;
  let show = '';
  /** A link was created that is not in `options` yet. */
  let isStale = false;

  // The flag falls only after a successful answer. If the request fails, the old options and the
  // flag stay.
  const read = async (): Promise<void> => {
    options = await api<CalendarOptions>('/calendar/options');
    isStale = false;
  };

  // The words come after modal, since the new content brings its own status line.
  const showLinks = (words = ''): void => {
    modal(privateLinks(options));
    say(dialog, words);
  };

  // Remove the secret link from the page.
  dialog.addEventListener('close', () => {
    // Registered once, for all openings of the dialog. With other content there is no such field,
    // and nothing happens.
    dialog.querySelector('[data-calendar-link]')?.closest('section')?.replaceChildren();
  });

  // The show changes only after the options have arrived, so a failed request leaves the earlier
  // dialog with its own show. Without an id, the download covers all saved shows.
  const open = async (id = ''): Promise<void> => {
    await read();
    show = id;
    modal(html`<h2>Calendar options</h2>
      <p>Choose a one-time file or a live calendar. Your calendar app controls how often subscriptions refresh.</p>
      <div class="actions">
        ${plansButton('download-calendar', id ? 'Download event' : 'Download saved shows', { loud: true })}
        ${plansButton('private-calendars', 'Subscribe to my saved shows')}
        ${plansButton('public-calendars', 'Public calendars / embed')}
      </div>
      <p class="muted">Downloads are snapshots. Importing an update with the same event UID may update it; calendar apps handle manual reimports differently. Subscriptions are the reliable way to receive later changes.</p>
      ${statusLine}`);
  };

  const download = async (): Promise<void> => {
    const { calendar, count } = await api<CalendarFile>(show ? path`/calendar?eventId=${show}` : '/calendar');
    // An answer with no shows gives a message instead of an empty file.
    if (!count) throw new Error('No available saved shows to download.');
    saveFile(new Blob([calendar], { type: 'text/calendar;charset=utf-8' }), 'kx-shows.ics');
    say(dialog, 'Downloaded a one-time import. It does not subscribe to updates.');
  };

  return {
    open,
    verbs: {
      'download-calendar': download,
      async 'private-calendars'() {
        // Normally the options read on opening will do. After a link was created and the reload
        // failed, they lack it and are read again first; otherwise it couldn't be revoked here.
        if (isStale) await read();
        showLinks();
      },
      'public-calendars': () => modal(publicCalendar(show, options.public)),
      'copy-calendar': () => copy(dialog, dialog.querySelector<HTMLInputElement>('[data-calendar-link]')?.value ?? ''),
      async 'revoke-calendar'(id: string) {
        // The local options change only after the server has revoked the link, so a failed request
        // leaves it active in the list.
        await api(path`/calendar/subscriptions/${id}`, 'DELETE', {});
        const revoked = options.subscriptions.find((subscription) => subscription.id === id);
        // Marks the link by hand in case the reading below fails. That failure is dropped because
        // the link is revoked already, and the list then still shows it as such.
        if (revoked) revoked.state = 'revoked';
        await read().catch(() => {});
        showLinks('Link revoked. Existing copies in another app cannot be recalled.');
      },
    },
    forms: {
      subscription: sending({
        // Replaces only the list and keeps the form, with what the member typed, in place.
        async onConflict(form) {
          await read();
          form.previousElementSibling?.replaceWith(built(linkList(options)));
        },
        // A ticked checkbox is in the form data and an unticked one is missing, so its presence
        // gives true or false. The request id comes from the sender and goes along unchanged.
        send: (_, data, requestId) =>
          api<NewSubscription>('/calendar/subscriptions', 'POST', {
            ...textsOf(data, 'label'),
            privacyConfirmed: data.has('privacyConfirmed'),
            requestId,
          } satisfies SubscriptionWish),
        // With an address, the dialog shows the link first and the list is read afterwards.
        // Without one, the form is still there, and the list is drawn again with the words of
        // toldBefore.
        async saved({ url }) {
          // Set before the reading below; if that fails, the next visit to the private links reads
          // the list again.
          isStale = true;
          // The secret link is only sent now, so show it even if the list of links fails to load.
          if (url) modal(newLink(url));
          // Gives an empty text on success and the message on failure, so a failed reading doesn't
          // hide that the link was created.
          const failure = await read().then(() => '', messageOf);
          // Despite a new link, the form can be on screen if the member went back to the list
          // during the reading; then the list is drawn anew. Otherwise the secret link stays, and
          // only the status line changes.
          if (dialog.open && dialog.querySelector('[data-subscription-form]')) showLinks(url ? '' : toldBefore);
          else say(dialog, failure);
        },
      }),
      publicCalendar: {
        staysUnsaved: true,
        send(_, data) {
          // Drops the empty choices, which stand for all: scene-morvane with no other choice gives
          // scene=scene-morvane. A ticked show adds its id as event.
          const chosen = [...data].filter(([, value]) => value) as [string, string][];
          const result = dialog.querySelector('[data-public-calendar-result]') as HTMLElement;
          fill(result, publicLinks(options.public, String(new URLSearchParams(chosen))));
          result.scrollIntoView({ block: 'nearest' });
        },
      } satisfies Sending<void>,
    },
  };
};
