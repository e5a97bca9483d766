/** One review, and the page of a report that is not under review yet. */
import { path } from '../../kit/answers.ts';
import { area, checked, input, select } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { httpsAddress, outsideLink } from '../../kit/outside-link.ts';
import {
  actions,
  asTyped,
  button,
  dotted,
  emptyLine,
  facts,
  fold,
  foldList,
  formGrid,
  hint,
  linkButton,
  note,
  panel,
  section,
  sectionHead,
  stack,
  stamp,
  wide,
} from '../../kit/parts.ts';
import { pageBackLink, returnFrom, scopedReturn } from '../../kit/return-links.ts';
import { liveLine } from '../../kit/sync/live-page.ts';
import { capitalised } from '../../kit/words.ts';
import type { ModerationCase, ModerationSource, UnmanagedReport } from '../../records/moderation-records.ts';
import { appealLines, choices, deskForm, priorityMark, shown, when } from './moderation-words.ts';
import { openingForm, openingOf } from './opening-form.ts';

/**
 * A return address is followed only if it lies within moderation; `#/me`, for example, is replaced
 * by the queue.
 */
const wayBack = (hash: string): Markup =>
  html`<div data-way-out>${pageBackLink(scopedReturn(returnFrom(hash), '#/admin/moderation') || '#/admin/moderation', 'Back to moderation')}</div>`;

/** A part of the page, below a thin line. Only the decision has a sheet of its own. */
const part = (title: string, body: Value, line?: string): Markup =>
  section(title, body, { level: 3, line, className: 'tight md-part' });

const picture = (src: string, alt: string): Markup => html`<img class="md-picture" src="${src}" alt="${alt}">`;

/** The thread of a report is open to full admins only. */
const evidence = (source: ModerationSource | null, fullAdmin: boolean): Markup => {
  const title = 'Source report & private evidence';
  // A review opened without a report has no source. This must come before the fields are taken
  // apart below, which would throw on null.
  if (!source) return part(title, emptyLine('Staff opened this review without a report.'));
  // This is the id of the report, not of the review. The addresses of the files and of the source
  // thread are built from it.
  const { id, messages, files, notes, context } = source;
  // With no photo the address is empty, fails the prefix check below and draws nothing. The same
  // check keeps pictures from other sites from being loaded in a reviewer's browser.
  const photo = context?.photo?.src ?? '';
  // Draws just the name and puts the address into an attribute; the file opens in a dialog when
  // the button is clicked.
  const file = (file: ModerationSource['files'][number]) =>
    button(file.name, { small: true, attributes: html`data-md-file="${path`/admin/cases/${id}/files/${file.id}`}"` });
  // Links come from the people who wrote the messages, so anything but an https address stays
  // plain text: `javascript:alert(1)` can be read but not followed. `fullAdmin` controls just the
  // link to the thread; messages, files and notes are drawn for whoever gets this page.
  return part(
    title,
    [
      photo.startsWith('/community/media/') && picture(photo, 'Submitted photo evidence / authorized case review'),
      messages.map(({ side, body, at, links }) =>
        stack(
          [
            asTyped(body),
            hint(dotted(side === 'staff' && 'K.X response', when(at))),
            links?.map(
              (link) => html`<p>${httpsAddress(link) ? outsideLink(link, 'Open submitted evidence link') : link}</p>`,
            ),
          ],
          { gap: 'tight', className: 'md-said' },
        ),
      ),
      foldList(notes.map(({ body }) => fold('Private staff note', asTyped(body)))),
      actions([
        files.map(file),
        fullAdmin && linkButton(path`#/admin/inbox/${id}`, 'Open private source thread', { kind: 'text' }),
      ]),
    ],
    'This section is for authorized reviewers. It is excluded from the affected member’s notice and audit export.',
  );
};

/** The pages of reported items. An achievement has none, and a profile cannot be found by its id. */
const pages: Partial<Record<string, string>> = {
  post: 'post',
  photo: 'photo',
  event: 'event',
  artist: 'band',
  venue: 'venue',
  editorial: 'editorial',
  gallery: 'gallery',
};

/**
 * An artist with id `x1` links to `#/band/x1`, as pages and reported types differ in name. A type
 * without an entry, such as a profile, gives the same words without a link.
 */
const reportedItem = ({ targetType, targetId }: UnmanagedReport['report']): Value => {
  const words = dotted(targetType, targetId);
  const page = pages[targetType];
  return page ? html`<a href="${path`#/${page}/${targetId}`}">${words}</a>` : words;
};

/**
 * Has no assessment or decision forms, since there is no case yet to act on. It shows the evidence
 * and then the form to open a review, which `openingOf` fills with the report's id and, where the
 * type fits, its target.
 */
export const reportPage = (report: UnmanagedReport, hash: string, fullAdmin: boolean): Markup => {
  const head = sectionHead('Identify the reported item', {
    line: reportedItem(report.report),
    className: 'record-head',
  });
  return html`${stack([wayBack(hash), head], { gap: 'tight' })}
    ${evidence(report.source, fullAdmin)}
    ${openingForm(openingOf(report))}`;
};

/**
 * Several forms on the review page use this, so the name `reason` occurs more than once there.
 * Look the field up within its form, not on the whole page.
 */
const reason = (label = 'Private review / handoff reason'): Markup =>
  area('reason', `${label} / required`, '', html`required rows="1"`);

/**
 * Used for the handoff and assessment forms, so that on a review page the decision has the only
 * primary button.
 */
const quiet = { isMain: false, inLine: true };

/**
 * A past reviewer may be absent from the current list. Fixed words then take the place of the
 * name, so a bare id is not shown.
 */
const nameOf = ({ reviewers }: ModerationCase, staff: string): string =>
  reviewers.find(({ id }) => id === staff)?.name ?? 'Recorded reviewer';

/**
 * Both forms offer the same people and name their field `owner`; the form kind tells a plain
 * handoff from a declared conflict. The first starts at the current reviewer. The second is given
 * no start value, so staff pick the new reviewer on purpose.
 */
const handoff = ({ reviewers, owner, escalation }: ModerationCase): Markup => {
  const people = [
    ['', 'Unassigned / needs independent reviewer'] as const,
    ...reviewers.map(({ id, name }) => [id, name] as const),
  ];
  return part('Reviewer & handoff', [
    deskForm('transfer', [select('owner', 'Assigned reviewer', people, owner), reason()], 'Preview handoff', quiet),
    deskForm(
      'conflict',
      [select('owner', 'Transfer to another reviewer', people), reason('Explain your conflict privately')],
      'Declare conflict & preview transfer',
      quiet,
    ),
    hint(escalation),
  ]);
};

/**
 * Accounts and posts are described from the recorded snapshot. For media just the caption comes
 * from there, while the picture is loaded by the target's id.
 */
const snapshotOf = ({ targetType, targetId, snapshot }: ModerationCase['moderation']): Value => {
  const { data, caption, status } = snapshot.value;
  if (targetType === 'account') return html`<p>${snapshot.label} · recorded state: ${shown(status)}</p>`;
  // `||` also passes over empty strings: with an empty body and the text "Hi", "Hi" is shown. A
  // snapshot without any of the three gives the fixed words.
  if (targetType === 'post')
    return stack(asTyped(data?.body || data?.text || data?.caption || 'No written post body'), {
      className: 'md-said',
    });
  return [
    picture(path`/community/media/${targetId}`, 'Reported image / authorized review only'),
    asTyped(caption || 'No caption'),
  ];
};

const assessment = ({ fullAdmin, moderation }: ModerationCase): Markup => {
  // Once a dispute is recorded, the box is checked and locked, so it cannot be withdrawn here.
  // Browsers leave disabled fields out of form data, so its absence there does not mean that there
  // is no dispute.
  const dispute = html`<label class="checkbox-line"><input type="checkbox" name="operatorDispute" ${moderation.operatorDispute && html`checked disabled`}>Operator dispute / independent platform-admin review outside this scene</label>`;
  // The field labelled "Priority" is named `urgency` and starts from the moderation record, not
  // from the case's own `priority` in the summary. The dispute box is there for full admins only,
  // so code that reads this form must cope without it.
  const fields = formGrid(
    [
      select('severity', 'Severity', choices('unassessed low moderate high critical'), moderation.severity),
      select('urgency', 'Priority', choices('routine high urgent'), moderation.urgency),
      input('reviewAt', 'Next review / optional', '', 'datetime-local'),
      fullAdmin && wide(dispute),
    ],
    { columns: 3 },
  );
  return part('Assessment', deskForm('triage', [fields, reason()], 'Preview assessment', quiet));
};

/**
 * The keys here and in `ofItems` are the codes sent as the decision; the texts are just what the
 * reviewer reads.
 */
const ofAccounts = { restrict: 'Restrict community access', restore_account: 'Restore recorded admission state' };
const ofItems = { hide: 'Hide this item', restore: 'Remove moderation visibility block' };

const decision = ({ canDecide, moderation }: ModerationCase): Markup => {
  // Only a pending appeal counts. Once it is settled, the page returns to the ordinary heading,
  // form kind and wording.
  const onAppeal = moderation.appeal?.state === 'pending';
  // The empty entry comes first so that no action is chosen in advance. For an image with a
  // pending appeal, the choices after it are keeping the current state, hiding the item and
  // removing the block.
  const offered = {
    '': 'Choose an action',
    no_action: onAppeal ? 'Keep current state / no further change' : 'Record no further change',
    ...(moderation.targetType === 'account' ? ofAccounts : ofItems),
  };
  // `message` is written for the affected member, while `reason` is the private one. The history
  // shows both to staff, so keep them as separate fields.
  const fields = formGrid([
    select('decision', 'Action / choose deliberately', Object.entries(offered)),
    input('policy', 'Policy basis / required', '', 'text', html`required`),
    area('message', 'Notice for the affected member / required', '', html`required rows="2"`),
    input('reviewAt', 'Review date / optional', '', 'datetime-local'),
    reason(),
    wide(checked('handoffAcknowledged', 'I reviewed affected work and will arrange any necessary handoff.')),
    area('handoffNote', 'Work handoff plan / if needed', '', html`rows="1"`),
  ]);
  // Whether the form appears depends on `canDecide` from the answer and is not worked out here.
  // Without it, an explanation takes the form's place and there is nothing to send.
  return panel(
    onAppeal ? 'Independent appeal decision' : 'Decision',
    canDecide
      ? deskForm(onAppeal ? 'appeal_decision' : 'decision', fields, 'Preview exact decision')
      : emptyLine(
          'Assign this case to yourself if eligible. Appeals require a different reviewer; no eligible reviewer means it stays pending.',
        ),
    { level: 3, className: 'md-decision' },
  );
};

const outcome = (review: ModerationCase): Markup[] => {
  const { notices, appeal, decisions } = review.moderation;
  // The last entry is taken as the current notice, so the list must run from oldest to newest.
  const notice = notices.at(-1);
  // The three parts are drawn even when empty, each with words that say why. In the history, a
  // decision without a private reason gets a fixed text, and its reviewer is named through
  // `nameOf`.
  return [
    part(
      'Affected member notice',
      notice
        ? [
            html`<p><b class="md-title">${shown(notice.action)}</b> <span class="hint">· ${when(notice.at)}</span></p>`,
            hint(notice.policy),
            asTyped(notice.message),
            hint(`Next review: ${when(notice.reviewAt)}`),
          ]
        : emptyLine(
            'No decision has been sent. Reporter messages and private evidence are never included automatically.',
          ),
    ),
    part(
      'Appeal',
      appeal
        ? appealLines(appeal, 'Waiting for an independent reviewer.')
        : emptyLine('The affected member can appeal from their private decision notice, including while restricted.'),
    ),
    part(
      'Decision history',
      foldList(
        decisions.map(({ action, at, policy, message, reason, actor }) =>
          fold(
            `${capitalised(shown(action))} · ${when(at)}`,
            stack(
              [
                hint(policy),
                asTyped(message),
                asTyped(`Private reason: ${reason || 'Recorded in original member review'}`),
                hint(`Reviewer: ${nameOf(review, actor)}`),
              ],
              { gap: 'tight' },
            ),
          ),
        ),
        { empty: 'No action recorded.' },
      ),
    ),
  ];
};

/**
 * Puts the parts in working order: who has the case, the evidence beside the snapshot, the
 * assessment, the decision and then its outcome. It only draws; the forms are told apart by the
 * kind that each passes to `deskForm`.
 */
export const reviewMarkup = (review: ModerationCase, hash: string): Markup => {
  const { state, priority, owner, conflicts, source, moderation } = review;
  // The time received is the first one present: that of the case, then that of the report, then
  // the creation of the review. A case with no time of its own thus shows when the report came in,
  // not when staff opened the review.
  const summary = facts(
    [
      ['Status', stamp(state, shown(state))],
      ['Priority', priorityMark(priority)],
      ['Severity', capitalised(moderation.severity ?? '')],
      ['Received', when(review.received ?? source?.created ?? review.created)],
      ['Current reviewer', owner ? nameOf(review, owner) : 'Unassigned'],
    ],
    { className: 'md-summary' },
  );
  const head = sectionHead(
    html`<span class="md-kind">${moderation.targetType} review</span> ${moderation.snapshot.label}`,
    { className: 'record-head' },
  );
  // The live line is where a notice about a changed case appears while someone is typing. The
  // conflict warning is text only: it does not remove the decision form, which hangs on
  // `canDecide`.
  return html`${stack([wayBack(hash), head, summary], { gap: 'tight' })}
    ${liveLine(html`data-md-live`)}
    ${conflicts.length > 0 && note('warning', `Conflict: ${conflicts.join(', ')}. Transfer this case. U cannot decide it.`)}
    ${handoff(review)}
    <div class="md-pair">${evidence(source, review.fullAdmin)}${part('Content snapshot / private review', snapshotOf(moderation))}</div>
    ${assessment(review)}
    ${decision(review)}
    <div class="md-pair">${outcome(review)}</div>`;
};
