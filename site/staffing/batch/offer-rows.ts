/**
 * The behaviour of a batch's rows: the people to choose from, the suggested call time, and adding and removing rows.
 */
import { roleOptions, suggestCallTime, trackManualCall } from '../../crew/shared/crew-people.ts';
import { ignoreDoublePresses } from '../../kit/forms/double-press.ts';
import { clearInvalid, focusTarget, goToField } from '../../kit/forms/field-messages.ts';
import { fieldMounts } from '../../kit/forms/field-mounts.ts';
import { controlsOf, isCarried, presentValue, recordValue } from '../../kit/forms/form-values.ts';
import { setPickerOptions } from '../../kit/forms/searchable-pickers.ts';
import { forgetTyping } from '../../kit/forms/typing.ts';
import { built } from '../../kit/markup.ts';
import { unfold } from '../../kit/page/folds.ts';
import type { StaffingView } from '../../records/shift-records.ts';
import { offerRow, type RowValues } from './staffing-page.ts';

/**
 * Both ways of adding rows check this limit before they call `append`, which doesn't check it.
 */
const mostRows = 250;

const field = (within: Element, name: string) => within.querySelector(`[name="${name}"]`) as HTMLSelectElement;

/** The named fields of a row, in the shape of the request. */
const valuesOf = (row?: Element): RowValues =>
  Object.fromEntries(
    [...(row?.querySelectorAll<HTMLInputElement>('[name]:enabled') ?? [])].map(({ name, value }) => [name, value]),
  );

/**
 * A value that isn't among the options becomes empty. A scripted value fires no event of its own,
 * and the one sent here isn't `change`, so the form's listener doesn't run and callers refresh
 * what depends on the field.
 */
const choose = (select: HTMLSelectElement, value: string): void => {
  select.value = [...select.options].some((option) => option.value === value) ? value : '';
  select.dispatchEvent(new Event('crew-options'));
};

/** Binds the form of a batch as long as that form exists. `query` may continue an invitation. */
export const mountBatch = (form: HTMLFormElement, view: StaffingView, query: URLSearchParams) => {
  const list = form.querySelector('[data-staffing-rows]') as HTMLElement;
  const line = form.querySelector('[data-staffing-message]') as HTMLElement;
  const boxes = [...form.querySelectorAll<HTMLInputElement>('[name=multiRole]')];
  const person = field(form, 'multiOwner');
  // The functions below share the chosen show, and `changeShow` replaces it. It is undefined when
  // no show matches the scoped one, hence the fallbacks.
  let show = view.shows.find(({ id }) => id === view.scoped);

  const rows = () => [...list.children] as HTMLElement[];
  const say = (message: string | Node, tone = 'attention'): void => {
    line.replaceChildren(message);
    line.dataset.tone = tone;
  };

  // Returns options whose first item is the person's id. Somebody who qualifies for nothing but
  // has `doorScopes` of `one` is an option for the door at show one and not at show two. Without a
  // role there are no options.
  const candidates = (role: string) =>
    role
      ? roleOptions(
          // Work without a role of its own can be offered to anybody.
          role === 'other' ? view.people.map((one) => ({ ...one, qualifies: [role] })) : view.people,
          role,
          { doorScopes: ['*', show?.id ?? '', show?.publicEventId ?? ''], leadId: show?.leadId ?? '' },
        )
      : [];

  // Brings a row in line with its role, its date and the chosen show. It has to run after a change
  // of any of these, as the member options, the invite button and the suggested call depend on
  // them.
  const sync = (row: HTMLElement): void => {
    const { value: role } = field(row, 'role');
    const owner = field(row, 'owner');
    const able = candidates(role);
    // The current member is passed along, so a choice that still fits stays and one that doesn't
    // is dropped.
    setPickerOptions(owner, able, owner.value, able.length ? 'Choose a member' : 'No qualified crew');
    const sought = !role ? 'Select a role first' : able.length ? 'Name or @username' : 'No qualified crew';
    row.querySelector('[data-crew-query]')?.setAttribute('placeholder', sought);
    const invite = row.querySelector<HTMLElement>('[data-signup-invite]');
    if (invite) Object.assign(invite.dataset, { inviteRole: role, inviteShow: show?.id ?? '' });
    // For the door at a show with `callTimes` of 18:30 this suggests 18:30. A call set by hand
    // stays, as `trackManualCall` below keeps track of it.
    suggestCallTime(row, show?.callTimes ?? {}, show?.date ?? '', role);
  };

  // The last row is read before the new one joins the list, so its date, out and briefing carry
  // over; from an empty list nothing does. The role is set before `sync` and the member after it,
  // because `choose` accepts just the options that `sync` has filled in.
  const append = (role = '', member = ''): HTMLElement => {
    const row = built(offerRow(view, show, valuesOf(list.lastElementChild ?? undefined)))
      .firstElementChild as HTMLElement;
    list.append(row);
    field(row, 'role').value = role;
    for (const mount of fieldMounts) mount(row);
    sync(row);
    if (member) choose(field(row, 'owner'), member);
    return row;
  };

  const refreshBoxes = (): void => {
    for (const box of boxes) {
      // A box is usable when the chosen member is a candidate for its role. One that gets disabled
      // is also unticked, or it would still block `body`, which looks at ticks alone.
      box.disabled = !show || !candidates(box.value).some(([id]) => id === person.value);
      if (box.disabled) box.checked = false;
    }
  };

  const changeShow = (id: string): void => {
    const next = view.shows.find((known) => known.id === id);
    if (!next) return;
    for (const date of rows().map((row) => field(row, 'date'))) {
      // Dates that are empty or equal to the old show's are moved. When the show changes from
      // 2030-01-10 to 2030-02-20, a row at 2030-01-10 follows and one at 2030-01-09 stays. `show`
      // must therefore be replaced after this loop.
      if (date.value && date.value !== show?.date) continue;
      date.value = next.date;
      clearInvalid(date);
    }
    show = next;
    form.querySelector('[data-staffing-multi] [data-signup-invite]')?.setAttribute('data-invite-show', id);
    rows().forEach(sync);
    refreshBoxes();
  };

  const addRow = (): void => {
    if (list.children.length >= mostRows) say('Send this batch before adding more offers.');
    else field(append(), 'role').focus();
  };

  const addRoles = (): void => {
    const chosen = boxes.filter(({ checked, disabled }) => checked && !disabled);
    const all = rows().map((row) => ({ row, values: valuesOf(row) }));
    // These three fields alone decide, so a row with nothing but a date or a call is blank too and
    // gives way to the new ones.
    const blank = all.filter(({ values }) => !values.role && !values.briefing && !values.out);
    const isDouble = all.some(
      ({ values }) => values.owner === person.value && chosen.some(({ value }) => value === values.role),
    );
    // The first reason that holds is shown, and the rows stay as they are. Blank rows make room
    // and don't count: 249 filled rows and 2 roles make 251, which is refused.
    const refusal =
      (!chosen.length && 'Choose a show, a crew member and the roles to add.') ||
      (all.length - blank.length + chosen.length > mostRows && 'Send this batch before adding more roles.') ||
      (isDouble && 'That member already has one of these roles in this batch. Review its existing offer.');
    if (refusal) say(refusal);
    else {
      for (const { row } of blank) row.remove();
      for (const box of chosen) {
        append(box.value, person.value);
        box.checked = false;
      }
      say(`${chosen.length} role offers added. Review each call, pay and overlap before sending.`, 'good');
      field(list.lastElementChild as Element, 'role').focus();
    }
  };

  const remove = (row: Element): void => {
    // Read before the removal, after which the row has no siblings. With no neighbour a blank row
    // is appended, so the list isn't left empty.
    const neighbour = row.nextElementSibling ?? row.previousElementSibling;
    row.remove();
    // Clear the message: it may name an offer by its number, and the numbers have changed.
    say('');
    field(neighbour ?? append(), 'role').focus();
  };

  form.addEventListener('change', ({ target }) => {
    const { name, value } = target as HTMLSelectElement;
    const row = (target as Element).closest<HTMLElement>('[data-staffing-row]');
    if (name === 'eventId') changeShow(value);
    else if (name === 'multiOwner') refreshBoxes();
    else if (row && (name === 'role' || name === 'date')) sync(row);
  });
  ignoreDoublePresses(form, '[data-staffing-remove]');
  form.addEventListener('click', ({ target }) => {
    const pressed = (hook: string) => (target as Element).closest(hook);
    // An attribute selector matches the whole name, so this one doesn't catch the button with
    // `data-staffing-add-roles`.
    if (pressed('[data-staffing-add]')) addRow();
    else if (pressed('[data-staffing-add-roles]')) addRoles();
    else if (pressed('[data-staffing-remove]')) remove(pressed('[data-staffing-row]') as Element);
  });
  // Nothing aborts this signal, so the tracking lasts as long as the form.
  trackManualCall(form, new AbortController().signal);

  const [role = '', member = ''] = ['inviteRole', 'inviteMember'].map((name) => (view.scoped && query.get(name)) || '');
  const first = view.roles.includes(role) ? append(role, member) : append();
  // Values from the address do not count as typing.
  for (const control of controlsOf(first)) if (isCarried(control)) recordValue(control, presentValue(control));
  forgetTyping(first);
  // A member without a known role can't go into a row, so the panel for several roles opens with
  // that member chosen. The boxes are refreshed after this, as `choose` sends no change.
  if (member && !view.roles.includes(role)) {
    form.querySelector('[data-staffing-multi]')?.setAttribute('open', '');
    choose(person, member);
  }
  refreshBoxes();
  return {
    form,
    say,
    body() {
      const ticked = boxes.find(({ checked }) => checked);
      // Roles that are ticked but not added would be missing from the request unnoticed, so
      // sending stops here.
      if (ticked) {
        unfold(ticked);
        throw new Error('Add the selected roles to the batch before sending, or untick them.');
      }
      return { eventId: show?.id ?? '', scoped: Boolean(view.scoped), rows: rows().map(valuesOf) };
    },
    startAgain(): void {
      // The list is emptied first, so the new row takes nothing over from the batch that was sent.
      list.replaceChildren();
      append();
    },
    /** Moves to the row that a refusal is about. The refusal has the number of the offer. */
    showRefused(refusal: string): void {
      // A refusal that starts with `Offer 3:` gives index 2. Without a number the index is NaN,
      // which finds no row.
      const row = list.children[Number(/^Offer (\d+):/.exec(refusal)?.[1]) - 1];
      if (!row) return;
      // The wording of the refusal picks the field, so these patterns must follow the wording that
      // the server uses.
      const name = /expected end/.test(refusal) ? 'out' : /already has|same as/.test(refusal) ? 'owner' : 'role';
      const target = focusTarget(field(row, name));
      if (name !== 'role') target.ariaInvalid = 'true';
      goToField(target);
    },
  };
};

export type Batch = ReturnType<typeof mountBatch>;
