/** The staffing manager: loads its data, keeps the batch after a redraw, and sends it. */
import { path } from '../../kit/answers.ts';
import { errorLine, sending } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { hasTyping } from '../../kit/forms/typing.ts';
import type { Markup } from '../../kit/markup.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type { StaffingView } from '../../records/shift-records.ts';
import { type Batch, mountBatch } from './offer-rows.ts';
import { mountReliability } from './staff-reliability.ts';
import { staffingPage } from './staffing-page.ts';

export const createStaffingDesk = ({ api }: Pick<ScreenHelpers, 'api'>) => {
  // What `page` last drew, kept for `mount`, which gets no view of its own. `whose` joins the
  // actor and the address, so that a batch isn't carried over to another person or page.
  let drawn: { view: StaffingView; query: URLSearchParams; whose: string } | undefined;
  let batch: (Batch & { whose: string }) | undefined;

  return {
    async page({ query, actor, hash, fresh }: Pick<Visit, 'query' | 'actor' | 'hash' | 'fresh'>): Promise<Markup> {
      const show = query.get('show');
      const view = await fresh(api<StaffingView>(`/workspace/staff/staffing${show ? path`?show=${show}` : ''}`));
      drawn = { view, query, whose: `${actor} ${hash}` };
      return staffingPage(view);
    },

    mount(root: HTMLElement): void {
      const form = root.querySelector<HTMLFormElement>('[data-staffing-offers]');
      // Mounting the same form again could add another first row and a second set of listeners.
      if (!form || !drawn || form === batch?.form) return;
      // The rows are not stored anywhere, so an unsent batch moves into the new page as it is.
      if (batch?.whose === drawn.whose && hasTyping(batch.form)) form.replaceWith(batch.form);
      else batch = { ...mountBatch(form, drawn.view, drawn.query), whose: drawn.whose };
      const scores = root.querySelector<HTMLDetailsElement>('[data-staffing-reliability]');
      if (scores) mountReliability(scores, api);
    },

    form: sending({
      inert: true,
      onConflict: 'kept',
      listedIn(form) {
        const { eventId } = textsOf(new FormData(form), 'eventId');
        return ['the show’s shifts', path`#/work/shifts?view=coverage&show=${eventId}`];
      },
      send(_, __, operationId) {
        // Clears the message of an earlier attempt first, since `body` may throw before anything
        // is sent.
        batch?.say('');
        return api<{ sent: number }>('/workspace/staff/staffing', 'POST', { ...batch?.body(), operationId });
      },
      saved({ sent }, form) {
        // An answer may come after another form has taken over, and must not empty the batch that
        // is now on the page.
        if (form !== batch?.form) return;
        batch.startAgain();
        batch.say(`${sent} shift ${sent === 1 ? 'offer' : 'offers'} sent.`, 'good');
      },
      failed(message, form) {
        const said = new DocumentFragment();
        // Appending moves the nodes out of the form's error line, so the refusal shows in the
        // batch's message with its markup. The plain text serves when that line was empty.
        said.append(...errorLine(form).childNodes);
        batch?.say(said.hasChildNodes() ? said : message, 'stopped');
        batch?.showRefused(message);
      },
    }),
  };
};

export type StaffingDesk = ReturnType<typeof createStaffingDesk>;
