/** An instant as a local date-time field shows it; empty for anything that is none. */
export const localDateTime = (instant: unknown): string => {
  const date = new Date(typeof instant === 'string' ? instant : '');
  if (Number.isNaN(date.getTime())) return '';
  return new Date(date.getTime() - date.getTimezoneOffset() * 60_000).toISOString().slice(0, 16);
};
