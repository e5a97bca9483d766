import { isRefusal } from '../../kit/answers.ts';
import type { Gate } from '../../kit/room.ts';

/** Whoever has passed a gate of Crew HQ reaches the offline copy of a show day also when the gate cannot ask the server. */
export const passableOffline = (gate: Gate): Gate => {
  let passed: string | undefined;
  return {
    ...gate,
    async ask(visit) {
      if (visit.page !== 'show-day') return gate.ask(visit);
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
