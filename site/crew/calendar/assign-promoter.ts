/** Gives a show to a promoter, from its card in the day panel. */
import { path } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { sending } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { AssignedPromoter, PromoterAssignment } from '../../records/calendar-records.ts';

/**
 * Posts the chosen promoter for a show, then redraws with a message built from the counts in the
 * answer.
 */
export const assignPromoterForm = (shell: ScreenHelpers) =>
  sending({
    send(_, data, requestId) {
      // The id is used only in the route; promoter and revision stay in sent and go into the body.
      const { id, ...sent } = textsOf(data, 'id', 'promoter', 'revision');
      const body: PromoterAssignment = { ...sent, guided: data.has('guided'), requestId };
      return shell.api<AssignedPromoter>(path`/workspace/shows/${id}/assign-promoter`, 'POST', body);
    },
    saved({ created, transferred }: AssignedPromoter) {
      // A count of zero leaves false, which the filter removes: created 2 and transferred 0 give
      // "Show assigned · 2 optional phase tasks added."
      const done = [
        'Show assigned',
        created > 0 && `${created} optional phase tasks added`,
        transferred > 0 && `${transferred} transferred`,
      ];
      return drawAfterWrite(shell, { message: `${done.filter(Boolean).join(' · ')}.`, success: true });
    },
    onConflict: 'drawn',
  });
