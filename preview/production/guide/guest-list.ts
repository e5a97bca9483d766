/** The one guest list of a show: the guide's table, the names that bands send, and what the door reads. */
import { guestlistLabel, promoterGuest } from '../../../site/crew/shared/workspace-guest.ts';
import { instantLabel } from '../../../site/kit/time/labels.ts';
import type { LiveRow } from '../../../site/records/live-records.ts';
import type { GuideState } from '../../../site/records/production-records.ts';
import { hoursOf, startTimeOf } from '../../../site/shows/shared/show-hours.ts';
import { hour } from '../../server/clock.ts';
import { refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { changeProduction } from '../productions.ts';
import { type GuidedShow, guidedShow, guideOf, type KeptGuide, keptPhase, openPhase } from './guides.ts';

/** `band` is a band's name, or `promoterGuest`. */
export type Guest = Record<'band' | 'first' | 'last', string>;

export const guestsOf = (town: Town, show: string): LiveRow<Guest>[] =>
  (keptPhase(guideOf(town, show), 'showweek').rows.guestlist ?? []) as LiveRow<Guest>[];

/** A copy of the guide in which `changed` has replaced each guest. */
export const withGuests = (guide: KeptGuide, changed: (row: LiveRow<Guest>) => LiveRow<Guest>): KeptGuide => {
  const phase = guide.phases.showweek;
  if (!phase?.rows.guestlist) return guide;
  const guestlist = (phase.rows.guestlist as LiveRow<Guest>[]).map(changed);
  return { ...guide, phases: { ...guide.phases, showweek: { ...phase, rows: { ...phase.rows, guestlist } } } };
};

export const guestlistDeadline = ({ town, show, production }: GuidedShow): GuideState['guestlistDeadline'] => {
  const isDated = production.dateRequest.status === 'approved';
  const { start } = hoursOf(show);
  const known = {
    configurable: isDated && (!show.published || start === null),
    date: show.date,
    time: startTimeOf(show),
  };
  if (!isDated || start === null) return { status: 'unconfirmed', label: '', ...known };
  const cutoff = start - town.guideRules.guestCutoffHours * hour;
  const label = instantLabel(cutoff, { zone: show.timeZone });
  return { status: town.clock.now() < cutoff ? 'open' : 'closed', label, ...known };
};

/** Refuses a new list when the guestlist is not open, or when it gives a band more guests than it may have. */
export const checkGuests = (guided: GuidedShow, next: LiveRow<Guest>[]): void => {
  const { town, show } = guided;
  if (guestlistDeadline(guided).status !== 'open') refuse(400, 'The guestlist is not open.');
  const slots = town.guideRules.guestSlots;
  const count = (rows: LiveRow<Guest>[], band: string) => rows.filter(({ value }) => value.band === band).length;
  for (const band of new Set(next.map(({ value }) => value.band)))
    if (band && band !== promoterGuest && count(next, band) > Math.max(slots, count(guestsOf(town, show.id), band)))
      refuse(400, `${guestlistLabel(band)} has ${slots} guest ${slots === 1 ? 'slot' : 'slots'}.`);
};

/** Replaces the list from outside the guide, under the same rules. */
export const saveGuests = (town: Town, show: string, actor: string, next: LiveRow<Guest>[]): void => {
  checkGuests(guidedShow(town, show), next);
  const phase = openPhase(town, show, 'showweek');
  phase.rows.guestlist = next.map(({ id, value: { band, first, last } }) => ({ id, value: { band, first, last } }));
  phase.edited.guestlist = actor;
  changeProduction(town, show, actor);
};
