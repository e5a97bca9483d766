import { isCrewHQ } from '../../crew/shared/crew-routes.ts';
import { isRefusal } from '../../kit/answers.ts';
import { readAddress } from '../../kit/places.ts';
import type { Gate, Visit } from '../../kit/room.ts';
import { inTime } from '../../kit/sync/poller.ts';

/** The control room, the cue sheet and the door can be used without a connection. */
const worksOffline = ({ page, segments }: Visit): boolean =>
  page === 'show-day' ||
  ['staff-show/:show/cues', 'admin/door', 'work/door'].some((path) => readAddress(path, segments) !== undefined);

/**
 * How many milliseconds to wait for the gate, as a request may neither arrive nor fail on a weak signal. Members who
 * may pass without an answer wait less.
 */
const patience = { passed: 3000, first: 15_000 };

/**
 * Lets members who have already passed a gate of Crew HQ open the pages for the night of a show, even if the gate
 * cannot reach the server.
 */
export const passableOffline = (gate: Gate): Gate => {
  let passed: string | undefined;
  return {
    ...gate,
    async ask(visit) {
      if (!isCrewHQ(visit.page)) return gate.ask(visit);
      const mayPass = passed === visit.actor && worksOffline(visit);
      try {
        const question = await inTime((async () => gate.ask(visit))(), mayPass ? patience.passed : patience.first);
        passed = question ? undefined : visit.actor;
        return question;
      } catch (failure) {
        if (!mayPass || isRefusal(failure)) throw failure;
        return undefined;
      }
    },
  };
};
