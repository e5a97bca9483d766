/**
 * The small hours belong to the day that begins at midnight. "12:30 AM" beside the date of a show is the night before it,
 * which few people mean. So the field says which night it is.
 */
import { clockValue } from '../time/clock-display.ts';
import { dayLabel } from '../time/labels.ts';
import { dayAfter, validDay } from '../time/show-days.ts';
import { clockStorageFor } from './clock-fields.ts';
import { controlsOf } from './form-values.ts';

const notes = new WeakMap<Element, HTMLElement>();

const describeNight = (field: HTMLInputElement, date: string, time: string, doors = ''): void => {
  // If the doors open before midnight, the date is theirs.
  const nights = (time < doors ? [date, dayAfter(date)] : [dayAfter(date, -1), date]).map((day) =>
    dayLabel(day, { as: 'Friday' }),
  );
  const text = validDay(date) && time && time < '06:00' ? `The night from ${nights.join(' to ')}` : '';
  const note = notes.get(field) ?? document.createElement('small');
  notes.set(field, note);
  field.ariaDescription = note.textContent = text;
  // The note is inside the field's label, so screen readers would read it as part of the name.
  Object.assign(note, { className: 'muted', ariaHidden: 'true', hidden: !text });
  if (text && !note.isConnected) field.after(note);
};

const timeIn = (field: HTMLInputElement): string => clockValue(clockStorageFor(field)?.value ?? field.value);

/** Includes `name=time`: the published time of a show is a plain text field. */
const times = '[data-clock-input], [name=time]';

// While somebody types, not when they leave the field: the line would move the button that they are just pressing.
document.addEventListener('input', ({ target }) => {
  const field = target as HTMLInputElement;
  if (field.type === 'datetime-local') describeNight(field, field.value.slice(0, 10), field.value.slice(11));
  if (!field.form || !field.matches(`[type=date], ${times}`)) return;
  // A time of day has its date in the field before it.
  const fields = controlsOf(field.form).filter(({ type }) => type !== 'hidden') as HTMLInputElement[];
  const doors = fields.find(({ dataset }) => dataset.clockInput === 'doorsTime');
  // The doors belong to the first date of their form.
  const first = fields.findIndex(({ type }) => type === 'date') + 1;
  const at = field === doors ? first : fields.indexOf(field) + Number(field.type === 'date');
  const date = fields[at - 1];
  const time = fields[at];
  // After two dates, the time belongs to every day between them.
  const isOneDay = fields[at - 2]?.type !== 'date';
  if (isOneDay && date?.type === 'date' && time?.matches(times))
    describeNight(time, date.value, timeIn(time), doors && at === first ? timeIn(doors) : '');
});
