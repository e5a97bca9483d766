/**
 * What members see of the measurements: the rule and their choice, feedback on whether a page was useful, and the
 * question before Crew HQ.
 */

import { messageOf, statusOf } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { decisionField } from '../../kit/forms/decisions.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { checked, selectField } from '../../kit/forms/form-controls.ts';
import { errorLine, type Sending } from '../../kit/forms/form-sender.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { fromHere } from '../../kit/page/from-here.ts';
import {
  button,
  cluster,
  deskHead,
  fold,
  formFrame,
  formGrid,
  linkButton,
  note,
  panel,
  submitButton,
  workSpace,
} from '../../kit/parts.ts';
import { returnFrom, scopedReturn } from '../../kit/return-links.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type { MeasurementChoice, MeasurementPreferences } from '../../records/measurement-records.ts';
import { words } from './measured-figures.ts';
import { asksForPrivacy } from './usage-events.ts';

const address = '/measurements/preferences';

/**
 * The name ends up in `data-measure-form`, the hook by which the room finds the handler, so it has
 * to match a key of `forms` below.
 */
const measureForm = (name: string, body: Value, buttons: Value): Markup =>
  formFrame({ attributes: html`data-measure-form="${name}"`, body, actions: buttons });

/* ---- The choice ---- */

const choiceForm = ({ required, acknowledged, enabled }: MeasurementPreferences): Markup =>
  measureForm(
    'choice',
    formGrid(
      required
        ? [
            checked(
              'acknowledge',
              'I understand that first-party task measurement is required while I hold an approved recognition.',
              acknowledged,
            ),
            checked('confirm', 'Acknowledge the displayed rule.'),
          ]
        : [
            checked('enabled', 'Allow optional community task measurement', enabled),
            checked('confirm', 'Save this explicit choice. Turning it off removes my recorded usage.'),
          ],
    ),
    [
      button('Load current rule', { attributes: html`data-measure-reload-choice hidden` }),
      submitButton(required ? 'Acknowledge & continue' : 'Save measurement choice'),
    ],
  );

/**
 * A required rule is explained by the roles behind it, and the privacy signal is not mentioned,
 * because it pauses optional measurement only. Without a rule or a signal the result is false and
 * no note is drawn.
 */
const statusNote = ({ required, roles }: MeasurementPreferences): Markup | false => {
  if (required)
    return note(
      'warning',
      html`Your approved recognition${roles.length > 1 && 's'}: ${roles.map(words).join(', ')}. Measurement is required while a recognition is held; there is no usage opt-out. This acknowledgement grants no extra permissions.`,
    );
  return asksForPrivacy() && note('warning', 'Your browser privacy signal pauses optional usage measurement.');
};

/** Shown in place of a page of Crew HQ until the member has acknowledged the rule. */
const entryPage = (preferences: MeasurementPreferences, destination: string): Markup => {
  const { roles, notice } = preferences;
  return workSpace(
    [
      deskHead({
        title: `Before entering ${destination}`,
        line: 'Acknowledge the measurement rule to continue to this workspace.',
      }),
      cluster(
        html`<strong>Approved recognition${roles.length !== 1 && 's'}</strong><ul class="chips">${roles.map((role) => html`<li class="chip">${words(role)}</li>`)}</ul>`,
      ),
      panel('Recognition acknowledgement', choiceForm(preferences), {
        line: 'Measurement is required while u hold an approved recognition. This acknowledgement grants no extra permissions.',
      }),
      fold('How measurement works', html`<p data-measure-notice>${notice}</p>`),
      linkButton('#/shows', 'Back to Community', { kind: 'text' }),
    ],
    { width: 'form', attributes: html`data-measurement="gate"` },
  );
};

/* ---- Feedback ---- */

const outcomes = {
  helpful: 'This helped me finish what I came to do',
  not_helpful: 'I could not finish',
  dismissed: 'Dismiss this feedback option',
};

/**
 * The empty reason is a real choice and is sent as such. Whether a reason is needed for dismissing
 * is left to the server, which answers with the message to show.
 */
const reasons: [string, string][] = [
  ['', 'No extra reason'],
  ['already_done', 'Already finished'],
  ['not_relevant', 'Not relevant'],
  ['unclear', 'Instructions unclear'],
  ['broken', 'Something did not work'],
  ['other', 'Another reason'],
];

/**
 * Sending and removing are two forms, so each has its own error line and a refusal in one leaves
 * the entries of the other alone.
 */
const feedbackPanel = ({ surfaces }: MeasurementPreferences): Markup =>
  panel(
    'Voluntary page feedback',
    [
      measureForm(
        'feedback',
        formGrid([
          selectField(
            'surface',
            'Which page?',
            surfaces.map((surface) => [surface, words(surface)]),
          ),
          decisionField('outcome', 'Your response', outcomes),
          selectField('reason', 'Reason (required when dismissing)', reasons),
        ]),
        button('Send voluntary response', { submit: true }),
      ),
      measureForm(
        'remove_feedback',
        formGrid(checked('confirm', 'Remove all my voluntary feedback responses.')),
        submitButton('Remove my responses', { kind: 'danger' }),
      ),
    ],
    { line: 'Reply only when u want to. No survey appears after every action. No private text is collected.' },
  );

/**
 * An empty `back` means that the member did not come from the results, and then no back link is
 * drawn.
 */
const preferencesPage = (preferences: MeasurementPreferences, back: string): Markup =>
  workSpace(
    [
      deskHead({ title: 'Measurement & page feedback', back: back ? { href: back, label: 'Measurement' } : undefined }),
      html`<p data-measure-notice>${preferences.notice}</p>`,
      statusNote(preferences),
      panel(preferences.required ? 'Recognition acknowledgement' : 'Your usage choice', choiceForm(preferences)),
      feedbackPanel(preferences),
    ],
    { width: 'form', attributes: html`data-measurement="preferences"` },
  );

/* ---- The screen ---- */

export type MeasurementUI = ReturnType<typeof createMeasurement>;

/**
 * The forms and the two pages share `shown`. It is set by `page` or `question` before a form can
 * be sent, and replaced by `loadRule`; the version that goes with a choice is read from it.
 */
export const createMeasurement = (shell: Pick<ScreenHelpers, 'api' | 'render' | 'toast' | 'screen'>) => {
  const { api, render, toast, screen } = shell;
  /** The rule that is on the page. */
  let shown: MeasurementPreferences;

  const drawAgain = async (form: HTMLFormElement): Promise<boolean> => {
    // The member may have left while the request was under way. Then there is no page to draw
    // again, and a message would turn up on an unrelated one.
    if (!form.isConnected) return false;
    toast('Your choice / response is saved.');
    return drawAfterWrite(shell);
  };

  // What the three forms have in common. The tail is added to a refusal, so "The rule changed." is
  // read as "The rule changed. Your entries are retained."
  const answered: Pick<Sending<unknown>, 'saved' | 'tail' | 'inert'> = {
    inert: true,
    tail: ' Your entries are retained.',
    saved: (_, form) => drawAgain(form),
  };

  // The shared part is spread first, so that the `saved` below replaces the common one.
  const choice: Sending<unknown> = {
    ...answered,
    onConflict: 'kept',
    async send(form, data, requestId) {
      const reload = form.querySelector('[data-measure-reload-choice]') as HTMLElement;
      // Hidden at each new attempt, so that an offer left over from an earlier conflict does not
      // stand beside a different error.
      reload.hidden = true;
      // The version is that of the rule on the page, not the newest one, so the server can refuse
      // a choice made about a rule the member has not seen. `required` decides which of the two
      // answers is sent; the other stays undefined.
      const { required, version } = shown;
      try {
        return await api(address, 'POST', {
          acknowledge: required ? data.has('acknowledge') : undefined,
          enabled: required ? undefined : data.has('enabled'),
          confirm: data.has('confirm'),
          version,
          requestId,
        } satisfies MeasurementChoice);
      } catch (failure) {
        // Only a conflict is helped by loading the rule: after 409 the button appears, after 400
        // or 503 it stays hidden. The failure is thrown on so that the form still shows its
        // message.
        reload.hidden = statusOf(failure) !== 409;
        throw failure;
      }
    },
    async saved(_, form) {
      // Done before anything else and even if the form is gone, since the choice is already stored
      // and the usage screen must not go on with the old one. If that screen has no current
      // instance, there is nothing to forget.
      screen('usage').current()?.forget();
      // Both this and the next line have to be read before the redraw: it takes the form off the
      // page, and `closest` would then no longer find the gate.
      const isHere = fromHere();
      const opensPage = form.closest('[data-measurement="gate"]') !== null;
      // The redraw is wanted for both pages; only the gate goes on from here, because there a
      // different page has taken the place of the question. If the member has moved elsewhere
      // meanwhile, their scroll position and focus are left alone.
      if (!(await drawAgain(form)) || !opensPage || !isHere()) return;
      scrollTo({ top: 0, left: 0, behavior: 'instant' });
      const heading = document.querySelector<HTMLElement>('#community-main h1');
      if (!heading) return;
      // A heading cannot take focus by itself; -1 allows it from code without adding it to the tab
      // order.
      heading.tabIndex = -1;
      heading.focus({ preventScroll: true });
    },
  };

  const feedback: Sending<unknown> = {
    ...answered,
    onConflict: 'kept',
    // The request id comes last, so a field of the same name could not replace it. The entries are
    // sent as they stand, an empty reason included.
    send: (_, data, requestId) => api('/measurements/feedback', 'POST', { ...Object.fromEntries(data), requestId }),
  };

  const removal: Sending<unknown> = {
    ...answered,
    onConflict: 'kept',
    send(_, data) {
      // Stops before any request. The message appears in the form like a refusal from the server.
      if (!data.has('confirm')) throw new Error('Confirm removing your own responses.');
      return api('/measurements/feedback', 'POST', { action: 'remove_own' });
    },
  };

  return {
    async page({ hash }: Pick<Visit, 'hash'>): Promise<Markup> {
      shown = await api<MeasurementPreferences>(address);
      // The way back is taken from the address but limited to the results page, so other return
      // addresses give no link here.
      return preferencesPage(shown, scopedReturn(returnFrom(hash), '#/work/measurements'));
    },

    /** Takes the place of a page of Crew HQ. */
    question(preferences: MeasurementPreferences, destination = 'Crew HQ'): Markup {
      // The gate has fetched the rule already, so it is taken over here without another request.
      // Without this line the choice form would have no version to send.
      shown = preferences;
      return entryPage(preferences, destination);
    },

    /** The rule has changed while the member was choosing. The new one is shown, and their choice stays. */
    async loadRule(button: HTMLButtonElement): Promise<void> {
      // The button lies inside the choice form, so the form is there without a search. It is kept
      // for the steps after the wait.
      const form = button.form as HTMLFormElement;
      const say = (message: string) => {
        errorLine(form).textContent = message;
      };
      try {
        const newest = await whileDisabled([button], () => api<MeasurementPreferences>(address));
        // If the page was left or drawn anew during the request, `shown` must stay as it is,
        // because it now belongs to another page.
        if (!form.isConnected) return;
        // With another `required` the form has the wrong checkboxes, and with other roles the page
        // names the wrong ones, so everything is drawn again and the selection is given up. The
        // roles are compared as joined text, so a different order counts as a change too.
        if (newest.required !== shown.required || newest.roles.join() !== shown.roles.join()) {
          await render();
          return;
        }
        // From here on the next send carries the new version; otherwise it would meet the same
        // conflict again.
        shown = newest;
        const notice = document.querySelector('[data-measure-notice]') as HTMLElement;
        notice.textContent = newest.notice;
        // On the question before Crew HQ the notice lies in a fold, which is opened so that the
        // changed text is seen. On the preferences page no `details` surrounds it and nothing
        // happens.
        notice.closest('details')?.setAttribute('open', '');
        const confirmation = form.elements.namedItem('confirm') as HTMLInputElement;
        // The earlier tick was for the earlier rule, so it has to be given again. The other
        // checkbox keeps its state, and the focus goes to the one that needs attention.
        confirmation.checked = false;
        confirmation.focus();
        button.hidden = true;
        say('Current rule loaded. Your selection is retained; review and confirm again.');
      } catch (failure) {
        // A failed load changes neither `shown` nor the fields, and the button stays visible for
        // another try.
        say(`${messageOf(failure)} Your selection is retained.`);
      }
    },

    forms: { choice, feedback, remove_feedback: removal },
  };
};
