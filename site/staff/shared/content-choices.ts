/** The fixed choices of a sticker's rule and look, in the order in which the Content Desk offers them. */

export const criterionKinds = [
  'attendance',
  'venues',
  'genres',
  'event',
  'contribution',
  'month_total',
  'season_total',
  'distinct_months',
  'distinct_seasons',
  'attendance_years',
  'annual_series',
];

export const contributionKinds = [
  'community',
  'discord_joined',
  'discord_achievement',
  'discord_mod',
  'crew',
  'crew_lead',
  'kx_tv',
  'kx_community_beta',
  'volunteered',
];
