/** Edits a show as a colleague, for the preview page, so that one person can try out editing together. */
import { phaseArchiveView } from '../../site/production/shared/phase-rules.ts';
import type { LiveField } from '../../site/records/live-records.ts';
import { personName } from '../crew/crew-members.ts';
import { sampleId } from '../sample/sample-people.ts';
import { refuse, text } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import { recordEdit } from '../shows/show-edits.ts';
import { showStateOf } from './guide/guides.ts';
import { phasePlans } from './guide/phase-plans.ts';
import { keepValues } from './guide/phase-saves.ts';
import { standIn } from './live.ts';
import { changeProduction, type ShowAtWork, showAtWork } from './productions.ts';
import { keptRunOfShow, setRunOfShow } from './run-of-show/run-of-show.ts';

/**
 * A place does its own saving in `write`; the answer only says where to show the colleague.
 */
interface Place {
  label: string;
  /** Returns the field in which the colleague is shown afterwards. */
  write(work: ShowAtWork, words: string): LiveField;
}

/** The first long text of each phase. */
const phaseTexts = phasePlans.flatMap((plan) => {
  // A phase without a long text yields an empty list, which `flatMap` drops, so it is not offered
  // as a place.
  const field = plan.fields.find(({ type }) => type === 'textarea');
  if (!field) return [];
  const write: Place['write'] = (work, words) => {
    keepValues(work, plan, { [field.id]: words });
    return { phase: plan.id, field: field.id };
  };
  return [[plan.id, { label: `${plan.title}: ${field.label}`, write }] as const];
});

/**
 * The keys are what `writeAlong` receives as `place`. The phases are spread first, so a phase with
 * the id schedule or sheet would be replaced by the entry below.
 */
export const writablePlaces: Record<string, Place> = {
  ...Object.fromEntries(phaseTexts),
  schedule: {
    label: 'Run of show: first activity',
    // Only the activity of the first row changes; its id, time and owner stay, and the other rows
    // are handed back in their order. An empty run of show gets one new row at 17:00 instead.
    write({ town, account, show }, activity) {
      const [first, ...others] = keptRunOfShow(town, show.id).rows;
      const { id, value } = first ?? {
        id: crypto.randomUUID(),
        value: { dayOffset: 0, time: '17:00', end: '', kind: 'other', activity, owner: '', notes: '' },
      };
      setRunOfShow(town, show.id, account.id, [{ id, value: { ...value, activity } }, ...others]);
      return { phase: 'structure', field: `schedule:${id}` };
    },
  },
  sheet: {
    label: 'Show Sheet: public description',
    // Records the edit on the show and then marks the production as changed, like a save of the
    // real sheet. The sheet belongs to no phase, hence the empty phase and field.
    write({ town, account, show }, description) {
      recordEdit(town, show, { ...show, description }, account.id);
      changeProduction(town, show.id, account.id, 'Show Sheet saved');
      return { phase: '', field: '' };
    },
  },
};

/** The coming shows that somebody leads. */
export const writableShows = (town: Town) =>
  [...town.shows.values()]
    .filter((show) => !show.mergedInto && town.productions.get(show.id)?.lead)
    .filter((show) => !phaseArchiveView({ showState: showStateOf(town, show) }, 'proposal'))
    .sort((one, other) => one.title.localeCompare(other.title));

/**
 * The account, show, place and words are checked before anything is written. A missing place
 * becomes an empty key, which is refused like an unknown one.
 */
export const writeAlong = (town: Town, { show, place = '', words }: Record<string, string>): string => {
  const other = town.accounts.get(sampleId('noor.h')) ?? refuse(404, 'The other editor has left town.');
  const { id, title } = writableShows(town).find((one) => one.id === show) ?? refuse(400, 'Choose an upcoming show.');
  const { write } = writablePlaces[place] ?? refuse(400, 'Choose where the other editor types.');
  const typed = text(words, 200) || refuse(400, 'Give the other editor something to type.');
  // The arguments are worked out first, so the words are saved before the colleague is shown in
  // the field that `write` returns.
  standIn(town, other.id, 'preview', id, write(showAtWork(town, other, id, 'edit'), typed));
  return `${personName(town, other.id)} has typed “${typed}” into ${title}.`;
};
