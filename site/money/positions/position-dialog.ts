/** The dialog for choosing the holders of one position. */
import { path } from '../../kit/answers.ts';
import { drawAfterWrite, drawLatest } from '../../kit/forms/after-write.ts';
import { awaitChoice, choiceMade } from '../../kit/forms/field-messages.ts';
import { reasonField } from '../../kit/forms/form-controls.ts';
import { sending } from '../../kit/forms/form-sender.ts';
import { liveMemberSearch, mountLiveMemberSearch } from '../../kit/forms/member-search.ts';
import { askBeforeClosing } from '../../kit/forms/unsaved-dialog.ts';
import { fill, html, type Markup } from '../../kit/markup.ts';
import { button, dialogFrame, recordList, recordRow, section, submitButton } from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { PositionChange, PositionPeople, ShowPosition, ShowPositions } from '../../records/position-records.ts';
import type { WorkPerson } from '../../records/production-store-records.ts';
import './position-dialog.css';

/**
 * State of one open dialog. `view` and `slot` are what the server last answered, `chosen` is the
 * member's working list. A conflict replaces all three in the same object.
 */
interface Editing {
  view: ShowPositions;
  slot: ShowPosition;
  chosen: WorkPerson[];
  /** Redraws the list of chosen members. */
  paint(): void;
}

/**
 * Compares by id because the same member arrives as different objects from the search, the first
 * load and a reload. It returns a test, ready for `filter` and `every`.
 */
const isAmong = (people: readonly WorkPerson[]) => (one: WorkPerson) => people.some(({ id }) => id === one.id);

/**
 * Keeps the order, so the same members in another order give a different text.
 */
const idsOf = (people: readonly WorkPerson[]): string => people.map(({ id }) => id).join();

const holderRows = (chosen: readonly WorkPerson[]): Markup =>
  recordList(
    chosen.map(({ id, name, username }) =>
      recordRow({
        title: name,
        line: `@${username}`,
        actions: button('Remove', {
          small: true,
          attributes: html`data-position-remove="${id}" aria-label="Remove ${name}"`,
        }),
      }),
    ),
    { empty: 'Unassigned', oneButton: true },
  );

/**
 * One instance serves all dialogs opened in turn. `open` registers the state of a form, and the
 * handlers of `form` find it again by the element, so neither works on a form that `open` didn't
 * draw.
 */
export const createPositionDialog = (shell: Pick<ScreenHelpers, 'api' | 'render' | 'toast' | 'modal' | 'dialog'>) => {
  const { api, dialog } = shell;
  // Keyed weakly by the form element, so the state goes when a closed dialog's form is released.
  const editings = new WeakMap<Element, Editing>();
  const editingOf = (form: Element) => editings.get(form) as Editing;
  const addressOf = ({ show }: ShowPositions) => path`/workspace/positions/${show.id}`;
  let life: AbortController | undefined;

  const open = (view: ShowPositions, slot: ShowPosition): void => {
    // Ends the member search of the dialog before, whose signal would otherwise outlive it.
    life?.abort();
    life = new AbortController();
    const { signal } = life;
    shell.modal(
      dialogFrame({
        form: true,
        title: slot.label,
        line: view.show.title,
        attributes: html`data-position-form="${slot.key}"`,
        body: [
          // Contains the chosen members, so that a change counts as unsaved typing.
          html`<input hidden name="holders" value="${idsOf(slot.holders)}">`,
          section('Assigned members', html`<div data-position-holders aria-live="polite"></div>`, { level: 3 }),
          liveMemberSearch('Add a member'),
          reasonField('Reason', 1000),
        ],
        foot: [button('Cancel', { attributes: html`data-position-cancel` }), submitButton('Save assignment')],
      }),
    );
    const form = dialog.querySelector('[data-position-form]') as HTMLFormElement;
    const part = <Part extends HTMLElement>(hook: string) => form.querySelector(hook) as Part;
    // The search buttons carry just an id, so the full records are kept here for the click. The
    // undefined key type allows a lookup with a missing data attribute, which finds nothing.
    const found = new Map<string | undefined, WorkPerson>();
    const editing: Editing = {
      view,
      slot,
      chosen: slot.holders,
      // Reads `editing` afresh at each call. After a conflict the saved holders differ from the
      // `slot` that `open` was given, and the comparison must use the new ones.
      paint() {
        const { chosen, slot: saved } = editing;
        fill(part('[data-position-holders]'), holderRows(chosen));
        const field = part<HTMLInputElement>('[name=holders]');
        // Setting a value from code fires no input event, so one is sent by hand for the listeners
        // that track unsaved changes. The first paint finds equal values and stays silent, so a
        // dialog just opened doesn't count as changed.
        if (field.value !== idsOf(chosen)) {
          field.value = idsOf(chosen);
          field.dispatchEvent(new Event('input', { bubbles: true }));
        }
        // Nothing to save when both lists have the same length and each chosen member is a saved
        // holder. Order is ignored: saved 1, 2 and chosen 2, 1 keeps the button disabled.
        part<HTMLButtonElement>('[type=submit]').disabled =
          chosen.length === saved.holders.length && chosen.every(isAmong(saved.holders));
      },
    };
    editings.set(form, editing);
    editing.paint();

    const search = mountLiveMemberSearch<WorkPerson>(part('[data-live-member-search]'), {
      signal,
      fetchMembers: (q, page) => api<PositionPeople>(addressOf(view) + path`?picker=people&q=${q}&page=${page}`),
      // Remembers each member while drawing the row, so that any button on screen can be resolved
      // to a record.
      memberRow(member) {
        found.set(member.id, member);
        return html`<button type="button" class="text-button" data-position-add="${member.id}">${member.name} · @${member.username}</button>`;
      },
    });

    const query = part<HTMLInputElement>('[data-member-query]');
    query.addEventListener('input', () => awaitChoice(query));
    // One listener on the form also covers the rows that are drawn again later. A click outside a
    // button yields an empty object and ends at the second return.
    form.addEventListener('click', ({ target }) => {
      const { positionAdd, positionRemove, positionCancel } = (target as Element).closest('button')?.dataset ?? {};
      const added = found.get(positionAdd);
      // The cancel attribute has an empty value, so it is compared with undefined; a test for
      // truth would miss it.
      if (positionCancel !== undefined) return dialog.close();
      if (!added && !positionRemove) return;
      // Taking the member out before adding prevents duplicates: adding A to A, B gives B, A. A
      // position for a single holder drops the others, so a new choice replaces the old one.
      const others = editing.chosen.filter(({ id }) => id !== (added?.id ?? positionRemove));
      editing.chosen = added ? [...(slot.single ? [] : others), added] : others;
      editing.paint();
      // The pressed Remove button has just been redrawn away, so the focus needs a new place.
      if (positionRemove) return query.focus();
      choiceMade(query);
    });
    // Enter in the search field must not save.
    query.addEventListener('keydown', (event) => event.key === 'Enter' && event.preventDefault());
    // An enabled save button stands for changed holders. A reason typed without any change of
    // holders also counts as unsaved.
    askBeforeClosing(
      dialog,
      form,
      'Close and discard this unsaved assignment?',
      () =>
        !part<HTMLButtonElement>('[type=submit]').disabled || part<HTMLTextAreaElement>('[name=reason]').value !== '',
    );
    search.open();
  };

  const form = sending({
    inert: true,
    send(element: HTMLFormElement, data) {
      const { view, slot, chosen } = editingOf(element);
      // Saved holders who stay keep their saved order and newcomers follow; the Set then drops
      // repeats. Saved A, B, C with chosen C, D, A gives A, C, C, D, A and is sent as A, C, D.
      const inOrder = [...slot.holders.filter(isAmong(chosen)), ...chosen];
      const memberIds = [...new Set(inOrder.map(({ id }) => id))];
      return api(addressOf(view), 'PUT', {
        position: slot.key,
        memberIds,
        revision: view.revision,
        reason: String(data.get('reason')),
      } satisfies PositionChange);
    },
    saved(_, element) {
      // If the form has already left the page, another dialog may be open by now, and that one
      // must not be closed.
      if (element.isConnected) dialog.close();
      return drawAfterWrite(shell, { message: 'Show position saved.' });
    },
    /**
     * Changes made by somebody else in the meantime are merged with the choices here, and are shown on the page behind.
     */
    async onConflict(element) {
      const editing = editingOf(element);
      const { slot: before, chosen } = editing;
      // The fresh positions are needed for the merge while the page behind is redrawn; neither
      // waits for the other.
      const [view] = await Promise.all([api<ShowPositions>(addressOf(editing.view)), drawLatest(shell)]);
      // If the position is gone from the answer, the earlier one stands in, and the merge then
      // changes nothing.
      const slot = view.positions?.find(({ key }) => key === before.key) ?? before;
      const wasHolder = isAmong(before.holders);
      const isHolder = isAmong(slot.holders);
      // Drops members whom somebody else removed meanwhile, but keeps those added here. Before A,
      // B, chosen A, B, C and now saved A, D: B goes, A and C are kept, and D joins below, giving
      // A, C, D.
      const kept = chosen.filter((one) => isHolder(one) || !wasHolder(one));
      // Takes in holders who are new on the server. Someone who was a holder before and was
      // removed here is not brought back.
      const joined = slot.holders.filter((one) => !wasHolder(one) && !isAmong(chosen)(one));
      // Changes the existing object, since the click handler, `paint` and the map all hold it.
      // With a single holder the choice made here stands, as merging could give two.
      Object.assign(editing, { view, slot, chosen: slot.single ? chosen : [...kept, ...joined] });
      // The timer lets the current handler and its pending promise steps finish before the list is
      // redrawn.
      setTimeout(editing.paint);
    },
  });

  return { open, form };
};
