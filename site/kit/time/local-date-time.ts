/** A moment in the format of a date-time field. Empty for anything that is no date. */
export const localDateTime = (instant: unknown): string => {
  const date = new Date(typeof instant === 'string' ? instant : '');
  if (Number.isNaN(date.getTime())) return '';
  return new Date(date.getTime() - date.getTimezoneOffset() * 60_000).toISOString().slice(0, 16);
};

/** The moment that was entered in a date-time field. Empty for an empty field. */
export const instantOf = (data: FormData, name: string): string => {
  const local = String(data.get(name) ?? '');
  return local && new Date(local).toISOString();
};
