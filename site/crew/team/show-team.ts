/** The people with direct access to a show, and the forms that add and remove its editors. */

import { path } from '../../kit/answers.ts';
import { drawAfterWrite, drawLatest } from '../../kit/forms/after-write.ts';
import { options } from '../../kit/forms/choices.ts';
import { preselected } from '../../kit/forms/decisions.ts';
import { checked, input } from '../../kit/forms/form-controls.ts';
import { sending } from '../../kit/forms/form-sender.ts';
import { fill, html, type Markup, nothing } from '../../kit/markup.ts';
import {
  button,
  deskHead,
  fold,
  formFrame,
  formGrid,
  hint,
  panel,
  recordList,
  recordRow,
  submitButton,
  workSpace,
} from '../../kit/parts.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { capitalised, sought } from '../../kit/words.ts';
import type { ShowTeam, ShowTeamChange } from '../../records/desk-records.ts';
import type { WorkPerson } from '../../records/production-store-records.ts';

/**
 * Derived from the function, so a change to what it returns reaches the room without a second
 * declaration.
 */
export type ShowTeamUI = ReturnType<typeof createShowTeam>;

const named = ({ name, username }: WorkPerson): string => `${name} · @${username}`;

const choices = (people: readonly WorkPerson[], chosen = ''): Markup =>
  options(
    people.map((one) => [one.id, named(one)] as const),
    chosen,
  );

/**
 * Both forms use the same field name, which is how one `send` can read the reason from either.
 */
const reason = (label: string): Markup => input('reason', label, '', 'text', html`required maxlength="1000"`);

/**
 * Ties a form to the show and to the revision it was drawn from. Both go back with the change, so
 * they must come from the same answer as the rest of the form.
 */
const drawnFrom = ({ id, revision }: ShowTeam): Markup => html`data-id="${id}" data-revision="${revision}"`;

/**
 * The lead has no form for removal, even when the viewer can manage the team. For the others the
 * prefix is cut from each right, so `show.edit` is listed as "edit". The member's id in `data-key`
 * keeps the removal forms apart.
 */
const memberRow = (team: ShowTeam, member: ShowTeam['members'][number]): Markup =>
  recordRow({
    title: named(member),
    line: member.lead
      ? 'Accountable show lead'
      : capitalised(member.actions.map((right) => right.replace('show.', '')).join(', ')),
    body:
      team.canManage &&
      !member.lead &&
      formFrame({
        attributes: html`data-team-remove="${member.id}" data-key="remove ${member.id}" ${drawnFrom(team)}`,
        body: reason('Why remove direct show access?'),
        actions: [
          button('Remove direct access', { submit: true }),
          hint('Broader authorized roles may still give access.'),
        ],
      }),
  });

/**
 * The search box has no name and is therefore not sent; it narrows the select below it. With
 * nobody left to add, the button is disabled.
 */
const addForm = (team: ShowTeam): Markup =>
  formFrame({
    attributes: html`data-team-add data-key="add" ${drawnFrom(team)}`,
    body: [
      formGrid([
        html`<label>Find promoter<input type="search" data-team-search autocomplete="off"></label>`,
        html`<label>Promoter<select name="userId" required ${preselected}>${choices(team.people)}</select></label>`,
      ]),
      checked('canAssign', 'Also approve task assignment for this show'),
      reason('Reason for access'),
    ],
    actions: submitButton('Add show editor', { disabled: !team.people.length }),
  });

/**
 * A viewer who cannot manage the team sees the members and a hint in place of the form.
 */
const teamMarkup = (team: ShowTeam): Markup =>
  workSpace(
    [
      deskHead({ title: 'Show team', show: team.title }),
      panel(
        nothing,
        [
          hint(
            'Promoters work on the same live Show Sheet and Phases. Different fields merge; competing changes to the same field require review. One show lead stays accountable. Finance and phase approval remain separate.',
          ),
          recordList(team.members.map((member) => memberRow(team, member))),
        ],
        { attributes: html`aria-label="${team.title}"` },
      ),
      team.canManage
        ? fold('Add a promoter', addForm(team), { boxed: true, open: true })
        : hint('An admin can approve additional show editors.'),
    ],
    { width: 'form', attributes: html`data-door-team` },
  );

export const createShowTeam = (shell: Pick<ScreenHelpers, 'api' | 'render' | 'toast'>) => {
  // Everyone who could be added, from the last page that was loaded. `find` searches this list and
  // not the options in the page, which an earlier search may have reduced.
  let people: WorkPerson[] = [];

  const find = ({ value, form }: HTMLInputElement): void => {
    const list = form?.elements.namedItem('userId') as HTMLSelectElement;
    // Name and username are joined, so a search can match either. Both sides go through `sought`,
    // so they are compared in the same form.
    const found = people.filter(({ name, username }) => sought(`${name} ${username}`).includes(sought(value.trim())));
    // After a search that found nobody, the same person is chosen again, and not the first of the list.
    if (list.value) list.dataset.chosen = list.value;
    // The choice was read from the select before this line, because filling it replaces the
    // options and with them the current value.
    fill(list, choices(found, list.dataset.chosen));
  };

  /** A redraw restores the search text. Search again, or the first of all promoters would be selected. */
  const findAgain = (): void => {
    const field = document.querySelector<HTMLInputElement>('[data-team-search]');
    // The field is missing if the viewer may not manage the team or has gone to another page by
    // then.
    if (field) find(field);
  };

  return {
    async teamPage({ params, fresh }: Visit<{ show: string }>): Promise<Markup> {
      const team = await fresh(shell.api<ShowTeam>(path`/workspace/shows/${params.show}/team`));
      // Stored together with the drawing, so that a search works on the same people as the select.
      people = team.people;
      return teamMarkup(team);
    },

    find,

    form: sending({
      // A removal form carries the member's id in `data-team-remove`; that makes it a removal and
      // names the person. The add form lacks the attribute, so the person comes from the select. A
      // removal has no checkbox, so `canAssign` is false there. The revision is text in the page
      // and is sent as a number.
      send: ({ dataset: { id = '', revision, teamRemove } }, data) =>
        shell.api(path`/workspace/shows/${id}/team`, 'POST', {
          action: teamRemove ? 'remove' : 'add',
          userId: teamRemove ?? String(data.get('userId')),
          canAssign: data.has('canAssign'),
          reason: String(data.get('reason')),
          revision: Number(revision),
        } satisfies ShowTeamChange),
      // The search has to wait for the redraw, because the new select starts with the full list of
      // people.
      saved: () => drawAfterWrite(shell).then(findAgain),
      elsewhere: 'Show team updated.',
      // The same order applies after a conflict: first the latest team is drawn, then the search
      // runs on it.
      onConflict: () => drawLatest(shell).then(findAgain),
    }),
  };
};
