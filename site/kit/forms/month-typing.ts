/** For Firefox, and Safari on a desktop, which have no month field: reads months that were typed in different ways. */

const names = 'janfebmaraprmayjunjulaugsepoctnovdec';

/** "2027-03" for "March 2027" or "3/2027"; empty if the text is not a month. */
export const monthIn = (text: string): string => {
  const [year = ''] = /\b(?:19|20)\d\d\b/.exec(text) ?? [];
  const [month = ''] = /\d+|[a-z]{3}/i.exec(text.replace(year, '')) ?? [];
  const number = Number(month) || names.indexOf(month.toLowerCase()) / 3 + 1;
  const isMonth = month && Number.isInteger(number) && number <= 12;
  return year && isMonth ? `${year}-${String(number).padStart(2, '0')}` : '';
};

/** Converts a typed month to the stored form, or shows how to write it. */
export const readTypedMonth = (field: HTMLInputElement): void => {
  const { value } = field;
  const month = monthIn(value);
  field.setCustomValidity(value && !month ? 'Write the month like 2027-03.' : '');
  field.reportValidity();
  if (!month || month === value) return;
  field.value = month;
  for (const type of ['input', 'change']) field.dispatchEvent(new Event(type, { bubbles: true }));
};
