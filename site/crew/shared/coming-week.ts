/** The days that count as the coming week on the production desk, as a number and as text. */
export const comingWeek = { days: 7, words: 'seven days' };
