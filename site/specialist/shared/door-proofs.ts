/** How an entry was verified, in words that nobody has to type in the dark. */
import { html, type Markup } from '../../kit/markup.ts';

/** Where the lookup itself, or the money, has shown it. */
export const proofs: Partial<Record<string, string>> = {
  paid: 'Unused ticket in the ticket report',
  cash: 'Paid in cash at the door',
  voucher: 'Reservation confirmed for this show',
  guest: 'Name on the guest list',
};

const seen = ['Ticket seen on their phone', 'Printed ticket seen', 'Confirmed by the show lead'];

/** What a worker may have seen with their own eyes, offered to a field with this list. */
export const seenProofs = (): Markup =>
  html`<datalist id="door-proofs">${seen.map((proof) => html`<option value="${proof}"></option>`)}</datalist>`;
