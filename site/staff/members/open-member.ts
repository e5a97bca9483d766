/** A member's page while it is open: polling, pickers, dialogs and buttons. */

import { whileDisabled } from '../../kit/forms/disabling.ts';
import { errorLine } from '../../kit/forms/form-sender.ts';
import { mountRemotePickers, pickersIn, setPicked } from '../../kit/forms/remote-picker.ts';
import { forgetTyping, hasTyping, mayDropTyping } from '../../kit/forms/typing.ts';
import { html } from '../../kit/markup.ts';
import { redraw } from '../../kit/redraw.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { livePage } from '../../kit/sync/live-page.ts';
import type { MemberRecord } from '../../records/member-desk-records.ts';
import { mountCustomization } from './customization.ts';
import type { Explanation, MemberView } from './desk-view.ts';
import { memberPage } from './member-page.ts';
import { followRecord, noteCorrection } from './participation-tab.ts';
import { keepChangedShows } from './permission-editor.ts';

const texts = {
  newer: 'Member data changed. Your edits are retained.',
  take: 'Read latest / keep my changed fields',
  taken:
    'Latest source loaded. Only your changed fields were merged; other fields use the current records. Review the exact changes again.',
  down: 'Refresh failed. Last successful information stays visible; a current preview is still required.',
  ended: 'Member tools are no longer in your scope. Private details cleared.',
};

/**
 * Null when the open tab has no such form; the callers use that to tell what is on the page.
 */
export const formOf = (desk: ParentNode, kind: string) =>
  desk.querySelector<HTMLFormElement>(`[data-mm-form="${kind}"]`);

export const permissionDialog = (desk: ParentNode) => desk.querySelector<HTMLDialogElement>('[data-permission-dialog]');

interface Opening extends Pick<ScreenHelpers, 'api'> {
  /**
   * Fetches the record of the open tab again, for polling and for the button that reads the latest
   * data.
   */
  load(): Promise<MemberRecord>;
  /** Closes the open review, which no longer fits the record. */
  dropReview(): void;
  /**
   * Aborting it ends the listeners, the pickers and the polling of this page.
   */
  signal: AbortSignal;
}

/** Returns the handlers of the page's buttons, by their actions. */
export const openMember = (desk: HTMLElement, view: MemberView, { api, load, dropReview, signal }: Opening) => {
  /** Corrections made on another page of shows are unsaved here too. */
  const guardCorrections = (): void => {
    // The corrections were not typed into the form as it is drawn now, so an `input` event on its
    // textarea stands in for typing. It has to bubble, as the desk listens above the form.
    if (view.corrections.changes.size)
      formOf(desk, 'attendance')
        ?.querySelector('textarea')
        ?.dispatchEvent(new Event('input', { bubbles: true }));
  };

  // Redraws the page from `view` and renews what depends on its elements. It uses `pickers`, which
  // is created further down, so it must not run before the pickers are mounted.
  const paint = (): void => {
    dropReview();
    redraw(desk, html`${memberPage(view)}`);
    // The redrawn picker needs its link type before the reload, or it would ask for options of the
    // wrong type.
    followLinkType();
    pickers.reload();
    renewCustomization();
    guardCorrections();
  };

  // Passed as a function, because `draw` replaces `view.record` and a record captured here would
  // grow stale.
  const renewCustomization = mountCustomization(desk, () => view.record, signal);

  /** The picker of an association offers records of the chosen link type. */
  const followLinkType = (): HTMLElement | undefined => {
    // Without an association form there is no picker, and the result is undefined. The `input`
    // listener relies on that, as a field called `kind` occurs in another form too.
    const form = formOf(desk, 'association');
    const [picker] = form ? pickersIn(form) : [];
    if (picker) picker.dataset.type = form?.querySelector('select')?.value;
    return picker;
  };

  followLinkType();
  const pickers = mountRemotePickers(desk, {
    api,
    route: '/admin/members/options',
    signal,
    // Handles picks for a new permission scope and answers false for the other pickers. An id such
    // as `show|42` adds show `42` under its label and repaints, so that its row exists when the
    // focus moves there. Other ids add nothing.
    takes({ dataset }, { id, label }) {
      if (dataset.remotePicker !== 'newPermissionScope') return false;
      if (!id.startsWith('show|')) return true;
      const show = id.slice('show|'.length);
      view.addedShows.set(show, label);
      paint();
      // Ids can hold characters that mean something in a selector, hence the escaping.
      desk.querySelector<HTMLElement>(`[data-scope="${CSS.escape(show)}"]`)?.focus();
      return true;
    },
  });

  // Asks for the record every 7 seconds. The version tells whether it is newer, and the list of
  // tabs stands for what the viewer may see.
  const live = livePage(desk, {
    every: 7000,
    shown: view.record,
    load,
    compare: ({ version }) => version,
    rights: ({ tabs }) => tabs,
    texts,
    draw(record) {
      const permissions = formOf(desk, 'permission');
      // Has to come before the record is replaced, while the form and `view.record` still belong
      // together.
      if (permissions) keepChangedShows(permissions, view);
      view.record = record;
      // Marks an explanation that was opened on an older record and now stands beside a newer one.
      if (view.explanation) view.explanation.merged = true;
      followRecord(view);
      // Clear the errors: they were about the older record.
      for (const line of desk.querySelectorAll('form > .form-error')) line.textContent = '';
      paint();
    },
  });
  // The polling is not given the signal, so it is stopped by this listener.
  signal.addEventListener('abort', live.stop);

  // Shared by the close button and the dialog's `cancel` event, so both put the fields back, clear
  // the error and forget the typing. The open review is dropped because it was about those edits.
  const discardPermissions = (): void => {
    const form = formOf(desk, 'permission');
    if (!form) return;
    dropReview();
    form.reset();
    errorLine(form).textContent = '';
    forgetTyping(form.closest('dialog') ?? form);
    permissionDialog(desk)?.close();
  };

  // Opens, replaces or, with undefined, closes the explanation. The question comes up when typed
  // text would give way to a different wish; opening the same wish again or closing asks nothing.
  const explain = (explanation: Explanation | undefined): void => {
    const open = formOf(desk, 'direct');
    const isOther = explanation && JSON.stringify(explanation.wish) !== open?.dataset.key;
    if (open && isOther && hasTyping(open) && !mayDropTyping([open], 'Discard the explanation that you typed?')) return;
    view.explanation = explanation;
    paint();
    // The repaint may remove the button that was pressed, so focus goes to the opened explanation
    // or, after closing, to the current tab.
    desk.querySelector<HTMLElement>(explanation ? '[data-mm-explanation]' : '[aria-current]')?.focus();
  };

  desk.addEventListener(
    'input',
    ({ target }) => {
      const field = target as HTMLInputElement;
      if (field.form?.dataset.mmForm === 'attendance') noteCorrection(view, field);
      // A changed link type makes the picked record unfit, so the pick is emptied before options
      // of the new type are loaded.
      const picker = field.name === 'kind' && followLinkType();
      if (!picker) return;
      setPicked(picker, []);
      pickers.reload();
    },
    { signal },
  );
  // `cancel` does not bubble, so the desk can see it just in the capture phase. The target is
  // compared because other dialogs, such as the finder, send it too.
  desk.addEventListener('cancel', ({ target }) => target === permissionDialog(desk) && discardPermissions(), {
    capture: true,
    signal,
  });
  // Keeps corrections when the reader turns to another page of shows. Runs before the question about unsaved edits.
  addEventListener(
    'click',
    ({ target }) => {
      // The optional call covers targets that are not elements and have no `closest`.
      const form = (target as Element).closest?.('.pager a')?.closest('[data-mm-form="attendance"]');
      if (form) forgetTyping(form);
    },
    { capture: true, signal },
  );
  guardCorrections();

  // The row's button carries its whole explanation as JSON, so the three actions that use this
  // differ in their data alone.
  const explainRow = ({ dataset }: HTMLElement) => explain(JSON.parse(dataset.explanation as string));
  return {
    'edit-permissions': () => {
      dropReview();
      permissionDialog(desk)?.showModal();
    },
    'close-permissions': discardPermissions,
    'remove-association': explainRow,
    'revoke-grant': explainRow,
    'admin-decision': explainRow,
    'close-explanation': () => explain(undefined),
    async 'read-latest'(button: HTMLElement) {
      const form = button.closest('form') as HTMLFormElement;
      await whileDisabled([button as HTMLButtonElement], live.take);
      // Written after the wait, because a `draw` in the meantime empties the error lines of the
      // forms. It repeats the page's status beside the button that was pressed.
      errorLine(form).textContent = desk.querySelector('[data-live-line] .status-line')?.textContent ?? texts.down;
    },
  };
};
