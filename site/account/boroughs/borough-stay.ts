/** One stay in Crew HQ: the borough is asked for once, and may be put off until the next. */
import type { Api } from '../../kit/answers.ts';
import type { BoroughPreference } from '../../records/borough-records.ts';

export type BoroughStay = ReturnType<typeof createBoroughStay>;

export const createBoroughStay = (api: Api) => {
  let stay: { actor: string; preference: Promise<BoroughPreference>; skipped: boolean } | undefined;
  return {
    /** The member's preference, while there is a question to put to them. */
    async unanswered(actor: string): Promise<BoroughPreference | undefined> {
      if (stay?.actor !== actor) stay = { actor, preference: api('/borough-preference'), skipped: false };
      const asked = stay;
      const preference = await asked.preference.catch((failure) => {
        if (stay === asked) stay = undefined;
        throw failure;
      });
      return preference.borough || (asked.skipped && !preference.required) ? undefined : preference;
    },
    answer(preference: BoroughPreference): void {
      if (stay) stay.preference = Promise.resolve(preference);
    },
    skip(): void {
      if (stay) stay.skipped = true;
    },
    end(): void {
      stay = undefined;
    },
  };
};
