/** The routes of a street team: their flyer, their stops, and stops that pass from one route to another. */
import { path } from '../../../site/kit/answers.ts';
import { typedLines } from '../../../site/kit/forms/typed-lists.ts';
import type { StreetRoute } from '../../../site/records/volunteer-records.ts';
import { personName, personOf } from '../../crew/crew-members.ts';
import { approvedAssets } from '../../operations/desk/artwork.ts';
import { tasksOn } from '../../production/tasks/tasks.ts';
import { checkRevision, oneOf, refuse, text, texts } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { isCovered, isHeld, isOff, leadsOf, type Shift, shiftsOn, tellOfShift } from '../shifts/shifts.ts';
import type { Turn } from './task-actions.ts';
import { handOver, newStop, openVolunteerWork, stopsLeft, volunteerHref, volunteerWorkOf } from './volunteer-tasks.ts';

/**
 * One approved delivery in the form that routes use. A route stores its id, version and label,
 * while the credit and the file are looked up again each time.
 */
interface Export {
  id: string;
  version: string;
  label: string;
  credit: string;
  /** Either the id of a private `file`, or a public `url`. */
  file: string | undefined;
  url: string | undefined;
}

/** The artwork of a show that may go out on the street: the final exports of its release pack. */
export const approvedExports = (town: Town, show: string): Export[] =>
  approvedAssets(town, show).flatMap(({ id, format }) => {
    // An asset names only a delivery, so the task that approved it is found first and then the
    // delivery within that task. If either is absent, the asset is left out of the list.
    const task = tasksOn(town, show).find(({ approvedDeliveryId }) => approvedDeliveryId === id);
    const delivery = task?.deliveries.find((version) => version.id === id);
    if (!task || !delivery) return [];
    const credit = personOf(town, task.assignee)?.name ?? '';
    // Delivery version 3 becomes the string v3, and this string is what routes store and requests
    // send back. The credit is empty when the assignee is not found.
    return { id, version: `v${delivery.version}`, label: format, credit, file: delivery.fileId, url: delivery.url };
  });

/** The replacement that a route was given, as long as it is still approved. */
export const exportOn = (town: Town, shift: Shift): Export | undefined => {
  const { art } = volunteerWorkOf(town, shift).route;
  const isOn = !isOff(town, shift.show);
  // Both id and version must match, so a route with v1 gets undefined once only v2 is approved. A
  // cancelled show and a route without a replacement give undefined too.
  return approvedExports(town, shift.show).find(({ id, version }) => isOn && id === art?.id && version === art.version);
};

/**
 * Decides which routes managers see and can choose as targets, and whether a plan can be saved.
 * All three conditions are needed.
 */
export const isActiveRoute = (town: Town, shift: Shift): boolean =>
  shift.terms.role === 'street_team' && isHeld(shift) && !isOff(town, shift.show);

const activeRoutes = (town: Town, show: string): Shift[] =>
  shiftsOn(town, show).filter((shift) => isActiveRoute(town, shift));

/**
 * A replacement takes precedence over the flyer in the terms. Once its approval is gone, the
 * answer is stop_use and never a return to the older flyer.
 */
const artOf = (town: Town, shift: Shift): StreetRoute['art'] => {
  const { art } = volunteerWorkOf(town, shift).route;
  const current = exportOn(town, shift);
  const href = path`/workspace/volunteer/shift/${shift.id}/artwork`;
  if (art && current)
    return {
      state: 'approved',
      acknowledged: art.acknowledged,
      label: art.label,
      credit: current.credit,
      revision: art.version,
      download: true,
      href,
    };
  if (art) return { state: 'stop_use', label: art.label, revision: art.version };
  const { flyerApproved, flyerUrl = '', flyerVersion = '' } = shift.terms.preparation ?? {};
  // The flyer in the terms counts only when it is both approved and has a URL. If the show is then
  // called off, the worker is told to stop using it instead of getting the link.
  if (!flyerApproved || !flyerUrl) return { state: 'none' };
  return isOff(town, shift.show)
    ? { state: 'stop_use', label: flyerVersion }
    : { state: 'approved_legacy', label: flyerVersion, href: flyerUrl };
};

/**
 * Stricter than an active route: the shift must be covered as well before outcomes can be
 * recorded.
 */
const records = (town: Town, shift: Shift): boolean => isActiveRoute(town, shift) && isCovered(shift);

/** The data for managers, who can change all routes of a show. */
const managedRoutes = (town: Town, shift: Shift): Pick<StreetRoute, 'targets' | 'assets' | 'packageId'> => {
  const exports = approvedExports(town, shift.show);
  return {
    targets: activeRoutes(town, shift.show).map((target) => {
      // The page sends this revision back with the chosen target, where targetOf compares it.
      const { route } = volunteerWorkOf(town, target);
      return {
        id: target.id,
        revision: route.revision,
        current: target === shift,
        href: volunteerHref(target),
        owner: personName(town, target.account),
        acknowledged: Boolean(route.art?.acknowledged),
      };
    }),
    // Two flyers of a show may have one name.
    assets: exports.map(({ id, version, label, credit }) => ({
      id,
      version,
      label: [label, credit, version].filter(Boolean).join(' · '),
    })),
    packageId: exports.length ? shift.show : '',
  };
};

/**
 * Manager data is added only when manage is true, as spreading false adds nothing. The acknowledge
 * button needs the worker's own view, an approved replacement that is not yet acknowledged, and an
 * active route.
 */
export const streetRouteView = (town: Town, shift: Shift, own: boolean, manage: boolean): StreetRoute => {
  const { revision, stops } = volunteerWorkOf(town, shift).route;
  const art = artOf(town, shift);
  return {
    revision,
    stops,
    art,
    manage,
    canAcknowledge: own && art.state === 'approved' && !art.acknowledged && isActiveRoute(town, shift),
    canRecord: records(town, shift),
    ...(manage && managedRoutes(town, shift)),
  };
};

/**
 * The first step of each street action. The route has a revision of its own, apart from the
 * shift's, so a page with outdated stops is refused even if the shift itself did not change.
 */
const routeFor = ({ town, shift, sent }: Turn) => {
  const { route } = openVolunteerWork(town, shift);
  if (shift.terms.role !== 'street_team') refuse(404, 'This task has no street route.');
  checkRevision(sent.routeRevision, route.revision, 'This route changed since u opened it.');
  return route;
};

/**
 * Finds another route of the same show and checks the revision that the page held for it. Changes
 * to two routes therefore need two current revisions, and the message names the worker whose route
 * moved on.
 */
const targetOf = ({ town, shift }: Turn, id: unknown, revision: unknown) => {
  const target =
    activeRoutes(town, shift.show).find((one) => one.id === id) ?? refuse(409, 'That route is no longer active.');
  const { route } = openVolunteerWork(town, target);
  checkRevision(
    revision,
    route.revision,
    `The route of ${personName(town, target.account)} changed since u opened this.`,
  );
  return { target, route };
};

const tellWorker = ({ town, actor }: Turn, shift: Shift, news: string): void =>
  tellOfShift(town, shift, [shift.account], actor, news, { href: volunteerHref(shift) });

export const streetActions = {
  ack(turn: Turn): void {
    const route = routeFor(turn);
    // The version sent must equal the one in force, so a tick meant for v1 does not count as an
    // acknowledgement of v2.
    if (!route.art || exportOn(turn.town, turn.shift)?.version !== turn.sent.version)
      return void refuse(409, 'This replacement is no longer the current one.');
    route.art.acknowledged = true;
    route.revision++;
  },

  stop(turn: Turn): void {
    const { town, shift, sent, actor } = turn;
    const route = routeFor(turn);
    // Checked again here, since the task may have changed after the page was opened.
    if (!records(town, shift)) refuse(409, 'Stops are recorded while the task is confirmed and not yet verified.');
    const stop =
      route.stops.find(({ id }) => id === sent.stopId) ?? refuse(409, 'This stop is no longer on the route.');
    // A transferred stop stays in this list as a record and belongs to the other route now. Any
    // other outcome can be recorded anew and replaces the earlier one.
    if (stop.outcome === 'transferred') refuse(409, 'This stop was handed off.');
    const outcome = oneOf(
      ['delivered', 'declined', 'inaccessible', 'out_of_stock', 'unsafe'],
      sent.outcome,
      'Choose the outcome.',
    );
    Object.assign(stop, { outcome, note: text(sent.note, 500) });
    route.revision++;
    // Only this outcome alerts the leads, and it does so as urgent. The outcome is already saved
    // by then.
    if (outcome === 'unsafe')
      tellOfShift(town, shift, leadsOf(town, shift), actor, 'Safety concern on a street route', {
        href: volunteerHref(shift),
        urgent: true,
      });
  },

  /** Saves the list of stops. Known ones keep their outcome, and those with an outcome cannot be removed. */
  plan(turn: Turn): void {
    const route = routeFor(turn);
    if (!isActiveRoute(turn.town, turn.shift)) refuse(409, 'This route is no longer active.');
    // Repeated lines are merged before the count, so 100 different stops pass and 101 are refused.
    const labels = [...new Set(typedLines(text(turn.sent.stops, 4000)))];
    if (!labels.length || labels.length > 100) refuse(400, 'List from 1 to 100 stops, one per line.');
    // With A delivered and B open, the list B, C is refused because A is gone. The list A, C is
    // accepted: A keeps its outcome, B is dropped and C is new.
    const recorded = route.stops.find(({ label, outcome }) => outcome && !labels.includes(label));
    if (recorded) refuse(400, `“${recorded.label}” has a recorded outcome, so it stays on the list.`);
    // Stops are matched by their exact label and keep their id and outcome. Rewording an open stop
    // therefore makes a new one, and the order follows the typed lines.
    route.stops = labels.map((label) => route.stops.find((stop) => stop.label === label) ?? newStop(text(label, 200)));
    route.revision++;
    tellWorker(turn, turn.shift, 'The stops of your route changed');
  },

  replace(turn: Turn): void {
    const { town, shift, sent } = turn;
    // Called for its checks alone: the task the lead acts from must be a street route with a
    // current revision, even if it is not among the targets.
    routeFor(turn);
    const chosen = approvedExports(town, shift.show).find(
      ({ id, version }) => id === sent.assetId && version === sent.version,
    );
    const { id, version, label } = chosen ?? refuse(409, 'This export is no longer approved.');
    // All targets are resolved before the loop below writes to any of them, so one outdated route
    // stops the whole replacement. Input that is not a list counts as empty and is refused.
    const targets = (Array.isArray(sent.targets) ? sent.targets : []).map((one) =>
      targetOf(turn, one?.id, one?.revision),
    );
    if (!targets.length) refuse(400, 'Tick at least one route.');
    for (const { target, route } of targets) {
      // The acknowledgement starts at false again, so each worker must confirm the new flyer even
      // if they had confirmed the previous one.
      Object.assign(route, { art: { id, version, label, acknowledged: false }, revision: route.revision + 1 });
      tellWorker(turn, target, 'A replacement flyer waits for your acknowledgement');
    }
  },

  handoff(turn: Turn): void {
    const { shift, sent } = turn;
    const from = routeFor(turn);
    const { target, route } = targetOf(turn, sent.target, sent.targetRevision);
    // The receiving task must be covered, because its worker could not record outcomes otherwise.
    if (target === shift || !isCovered(target)) refuse(400, 'Choose another route, one that is confirmed.');
    const ids = new Set(texts(sent.stopIds));
    // Only outstanding stops can move. The ids are a set, so a repeated id does not upset the
    // comparison below: two ids of which one stop is already recorded give 1 < 2, and nothing is
    // handed over.
    const stops = stopsLeft(from).filter(({ id }) => ids.has(id));
    if (!ids.size) refuse(400, 'Tick at least one stop.');
    if (stops.length < ids.size) refuse(409, 'One of these stops is no longer outstanding.');
    handOver(from, route, stops);
    tellWorker(turn, target, 'Stops were added to your route');
    tellWorker(turn, shift, 'Stops of your route were handed off');
  },
};
