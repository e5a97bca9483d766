/** Reads each member of a phase from its form, and shows saved values there. */
import { syncGenres } from '../../booking/shared/genre-picker.ts';
import { type Control, controlsOf } from '../../kit/forms/form-values.ts';
import { writtenLinks } from '../../kit/forms/typed-lists.ts';
import { built } from '../../kit/markup.ts';
import { unfold } from '../../kit/page/folds.ts';
import type { GuidePhase, PhaseField, ShowGuide } from '../../records/production-records.ts';
import { markLiveEdit } from '../shared/live-marks.ts';
import { requestDateMarkup, venueCount } from '../shared/request-fields.ts';
import { offeredText } from './fields.ts';
import { approvedDate, listOf } from './guide-parts.ts';
import type { Member, SavedPhase } from './phase-draft.ts';

type Kind = Pick<Member, 'read' | 'show'>;
type SavedStep = Pick<GuidePhase, 'fields' | 'rows' | 'summary' | 'links' | 'blocker' | 'evidenceTaskIds'> &
  Partial<Pick<GuidePhase, 'edited'>>;

/** The saved values of a phase, with the date request that a draft's proposal edits. */
export const savedDraft = (step: SavedStep, { request }: Pick<ShowGuide, 'request'>): SavedPhase => ({
  fields: { ...step.fields, ...(request && { preferredDates: request.dates, requestedVenueIds: request.venueIds }) },
  rows: step.rows ?? {},
  summary: step.summary ?? '',
  links: step.links ?? [],
  blocker: step.blocker ?? '',
  evidenceTaskIds: step.evidenceTaskIds ?? [],
  edited: step.edited ?? {},
});

/** Whether the browser cannot read a value ("150-180", February 30), or the year of a date is half typed. */
export const isUnread = (control: Control): boolean => {
  // A date or number that the browser cannot read has an empty `value`, so the value alone looks
  // like a cleared field. `badInput` tells the two apart.
  const { type, validity, value, defaultValue } = control as HTMLInputElement;
  // A date can be complete and still break a limit of its field, as year 0002 does while 2025 is
  // being typed. A date that still equals the one in the markup does not count, so an untouched
  // date outside the limits is not reported as unread.
  return validity.badInput || (type === 'date' && !validity.valid && value !== defaultValue);
};

/**
 * The offered text stands in wherever the saved value is empty, and `read` then returns it like
 * typed text.
 */
const text = (control: Control, offered = ''): Kind => ({
  read: () => control.value,
  // Setting `value` from a script fires no `input` event, so showing a saved value does not start
  // an autosave through the form's listener. For the same reason the genre picker around the
  // control has to be told here.
  show(saved) {
    control.value = String(saved ?? '') || offered;
    control.toggleAttribute('data-live-updated', true);
    setTimeout(() => control.removeAttribute('data-live-updated'), 850);
    syncGenres(control.closest('[data-genre-picker]'), control.value);
  },
});

/** Words after a proof link are kept, and shown beside it. */
const links = (control: Control): Kind => ({
  // `show` writes one link per line, so ['a', 'b'] becomes two lines. No text is offered when the
  // list is empty.
  read: () => writtenLinks(control.value),
  show: (saved) => text(control).show(listOf(saved).join('\n')),
});

/** Checkboxes of one name. A saved value without a checkbox gets a hidden one, so that the next save keeps it. */
const ticks = (within: Element, name: string): Kind => {
  // Looked up again at each call, because `show` can add boxes.
  const boxes = () => [...within.querySelectorAll<HTMLInputElement>(`[type="checkbox"][name="${name}"]`)];
  return {
    read: () => boxes().flatMap(({ checked, value }) => (checked ? value : [])),
    show(saved) {
      const wanted = listOf(saved);
      // Must come before the boxes are ticked. With a box for `a` only and ['a', 'x'] saved, a
      // hidden box `x` is added here and ticked below, so `read` gives both values.
      for (const value of wanted.filter((one) => !boxes().some((box) => box.value === one)))
        within.append(Object.assign(document.createElement('input'), { type: 'checkbox', name, value, hidden: true }));
      for (const box of boxes()) box.checked = wanted.includes(box.value);
      if (name === 'requestedVenueIds')
        within.querySelector('[data-venue-count]')?.replaceChildren(venueCount(wanted.length));
    },
  };
};

const dates = (picker: Element, guide: () => ShowGuide): Kind => ({
  // Empty inputs are dropped and the order of the rest is kept. The order matters: the form's
  // `write` takes the first preferred date as the date of the draft.
  read: () => [...picker.querySelectorAll('input')].map(({ value }) => value).filter(Boolean),
  show(saved) {
    // Only the children are replaced. The picker element has to stay, since its member holds on to
    // it as its place. Focus or a half-typed date in the old inputs is lost.
    const drawn = built(requestDateMarkup(listOf(saved), approvedDate(guide()))).firstElementChild as Element;
    picker.replaceChildren(...drawn.childNodes);
  },
});

/**
 * Joins a way to read and show a value with its place in the form. Without a place, the member is
 * neither unread nor in use.
 */
const member = (key: string, place: Element | null | undefined, { read, show }: Kind, inReport = false): Member => {
  const isMemberUnread = () => Boolean(place && controlsOf(place).some(isUnread));
  return {
    key,
    inReport,
    read,
    isUnread: isMemberUnread,
    // The place is the whole field with its label, so focus on a button inside it counts as use
    // too.
    isInUse: () => isMemberUnread() || Boolean(place?.contains(document.activeElement)),
    show(saved, editor) {
      show(saved);
      // An empty list gives '' as a string, like a missing value, so neither opens the fold. A
      // list with one link does.
      if (inReport && place && String(saved ?? '')) unfold(place);
      markLiveEdit(place, editor);
    },
  };
};

const placeOf = (control: Element | null | undefined) => control?.closest('.guide-field') ?? control?.closest('label');

/** Facts that the form only displays have no control, so they are not members. */
export const membersOf = (form: HTMLFormElement, phase: GuidePhase, guide: () => ShowGuide): Member[] => {
  const find = <Found extends Element = Control>(selector: string) => form.querySelector<Found>(selector);
  const picker = find('[data-request-dates]');
  const venues = find('[data-request-venues]');

  const field = ({ id, type }: PhaseField): Member[] => {
    const control = find<HTMLInputElement>(`[data-guide-field="${CSS.escape(id)}"]`);
    // Date inputs inside the picker belong to `preferredDates`. As members of their own they would
    // send the same dates a second time.
    if (!control || picker?.contains(control)) return [];
    // Only a saved `true` ticks the box. A missing value clears it.
    const box: Kind = {
      read: () => control.checked,
      show: (saved) => void Object.assign(control, { checked: saved === true }),
    };
    // The offered text is worked out once, when the members are made. The date picker instead asks
    // for the current guide each time it is shown.
    const kind =
      type === 'confirmed' ? ticks(form, id) : type === 'checkbox' ? box : text(control, offeredText(guide(), id));
    return [member(id, placeOf(control), kind)];
  };

  const report = (key: string, kind: (control: Control) => Kind): Member[] => {
    const control = find(`[name="${key}"]`);
    return control ? [member(key, placeOf(control), kind(control), true)] : [];
  };

  const members = [
    ...phase.definition.flatMap(field),
    ...(picker ? [member('preferredDates', picker, dates(picker, guide))] : []),
    ...(venues ? [member('requestedVenueIds', venues, ticks(venues, 'requestedVenueIds'))] : []),
  ];
  if ('guideSheet' in form.dataset) return members;
  // Added even if the form has no such checkbox yet: it then reads as an empty list, and a saved
  // id that is shown later gets a hidden box.
  const evidence = member('evidenceTaskIds', placeOf(find('[name="evidence"]')), ticks(form, 'evidence'), true);
  return [...members, ...report('summary', text), ...report('links', links), ...report('blocker', text), evidence];
};
