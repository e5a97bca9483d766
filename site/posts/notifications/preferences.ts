/** Notification preferences: how each kind of update is delivered, quiet hours, and muted sources. */
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { clockAfter, clockControl } from '../../kit/forms/clock-fields.ts';
import { checked, input, selectField } from '../../kit/forms/form-controls.ts';
import { presentForm } from '../../kit/forms/form-values.ts';
import { chooses } from '../../kit/forms/implied-choice.ts';
import { hasTyping } from '../../kit/forms/typing.ts';
import { html, type Markup } from '../../kit/markup.ts';
import {
  actionBar,
  button,
  errorLine,
  fieldset,
  formGrid,
  hint,
  recordList,
  recordRow,
  submitButton,
} from '../../kit/parts.ts';
import { redraw } from '../../kit/redraw.ts';
import type { AlertMode, NotificationChoices, NotificationPreferences } from '../../records/notification-records.ts';
import type { Center, CenterPage } from './center.ts';

const route = '/notifications/preferences';
const hook = '[data-notification-form="preferences"]';

/**
 * The pages share one record and one form. Opening, saving, unmuting and conflicts each bring a
 * newer record, and the form has to take its revision without losing what the member has chosen
 * but not saved.
 */
export const createPreferences = ({ shell, frame, form, press }: Center): CenterPage => {
  // The newest record known to the form. It supplies what the form cannot send, so it is replaced
  // together with the form's `data-revision` whenever an answer brings a new one.
  let held: NotificationPreferences;

  /** Updates the form with the newest record, and keeps the member's unsaved choices. */
  const renew = (shownForm: HTMLFormElement, newest: NotificationPreferences): void => {
    held = newest;
    const present = presentForm(shownForm);
    // The next save sends this revision. If the fields were renewed without it, the save would be
    // refused again as outdated.
    present.dataset.revision = String(newest.revision);
    redraw(present, fields(newest));
  };

  /** Reads the preferences first, so that muting from an outdated page is not refused. */
  const setMute = async (key = '', enabled: boolean): Promise<NotificationPreferences> => {
    // Only the first colon separates the kind: `event:a:b` gives the kind "event" and the id
    // "a:b", with the later colons put back.
    const [kind, ...id] = key.split(':');
    const { revision } = await shell.api<NotificationPreferences>(route);
    // The body has only the revision and the mute, so unsaved choices in the form are not stored
    // along with it.
    return shell.api(route, 'PUT', { revision, mute: { kind, id: id.join(':'), enabled } });
  };

  const say = (within: Element, words: string) =>
    within.querySelector('[data-notification-status]')?.replaceChildren(words);

  return {
    async page(view, { fresh }) {
      held = await fresh(shell.api<NotificationPreferences>(route));
      return frame(
        view,
        'Notification Preferences',
        'Choose what reaches u. Quiet hours pause alerts; your inbox remains available.',
        html`<form class="notification-form" data-notification-form="preferences" data-key="notification-preferences" data-revision="${held.revision}">${fields(held)}</form>
          ${hint(held.securityNotice)}`,
      );
    },

    forms: [
      form('preferences', {
        // The revision is taken from the form that was sent, while `held` fills in the choices
        // that its data does not contain.
        send: (sent, data) =>
          shell.api<NotificationPreferences>(route, 'PUT', choicesIn(data, held, Number(sent.dataset.revision))),
        // The fields are not redrawn, because the member may have changed some while the save was
        // under way. The revision is updated at once, so a second save of those changes is not
        // outdated. If the digest hour was changed meanwhile, `hasTyping` is true, the form stays
        // marked as unsaved, and the message says so.
        saved(answer, saved) {
          held = answer;
          saved.dataset.revision = String(answer.revision);
          const isUnsaved = hasTyping(saved);
          saved.classList.toggle('unsaved', isUnsaved);
          say(saved, `Notification preferences saved.${isUnsaved ? ' What u changed since is not saved yet.' : ''}`);
        },
        // The newest record is put under the member's choices, but nothing is sent again by
        // itself; the member presses save once more.
        onConflict: async (stale) => renew(stale, await shell.api(route)),
      }),
    ],

    listeners: [
      {
        on: 'input',
        hook,
        // The words about an earlier save no longer hold after a new change, so they are cleared
        // as the form is marked.
        run(changed) {
          changed.classList.add('unsaved');
          say(changed, '');
        },
      },
      press('[data-notice-mute]', async (pressed) => {
        // This button is on the page of a notification, where there is no preferences form to
        // renew, so the page is redrawn instead.
        await setMute(pressed.dataset.noticeMute, true);
        await drawAfterWrite(shell, { message: 'Muted. U can undo this in Preferences.' });
      }),
      press('[data-notice-unmute]', async (pressed) => {
        // Renewing the form in place, instead of drawing the page anew, keeps the choices that are
        // not saved yet.
        const shownForm = pressed.closest(hook) as HTMLFormElement;
        renew(shownForm, await setMute(pressed.dataset.noticeUnmute, false));
        // The pressed button disappears with its row, so the focus moves to the heading of the
        // list, without scrolling.
        shownForm.querySelector<HTMLElement>('.notification-mutes h2')?.focus({ preventScroll: true });
      }),
    ],
  };
};

/**
 * Goes through the stored categories and not through the drawn fields. A category without a label
 * has no fields, and would be missing from the request if only the form were read.
 */
const choicesIn = (data: FormData, held: NotificationPreferences, revision: number): NotificationChoices => {
  const text = (name: string) => String(data.get(name) ?? '');
  // A disabled field is not in the form data, so it keeps its stored value.
  const mode = (name: string, stored: AlertMode) => (data.get(name) ?? stored) as AlertMode;
  // An unticked checkbox is absent from the form data, so its presence alone gives true or false.
  return {
    revision,
    categories: Object.fromEntries(
      Object.entries(held.categories).map(([key, { inApp, email }]) => [
        key,
        { inApp: mode(`${key}-inApp`, inApp), email: mode(`${key}-email`, email) },
      ]),
    ),
    quiet: { enabled: data.has('quiet'), start: text('start'), end: text('end'), timeZone: text('zone') },
    urgentEmail: data.has('urgent'),
    preview: text('preview') as NotificationChoices['preview'],
    digestHour: Number(data.get('digestHour')),
  };
};

const modes = Object.entries({ immediate: 'Immediate', digest: 'Daily digest', off: 'Off' });
const previews = Object.entries({
  private: 'Private · no show or task names',
  public_details: 'Public show names only',
});
/**
 * These are only suggestions for the text field; another time zone can be typed.
 */
const zones = ['America/Los_Angeles', 'America/Phoenix', 'America/New_York', 'UTC'];
/**
 * The value stays the hour from 0 to 23, and only the label uses twelve hours: 0 is "12 AM", 12 is
 * "12 PM" and 23 is "11 PM". The `|| 12` is for the two hours whose remainder is 0.
 */
const hours = Array.from({ length: 24 }, (_, hour): [string, string] => [
  String(hour),
  `${hour % 12 || 12} ${hour < 12 ? 'AM' : 'PM'}`,
]);

/**
 * Holds all that is inside the form but not the form itself. The page and `renew` both draw with
 * it, which is why `renew` has to set the revision on the form separately.
 */
const fields = (preferences: NotificationPreferences): Markup =>
  html`<div class="notification-choices">
      ${channels(preferences)}
      ${quietHours(preferences)}
      ${mutes(preferences)}
    </div>
    ${errorLine()}
    ${actionBar(submitButton('Save notification preferences'), { status: html`<span data-notification-status></span>` })}`;

/**
 * The labels decide which categories are drawn, and one without stored choices still gets its
 * fields. If e-mail is not supported its fields are disabled; `choicesIn` then sends the stored
 * choice.
 */
const channels = ({ categories, categoriesLabels, supportedChannels: { email } }: NotificationPreferences): Markup =>
  html`<div class="stack">
    <div class="panel notification-categories">${Object.entries(categoriesLabels).map(
      ([key, label]) =>
        html`<fieldset class="notification-category" data-key="${key}">
          <legend>${label}</legend>
          ${selectField(`${key}-inApp`, 'In-app alerts', modes, categories[key]?.inApp)}
          ${selectField(`${key}-email`, 'Email', modes, categories[key]?.email, { attributes: html`${!email && html`disabled`}` })}
        </fieldset>`,
    )}</div>
    ${hint(`Email choices apply to new updates; your old inbox will not be emailed. In-app Off stops the count; records remain available in your inbox. Digest alerts appear at your daily digest time. ${email ? '' : 'Email is off until notification delivery is configured. '}Push notifications are not supported yet.`)}
  </div>`;

/** Quiet hours are at night: "12" is midnight. */
const quietTime = (name: string, label: string, time: string): Markup =>
  html`<label>${label}${clockControl(name, time, true, html`${chooses('quiet')} ${clockAfter('20:00')}`)}</label>`;

/**
 * The field names differ from those of the record: `zone` is sent as `timeZone` and `urgent` as
 * `urgentEmail`. A name changed here has to be changed in `choicesIn` too.
 */
const quietHours = ({ quiet, digestHour, urgentEmail, preview }: NotificationPreferences): Markup =>
  fieldset(
    'Quiet hours & previews',
    html`${checked('quiet', 'Use quiet hours', quiet.enabled)}
      ${formGrid([quietTime('start', 'Start', quiet.start), quietTime('end', 'End', quiet.end)], { short: true })}
      ${formGrid([
        input(
          'zone',
          'Time zone',
          quiet.timeZone,
          'text',
          html`required list="notification-zones" autocomplete="off" spellcheck="false"`,
        ),
        selectField('digestHour', 'Daily digest time', hours, digestHour),
      ])}
      <datalist id="notification-zones">${zones.map((zone) => html`<option value="${zone}"></option>`)}</datalist>
      <div>
        ${checked('urgent', 'Allow opted-in urgent work email during quiet hours', urgentEmail)}
        ${hint('Only marked operational changes can use this exception. It never overrides Email Off, entity mutes or access checks. Security and sign-in emails are separate.')}
      </div>
      ${selectField('preview', 'Email preview privacy', previews, preview)}`,
    { className: 'notification-quiet' },
  );

const mutes = ({ muted, mutedItems }: NotificationPreferences): Markup => {
  // The keys in `muted` decide whether there is a list at all. Without `mutedItems` each key still
  // gets a row with a general label, so it can be unmuted.
  const items = muted.length ? (mutedItems ?? muted.map((key) => ({ key, label: 'Muted item' }))) : [];
  const rows = items.map(({ key, label }) =>
    recordRow({
      title: label,
      actions: button('Unmute', { small: true, attributes: html`data-notice-unmute="${key}"` }),
      attributes: html`data-key="${key}"`,
    }),
  );
  // The `tabindex` lets the heading take the focus after an unmute without making it a stop for
  // the Tab key.
  return html`<section class="stack notification-mutes">
    <h2 tabindex="-1">Muted shows & pages</h2>
    ${recordList(rows, { empty: 'No mutes. Open an update to mute its show or source.' })}
  </section>`;
};
