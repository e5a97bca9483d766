/** Loads the pages of pay changes, and sends requests and decisions. */
import { path } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { sending } from '../../kit/forms/form-sender.ts';
import type { Markup } from '../../kit/markup.ts';
import { withQuery } from '../../kit/return-links.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type { PayChangeAction, PayChangeList, PayChangeRequest } from '../../records/pay-change-records.ts';
import { payChangeList, payReceipt } from './pay-change-pages.ts';

/**
 * Keyed by the action that `send` returns, which `saved` looks up. An action without an entry
 * would give an empty message.
 */
const done: Record<string, string> = {
  request: 'Pay change sent for review.',
  approve: 'Revised offer confirmed.',
  decline: 'Original offer retained.',
};

/**
 * Reads back the two numbers that the form was drawn with, as data attributes. Sending those, and
 * not newer ones, tells the server which state the member was looking at.
 */
const revisionsOf = ({ dataset }: HTMLFormElement) => ({
  revision: Number(dataset.revision),
  offerRevision: Number(dataset.offerRevision),
});

/**
 * `receipt` and `form` share `address`: the form posts to the receipt drawn last, so a receipt has
 * to be loaded before anything is sent.
 */
export const createDirectPayUI = (shell: Pick<ScreenHelpers, 'api' | 'render' | 'toast'>) => {
  const { api } = shell;
  /** The server path of the receipt that was drawn last. */
  let address = '';

  return {
    async list({ query }: Visit): Promise<Markup> {
      return payChangeList(await api<PayChangeList>(withQuery('/workspace/pay-changes', query)));
    },

    async receipt({ params: { type, offer }, fresh }: Visit<{ type: string; offer: string }>): Promise<Markup> {
      const asked = path`/workspace/pay-changes/${type}/${offer}`;
      const receipt = await fresh(api<PayChangeRequest>(asked));
      // Set after the load has succeeded, so a failed load leaves the address of the earlier
      // receipt in place.
      address = asked;
      return payReceipt(receipt);
    },

    /** The field for hours is only shown and sent for hourly pay. */
    mount(root: HTMLElement): void {
      const hours = root.querySelector<HTMLInputElement>('[data-pay-action] [name=hours]');
      const basis = hours?.form?.elements.namedItem('basis');
      // The hours field is missing when the offer settles the hours, and the decision form has no
      // pay type. In both cases there is nothing to follow.
      if (!hours || !(basis instanceof HTMLSelectElement)) return;
      const follow = () => {
        // A disabled field is left out of the form data and is also exempt from its `required`
        // check, so a flat amount can be sent with no hours.
        hours.disabled = basis.value !== 'hourly';
        hours.closest('label')?.toggleAttribute('hidden', hours.disabled);
      };
      basis.addEventListener('change', follow);
      // The change event doesn't fire for the value that the form was drawn with, so the first
      // state is set by hand.
      follow();
    },

    form: sending({
      inert: true,
      beside: revisionsOf,
      async send(form, data, requestId) {
        // The request form is known by its data attribute. A decision takes its action from the
        // submit button that was pressed; without one the error is thrown before anything is
        // posted.
        const action = form.dataset.payAction === 'request' ? 'request' : String(data.get('action') ?? '');
        if (!action) throw new Error('Choose whether to approve or decline.');
        // The raw fields are spread first so that the later keys replace them. An unticked
        // checkbox is absent from form data, so `has` turns both confirmations into a definite
        // true or false.
        await api(address, 'POST', {
          ...Object.fromEntries(data),
          confirm: data.has('confirm'),
          requirementsConfirmed: data.has('requirementsConfirmed'),
          action,
          requestId,
          ...revisionsOf(form),
        } satisfies PayChangeAction);
        return action;
      },
      saved: (action) => drawAfterWrite(shell, { message: done[action] ?? '', success: true }),
      onConflict: 'drawn',
    }),
  };
};

export type DirectPayUI = ReturnType<typeof createDirectPayUI>;
