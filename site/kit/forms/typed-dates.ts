/** Dates that are typed with separators. Chrome ignores these: the "1/9" of "1/9/2027" is its month 19, so December. */

/** The parts of a date field, in the order of the reader's browser. */
const order: string[] = new Intl.DateTimeFormat()
  .formatToParts()
  .map(({ type }) => type)
  .filter((type) => type !== 'literal');

/** The digits and separators that were typed into the present date field. */
let typed = '';

/** The field's value before them. */
let valueBefore = '';

/** Whether Tab may have led from the year to the field's calendar button, where digits mean nothing. */
let isPastYear = false;

const correct = ({ target }: Pick<Event, 'target'>): void => {
  const field = target as HTMLInputElement;
  const numbers = /^\d+([/.-])\d+(\1\d+)?$/.test(typed) ? typed.split(/\D/) : [];
  typed = '';
  if (field.type !== 'date' || (isPastYear && !field.validity.badInput)) return;
  // Without a typed year, the one that the field shows counts. After "1/10", the field has no value: its day is a 0.
  const shownYear = (field.value || valueBefore).slice(0, 4);
  if (numbers.length === 2 && shownYear) numbers.splice(order.indexOf('year'), 0, shownYear);
  // A date whose digits are all there has been read. Its field may follow the computer's region, not the order of `Intl`.
  // But a month field reads "1/11" as 11/1.
  const written = numbers.map((number) => number.padStart(2, '0')).sort();
  if (numbers[0] !== '1' && written.join() === field.value.split('-').sort().join()) return;
  const part = (name: string, blank: string) => numbers[order.indexOf(name)]?.padStart(blank.length, blank);
  const value = `${part('year', '2000')}-${part('month', '00')}-${part('day', '00')}`;
  // A date field only takes dates that exist.
  const date = Object.assign(document.createElement('input'), { type: 'date', value });
  if (!date.value || date.value === field.value) return;
  field.value = date.value;
  for (const type of ['input', 'change']) field.dispatchEvent(new Event(type, { bubbles: true }));
};

document.addEventListener(
  'keydown',
  (event) => {
    // Shift belongs to the next key: to "/" on many keyboards, or to a Tab back.
    if (event.key === 'Shift') return;
    const { type, value } = event.target as HTMLInputElement;
    if (!typed) valueBefore = value;
    if (event.key === 'Enter' || event.key === 'Tab') correct(event);
    else typed = type === 'date' && /^[\d/.-]$/.test(event.key) ? typed + event.key : '';
    if (event.key === 'Tab') isPastYear = true;
  },
  true,
);
document.addEventListener('focusout', correct, true);
document.addEventListener(
  'focusin',
  () => {
    isPastYear = false;
  },
  true,
);
// Some buttons leave the focus in the field, so their form would be sent before the date is corrected. Scripts press
// others while the date is still being typed.
document.addEventListener('click', ({ isTrusted }) => isTrusted && correct({ target: document.activeElement }), true);
document.addEventListener(
  'pointerdown',
  ({ target }) => {
    // A press inside the field goes to one of its parts, or opens the calendar.
    if (target === document.activeElement) typed = '';
  },
  true,
);

/** The field with a date or time that is half deleted. */
let halfDeleted: HTMLInputElement | undefined;

document.addEventListener(
  'input',
  ({ target }) => {
    const field = target as HTMLInputElement;
    // Firefox reports a short year only after the Tab that leaves it.
    if (typed) isPastYear = false;
    halfDeleted = field.validity?.badInput ? field : undefined;
  },
  true,
);

/** Chrome sends no event when the rest is deleted. Pages that save by themselves would keep the old date. */
const tellOfDeletion = (): void => {
  const field = halfDeleted;
  if (!field || field.validity.badInput) return;
  for (const type of ['input', 'change']) field.dispatchEvent(new Event(type, { bubbles: true }));
};

for (const type of ['keyup', 'focusout']) document.addEventListener(type, tellOfDeletion, true);
