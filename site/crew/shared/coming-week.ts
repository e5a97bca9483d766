/** The days that count as the coming week at the production desk, and how its pages say that. */
export const comingWeek = { days: 7, words: 'seven days' };
