/** One record with its history, and one request to correct it. */

import { path } from '../../kit/answers.ts';
import { preselected } from '../../kit/forms/decisions.ts';
import { hiddenFields, required, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced } from '../../kit/markup.ts';
import { judgedStamp } from '../../kit/parts/meanings.ts';
import {
  cards,
  cluster,
  dotted,
  facts,
  fold,
  formGrid,
  hint,
  linkButton,
  note,
  panel,
  recordList,
  recordRow,
  stamp,
  wide,
} from '../../kit/parts.ts';
import { capitalised } from '../../kit/words.ts';
import type {
  ParticipationCorrection,
  ParticipationPerson,
  ParticipationRecord,
  ParticipationRow,
  Standing,
} from '../../records/participation-records.ts';
import {
  below,
  evidenceTypes,
  frame,
  type Place,
  participationForm,
  personLabel,
  personPicker,
  requiredArea,
  when,
} from './page-parts.ts';

/**
 * Draws a record with its evidence, history and correction requests, and on a page of its own a
 * single correction. A change starts in proposeFold on the record page, appears there as a linked
 * request, and is decided on correctionPage by a reader who may review. The record itself is not
 * edited in place. The forms carry the revision that was drawn, next to an id, in hidden fields.
 * The list page uses badges too, so a status looks the same in both places.
 */
const proposedStatuses = [
  ['accepted', 'Accepted evidence'],
  ['pending', 'Awaiting review'],
  ['reversed', 'Credit reversed'],
  ['rejected', 'Evidence rejected'],
] as const;

/**
 * The blank first entry is no decision. Together with the required attribute on the select, it
 * makes the reviewer choose instead of sending a default.
 */
const decisions = [
  ['', 'Choose a decision'],
  ['approve', 'Approve the proposed change'],
  ['reject', 'Keep the current record'],
] as const;

const statusText = ({ type, status }: Standing): string => `${spaced(type)} / ${spaced(status)}`;

export const badges = ({ status, unread }: ParticipationRow): Markup =>
  html`${unread && html`${stamp('new', 'Updated')} `}${judgedStamp(status)}`;

/**
 * Starts from the record's current type, status and member, so a requester alters just what is
 * wrong; the reason and the evidence start blank. The present holder is put in front if their id
 * is not among the people, which avoids offering anyone twice.
 */
const proposeFold = (record: ParticipationRecord, people: ParticipationPerson[]): Markup => {
  const { id, revision, type, status, person } = record;
  // The member who has the admission stays chosen, even if they can no longer be offered.
  const offered = person && !people.some((one) => one.id === person.id) ? [person, ...people] : people;
  // needs_review is not one of the proposed statuses, so such a record starts at 'pending', while
  // an accepted one starts at 'accepted'. The member picker is left out without canAssign, and the
  // form then sends no personId. The reason may have 1000 characters, the evidence the default
  // 2000.
  const fields = formGrid([
    selectField('type', 'Proposed contribution / attendance type', evidenceTypes, type),
    selectField('status', 'Proposed status', proposedStatuses, status === 'needs_review' ? 'pending' : status, {
      attributes: preselected,
    }),
    record.canAssign &&
      wide(personPicker('personId', 'Member for this admission / explicit transfer only', offered, person?.id)),
    requiredArea('reason', 'Why should this change?', 1000),
    requiredArea('evidence', 'Supporting admission / contribution evidence'),
    hint(
      'Requesting verified entry needs actual admission evidence. A paid ticket, assignment, token or memory is insufficient by itself.',
    ),
  ]);
  // canReview changes the heading alone. A reviewer fills in the same form and also creates a
  // request, which is decided on its own page.
  return fold(
    record.canReview ? 'Propose a correction / approve submitted evidence' : 'Request verified credit or a correction',
    [
      html`<p>Current: ${statusText(record)}. This creates a review request; it does not immediately replace the record.</p>`,
      participationForm('propose', [hiddenFields({ id, revision }), fields], 'Review proposed correction'),
    ],
    { boxed: true },
  );
};

export const recordPage = (place: Place, record: ParticipationRecord, people: ParticipationPerson[]): Markup => {
  const { id, revision, event, person, latestChange: change, corrections, history, orderState, relatedShowId } = record;
  // Dates on this page are given in the show's zone. Without an event it is undefined, and
  // instantLabel is left to its own default. Values shorter than ten characters, such as a year
  // and month, skip the zone and are marked approximate by when().
  const zone = event?.timeZone;
  // A known member comes first, then the note for an anonymous record. With neither, the panel
  // gets no name line.
  const whose = person ? personLabel(person) : record.anonymous && 'No member identity linked';
  // The line with the arrow needs both sides of a change, so an update with just a before or an
  // after shows its reason alone. Drawing the page does not mark an update as viewed; the 'seen'
  // form at the end does that when it is sent.
  return frame(place, { title: capitalised(record.type) }, [
    panel(
      event?.title || record.projectTitle || 'Historical show',
      [
        change &&
          note(
            'info',
            [
              change.reason,
              change.before && change.after && hint(`${statusText(change.before)} → ${statusText(change.after)}`),
            ],
            { title: 'Latest update' },
          ),
        facts([
          ['Evidence', record.sourceLabel],
          ['Show date', when(event?.date, zone)],
          ['Recorded', when(record.recordedAt, zone)],
          ['Admission / activity time', dotted(when(record.observedAt, zone), spaced(record.datePrecision))],
          ['Privacy', 'Private evidence. Existing profile History settings still control verified show history.'],
          ['Recorder', record.recorder],
        ]),
        record.evidence && html`<blockquote>${record.evidence}</blockquote>`,
        orderState && hint(`Order state: ${orderState} · a purchase is not entry.`),
        relatedShowId && html`<p>${linkButton(path`#/event/${relatedShowId}`, 'Open related show')}</p>`,
      ],
      { line: whose, actions: badges(record) },
    ),
    record.canCorrect && proposeFold(record, people),
    corrections.length > 0 &&
      panel(
        'Correction requests',
        recordList(
          corrections.map((one) =>
            recordRow({ title: dotted(spaced(one.status), one.reason), href: below(place, 'review', one.id) }),
          ),
        ),
      ),
    fold(
      'Record history',
      recordList(
        history.map(({ action, at, reason }) =>
          recordRow({ title: dotted(spaced(action), when(at, zone)), line: reason }),
        ),
      ),
      { boxed: true },
    ),
    record.unread && participationForm('seen', hiddenFields({ id, revision }), 'Mark this update viewed'),
  ]);
};

export const correctionPage = (place: Place, correction: ParticipationCorrection): Markup => {
  // This status belongs to the request, not to the record, and result is the reviewer's
  // explanation.
  const { id, revision, status, record, result } = correction;
  // The inner type and status hide the outer status on purpose of the stamps: they describe the
  // record before or after the change, not the request.
  const side = (title: string, { type, status }: Standing) => panel(title, cluster([stamp(type), judgedStamp(status)]));
  // The request's id is sent as requestId here, whereas the forms of the record page send the
  // record's own id as id.
  const fields = [
    hiddenFields({ requestId: id, revision }),
    selectField('decision', 'Review decision', decisions, '', { attributes: required }),
    requiredArea('result', 'Explanation visible to the member'),
    hint(
      'Attendance and contribution eligibility will be recalculated. Sticker ownership stays; ineligible automatic stickers are marked Credit reversed.',
    ),
  ];
  const waiting = note(
    'info',
    'This request requires an authorized staff reviewer. Your original record stays in place until then.',
  );
  // A pending request shows the decision form to a reader with canReview and the waiting note to
  // others. Once decided it shows neither; the explanation then appears as saved if approved, and
  // as plain information otherwise.
  return frame(place, { title: 'Review Participation Correction' }, [
    cards([side('Current', correction.before), side('Proposed', correction.after)], {
      className: 'participation-sides',
    }),
    panel(
      record.event?.title || record.projectTitle || 'Historical show',
      [
        html`<p>${correction.reason}</p><blockquote>${correction.evidence}</blockquote>`,
        result && note(status === 'approved' ? 'saved' : 'info', result),
      ],
      { actions: stamp(status) },
    ),
    status === 'pending' &&
      (correction.canReview ? participationForm('review', fields, 'Confirm reviewed decision', true) : waiting),
    html`<p>${linkButton(below(place, record.id), 'View participation record')}</p>`,
  ]);
};
