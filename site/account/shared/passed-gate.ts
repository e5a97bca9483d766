import { isRefusal } from '../../kit/answers.ts';
import { readAddress } from '../../kit/places.ts';
import type { Gate, Visit } from '../../kit/room.ts';

/** The control room and the cue sheet. */
const keepsCopy = ({ page, segments }: Visit): boolean =>
  page === 'show-day' || readAddress('staff-show/:show/cues', segments) !== undefined;

/** Whoever has passed a gate of Crew HQ reaches the offline copy of a show day also when the gate cannot ask the server. */
export const passableOffline = (gate: Gate): Gate => {
  let passed: string | undefined;
  return {
    ...gate,
    async ask(visit) {
      if (!keepsCopy(visit)) return gate.ask(visit);
      try {
        const question = await gate.ask(visit);
        passed = question ? undefined : visit.actor;
        return question;
      } catch (failure) {
        if (passed !== visit.actor || isRefusal(failure)) throw failure;
        return undefined;
      }
    },
  };
};
