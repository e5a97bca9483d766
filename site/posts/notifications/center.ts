/**
 * Shared by all pages of the notification center: their frame, their texts for times, and running one action at a time.
 */
import { settingsTabs } from '../../account/shared/settings-tabs.ts';
import { messageOf } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import type { Sending } from '../../kit/forms/form-sender.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { deskHead, linkButton, sectionHead, tabs, workSpace } from '../../kit/parts.ts';
import type { FormRow, Listener, ScreenHelpers, Visit } from '../../kit/room.ts';
import { isAdministrator } from '../../kit/session.ts';
import { instantLabel } from '../../kit/time/labels.ts';

/** The requested page. */
export interface View {
  /** The name of a tool, or the id of a notification; empty for the inbox. */
  item: string;
  /** Shown inside Crew HQ. */
  work: boolean;
  /** Shown as a section of the settings. */
  settings?: boolean;
}

export const inboxRoute = (work: boolean): string => (work ? '#/work/notifications' : '#/notifications');

/** In the reader's time zone; empty for an invalid time. */
export const noticeTime = (created: string): string =>
  Number.isNaN(Date.parse(created))
    ? ''
    : instantLabel(Date.parse(created), { zone: 'device', as: 'Mar 5, 7:00 PM PST' });

const tools: [id: string, label: string, forAdministrators?: true][] = [
  ['', 'Inbox'],
  ['preferences', 'Preferences'],
  ['delivery', 'Delivery review', true],
  ['broadcast', 'Admin broadcast', true],
];

const tail = ' Your choices are still here.';

export type Center = ReturnType<typeof createCenter>;

export const createCenter = (shell: ScreenHelpers) => {
  let busy = false;

  const alone = async <Result>(work: () => Promise<Result> | Result): Promise<Result> => {
    busy = true;
    try {
      return await work();
    } finally {
      busy = false;
    }
  };

  /** Runs a control's action. A failure is shown in the error line of its page or form, or else as a toast. */
  const run = async (control: HTMLElement, action: () => unknown, line: Element | null): Promise<void> => {
    if (busy) return;
    line?.replaceChildren();
    try {
      await whileDisabled(control instanceof HTMLButtonElement ? [control] : [], () => alone(action));
    } catch (failure) {
      if (line?.isConnected) line.textContent = messageOf(failure) + tail;
      else shell.toast(messageOf(failure));
    }
  };

  return {
    shell,

    frame({ item, work, settings = false }: View, title: Value, line: Value, body: Value): Markup {
      const offered = tools
        .filter(([, , staff]) => !staff || isAdministrator(shell.state.session))
        .map(([tool, label]) => ({
          label,
          href: tool ? `#/notifications/${tool}` : inboxRoute(work),
          current: tool === item,
        }));
      if (settings)
        return workSpace(
          [
            deskHead({ back: { href: '#/me', label: 'Back to Your Profile' }, title: 'Settings' }),
            settingsTabs('notifications'),
            sectionHead(title, { line }),
            body,
            html`<nav class="cluster" aria-label="Notification tools">${offered
              .filter(({ current }) => !current)
              .map(({ href, label }) => linkButton(href, label, { kind: 'text' }))}</nav>`,
          ],
          { width: 'form', className: 'notification-center settings' },
        );
      return html`<section class="notification-center${work && ' work-space'}">
        ${deskHead({ title, line })}
        ${tabs('Notification tools', offered)}
        ${body}
      </section>`;
    },

    /** The row for a button or link. If a modifier key is held, the browser opens another tab instead. */
    press: (
      hook: string,
      action: (control: HTMLElement) => unknown,
      lineOf = (_: HTMLElement) => document.querySelector('[data-notification-error]'),
    ): Listener => ({
      on: 'click',
      hook,
      stops: true,
      takes: (control, event) => !(control.matches('a') && (event.ctrlKey || event.metaKey || event.shiftKey)),
      run: (control) => run(control, () => action(control), lineOf(control)),
    }),

    form: <Answer>(name: string, row: Sending<Answer>): FormRow => ({
      ...(row as Sending<unknown>),
      form: `[data-notification-form="${name}"]`,
      tail,
      send: (...given) => alone(() => row.send(...given)),
    }),

    /** Blocks forms while an action is running. */
    waitingForms: {
      on: 'submit',
      hook: '[data-notification-form]',
      takes: () => busy,
      stops: true,
      run() {},
    } as Listener,
  };
};

/** One part of the center: its page, and the actions on it. */
export interface CenterPage {
  page(view: View, visit: Pick<Visit, 'fresh' | 'query'>): Promise<Markup>;
  forms?: FormRow[];
  listeners?: Listener[];
}
