/** One visit to Crew HQ. The borough is asked for once per visit, and can be postponed until the next. */
import type { Api } from '../../kit/answers.ts';
import type { BoroughPreference } from '../../records/borough-records.ts';

export type BoroughStay = ReturnType<typeof createBoroughStay>;

export const createBoroughStay = (api: Api) => {
  let stay: { actor: string; preference: Promise<BoroughPreference>; skipped: boolean } | undefined;
  return {
    /** The member's preference, if the question should be asked now. */
    async unanswered(actor: string): Promise<BoroughPreference | undefined> {
      if (stay?.actor !== actor) stay = { actor, preference: api('/borough-preference'), skipped: false };
      const asked = stay;
      const preference = await asked.preference.catch((failure) => {
        if (stay === asked) stay = undefined;
        throw failure;
      });
      return preference.borough || (asked.skipped && !preference.required) ? undefined : preference;
    },
    /** To share no borough is an answer too. */
    answer(preference: BoroughPreference): void {
      if (stay) stay = { ...stay, preference: Promise.resolve(preference), skipped: !preference.borough };
    },
    skip(): void {
      if (stay) stay.skipped = true;
    },
    end(): void {
      stay = undefined;
    },
  };
};
