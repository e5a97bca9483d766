/** The editing page of a scene opportunity: the owner's form, or the form with which staff close it. */

import { path } from '../../kit/answers.ts';
import { area, checked, input, options, required } from '../../kit/forms/form-controls.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { chooses } from '../../kit/forms/implied-choice.ts';
import { fill, html } from '../../kit/markup.ts';
import { actionBar, asTyped, emptyLine, formFrame, formGrid, note, panel, shortFields, wide } from '../../kit/parts.ts';
import { liveLine } from '../../kit/sync/live-page.ts';
import { recordedLabel } from '../../kit/time/labels.ts';
import { instantOf, localDateTime } from '../../kit/time/local-date-time.ts';
import { capitalised } from '../../kit/words.ts';
import type { HeldOpportunity, OpportunitySave, SceneOpportunityEdit } from '../../records/scene-listing-records.ts';
import { pacificTime } from '../../staff/shared/staff-words.ts';
import { choiceLists, chosenIn, type Editor, intentButton } from './editor-parts.ts';
import { pageHead } from './page-head.ts';
import { budgetText, itemsOf } from './words.ts';

/**
 * Joins the kind and id into one option value, such as `person|u`. Without an id the result is
 * empty, which is the value of "Choose public contact".
 */
const contactOf = ({ contactKind, contactId }: HeldOpportunity): string => contactId && `${contactKind}|${contactId}`;

/**
 * Compares with the same joined form, so a change to it must be made here, in the listings of the
 * form and in `entryFrom` together.
 */
const contactNamed = ({ contacts }: SceneOpportunityEdit, value: string) =>
  contacts?.find(({ kind, id }) => `${kind}|${id}` === value);

const proposal = (edit: SceneOpportunityEdit, chosen?: FormData) => {
  const { entry, contacts = [] } = edit;
  // The values chosen before a redraw go in here, so that a choice which is no longer offered
  // still has an option to be restored to.
  const { one, many } = choiceLists(chosen);
  // The skills offered are those of the stored contact. If it is no longer listed, those of the
  // first contact stand in, and without any contact the list has only what `options` makes of the
  // stored skill.
  const { roles = [] } = contactNamed(edit, contactOf(entry)) ?? contacts[0] ?? {};
  const listings = contacts.map(({ kind, id, name }) => ({ id: `${kind}|${id}`, name }));
  return formGrid([
    wide(input('title', 'Title', entry.title, 'text', html`maxlength="140" required`)),
    shortFields([
      one('purpose', 'Purpose', edit.purposes, entry.purpose),
      one('sceneId', 'Scene', edit.scenes, entry.sceneId),
    ]),
    wide(input('role', 'Role / resource needed', entry.role, 'text', html`maxlength="140" required`)),
    wide(many('genres', 'Genres', edit.genres, entry.genres)),
    shortFields([
      one('dateState', 'Date', ['undecided', 'known'], entry.dateState),
      input('date', 'Date / if known', entry.date, 'date', chooses('dateState', 'known')),
      one('budgetState', 'Budget', ['undecided', 'unpaid', 'amount'], entry.budgetState),
      input(
        'budgetAmount',
        'Proposed USD amount / if stated',
        entry.budgetAmount,
        'number',
        html`step="0.01" min="0" ${chooses('budgetState', 'amount')}`,
      ),
    ]),
    input('expiresAt', 'Closes at / your device time', localDateTime(entry.expiresAt), 'datetime-local', required),
    area(
      'terms',
      'Duties, expectations, limits and proposed terms',
      entry.terms,
      html`rows="6" maxlength="3000" required`,
    ),
    one(
      'contact',
      'Your opted-in contact listing',
      [['', 'Choose public contact'], ...listings],
      contactOf(entry),
      required,
    ),
    html`<label>Listed contact skill<select name="contactRole" data-skills-of="${contactOf(entry)}">${options(itemsOf(roles), entry.contactRole)}</select></label>`,
  ]);
};

/**
 * `canEdit` and `canPause` are separate permissions. Without the first, a note replaces the
 * proposal's fields, so the form has no listing data to send. The second adds the owner's notice
 * and the closing button. A listing that is still `new` can be neither archived nor paused.
 */
const form = (edit: SceneOpportunityEdit, chosen?: FormData) => {
  const { id, canEdit, canPause } = edit;
  return formFrame({
    body: [
      canEdit
        ? panel('Public proposal', proposal(edit, chosen), { level: 3 })
        : note(
            'info',
            'U may close this reported listing. U cannot rewrite someone else’s proposal or take over their private inquiries.',
          ),
      panel(
        '',
        [
          input(
            'reason',
            canEdit ? 'Change reason / listing history' : 'Private staff reason / not sent to the owner',
            '',
            'text',
            html`required title="Enter a change reason."`,
          ),
          canPause && area('memberNotice', 'Closure notice for the owner / required for staff closure', '', required),
          checked(
            'publicConsent',
            'Publish these exact terms and the chosen public contact credit.',
            false,
            html`required title="Confirm that these exact terms and the contact credit may be public."`,
          ),
        ],
        { level: 3 },
      ),
    ],
    bar: actionBar([
      canEdit && [
        intentButton('save', 'Review private save'),
        intentButton('publish', 'Preview direct publication', 'primary'),
        id !== 'new' && intentButton('archive', 'Preview closing', 'danger'),
      ],
      canPause && id !== 'new' && intentButton('pause', 'Preview staff closure', 'danger'),
    ]),
    attributes: html`data-sr-form="opportunity" data-key="opportunity ${id}" novalidate`,
  });
};

/** Only the listing's own fields: texts by staff must not be sent to its owner. */
const entryFrom = (held: HeldOpportunity, data: FormData): HeldOpportunity => {
  // `person|u` gives the kind `person` and the id `u`. An empty or missing choice gives no parts,
  // so both defaults apply and the stored contact stays.
  const [contactKind = held.contactKind, contactId = held.contactId] =
    chosenIn(data, 'contact')[0]?.match(/[^|]+/g) ?? [];
  // An unchanged closing time is kept as stored: in an hour that the clocks repeat, the field is ambiguous.
  const isUntouched = data.get('expiresAt') === localDateTime(held.expiresAt);
  // The stored entry is spread first, so whatever the form does not set survives. The skill falls
  // back to the stored one if its list sent nothing. Genres have no such fallback: with all boxes
  // unticked an empty list is saved.
  return {
    ...held,
    ...textsOf(
      data,
      'title',
      'purpose',
      'sceneId',
      'role',
      'dateState',
      'date',
      'budgetState',
      'budgetAmount',
      'terms',
    ),
    contactKind,
    contactId,
    contactRole: chosenIn(data, 'contactRole')[0] ?? held.contactRole,
    genres: chosenIn(data, 'genres'),
    expiresAt: isUntouched ? held.expiresAt : instantOf(data, 'expiresAt'),
  };
};

/**
 * In `refusals` each key is a field's name and each pattern a piece of the refusal's wording. The
 * patterns mind upper and lower case, so a reworded refusal may no longer find its field and then
 * stays below the form.
 */
export const opportunityEditor: Editor<SceneOpportunityEdit, OpportunitySave> = {
  refusals: {
    reason: /change reason/,
    memberNotice: /closure notice/,
    title: /title/,
    date: /upcoming date/,
    budgetAmount: /proposed amount/,
    budgetState: /budget/,
    expiresAt: /closing time/,
    contact: /contact listing/,
    contactRole: /skill/,
  },

  page(edit, place, chosen) {
    // A reader with neither permission gets no form, only the head and the history. An owner
    // without contacts sees the warning but keeps the form.
    const { id, entry, canEdit, canPause, contacts, history } = edit;
    const directory = html`<a href="${path`#/directory/edit/person/${place.userId}`}">Open Work & directory</a>`;
    const lines = history.map(
      ({ action, at, reason }) => html`<li>${capitalised(action)} · ${pacificTime(at)} · ${reason}</li>`,
    );
    return html`${pageHead(place, { title: id === 'new' ? 'Create opportunity' : entry.title, line: edit.notice, back: 'Back to your listings' })}
      ${liveLine()}
      ${canEdit && !contacts?.length && note('warning', html`Set up an opted-in work listing that accepts private inquiries first. ${directory}`)}
      ${(canEdit || canPause) && form(edit, chosen)}
      ${panel('Listing history', lines.length ? html`<ul class="scene-links">${lines}</ul>` : emptyLine('No saved changes.'), { level: 3 })}`;
  },

  // The revision is the one that was loaded with the record, not a form field. Whoever may not
  // edit sends the entry back unchanged. `intent` is the value of the pressed button, which a
  // `FormData` holds only if it was built with that button.
  body: ({ revision, entry, canEdit }, data) => ({
    ...textsOf(data, 'intent', 'reason', 'memberNotice'),
    revision,
    publicConsent: data.has('publicConsent'),
    entry: canEdit ? entryFrom(entry, data) : entry,
  }),

  // The contact in the preview comes first. Without it the stored contact is looked up among the
  // listings of this edit, and if that fails too, the line says "Not published".
  review: ({ entry, publicContact }, edit) =>
    html`<p>${budgetText(entry)} · closes ${recordedLabel(entry.expiresAt)}</p>
      ${asTyped(entry.terms)}
      <p>Public contact: ${(publicContact ?? contactNamed(edit, contactOf(entry)))?.name ?? 'Not published'}</p>`,

  /** The skills depend on the chosen contact. */
  changed({ name, value, form }, edit) {
    const skills = form?.elements.namedItem('contactRole');
    // `data-skills-of` remembers whose skills the list holds. A repeated call for the same
    // contact, as after a redraw, therefore leaves the list and its choice alone.
    if (name !== 'contact' || !(skills instanceof HTMLSelectElement) || skills.dataset.skillsOf === value) return;
    // Must be read before the refill, which replaces the options and the choice with them.
    const held = skills.value;
    skills.dataset.skillsOf = value;
    fill(skills, options(itemsOf(contactNamed(edit, value)?.roles), edit.entry.contactRole));
    // A skill that both contacts have stays chosen. It is set only if it is offered, because an
    // unknown value would leave the select with nothing chosen.
    if ([...skills.options].some((option) => option.value === held)) skills.value = held;
  },
};
