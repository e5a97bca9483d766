/**
 * The possible actions on a promo item. The page uses this table for its buttons, and the preview server to refuse
 * others.
 */
import { promoChannels } from '../../operations/shared/channels.ts';
import type { PromoItemRights, PromoState } from '../../records/promotion-records.ts';
import { unsent } from './promo-states.ts';

export const itemChannels = [...promoChannels, 'Email', 'SMS', 'Ticket Tailor'];

// biome-ignore format: a list
export const itemPurposes = ['announcement', 'lineup_change', 'reminder', 'cancellation', 'recap', 'interview', 'editorial', 'other'];

/**
 * The states from which the outcome of a handoff can be recorded: sent, scheduled elsewhere or
 * failed.
 */
const cleared: PromoState[] = ['approved', 'scheduled_external'];

/**
 * `right` names the flag a person needs, and `from` lists the states in which the action is
 * possible. "confirmed_published" and "cancelled" are in no `from` list, so items in these states
 * offer no action. A published item can only be verified, not cancelled.
 */
export const promoActions = {
  request_review: { label: 'Request copy review', right: 'record', from: unsent },
  approve: { label: 'Approve exact copy & asset', right: 'review', from: unsent },
  scheduled_external: { label: 'Record external scheduling', right: 'record', from: cleared },
  published: { label: 'Record actual publication', right: 'record', from: cleared },
  failed: { label: 'Record a failed handoff', right: 'record', from: cleared },
  confirmed_published: { label: 'Verify recorded publication', right: 'confirm', from: ['published'] },
  retry: { label: 'Prepare retry', right: 'record', from: ['failed'] },
  cancelled: { label: 'Cancel this planned item', right: 'record', from: [...unsent, 'scheduled_external'] },
} satisfies Record<string, { label: string; right: keyof PromoItemRights; from: PromoState[] }>;

export type PromoIntent = keyof typeof promoActions;

/**
 * Keeps the order of the table, which is therefore the order of the offered actions.
 */
export const promoIntents = Object.keys(promoActions) as PromoIntent[];

/**
 * Both the right and the state must fit. A failed item with only the `record` right offers
 * "request_review", "retry" and "cancelled".
 */
export const offeredIntents = (state: PromoState, rights: PromoItemRights): PromoIntent[] =>
  promoIntents.filter((intent) => {
    const { right, from } = promoActions[intent];
    return rights[right] && (from as PromoState[]).includes(state);
  });

/** The number of brackets that mark missing facts. */
export const placeholdersIn = (copy: string): number =>
  copy.match(/\[(?:confirm|add|choose|supply|set|missing)\b[^\]\r\n]*\]/gi)?.length ?? 0;
