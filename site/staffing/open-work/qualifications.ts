/** The verified skills of members, and the form with which staff record a check. */
import { path } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { preselected } from '../../kit/forms/decisions.ts';
import { input, options, reasonField, selectField } from '../../kit/forms/form-controls.ts';
import type { Sending } from '../../kit/forms/form-sender.ts';
import { errorLine, isStillThere, textsOf } from '../../kit/forms/form-values.ts';
import { fill, html, type Markup, spaced } from '../../kit/markup.ts';
import { outsideLink } from '../../kit/outside-link.ts';
import {
  actions,
  button,
  cards,
  dotted,
  fieldGroup,
  fold,
  formFrame,
  hint,
  linkButton,
  panel,
  sectionHead,
  submitButton,
} from '../../kit/parts.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { empty } from '../../kit/small-markup.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { sceneZone } from '../../kit/time/scene-clock.ts';
import type { OpportunityOptions, QualificationList } from '../../records/open-work-records.ts';
import type { WorkPerson } from '../../records/production-store-records.ts';
import type { CrewQualification } from '../../records/shift-records.ts';
import { stateBadge } from '../shared/work-tools.ts';
import {
  fillable,
  guarded,
  scrollToForm,
  searchAfterPause,
  toolPage,
  typeInto,
  working,
  zonedLabel,
  zoneField,
} from './frame.ts';

/**
 * Shows one record. The reason, the evidence and the earlier checks sit in a fold, with times in
 * the record's own zone. The evidence becomes a link if it starts with `https:`, in upper or lower
 * case; other text is shown as it is. The button carries the record's id, by which `update` finds
 * it again.
 */
const recordPanel = ({ id, state, data }: CrewQualification, { skills, canVerify }: QualificationList): Markup => {
  const { skill, validFrom, expires, reason, evidenceLink, verifiedAt, timeZone, history } = data;
  const checks = history.map(
    (check) => html`<li>${check.state} · ${check.reason} · ${zonedLabel(check.at, timeZone)}</li>`,
  );
  return panel(
    skills[skill] ?? spaced(skill),
    [
      hint(
        dotted(
          `Valid from ${dayLabel(validFrom, { empty: 'Not specified' })}`,
          expires ? `expires ${dayLabel(expires)}` : 'No expiry recorded',
        ),
      ),
      fold('Private verification details', [
        html`<p class="work-text">${reason}</p>`,
        evidenceLink &&
          html`<p>${/^https:/i.test(evidenceLink) ? outsideLink(evidenceLink, 'Open private evidence link') : evidenceLink}</p>`,
        hint(`Checked ${zonedLabel(verifiedAt, timeZone)}`),
        html`<ol class="work-history">${checks}</ol>`,
      ]),
      canVerify && button('Update verification', { small: true, attributes: html`data-edit-credential="${id}"` }),
    ],
    { actions: stateBadge(state), level: 3, attributes: html`data-id="${id}"` },
  );
};

/**
 * Makes pairs of id and label for a select, one per id. The checked member comes first in the list
 * and may be among the people as well: the map then keeps the first position and takes the later
 * label.
 */
const choicesOf = (people: readonly WorkPerson[]) => [
  ...new Map(people.map(({ id, name, username }) => [id, `${name} @${username}`])),
];

/** Looking somebody up is not an edit, so these two fields belong to no form. */
const lookingUp = html`form="no-form"`;

/**
 * The search field and the member select stand inside this form on the page but are absent from
 * its form data. `save` therefore reads them with `fieldOf`, and looking somebody up does not
 * alter the content that `fillable` compares.
 */
const checkForm = ({ owner, skills }: QualificationList, people: readonly WorkPerson[]): Markup =>
  formFrame({
    attributes: html`data-qualification-form ${guarded}`,
    body: [
      fieldGroup(
        'Member',
        [
          input(
            'peopleSearch',
            'Find a member',
            '',
            'search',
            html`data-people-search autocomplete="off" ${lookingUp}`,
          ),
          selectField('owner', 'Member', choicesOf([owner, ...people]), owner.id, { attributes: lookingUp }),
          actions(button('View selected member’s records', { attributes: html`data-view-member` }), {
            className: 'beside-fields',
          }),
        ],
        { columns: 3 },
      ),
      fieldGroup(
        'The check',
        [
          selectField('skill', 'Skill', Object.entries(skills), 'volunteer'),
          selectField('status', 'Result', Object.entries({ verified: 'Verified by staff', revoked: 'Revoked' }), '', {
            attributes: preselected,
          }),
          input('validFrom', 'Valid from', '', 'date'),
          input('expires', 'Expires (blank = no expiry recorded)', '', 'date'),
          zoneField('Verification time zone', sceneZone),
          input('evidenceLink', 'Private evidence URL (optional)', '', 'url'),
          reasonField('What did u check, or why is verification revoked? *', 2000),
        ],
        { columns: 3 },
      ),
      hint(
        'Never publish identity documents or training evidence on a profile. This record does not grant app permissions.',
      ),
    ],
    actions: submitButton('Save verification'),
  });

/**
 * Searches the whole tool page, not just around `within`, so that a button on a record's card can
 * reach the fields of the form. It takes the first field of that name. The form must be on the
 * page: without it the result is null, in spite of the cast.
 */
const fieldOf = (within: Element, name: string) =>
  within.closest('[data-crew-tools]')?.querySelector(`[name=${name}]`) as HTMLInputElement;

/**
 * The methods share the list last read and the form content last filled in. `page` has to run
 * before `update` and `save`, as both look records up in that list.
 */
export const createQualifications = (shell: ScreenHelpers) => {
  const { api } = shell;
  let list: QualificationList;
  const { filledIn, mayReplace } = fillable();

  const save: Sending<unknown> = {
    send(form, data) {
      const [owner, peopleSearch] = ['owner', 'peopleSearch'].map((name) => fieldOf(form, name).value);
      // The select can already name another member than the one whose records are shown. The
      // revision below comes from the shown records and would then belong to the wrong person, so
      // nothing is sent.
      if (owner !== list.owner.id)
        throw new Error('View the selected member’s records before verifying a qualification.');
      const typed = textsOf(data, 'skill', 'status', 'validFrom', 'expires', 'timeZone', 'evidenceLink', 'reason');
      // The revision this page knows for the chosen skill: 2 if the list holds "sound" at revision
      // 2, and 0 if the member has no record of that skill yet. It goes by skill, not by the card
      // that was pressed, because the skill can be changed after filling in.
      const revision = list.items.find((item) => item.data.skill === typed.skill)?.revision ?? 0;
      return working(form, () => api('/workspace/qualifications', 'POST', { ...typed, owner, peopleSearch, revision }));
    },
    saved(_, form) {
      // `page` asks for the member named in the address, so the address is set before the redraw
      // to keep the same member in view. If the form has left the page meanwhile, the address
      // stays as it is.
      if (isStillThere(form)) shell.readdress(path`#/work/qualifications?member=${list.owner.id}`);
      return drawAfterWrite(shell, { message: 'Verification saved.' });
    },
    onConflict: 'drawn',
  };

  return {
    async page(visit: Visit) {
      // The member comes from the page's own query, which is passed on unchanged.
      const [read, { people }] = await visit.fresh(
        Promise.all([
          api<QualificationList>(`/workspace/qualifications?${visit.query}`),
          api<OpportunityOptions>('/workspace/opportunities/options'),
        ]),
      );
      // From here on `save` and `update` work with the records that are about to be drawn.
      list = read;
      const none = empty(
        'No staff-verified qualifications',
        'U can still express interest in suitable volunteer opportunities. Required training must be reviewed by authorized staff.',
        actions(linkButton('#/work/opportunities', 'Find an opportunity')),
      );
      return toolPage(
        'qualifications',
        {
          title: 'Qualifications',
          line: 'Staff verification is separate from your interests, public badges and access grants.',
        },
        [
          sectionHead(`${read.owner.name} · ${read.own ? 'Your private records' : 'Staff review'}`),
          read.items.length
            ? cards(
                read.items.map((item) => recordPanel(item, read)),
                { className: 'skill-cards' },
              )
            : none,
          read.canVerify && panel('Record a staff check', checkForm(read, people)),
        ],
      );
    },

    searchPeople: searchAfterPause(
      (text) => api<OpportunityOptions>(path`/workspace/opportunities/options?peopleQ=${text}`),
      ({ people }, form) => {
        const choice = fieldOf(form, 'owner');
        // Removes the message that an earlier failed search put on the same line.
        errorLine(form).textContent = '';
        // The present choice is read before `fill` replaces the options, as arguments are
        // evaluated first. The empty choice at the top names nobody: `viewMember` then moves the
        // focus to the select, and `save` refuses because no owner matches.
        fill(choice, options([['', 'Choose member…'], ...choicesOf(people)], choice.value));
      },
      (message, form) => errorLine(form).replaceChildren(message),
    ),

    // Goes to the chosen member's address, which draws that member's records and so makes them the
    // ones that `save` accepts.
    viewMember(pressed: HTMLElement): void {
      const { value } = fieldOf(pressed, 'owner');
      if (value) shell.go(path`#/work/qualifications?member=${value}`);
      else fieldOf(pressed, 'owner').focus();
    },

    update(pressed: HTMLElement): void {
      const item = list.items.find(({ id }) => id === pressed.dataset.editCredential);
      // The skill field is used here because it belongs to the form. The `form` property of the
      // member select would be null.
      const form = fieldOf(pressed, 'skill').form as HTMLFormElement;
      // An unknown record, or a member who wants to keep the typed text, leaves the form
      // untouched.
      if (!item || !mayReplace(form)) return;
      const { skill, validFrom, expires, timeZone, evidenceLink, reason } = item.data;
      typeInto(form, { skill, status: item.state, validFrom, expires, timeZone, evidenceLink, reason });
      // Has to follow `typeInto`, as it remembers the content just filled in. If the next press is
      // on another record and nothing was edited, the content still matches and no question is
      // asked.
      filledIn(form);
      const choice = fieldOf(form, 'owner');
      // A select that does not offer the assigned value ends up with an empty one, which the next
      // check relies on.
      choice.value = item.owner;
      // A search may have removed the person from the list.
      if (!choice.value) fill(choice, options(choicesOf([list.owner]), item.owner));
      scrollToForm(form);
      // Focusing would normally scroll as well and could cut short the scrolling just started.
      fieldOf(form, 'status').focus({ preventScroll: true });
    },
    save,
  };
};

export type Qualifications = ReturnType<typeof createQualifications>;
