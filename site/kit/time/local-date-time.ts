/** An instant as a local date-time field shows it; empty for anything that is none. */
export const localDateTime = (instant: unknown): string => {
  const date = new Date(typeof instant === 'string' ? instant : '');
  if (Number.isNaN(date.getTime())) return '';
  return new Date(date.getTime() - date.getTimezoneOffset() * 60_000).toISOString().slice(0, 16);
};

/** The instant that a field's local date and time stand for; empty for an empty field. */
export const instantOf = (data: FormData, name: string): string => {
  const local = String(data.get(name) ?? '');
  return local && new Date(local).toISOString();
};
