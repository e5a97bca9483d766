/** The door report tab of a show's staff tools. */
import { Hono } from 'hono';
import type { DoorReport, DoorReportData, DoorReportSaved } from '../../../site/records/door-report-records.ts';
import {
  amountLabels,
  costLabels,
  eachOf,
  positionLabels,
  ticketLabels,
} from '../../../site/specialist/shared/door-report-fields.ts';
import { doorReportMath } from '../../../site/specialist/shared/door-report-math.ts';
import { crewPeople } from '../../crew/crew-members.ts';
import { isClosedOut } from '../../money/closeouts.ts';
import { tallyOf } from '../../money/night/tally.ts';
import { type ShowAtWork, workOn } from '../../production/productions.ts';
import { body, type Env, once } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { callTimesOf } from '../../staffing/shifts/views.ts';
import { doorPrice } from '../door/doors.ts';
import { saveDoorReport } from './report-writes.ts';
import { doorReportOf, guaranteesOf } from './reports.ts';

/** An empty report. Its door price is preset from the show's listing. */
const blankReport = (town: Town, show: ShowRecord, capacity: number, guarantee: number): DoorReportData => {
  // The listing's price is in dollars and the report counts in cents. Rounding removes the
  // floating-point remainder: 19.99 times 100 gives 1998.9999999999998, which becomes 1999. A show
  // without a price starts at 0.
  const price = Math.round(Number(doorPrice(town, show) ?? 0) * 100);
  // Order matters: the two rates follow the spread of zeros, and the guarantee follows the zeros
  // of the costs, so that the presets win.
  return {
    status: 'draft',
    capacity,
    venuePercent: 0,
    hourly: [],
    staff: [],
    merch: [],
    notes: '',
    ...eachOf({ ...amountLabels, ...ticketLabels }, () => 0),
    doorRate: price,
    presaleRate: price,
    costs: { ...eachOf(costLabels, () => 0), guarantee },
    rates: eachOf(positionLabels, () => 0),
  };
};

/** This show's lead and its door workers also count as qualified for those positions, without a verification. */
const peopleFor = ({ town, show, production }: ShowAtWork): DoorReport['people'] =>
  crewPeople(town).map(({ doorScopes, qualifies, ...person }) => {
    // A condition that does not hold leaves false in this list, which matches no position.
    // Filtering the keys of positionLabels keeps their order and leaves out qualifications that
    // the report has no position for. The person's doorScopes are taken out and not sent.
    const here = [doorScopes.includes(show.id) && 'door', person.id === production.lead && 'show_lead'];
    return {
      ...person,
      qualifies: Object.keys(positionLabels).filter((role) => [...qualifies, ...here].includes(role)),
    };
  });

const reportView = (work: ShowAtWork): DoorReport => {
  const { town, show, production, rights } = work;
  // For an automatic draft, doorReportOf has already put in today's guarantees, so the form shows
  // the total that keepDoorReport will compare with when it is saved.
  const kept = doorReportOf(town, show.id);
  const { total, artists } = guaranteesOf(town, show.id);
  const data = kept?.data ?? blankReport(town, show, production.capacity, total);
  const { admissions, counts } = tallyOf(town, show.id);
  // Totals are worked out here from data because a blank report has none yet. The override is also
  // true for an automatic final report whose guarantees changed later: submitted with 30000 cents,
  // it differs from a new total of 35000. Without financial rights the list of artists is empty,
  // but the total is still sent.
  return {
    title: show.title,
    day: show.date,
    data,
    totals: doorReportMath(data),
    tally: { firstEntries: admissions, cash: counts.cash, paid: counts.paid },
    record: kept && { revision: kept.revision },
    editable: !isClosedOut(town, show.id),
    canSubmit: rights.manage,
    guarantees: {
      total,
      override: kept?.guaranteeMode === 'manual' || data.costs.guarantee !== total,
      artists: rights.financial ? artists : [],
    },
    people: peopleFor(work),
    callTimes: callTimesOf(town, show),
  };
};

export const routes = new Hono<Env>()
  .get('/workspace/staff/show/:id/door-report', (call) => call.json(reportView(workOn(call, 'doorReport'))))
  .post('/workspace/staff/show/:id/door-report', async (call) => {
    // Access is settled before the body is read, and the same work then serves the save.
    const work = workOn(call, 'doorReport');
    const sent = await body(call);
    // The save is handed to once as a function, with the account and the request id, instead of
    // being run here. The form needs the returned revision for its next save, which would
    // otherwise be refused as out of date.
    const save = (): DoorReportSaved => ({ revision: saveDoorReport(work, sent).revision });
    return call.json(await once(work.town, work.account, sent.requestId, save));
  });
