/** What a member decides about measurement: the rule and their choice, what a page was good for, and the question before Crew HQ. */
import { messageOf, statusOf } from '../../kit/answers.ts';
import { checked, selectField } from '../../kit/forms/form-controls.ts';
import { errorLine, type Sending } from '../../kit/forms/form-sender.ts';
import { whileHeld } from '../../kit/forms/hold.ts';
import { html, type Markup } from '../../kit/markup.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { requestIds } from '../../kit/sync/request-ids.ts';
import type { MeasurementPreferences } from '../../records/measurement-records.ts';
import { words } from './measured-figures.ts';
import { asksForPrivacy } from './usage-events.ts';
import './measurement.css';

const address = '/measurements/preferences';

const formEnd = (buttons: Markup): Markup =>
  html`<p class="form-error" role="alert" data-measure-error></p><div class="actions">${buttons}</div>`;

/* ---- The choice ---- */

const choiceForm = ({ required, acknowledged, enabled }: MeasurementPreferences): Markup =>
  html`<form class="sheet-form" data-measure-form="choice">${
    required
      ? html`${checked('acknowledge', 'I understand that first-party task measurement is required while I hold an approved recognition.', acknowledged)}
        ${checked('confirm', 'Acknowledge the displayed rule.')}`
      : html`${checked('enabled', 'Allow optional community task measurement', enabled)}
        ${checked('confirm', 'Save this explicit choice. Turning it off removes my recorded usage.')}`
  }${formEnd(
    html`<button type="button" class="pill" data-measure-reload-choice hidden>Load current rule</button><button class="pill primary">${required ? 'Acknowledge & continue' : 'Save measurement choice'}</button>`,
  )}</form>`;

const standing = ({ required, roles }: MeasurementPreferences): Markup | false => {
  if (required)
    return html`<p class="measure-warning">Your approved recognition${roles.length > 1 && 's'}: ${roles.map(words).join(', ')}. Measurement is required while a recognition is held; there is no usage opt-out. This acknowledgement grants no extra permissions.</p>`;
  return (
    asksForPrivacy() &&
    html`<p class="measure-warning">Your browser privacy signal pauses optional usage measurement.</p>`
  );
};

/** Instead of a page of Crew HQ, until the rule is acknowledged. */
const entryPage = (preferences: MeasurementPreferences, destination: string): Markup => {
  const { roles, notice } = preferences;
  return html`<section class="measure" data-measurement="gate"><h1>Before entering ${destination}</h1>
    <p>Acknowledge the measurement rule to continue to this workspace.</p>
    <div><strong>Approved recognition${roles.length !== 1 && 's'}</strong><ul class="chips">${roles.map((role) => html`<li class="chip">${words(role)}</li>`)}</ul></div>
    <section class="panel measure-panel"><h2>Recognition acknowledgement</h2>
      <p>Measurement is required while u hold an approved recognition. This acknowledgement grants no extra permissions.</p>${choiceForm(preferences)}</section>
    <details><summary>How measurement works</summary><p data-measure-notice>${notice}</p></details>
    <a href="#/shows" data-way-out>Back to Community</a></section>`;
};

/* ---- Feedback ---- */

const outcomes: [string, string][] = [
  ['helpful', 'This helped me finish what I came to do'],
  ['not_helpful', 'I could not finish'],
  ['dismissed', 'Dismiss this feedback option'],
];

const reasons: [string, string][] = [
  ['', 'No extra reason'],
  ['already_done', 'Already finished'],
  ['not_relevant', 'Not relevant'],
  ['unclear', 'Instructions unclear'],
  ['broken', 'Something did not work'],
  ['other', 'Another reason'],
];

const feedbackPanel = ({ surfaces }: MeasurementPreferences): Markup => html`<section class="panel measure-panel">
  <h2>Voluntary page feedback</h2>
  <p>Reply only when u want to. No survey appears after every action. No private text is collected.</p>
  <form class="sheet-form" data-measure-form="feedback">
    ${selectField(
      'surface',
      'Which page?',
      surfaces.map((surface) => [surface, words(surface)]),
    )}${selectField('outcome', 'Your response', outcomes)}${selectField('reason', 'Reason (required when dismissing)', reasons)}
    ${formEnd(html`<button class="pill">Send voluntary response</button>`)}</form>
  <form class="sheet-form" data-measure-form="remove_feedback">${checked('confirm', 'Remove all my voluntary feedback responses.')}
    ${formEnd(html`<button class="pill">Remove my responses</button>`)}</form></section>`;

const preferencesPage = (
  preferences: MeasurementPreferences,
): Markup => html`<section class="measure" data-measurement="preferences">
  <h1>Measurement & page feedback</h1><p data-measure-notice>${preferences.notice}</p>${standing(preferences)}
  <section class="panel measure-panel"><h2>${preferences.required ? 'Recognition acknowledgement' : 'Your usage choice'}</h2>${choiceForm(preferences)}</section>
  ${feedbackPanel(preferences)}</section>`;

/* ---- The screen ---- */

export type MeasurementUI = ReturnType<typeof createMeasurement>;

export const createMeasurement = (shell: Pick<ScreenHelpers, 'api' | 'render' | 'toast' | 'screen'>) => {
  const { api, render, toast, screen } = shell;
  /** The rule that the page shows. */
  let shown: MeasurementPreferences;

  const drawAgain = async (form: HTMLFormElement): Promise<boolean> => {
    if (!form.isConnected) return false;
    toast('Your choice / response is saved.');
    return (await render()) !== undefined;
  };

  const answered: Pick<Sending<unknown>, 'saved' | 'tail'> = {
    tail: ' Your entries are retained.',
    saved: (_, form) => drawAgain(form),
  };

  const choice: Sending<unknown> = {
    ...answered,
    async send(form, data) {
      const reload = form.querySelector('[data-measure-reload-choice]') as HTMLElement;
      reload.hidden = true;
      const { required, version } = shown;
      try {
        return await whileHeld([form], () =>
          api(address, 'POST', {
            ...(required ? { acknowledge: data.has('acknowledge') } : { enabled: data.has('enabled') }),
            confirm: data.has('confirm'),
            version,
            requestId: crypto.randomUUID(),
          }),
        );
      } catch (failure) {
        reload.hidden = statusOf(failure) !== 409;
        throw failure;
      }
    },
    async saved(_, form) {
      screen('usage').current()?.forget();
      const { hash } = location;
      const opensPage = form.closest('[data-measurement="gate"]') !== null;
      if (!(await drawAgain(form)) || !opensPage || location.hash !== hash) return;
      scrollTo({ top: 0, left: 0, behavior: 'instant' });
      const heading = document.querySelector<HTMLElement>('#community-main h1');
      if (!heading) return;
      heading.tabIndex = -1;
      heading.focus({ preventScroll: true });
    },
  };

  const responses = requestIds();

  const feedback: Sending<unknown> = {
    ...answered,
    async send(form, data) {
      const response = Object.fromEntries(data);
      await whileHeld([form], () =>
        api('/measurements/feedback', 'POST', { ...response, requestId: responses.for(response) }),
      );
      responses.answered();
    },
  };

  const removal: Sending<unknown> = {
    ...answered,
    send(form, data) {
      if (!data.has('confirm')) throw new Error('Confirm removing your own responses.');
      return whileHeld([form], () => api('/measurements/feedback', 'POST', { action: 'remove_own' }));
    },
  };

  return {
    async page(): Promise<Markup> {
      shown = await api<MeasurementPreferences>(address);
      return preferencesPage(shown);
    },

    /** Asked before every page of Crew HQ. */
    async gate(destination = 'Crew HQ'): Promise<Markup | undefined> {
      const preferences = await api<MeasurementPreferences>(address);
      if (!preferences.needsAcknowledgement) return undefined;
      shown = preferences;
      return entryPage(preferences, destination);
    },

    /** The rule changed while the member was choosing: it is shown, and their choice stays. */
    async loadRule(button: HTMLButtonElement): Promise<void> {
      const form = button.form as HTMLFormElement;
      const say = (message: string) => {
        errorLine(form).textContent = message;
      };
      try {
        const newest = await whileHeld([button], () => api<MeasurementPreferences>(address));
        if (!form.isConnected) return;
        if (newest.required !== shown.required || newest.roles.join() !== shown.roles.join()) {
          await render();
          return;
        }
        shown = newest;
        const notice = document.querySelector('[data-measure-notice]') as HTMLElement;
        notice.textContent = newest.notice;
        notice.closest('details')?.setAttribute('open', '');
        const confirmation = form.elements.namedItem('confirm') as HTMLInputElement;
        confirmation.checked = false;
        confirmation.focus();
        button.hidden = true;
        say('Current rule loaded. Your selection is retained; review and confirm again.');
      } catch (failure) {
        say(`${messageOf(failure)} Your selection is retained.`);
      }
    },

    forms: { choice, feedback, remove_feedback: removal },
  };
};
