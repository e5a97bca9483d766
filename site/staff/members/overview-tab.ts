/** A member's account at a glance, with the forms to restrict or remove it. */
import { path } from '../../kit/answers.ts';
import { box, input } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { dotted, facts, fold, formGrid, hint, linkButton, note, section, stack } from '../../kit/parts.ts';
import { capitalised } from '../../kit/words.ts';
import type { MemberRecord } from '../../records/member-desk-records.ts';
import { codeWords, readersTime } from '../shared/staff-words.ts';
import { changeForm, formTitle, textArea, workList } from './change-forms.ts';
import { manageTestSignIn } from './test-accounts.ts';

/**
 * The row with the email is left out for viewers without `admin`. The counts are optional in the
 * record, so their rows can come without a value.
 */
const account = ({ identity, admin, counts, restriction }: MemberRecord): Markup =>
  section(
    'Account, badges and work are separate',
    facts([
      ['Account state', capitalised(codeWords(identity.status)), restriction?.reason],
      ['Email confirmation', identity.verified ? 'Confirmed' : 'Not confirmed'],
      admin && ['Account email', identity.email || 'Test account / no mailbox'],
      ['Created', readersTime(identity.created, 'Not recorded')],
      ['Page/show associations', counts?.associations],
      ['Verified show entries', counts?.verifiedAttendance],
    ]),
    { level: 3, line: 'Inspecting this account grants no recognition, editing rights, ownership or staff access.' },
  );

/**
 * Draws one of two forms by the account's status: `restore` for a restricted account, `restrict`
 * for any other. These kinds and the field names `policy`, `memberMessage` and `reviewAt` are what
 * `member-changes.ts` looks up, so renaming one here means renaming it there.
 */
const restriction = (record: MemberRecord): Markup => {
  const isRestricted = record.identity.status === 'restricted';
  // The note about the prior state depends on this being recorded, not on the status, so the two
  // conditions are checked separately.
  const prior = record.restriction;
  return fold(
    isRestricted ? 'Review / lift restriction' : 'Restrict community access',
    [
      hint(
        'Use a reversible restriction for moderation. It does not delete this person or approve an account awaiting admission.',
      ),
      changeForm(isRestricted ? 'restore' : 'restrict', {
        body: [
          formTitle(isRestricted ? 'Restore recorded prior state' : 'Review a restriction'),
          formGrid(
            [
              textArea('policy', 'Policy basis / required'),
              textArea('memberMessage', 'Notice for this member / required'),
              input('reviewAt', 'Review date / optional; no automatic expiry', '', 'datetime-local'),
            ],
            { className: 'member-notes' },
          ),
        ],
        handoff: record,
        submit: 'Preview restriction effects',
      }),
      prior && note('info', `Recorded prior state: ${codeWords(prior.previousStatus)} · ${prior.reason}`),
    ],
    { boxed: true },
  );
};

/**
 * The box for the email is disabled for test accounts. Browsers leave disabled fields out of the
 * form data, so `banEmail` is then sent as false. The change is built from the presence of the
 * field, so its value `on` has no meaning of its own.
 */
const removal = (record: MemberRecord): Markup =>
  fold(
    'Permanent account removal',
    [
      hint(
        'Separate from badges and restriction. Review exact removed/retained data and the named target before executing.',
      ),
      changeForm('delete', {
        body: [
          formTitle('Review permanent removal'),
          box(
            'banEmail',
            'Also block this account’s current email from future signup',
            'on',
            false,
            record.identity.testAccount ? html`disabled` : undefined,
          ),
        ],
        handoff: record,
        submit: 'Review permanent removal',
        danger: true,
      }),
    ],
    { boxed: true, className: 'member-danger' },
  );

/**
 * The flags of the record decide what is drawn. The account facts are drawn for everyone, active
 * work and removal need `admin`, and the restriction needs `canRestrict` by itself. A viewer with
 * `canRestrict` but not `admin` thus sees the facts and the restriction form, plus a removal
 * request if there is one.
 */
export const overviewTab = (record: MemberRecord): Value => {
  // The request is renamed because `removal` is also the function that draws the removal form
  // below. Missing work counts as an empty list, which shows the sentence about no current work.
  const { admin, identity, canRestrict, removal: request, work = [] } = record;
  return [
    account(record),
    request &&
      note('warning', dotted(codeWords(request.status), request.body), {
        title: 'Account-removal request',
        actions: linkButton(path`#/admin/inbox/${request.id}`, 'Review private request'),
      }),
    admin &&
      section(
        'Active work',
        workList(work, 'No current lead, open task or accepted/offered shift found. Completed work is retained.'),
        { level: 3 },
      ),
    stack([
      admin && identity.testAccount && manageTestSignIn(record),
      canRestrict && restriction(record),
      admin && removal(record),
    ]),
  ];
};
