/** The frame of every rehearsal form. It carries its poll and revision, so that a save cannot reach another poll. */
import { sentByButton } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { formFrame, statusLine } from '../../kit/parts.ts';
import type { BandRehearsalPoll } from '../../records/rehearsal-records.ts';

/**
 * The keys are also the list of actions, since RehearsalAction is derived from them. An action
 * added here needs its words, and its key becomes the last part of the request path for an
 * existing poll.
 */
export const savedWords = {
  edit: 'Rehearsal plan saved.',
  reschedule: 'Reschedule request sent.',
  respond: 'Availability saved.',
  send: 'Availability request sent.',
  confirm: 'Rehearsal confirmed.',
  cancel: 'Rehearsal cancelled.',
  close: 'Replies closed.',
  reopen: 'Replies reopened.',
  remind: 'Reminder sent.',
};

export type RehearsalAction = keyof typeof savedWords;

export interface Subject {
  band: string;
  /** Absent for a new plan. */
  poll?: BandRehearsalPoll | undefined;
}

/**
 * The data attributes are the link to the rest of the tab: the request path, the stored drafts and
 * the revisions sent are all read back from them.
 */
export const rehearsalForm = (
  action: RehearsalAction,
  { band, poll }: Subject,
  form: { body?: Value; actions: Value; boxed?: boolean },
): Markup => {
  // A new plan has no revision. A user who has not replied yet has response revision 0.
  const revisions = html`data-revision="${poll?.revision}" data-response-revision="${poll?.mine?.revision ?? 0}"`;
  return formFrame({
    ...form,
    body: html`${form.body}${statusLine()}`,
    attributes: html`${sentByButton} data-rehearsal-form="${action}" data-key="${band} ${poll?.id} ${action}" data-band="${band}" data-poll="${poll?.id}" ${revisions}`,
  });
};
