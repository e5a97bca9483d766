/** The period that the public calendars cover, in days from today and as text. */
export const calendarRange = {
  back: { days: 90, words: '90 days back' },
  ahead: { days: 730, words: 'two years ahead' },
};
