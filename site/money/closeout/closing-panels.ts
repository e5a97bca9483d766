/** The final records of a closeout: contributions, coaching, the recap, the archive and the public history. */
import { path } from '../../kit/answers.ts';
import { hiddenField, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { button, cards, cluster, emptyLine, hint, note, panel } from '../../kit/parts.ts';
import type { CloseoutReview, ContributionCandidate } from '../../records/closeout-records.ts';
import { form, link, reviewReason, textField } from './closeout-parts.ts';
import { neededTick, statisticsIn, tickBox } from './group-panel.ts';

/**
 * The rights in the view decide what is built. Editors get credits, recap and close; coaches get
 * coaching; both share one set of cards. The public history stands after the cards and depends on
 * the publish right alone. A right that is absent leaves a false in the list instead of a panel,
 * and without edit and coach the cards wrapper itself is dropped.
 */
export const closingPanels = (view: CloseoutReview): Value => {
  const { edit, coach, publish } = view.rights;
  const panels = [edit && credits(view), coach && coaching(view), edit && [recap(view), close(view)]];
  return [(edit || coach) && cards(panels), publish && history(view)];
};

/**
 * Sends along the revision this page was drawn from, so a form speaks about the state its reader
 * saw. The forms for credits, recap, closing, publishing and withdrawing use it; coaching does
 * not, because it starts a new record.
 */
const revisionOf = ({ revision }: CloseoutReview): Markup => hiddenField('revision', revision);
const needed = { required: true, rows: 3 };

/**
 * Turns the candidates into a form in which just the open ones can be chosen. A status of pending
 * or unreviewed gives a tick box; any other status gives a muted line with that status, so a
 * settled contribution cannot be sent again from here. The boxes share the name "keys", which the
 * credits handler of the show page collects with getAll.
 */
const credits = (view: CloseoutReview): Markup => {
  const { candidates, people } = view.source;
  const row = ({ key, personId, type, label, status }: ContributionCandidate): Markup => {
    // The person may be absent from the people of the source, so both kinds of row bring their own
    // fallback text.
    const name = people.find(({ id }) => id === personId)?.name;
    return status === 'pending' || status === 'unreviewed'
      ? tickBox('keys', `${name ?? 'Unavailable person'} / ${spaced(type)} / ${label}`, key)
      : html`<p class="muted">${name ?? 'Former person'} / ${spaced(type)} / ${spaced(status)}</p>`;
  };
  const fields = [
    revisionOf(view),
    candidates.length
      ? html`<div>${candidates.map(row)}</div>`
      : emptyLine('No contributions are recorded for this show.'),
    textField('evidence', 'Actual contribution verification', '', { required: true }),
    reviewReason,
  ];
  return panel('Verify actual contributions', [
    hint(
      'Choose only work u checked. Being on a bill, arriving, or buying a ticket is not proof of this contribution.',
    ),
    form('credits', fields, 'Preview selected contributions', { quiet: true }),
  ]);
};

/**
 * The required select opens on an option with an empty value, so the browser holds the form back
 * until a person is chosen.
 */
const coaching = ({ source }: CloseoutReview): Markup => {
  const people = source.people.map(({ id, name }): [string, string] => [id, name]);
  const fields = [
    hiddenField('revision', 0),
    selectField('personId', 'Person actually linked to this show', [['', 'Choose a person'], ...people], '', {
      attributes: html`required`,
    }),
    textField('body', 'Factual private coaching', '', needed),
    reviewReason,
  ];
  return panel('Private coaching', [
    hint('Visible to the person, assigned Show Lead and admins.'),
    form('coaching_new', fields, 'Save private coaching', { quiet: true }),
  ]);
};

/**
 * The generate button sits outside the form and is found through its data-co-generate attribute
 * when the page is mounted. Its draft merely fills the text area; the form still has to be
 * submitted to save it.
 */
const recap = (view: CloseoutReview): Markup => {
  const fields = [
    revisionOf(view),
    textField('recap', 'Draft recap / not a post', view.recap, { rows: 4 }),
    reviewReason,
  ];
  return panel('Private recap draft', [
    cluster(button('Draft from actual show facts', { small: true, attributes: html`data-co-generate` })),
    form('recap', fields, 'Save private recap', { quiet: true }),
  ]);
};

/**
 * One form serves both directions. The same status test in the form handlers picks "reopen" or
 * "close", so the button text and the action sent must keep following the same condition. The
 * summary is required for archiving but not for reopening.
 */
const close = (view: CloseoutReview): Markup => {
  const isClosed = view.status === 'closed';
  const summary = textField('summary', 'Private factual closeout summary', view.summary, {
    required: !isClosed,
    rows: 4,
  });
  return panel('Archive administration', [
    hint(
      'Review all five groups and assign every outstanding item first. Work and financial records stay active after archive.',
    ),
    form(
      'close',
      [revisionOf(view), summary, reviewReason],
      isClosed ? 'Preview reopening' : 'Preview administrative archive',
      {
        quiet: isClosed,
      },
    ),
  ]);
};

const history = (view: CloseoutReview): Markup => {
  const { publication, source } = view;
  const { publicId } = source.event;
  // A withdrawn publication still exists as a record, so a check for null alone would keep
  // offering withdrawal and the public link.
  const isLive = publication !== null && !publication.withdrawn;
  // A statistic without a value cannot be ticked, and a disabled box is not submitted. Zero is a
  // real value here: 0 is shown as "0" and stays selectable, while null reads "Unknown".
  const statistics = statisticsIn(view).map(({ key, label, value }) =>
    tickBox('statistics', `${label} / ${value ?? 'Unknown'}`, key, value === null && html`disabled`),
  );
  // The private recap is offered as a starting text, but the public summary starts empty and is
  // required, so it has to be written for this purpose.
  const fields = [
    revisionOf(view),
    textField('publicSummary', 'Public factual summary', '', needed),
    textField('recap', 'Approved recap / optional', view.recap, { rows: 4 }),
    html`<div>${statistics}</div>`,
    neededTick(
      'creditConsent',
      'I checked creator credit/usage and these selected public facts.',
      'Confirm that u checked creator credit and these public facts.',
    ),
    reviewReason,
  ];
  return panel('Approve community history', [
    hint('This is a separate publication action. Internal notes, pay, incidents and attendee lists stay private.'),
    form('publish', fields, 'Preview public archive'),
    isLive && form('withdraw', [revisionOf(view), reviewReason], 'Preview withdrawal', { quiet: true }),
    isLive && publicId && cluster(link(path`#/archive/${publicId}`, 'Read approved archive')),
    !publicId && note('warning', 'Publish the show before sharing its recap.'),
  ]);
};
