/** Availability: rules are collected in an unsaved list, and saved together with the preferences. */
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { setClockField } from '../../kit/forms/clock-fields.ts';
import type { Sending } from '../../kit/forms/form-sender.ts';
import { errorLine, textsOf } from '../../kit/forms/form-values.ts';
import { csv } from '../../kit/forms/typed-lists.ts';
import { forgetTyping, hasTyping } from '../../kit/forms/typing.ts';
import { fill, nothing } from '../../kit/markup.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type {
  AvailabilityDay,
  AvailabilityEdit,
  AvailabilityRule,
  CrewAvailability,
} from '../../records/open-work-records.ts';
import { availabilityPage, dayDetail, draftList } from './availability-page.ts';
import { fillable, markFilled, scrollToForm, typeInto, working } from './frame.ts';
import { draftOf, type RuleDraft, rebasedDraft, savedAs } from './rule-draft.ts';

/**
 * The cast hides a missing element: without a match this returns null typed as an element, so
 * callers that may run without the page, such as `sync`, test `preferences()` first. Elements are
 * looked up on each call and not kept.
 */
const find = <Found extends HTMLElement = HTMLFormElement>(selector: string) =>
  document.querySelector(`[data-crew-tools] ${selector}`) as Found;
const preferences = () => find('[data-availability-form]');
const ruleForm = () => find('[data-rule-form]');

const ruleFrom = (data: FormData): AvailabilityRule => {
  const typed = textsOf(data, 'kind', 'state', 'from', 'until', 'start', 'end', 'note');
  // No ticked weekday gives an empty array, not a missing value.
  const rule = { ...typed, weekdays: data.getAll('weekdays').map(Number) } as AvailabilityRule;
  // While "Through" is typed, it may be later for a moment, which chooses a range.
  if (rule.kind === 'range' && rule.until === rule.from) rule.kind = 'exception';
  // An exception covers one day, so its last day is copied from its first. A range from the 4th
  // until the 4th has just become an exception, and here it keeps the 4th in both fields.
  if (rule.kind === 'exception') rule.until = rule.from;
  return rule;
};

export const createAvailability = (shell: ScreenHelpers) => {
  let record: CrewAvailability;
  // Rules by key. A rule without an `id` has not been saved yet, and `page` relies on that to find
  // the id it was given later.
  let draft: RuleDraft = new Map();
  // The member whose rules are in the draft; empty until the first page is drawn.
  let owner = '';
  // Only counts up, so two changes that cancel each other out still give `ruleChanges` a new value
  // each time.
  let changes = 0;
  const { isTypedIn, filledIn, mayReplace } = fillable();
  /** The ids of newly saved rules, by their earlier keys: a rule may be open in the form during its save. */
  const givenIds = new Map<string, string | undefined>();
  // Says which draft entry the rule form is about. A rule that was added under key k and then
  // saved as id 57 is found under 57, although the form still holds k. A key that leads to no
  // entry is returned as it is, and callers then treat the rule as new.
  const keyInForm = (): string => {
    const key = find<HTMLInputElement>('[name=entry]').value;
    return draft.has(key) ? key : (givenIds.get(key) ?? key);
  };

  /** Updates the status line and the rule form's button. */
  const sync = (): void => {
    // `sync` is also handed out to callers, so it must do nothing while the page is not drawn.
    if (!preferences()) return;
    // Looking at a day also fills in the rule form.
    ruleForm().toggleAttribute('data-crew-guarded', isTypedIn(ruleForm()));
    const isUnsaved = hasTyping(preferences());
    find('[data-availability-status]').textContent = isUnsaved
      ? 'Unsaved changes — Save all availability changes when ready.'
      : 'No unsaved changes.';
    // The rule in the form may have been removed in the meantime.
    const isEditing = draft.has(keyInForm());
    find('[data-rule-form] [type=submit]').textContent = isEditing
      ? 'Apply rule to unsaved changes'
      : 'Add to unsaved changes';
  };

  // Must follow every change to the draft map. The rules are not fields of the preferences form,
  // so the counter is typed into it to make the form count as unsaved. `sync` comes last because
  // it reads that state.
  const draftChanged = (): void => {
    fill(find('[data-rule-list]'), draftList(draft));
    typeInto(preferences(), { ruleChanges: String(++changes) });
    errorLine(preferences()).textContent = '';
    sync();
  };

  /** Shows the day that the rule form is about, if any. */
  const showDay = (day?: AvailabilityDay): void => {
    // Called without a day, this empties the detail and removes the mark. The old mark goes first,
    // so that two days are never marked at once.
    fill(find('[data-day-detail]'), day ? dayDetail(day) : nothing);
    find('[data-availability-day][aria-current]')?.removeAttribute('aria-current');
    if (day) find(`[data-availability-day="${day.date}"]`).setAttribute('aria-current', 'true');
  };

  // The keys of `times` must match the names in `data-clock-input`, as they pick the field to set.
  const setTimes = (times: { start: string; end: string }): void => {
    for (const [name, time] of Object.entries(times)) {
      const field = find<HTMLInputElement>(`[data-clock-input=${name}]`);
      setClockField(field, time);
      markFilled(field);
    }
  };

  // The keys are the values of `data-rule` on the buttons; `press` looks them up here and ignores
  // a value that has no entry.
  const verbs: Record<string, (key: string) => unknown> = {
    edit(key) {
      // The remaining texts go into fields of the same name. The id stays out, while weekdays and
      // times have controls of their own that are set below.
      const { id: _id, weekdays, start, end, ...texts } = draft.get(key) as AvailabilityRule;
      const form = ruleForm();
      // Asked before anything is touched, so a refusal leaves the form and the shown day as they
      // were.
      if (!mayReplace(form)) return;
      showDay();
      typeInto(form, { ...texts, entry: key });
      setTimes({ start, end });
      for (const day of form.querySelectorAll<HTMLInputElement>('[name=weekdays]')) {
        day.checked = weekdays.includes(Number(day.value));
        markFilled(day);
      }
      // Has to come before `sync`, which asks `isTypedIn` whether the form holds typing.
      filledIn(form);
      sync();
      scrollToForm(form);
      find('[name=kind]').focus({ preventScroll: true });
    },
    remove(key) {
      // This changes only the draft; the server hears of it with the next save. If the removed
      // rule is open in the form, `sync` turns the button back to adding.
      draft.delete(key);
      draftChanged();
      find('[data-availability-form] [type=submit]').focus({ preventScroll: true });
    },
    async discard() {
      if (!confirm('Discard unsaved availability changes?')) return;
      // `page` keeps the draft while the preferences form has typing, so the typing must be
      // forgotten before the render for the saved rules to return.
      for (const form of [preferences(), ruleForm()]) forgetTyping(form);
      await shell.render();
    },
  };

  const rule: Sending<void> = {
    staysUnsaved: true,
    fieldOf: () => 'until',
    send(form, data) {
      // A new rule gets a random key. A rule that was removed while it was open keeps its key and
      // is added again without an id.
      const key = keyInForm() || crypto.randomUUID();
      const typed = ruleFrom(data);
      // The dates are compared as text. An equal or empty last day is refused too, and nothing has
      // been changed yet when this throws.
      if (typed.kind === 'recurring' && typed.until <= typed.from) throw new Error('Choose until when this repeats.');
      // Keeps the id of a saved rule, so that applying an edit does not turn it into a new one.
      draft.set(key, { ...typed, id: draft.get(key)?.id });
      setTimes({ start: '', end: '' });
      form.reset();
      filledIn(form);
      showDay();
      draftChanged();
    },
  };

  const save: Sending<unknown> = {
    send(form, data) {
      // Only the draft is sent, so a rule still being typed would be left out of the save without
      // a word. The message quotes the button's present label, which `sync` switches between two
      // texts.
      if (isTypedIn(ruleForm())) {
        const { textContent } = find('[data-rule-form] [type=submit]');
        throw new Error(`What u typed in the rule is not in the list yet. Press “${textContent}” first.`);
      }
      // Sends the whole list of rules, not just the changes, with the revision that the draft is
      // based on.
      return working(form, () =>
        shell.api('/workspace/availability', 'PUT', {
          revision: record.revision,
          ...textsOf(data, 'timeZone', 'sharing', 'travelMinutes'),
          interests: csv(String(data.get('interests'))),
          rules: [...draft.values()],
        } satisfies AvailabilityEdit),
      );
    },
    saved: () => drawAfterWrite(shell, { message: 'Availability saved.' }),
    onConflict: 'drawn',
  };

  return {
    async page(visit: Visit) {
      const newest = await visit.fresh(shell.api<CrewAvailability>(`/workspace/availability?${visit.query}`));
      // Read after the request, so typing done while it ran counts as well. A draft of another
      // member is never kept, and before the first load the empty `owner` keeps `record` from
      // being read too early.
      const isUnsaved = owner === visit.actor && preferences() && hasTyping(preferences());
      // Runs before the draft is replaced, because the old keys are lost after that. A rule
      // without a saved match is stored as undefined, and `keyInForm` then falls back to the key.
      for (const [key, rule] of draft) if (!rule.id) givenIds.set(key, savedAs(rule, newest.rules)?.id);
      // Rebasing needs the rules the draft started from, so `record` may only be replaced after
      // this line.
      draft = isUnsaved ? rebasedDraft(record.rules, draft, newest.rules) : draftOf(newest.rules);
      [record, owner] = [newest, visit.actor];
      return availabilityPage(record, draft);
    },
    mount(): void {
      if (!preferences()) return;
      if (!hasTyping(ruleForm())) filledIn(ruleForm());
      sync();
    },
    sync,
    // A button outside any `data-key` element, as discarding may be, passes an empty key.
    press: (pressed: HTMLElement) =>
      verbs[pressed.dataset.rule ?? '']?.(pressed.closest<HTMLElement>('[data-key]')?.dataset.key ?? ''),
    chooseDay(pressed: HTMLElement): void {
      const day = record.days.find(({ date }) => date === pressed.dataset.availabilityDay);
      if (!day) return;
      // For a rule that is being edited, another day is a change.
      const isTyped = isTypedIn(ruleForm()) || draft.has(keyInForm());
      showDay(day);
      // Whether the form held typing was read before this line, since filling in the day changes
      // the form. If it held none, `filledIn` below makes the day count as filled in, not typed.
      typeInto(ruleForm(), { kind: 'exception', from: day.date, until: day.date });
      if (!isTyped) filledIn(ruleForm());
      sync();
      scrollToForm(ruleForm());
      find('[data-rule-form] [name=state]').focus({ preventScroll: true });
    },
    /** A later last day makes a range of a single day. */
    followLastDay(): void {
      // Only widens: an exception from the 4th until the 6th becomes a range. The way back, when
      // both days are equal, is left to `ruleFrom` on submit.
      const { kind, from, until } = textsOf(new FormData(ruleForm()), 'kind', 'from', 'until');
      if (kind === 'exception' && until > from) typeInto(ruleForm(), { kind: 'range' });
    },
    rule,
    save,
  };
};

export type Availability = ReturnType<typeof createAvailability>;
