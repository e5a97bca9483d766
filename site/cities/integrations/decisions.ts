/** The request of each decision form, for the record at the form's index in the view. */
import { textsOf } from '../../kit/forms/form-values.ts';
import type { IntegrationHealthView } from '../../records/integration-records.ts';

type Request = [route: string, body: object];

const reviews = '/admin/ticket-show-review';

/**
 * The key is the form's `data-integration-form`. A builder returns undefined when no record stands
 * at the index, and `decisionOf` turns that into an error.
 */
const kinds: Record<string, (view: IntegrationHealthView, index: number, data: FormData) => Request | undefined> = {
  'ticket-identity'({ identityConflicts = [] }, index, data) {
    // The empty object keeps destructuring from throwing when the index is past the end; `id` is
    // then undefined and is tested below.
    const { id, version } = identityConflicts[index] ?? {};
    const decision = {
      choice: 'resolve_duplicate',
      ...textsOf(data, 'target', 'reason'),
      confirm: data.has('confirm'),
    };
    return id === undefined ? undefined : [reviews, { id, version, ...decision }];
  },
  'ticket-show'({ proposals }, index, data) {
    const proposal = proposals[index];
    if (!proposal) return undefined;
    const { choice, target, reason } = textsOf(data, 'choice', 'target', 'reason');
    // Keeps only the ticked show fields and cuts the six characters of 'field.', so 'field.venue'
    // is sent as 'venue'.
    const chosen = [...data].flatMap(([name, value]) => (name.startsWith('field.') ? [[name.slice(6), value]] : []));
    const { id, version, matches } = proposal;
    const decision = { id, version, choice, fields: Object.fromEntries(chosen), confirm: data.has('confirm') };
    // Keeping the shows separate needs neither target nor reason, so this must come before the
    // reason check.
    if (choice === 'separate') return [reviews, decision];
    if (!reason.trim()) throw new Error('Record why you chose these changes.');
    const previousProviderId = matches.find((match) => match.id === target)?.providerId;
    return [reviews, { ...decision, target, reason, previousProviderId }];
  },
  conflict: ({ conflicts }, index, data) =>
    conflicts[index] && ['/admin/source-conflict', { ...conflicts[index], ...textsOf(data, 'choice', 'reason') }],
};

/**
 * A missing index becomes NaN, which finds no record, so it ends in the same error as an unknown
 * kind or a view that isn't loaded.
 */
export const decisionOf = (view: IntegrationHealthView | undefined, form: HTMLFormElement, data: FormData): Request => {
  const { integrationForm = '', index } = form.dataset;
  const request = view && kinds[integrationForm]?.(view, Number(index), data);
  if (!request) throw new Error('This review is no longer pending.');
  return request;
};
