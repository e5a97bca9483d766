/** The shows that the public calendars hold, in days from today and in words. */
export const calendarRange = {
  back: { days: 90, words: '90 days back' },
  ahead: { days: 730, words: 'two years ahead' },
};
