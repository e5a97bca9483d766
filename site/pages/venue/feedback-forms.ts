/**
 * Forms about a venue (an experience, a correction, the venue's reply), and the staff's decision about what was sent.
 */
import { path } from '../../kit/answers.ts';
import { drawAfterWrite, sendPress } from '../../kit/forms/after-write.ts';
import { preselected } from '../../kit/forms/decisions.ts';
import { area, checked, input, select, selectField } from '../../kit/forms/form-controls.ts';
import { type Sending, sending } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { askBeforeClosing } from '../../kit/forms/unsaved-dialog.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { dialogFrame, formGrid, submitButton } from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { Told } from '../../records/plain-answers.ts';
import type { ExperienceEdit, Scores, VenueGuideView } from '../../records/venue-records.ts';
import { todayOf } from '../shared/coming-shows.ts';
import { correctableFacts, scoreCategories } from '../shared/venue-facts.ts';

/**
 * Opens the dialogs for an experience, a correction or a venue's reply, and sends them together
 * with the staff's decisions. `press` chooses a dialog by the data attributes of the pressed
 * button, and `hooks` writes the venue, the review and the revision onto the form. On submit,
 * `feedbackForm` hands those attributes and the typed values to the entry in `calls` for that
 * kind, which gives the route and the body. A conflict leads to `renew`, which draws the page
 * again and puts a newer revision on the open form. Withdrawing needs no form: it asks for
 * confirmation and sends at once.
 */
type Kind = 'experience' | 'correction' | 'reply' | 'moderate';

/**
 * A revision of undefined takes the default, so the form for something never saved starts at 0.
 * The review id is left out unless the form answers one.
 */
const hooks = (kind: Kind, venue: string, revision: string | number = 0, review?: string): Markup =>
  html`data-venue-form="${kind}" data-id="${venue}" data-revision="${revision}" ${review && html`data-review="${review}"`}`;

/**
 * No page number is given: the callers need the shows, the rating and the visitor's own entries,
 * not the published texts.
 */
const guideOf = ({ api }: ScreenHelpers, venue: string) => api<VenueGuideView>(path`/venues/${venue}/guide`);

const experienceDialog = ({ venue, shows, experiences: { mine, rating } }: VenueGuideView): Markup => {
  // The first entry counts as the current one; `renew` takes its revision from the same place.
  const [own] = mine;
  // Without a saved rating this parses "{}", so no score is preselected. Text that isn't JSON
  // would throw here, before a dialog opens.
  const scores: Scores = JSON.parse(rating?.values_json || '{}');
  // Only shows that could have been visited are offered: one dated today is kept, one dated
  // tomorrow or without a date is not. Today is worked out for each show separately.
  const visited = shows
    .filter((show) => show.date && show.date <= todayOf(show))
    .map(({ id, title, date }) => ({ value: id, label: `${title} · ${dayLabel(date)}` }));
  // Spreading the string gives the texts "1" to "5", which with the empty choice makes six. The
  // empty value stands for no answer.
  const choices = [{ value: '', label: 'No answer' }, ...[...'12345'].map((value) => ({ value, label: value }))];
  // The show linked to the rating goes before the one linked to the written text, and both may be
  // missing.
  return dialogFrame({
    form: true,
    attributes: hooks('experience', venue.id, own?.revision),
    title: 'Your venue experience',
    line: 'Scores describe your visit. No answer is fine. Written text waits for admin review; use Private safety report for safety or harassment.',
    body: [
      selectField(
        'eventId',
        'Which show / optional',
        [{ value: '', label: 'Not linked to a show' }, ...visited],
        rating?.event_id || own?.eventId,
        { search: true },
      ),
      input('visitDate', 'Date u visited / optional', own?.visitDate, 'date'),
      formGrid(
        scoreCategories.map((category) => select(category, category, choices, scores[category])),
        { short: true },
      ),
      area('text', 'Written personal experience / optional', own?.body, html`maxlength="2500" rows="4"`),
      checked(
        'publicConsent',
        'I’m submitting this text and chosen visit details for public review. My profile name/email will not be displayed with it.',
      ),
    ],
    foot: submitButton('Save experience'),
  });
};

/**
 * A correction is a new message rather than an edit, so it keeps the default revision, and `calls`
 * doesn't send it.
 */
const correctionDialog = (venue: string): Markup =>
  dialogFrame({
    form: true,
    attributes: hooks('correction', venue),
    title: 'Correct a venue fact',
    line: 'Sent privately to staff for review.',
    body: [
      select('field', 'Which fact', Object.entries(correctableFacts), 'address', preselected),
      area('proposal', 'What needs correcting?', '', html`required maxlength="1500"`),
      input('source', 'Source / optional', '', 'text', html`maxlength="300"`),
      input('sourceUrl', 'Source link / optional', '', 'url', html`maxlength="2048"`),
    ],
    foot: submitButton('Send factual correction'),
  });

/**
 * Takes the dataset of the pressed button as it is: `venueReply` is the id of the experience that
 * is answered, `venueId` the venue it belongs to.
 */
const replyDialog = ({ venueId = '', venueReply, revision }: DOMStringMap): Markup =>
  dialogFrame({
    form: true,
    attributes: hooks('reply', venueId, revision, venueReply),
    title: 'Venue response',
    line: 'This reply will be public only after admin approval.',
    body: area('text', 'Proposed public reply', '', html`required maxlength="1500" rows="5"`),
    foot: submitButton('Submit response for review'),
  });

/**
 * Cancelling the question returns before anything is sent. The revision is text in the dataset and
 * is turned into a number for the body.
 */
const withdraw = async (shell: ScreenHelpers, button: HTMLElement): Promise<void> => {
  const { venueWithdraw = '', revision } = button.dataset;
  if (!confirm('Remove your published written experience and its venue response? Your numeric ratings stay saved.'))
    return;
  await sendPress(button, shell, {
    send: () =>
      shell.api(path`/venue-guides/reviews/${venueWithdraw}/withdraw`, 'POST', { revision: Number(revision) }),
    session: true,
    message: 'Written experience withdrawn.',
  });
};

/** Handles a press on one of the guide's buttons. */
export const press = async (shell: ScreenHelpers, button: HTMLElement): Promise<void> => {
  // The order matters. Withdrawing leaves first because it opens no dialog, and whatever is
  // neither a review nor a correction is treated as a reply.
  const { venueReview, venueCorrection, venueWithdraw } = button.dataset;
  if (venueWithdraw) return withdraw(shell, button);
  const markup = venueReview
    ? experienceDialog(await guideOf(shell, venueReview))
    : venueCorrection
      ? correctionDialog(venueCorrection)
      : replyDialog(button.dataset);
  // Loading the guide takes time. Meanwhile the page may have been redrawn without this button, or
  // another dialog opened, and then this one must not appear over it.
  if (!button.isConnected || shell.dialog.open) return;
  shell.modal(markup);
  // Has to follow `modal`, because the form is looked up inside the dialog that was just filled.
  askBeforeClosing(
    shell.dialog,
    shell.dialog.querySelector('[data-venue-form]') as HTMLFormElement,
    'Close this and discard what u typed?',
  );
};

/* ---- Sending ---- */

const calls: Record<Kind, (on: DOMStringMap, data: FormData) => [route: string, body: object]> = {
  experience({ id = '', revision }, data) {
    const values = textsOf(data, ...scoreCategories);
    // An unticked checkbox is absent from the form data, so `has` gives the consent as true or
    // false.
    const edit: ExperienceEdit = {
      ...textsOf(data, 'eventId', 'visitDate', 'text'),
      publicConsent: data.has('publicConsent'),
      values,
      revision: Number(revision),
    };
    // The scores are sent twice, under `values` and as fields named after their categories. They
    // are spread last, so a category with the name of another field would replace it.
    return [path`/venues/${id}/experience`, { ...edit, ...values }];
  },
  correction: ({ id = '' }, data) => [
    path`/venues/${id}/correction`,
    textsOf(data, 'field', 'proposal', 'source', 'sourceUrl'),
  ],
  // Needs two ids: the venue in `id` and the answered experience in `review`.
  reply: ({ id = '', review = '', revision }, data) => [
    path`/venues/${id}/reply/${review}`,
    { ...textsOf(data, 'text'), revision: Number(revision) },
  ],
  // Here `id` is the id of the queue item, not of a venue. `action` is the value of the submit
  // button that was pressed.
  moderate: ({ id = '', revision }, data) => [
    path`/venue-guides/reviews/${id}/moderate`,
    { ...textsOf(data, 'reason', 'action'), revision: Number(revision) },
  ],
};

/** After a conflict the page shows the newest text, and an open dialog gets its revision. */
const renew = async (shell: ScreenHelpers, { dataset }: HTMLFormElement): Promise<void> => {
  // The page is drawn first, because the reply's new revision is read from its button below.
  await shell.render({ again: 'saved' });
  const { venueForm, id = '', review = '' } = dataset;
  // The experience form belongs to no button with a revision, so the guide is fetched again. If
  // the visitor's entry is gone, the revision goes back to 0, as for a first one.
  if (venueForm === 'experience')
    dataset.revision = String((await guideOf(shell, id)).experiences.mine[0]?.revision ?? 0);
  // The id is escaped because it becomes part of a selector. If the page no longer shows that
  // reply button, the form keeps the revision it has.
  const answered = document.querySelector<HTMLElement>(`[data-venue-reply="${CSS.escape(review)}"]`);
  if (answered) dataset.revision = answered.dataset.revision;
};

export const feedbackForm = (shell: ScreenHelpers, kind: Kind): Sending<unknown> =>
  sending({
    inert: kind !== 'moderate',
    // The hash is noted when sending starts and travels with the answer, so `saved` can tell
    // whether the visitor has moved on. `requestId` is added to the body of each kind.
    send(form, data, requestId) {
      const [route, body] = calls[kind](form.dataset, data);
      const { hash } = location;
      return shell.api<Partial<Told>>(route, 'POST', { ...body, requestId }).then((answer) => ({ ...answer, hash }));
    },
    onConflict: (form) => renew(shell, form),
    ...(kind === 'correction' && { listedIn: ['Your private cases', '#/cases'] }),
    // A moderation form stands in the page itself, so the dialog is closed only if the form is
    // inside it. The page is drawn again only at the address the form was sent from; elsewhere the
    // message alone is shown.
    saved({ message = 'Review saved.', hash }, form) {
      if (shell.dialog.contains(form)) shell.dialog.close();
      return hash === location.hash ? drawAfterWrite(shell, { message, session: true }) : shell.toast(message);
    },
  });
