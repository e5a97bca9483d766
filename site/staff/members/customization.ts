/** Which looks a member may wear: packs and single options, granted and withdrawn with a reason. */

import { path } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { reasonField } from '../../kit/forms/form-controls.ts';
import { sending } from '../../kit/forms/form-sender.ts';
import { openForSearch } from '../../kit/forms/narrow.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { button, dialogFrame, fold, foldList, section, statusLine, submitButton } from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { capitalised, counted, sought } from '../../kit/words.ts';
import type {
  CosmeticChoice,
  CustomizationGrants,
  MemberCosmetics,
  MemberRecord,
} from '../../records/member-desk-records.ts';
import { mergeOffer } from './change-forms.ts';

/**
 * Draws a dialog of checkboxes for packs and options, keeps its tally and search in step, and
 * saves the ticks. The ticks live only in the page, while the record supplies the saved grants
 * that they are compared with. Drawing and behaviour meet in the data attributes, so a hook
 * renamed on one side must be renamed on the other. After a redraw in place, the function returned
 * by mounting has to be called, or the tally and the hidden choices no longer fit the boxes.
 */
const choice = ({ id, label, group, includes }: CosmeticChoice, granted: readonly string[]): Markup =>
  html`<label class="checkbox-line" data-search="${[label, group, includes && 'Pack'].filter(Boolean).join(' ')}">
    <input type="checkbox" name="ids" value="${id}" ${granted.includes(id) && html`checked`}>
    <span>${capitalised(label)} ${
      includes
        ? html`<small>${includes.length} options · Profile & Sticker Book</small>`
        : html`<small data-included hidden>Included in a selected pack</small>`
    }</span>
  </label>`;

/**
 * The revision travels in a hidden field and returns with the save. The search box names a form
 * that does not exist, so it belongs to none: it is not sent, and Enter in it does not submit the
 * grants. Saving starts disabled until the tally finds a difference.
 */
const editor = (
  { name, username }: MemberRecord['identity'],
  { packs, options, ids, revision }: MemberCosmetics,
): Markup => {
  const group = (title: string, choices: readonly CosmeticChoice[]) =>
    fold(title, html`<div class="member-boxes">${choices.map((one) => choice(one, ids))}</div>`, {
      due: choices.length,
      attributes: html`data-choice-group data-key="${title}"`,
    });
  // Groups keep the order in which their first option appears, and options without a group gather
  // under "Other".
  const groups = [...Map.groupBy(options, ({ group = 'Other' }) => group)];
  return dialogFrame({
    form: true,
    wide: true,
    attributes: html`data-customization-form data-key="customization"`,
    title: 'Customization access',
    line: `${name} · @${username}`,
    body: [
      html`<input type="hidden" name="revision" value="${revision}">
        <label>Find options or packs<input type="search" form="none" data-customization-search placeholder="Search names and styles" autocomplete="off"></label>`,
      statusLine('', { attributes: html`data-customization-count` }),
      section('Packs', foldList([group('Packs', packs)]), { level: 3 }),
      section('Individual options', foldList(groups.map(([title, choices]) => group(title, choices))), { level: 3 }),
      reasonField('Reason', 1000),
    ],
    foot: [
      button('Cancel', { attributes: html`data-customization-close` }),
      submitButton('Save access', { disabled: true }),
      mergeOffer(),
    ],
  });
};

/**
 * A record without cosmetics draws nothing, and mounting then finds no dialog and binds nothing.
 */
export const customizationPanel = ({ identity, cosmetics }: MemberRecord): Markup => {
  if (!cosmetics) return nothing;
  return section(
    'Customization access',
    html`<dialog class="page-dialog" data-key="looks" data-customization-dialog aria-label="Customization access">${editor(identity, cosmetics)}</dialog>`,
    {
      level: 3,
      line: counted(cosmetics.ids.length, 'direct grant'),
      actions: button('Edit customization access', {
        attributes: html`data-customization-open aria-haspopup="dialog"`,
      }),
    },
  );
};

/** Binds the panel under `root`, if there is one. Returns a function to call after it was redrawn in place. */
export const mountCustomization = (root: Element, record: () => MemberRecord, signal: AbortSignal): (() => void) => {
  const dialog = root.querySelector<HTMLDialogElement>('[data-customization-dialog]');
  if (!dialog) return () => {};
  // The cast promises that the element exists, so each hook asked for here must be drawn in the
  // dialog.
  const part = <Kind extends HTMLElement>(hook: string) => dialog.querySelector<Kind>(hook) as Kind;
  const search = () => part<HTMLInputElement>('[data-customization-search]');

  // Compares the ticks with the saved grants. With a and b granted and b and c ticked, it shows "2
  // selected · +1 / −1" and enables saving; ticking a again and clearing c disables it.
  const count = (): void => {
    const { packs = [], options = [], ids: granted = [] } = record().cosmetics ?? {};
    const boxes = [...dialog.querySelectorAll<HTMLInputElement>('[name=ids]')];
    const ticked = boxes.filter(({ checked }) => checked).map(({ value }) => value);
    const added = ticked.filter((id) => !granted.includes(id)).length;
    const removed = granted.filter((id) => !ticked.includes(id)).length;
    // Options contained in a ticked pack only get a note beside them. Their own boxes stay as they
    // are and are counted separately.
    const included = new Set(
      [...packs, ...options].flatMap(({ id, includes = [] }) => (ticked.includes(id) ? includes : [])),
    );
    for (const box of boxes)
      box.parentElement?.querySelector('[data-included]')?.toggleAttribute('hidden', !included.has(box.value));
    part('[data-customization-count]').textContent = `${ticked.length} selected · +${added} / −${removed}`;
    part<HTMLButtonElement>('[type=submit]').disabled = added + removed === 0;
  };

  // Hides choices without unticking them, so a ticked choice that the search hides is still
  // counted and saved. An empty search matches everything and brings all groups back.
  const narrow = (): void => {
    const typed = sought(search().value.trim());
    for (const group of dialog.querySelectorAll<HTMLDetailsElement>('[data-choice-group]')) {
      const choices = [...group.querySelectorAll<HTMLElement>('[data-search]')];
      for (const one of choices) one.hidden = !sought(one.dataset.search ?? '').includes(typed);
      group.hidden = choices.every(({ hidden }) => hidden);
      openForSearch(group, typed !== '');
    }
  };

  // Resetting the form restores the ticks it was drawn with, but it does not reach the search box
  // and fires no input event. Hence the box is cleared by hand, and narrowing and counting come
  // last.
  const reset = (): void => {
    part<HTMLFormElement>('form').reset();
    search().value = '';
    part('form > .form-error').textContent = '';
    narrow();
    count();
  };

  // Listens on the root because the button that opens the dialog lies outside it.
  root.addEventListener(
    'click',
    ({ target }) => {
      if ((target as Element).closest('[data-customization-close]')) dialog.close();
      if (!(target as Element).closest('[data-customization-open]')) return;
      reset();
      dialog.showModal();
      search().focus();
    },
    { signal },
  );
  dialog.addEventListener(
    'input',
    ({ target }) => {
      if (target === search()) narrow();
      else if ((target as Element).matches('[name=ids]')) count();
    },
    { signal },
  );
  const renew = (): void => {
    narrow();
    count();
  };
  // The redraw restored earlier ticks, so update the panel for them.
  renew();
  return renew;
};

/**
 * The member's id is read once, when sending, and handed on to saved. The check for the reader's
 * own account therefore concerns the member who was written, even if another page has opened
 * meanwhile.
 */
export const customizationForm = (shell: ScreenHelpers, memberId: () => string) =>
  sending({
    inert: true,
    onConflict: 'drawn',
    async send(_, data) {
      const id = memberId();
      // Unticked boxes are absent from form data, so this is the full list of grants to keep, not
      // just the differences.
      const grants: CustomizationGrants = {
        ids: data.getAll('ids').map(String),
        reason: String(data.get('reason')),
        revision: Number(data.get('revision')),
      };
      await shell.api(path`/admin/members/${id}/customization`, 'PUT', grants);
      return id;
    },
    saved(id: string, form: HTMLFormElement) {
      form.closest('dialog')?.close();
      return drawAfterWrite(shell, { message: 'Customization access saved.', session: id === shell.userId() });
    },
  });
