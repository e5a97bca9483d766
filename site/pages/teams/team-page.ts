/** The team of a page: its members and their rights, invitations, ownership and the record of changes. */
import { consent, input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { pager } from '../../kit/parts/pager.ts';
import {
  button,
  deskHead,
  dotted,
  filterBar,
  fold,
  foldList,
  formFrame,
  hint,
  linkButton,
  note,
  panel,
  recordList,
  recordRow,
  section,
  stamp,
  submitButton,
} from '../../kit/parts.ts';
import { queryOf, returnFrom, scopedReturn } from '../../kit/return-links.ts';
import { avatar, dateTime } from '../../kit/small-markup.ts';
import type { PageTeam, TeamChange, TeamMember } from '../../records/page-team-records.ts';
import { positionFields } from '../shared/community-positions.ts';
import { actionLabels, pageOfferDays } from '../shared/page-vocabulary.ts';
import { actionBoxes, frame, identityCard, invitationRows, limit, reasonArea, requestAddress } from './team-parts.ts';

/**
 * The page actions that both the invitation and the member forms offer. 'organization.manage' is
 * not among them; `manageFold` adds it only when the viewer has `canArchive`.
 */
const shared = ['organization.edit', 'organization.publish'];
/**
 * Affects only the colour of the submit button. The confirmation box is separate, so a new drastic
 * operation needs both its name here and `confirmation` among its fields.
 */
const drastic = ['remove', 'leave', 'archive'];

/**
 * The team sender looks for a field named `confirm` and refuses the form when it is unticked, so
 * the name must match. Being optional here leaves that check, with its own message, to the sender.
 */
const confirmation = (words: string): Markup => consent('confirm', words, { value: 'yes', optional: true });

/** Attributes with a form's page, the member concerned and the revision that it was drawn from. */
const marks = ({ page: { kind, id }, revision }: PageTeam, name: string, user?: string): Markup =>
  html`data-key="${name} ${kind} ${id} ${user}" data-kind="${kind}" data-id="${id}" data-revision="${revision}"${user && html` data-user="${user}"`}`;

/**
 * Builds the form for one team operation. The operation's name becomes the `action` that the
 * sender posts, part of the form's key and the choice of button colour. `user` is given only when
 * the operation concerns one member; invitations, transfers and archiving leave it out. The reason
 * box is added to each of these forms, so callers pass only the fields of their own.
 */
const teamForm = (team: PageTeam, operation: string, fields: Value, label: string, user?: string): Markup =>
  formFrame({
    body: [fields, reasonArea],
    actions: submitButton(label, { kind: drastic.includes(operation) ? 'danger' : 'primary' }),
    attributes: html`data-page-team data-page-operation="${operation}" ${marks(team, operation, user)}`,
  });

/* ---- Members ---- */

const positionsFold = (team: PageTeam, { id, positions }: TeamMember): Markup =>
  fold(
    'Edit band positions',
    formFrame({
      body: positionFields(positions),
      actions: submitButton('Save positions & notify'),
      attributes: html`data-page-positions ${marks(team, 'positions', id)}`,
    }),
  );

/**
 * The access form sends the complete list of ticked boxes, not what changed. A member who holds
 * 'organization.edit' starts with that box ticked; ticking 'organization.publish' as well sends
 * both. Removal is a form of its own, so saving the boxes can't remove anyone, and it appears only
 * where the server sets `canRemove`.
 */
const manageFold = (team: PageTeam, { id, name, actions: held, canRemove }: TeamMember): Markup =>
  fold(`Manage ${name}`, [
    teamForm(
      team,
      'access',
      actionBoxes(team.canArchive ? [...shared, 'organization.manage'] : shared, held),
      'Save reviewed page actions',
      id,
    ),
    canRemove &&
      teamForm(
        team,
        'remove',
        confirmation('Remove membership and protected page access now. Prior shared work stays.'),
        'Remove member',
        id,
      ),
  ]);

/**
 * Drawn only in the viewer's own row, so the member's id is also the viewer's. Visibility and
 * leaving are two forms with their own reason and button, which keeps a change of visibility apart
 * from ending the membership.
 */
const ownFold = (team: PageTeam, { id, publicAssociation }: TeamMember): Markup => {
  // Option values are text, so the boolean is turned into 'true' or 'false' to match one of them.
  // The sender compares the chosen text with 'true' to get a boolean again.
  const visible = selectField(
    'visible',
    'Show on public profiles?',
    Object.entries({ true: 'Yes', false: 'No' }),
    String(publicAssociation),
  );
  return fold('Your public association & membership', [
    teamForm(team, 'visibility', visible, 'Save public association', id),
    teamForm(
      team,
      'leave',
      confirmation('Leave this page and end my protected page access. Past shared work stays.'),
      'Leave page',
      id,
    ),
  ]);
};

/**
 * The three folds depend on different things: `canEditPositions` belongs to the member,
 * `canManage` to the team, and the last compares the member with the viewer. A manager therefore
 * sees both the manage fold and the personal fold in their own row.
 */
const memberRow = (team: PageTeam, member: TeamMember, me: string): Markup => {
  const { id, name, username, role, positions, publicAssociation } = member;
  // `||` is used so that an empty label text, as for a member without page actions, also becomes
  // 'Membership only'.
  const statusText = dotted(
    actionLabels(member.actions) || 'Membership only',
    publicAssociation ? 'Public association' : 'Association hidden publicly',
    `Scope: ${team.page.name}`,
  );
  // The stamp's style and its words come from different places: an id in `team.owners` gets the
  // 'active' style, while the text is the member's role.
  return recordRow({
    lead: avatar({ display_name: name }),
    title: html`${name} <span class="muted small">@${username}</span>`,
    line: html`${positions.join(' / ') || 'No positions listed'}<br>${statusText}`,
    stamp: stamp(team.owners.includes(id) ? 'active' : 'member', role),
    body: foldList(
      [
        member.canEditPositions && positionsFold(team, member),
        team.canManage && manageFold(team, member),
        id === me && ownFold(team, member),
      ],
      { className: 'line-folds quiet' },
    ),
    className: 'pg-member',
    attributes: html`data-id="${id}"`,
  });
};

/**
 * No filtering happens here. Submitting the search puts `q` into the address, the team screen
 * passes that query to the server, and the answer holds the matching members for one page. The box
 * is filled again from the address, so it shows the search that produced the list.
 */
const members = (team: PageTeam, hash: string, me: string): Markup =>
  section('Members & page actions', [
    filterBar({
      search: input('q', 'Search members, positions or page actions', queryOf(hash).get('q'), 'search', limit(120)),
      filters: button('Search team', { submit: true }),
      attributes: html`data-page-team-search data-key="${hash}"`,
    }),
    recordList(
      team.members.map((member) => memberRow(team, member, me)),
      { empty: 'No members match.' },
    ),
    pager({
      hash,
      page: team.memberPage,
      more: team.hasMoreMembers,
      previous: 'Previous members',
      next: 'More members',
    }),
  ]);

/**
 * The person is named by username, not by id, so it reaches the server among the form's ordinary
 * fields. `teamPage` draws this only for a manager of an active page.
 */
const invite = (team: PageTeam): Markup =>
  panel(
    'Invite a person',
    teamForm(
      team,
      'invite',
      [
        input(
          'username',
          'Intended username',
          '',
          'text',
          html`${limit(100, true)} placeholder="@username" autocomplete="off" autocapitalize="none"`,
        ),
        actionBoxes(shared),
      ],
      'Send reviewed invitation',
    ),
    {
      line: `Use their exact username. New membership needs admin review; the intended account must then accept. Offers expire after ${pageOfferDays} days by default.`,
    },
  );

/* ---- Ownership ---- */

const transferFold = (team: PageTeam): Markup => {
  // `team.members` holds one page of a possibly filtered list, so an owner may be missing from it.
  // Such an owner stays in the choice with the right id as the value and a general label in place
  // of the name. After a search for 'ann', for example, an owner called Bob would be shown that
  // way.
  const owners = team.owners.map(
    (id) => [id, team.members.find((member) => member.id === id)?.name ?? 'Current confirmed owner'] as const,
  );
  // Only a viewer with `canArchive` chooses whose ownership is passed on. For others the field is
  // left out, and the form sends no `fromOwner`.
  const fields = [
    team.canArchive && selectField('fromOwner', 'Current owner', owners),
    input(
      'username',
      'Recipient / approved member username',
      '',
      'text',
      html`required autocomplete="off" autocapitalize="none"`,
    ),
    confirmation(
      'Offer ownership to this account. Ownership changes only after they accept; separate access is retained.',
    ),
  ];
  return fold('Transfer ownership', teamForm(team, 'transfer', fields, 'Send ownership offer'), { boxed: true });
};

/**
 * The caller has already checked `canArchive`. Only the status 'active' offers archiving; a page
 * with another status gets the restore form, which needs the tick but no typed name.
 */
const archiveFold = (team: PageTeam): Markup => {
  const reviewed = confirmation('I reviewed this page. Shared show, media and membership history will be kept.');
  // `confirmation` is a different field from the `confirm` box: it carries the typed page name to
  // the server along with the other fields.
  const name = input('confirmation', 'Type the exact page name', '', 'text', html`required autocomplete="off"`);
  return team.page.status === 'active'
    ? fold('Delete page / archive & preserve history', teamForm(team, 'archive', [name, reviewed], 'Archive page'), {
        boxed: true,
      })
    : fold('Restore archived page', teamForm(team, 'restore', reviewed, 'Restore page'), { boxed: true });
};

/**
 * A transfer needs the right to make one, at least one recorded owner and an active page. With no
 * owner on record there is nobody to transfer from, and the recovery request, which is offered in
 * each case, is the way forward. A viewer who can't archive gets a link that opens a deletion
 * request in place of the archive form.
 */
const ownership = (team: PageTeam): Markup => {
  const { page, owners, canTransfer, canArchive } = team;
  return section(
    'Ownership, leaving & archival',
    [
      linkButton(requestAddress(page, 'recovery'), 'Request ownership recovery review'),
      canTransfer && owners.length > 0 && page.status === 'active' && transferFold(team),
      canArchive ? archiveFold(team) : linkButton(requestAddress(page, 'deletion'), 'Request archival'),
    ],
    {
      line: 'Ownership transfer is separate from member removal. The last owner must complete a transfer before leaving an active page.',
    },
  );
};

/**
 * Drops the common prefix to keep the title short: 'page-team.invite' is shown as 'invite'. The
 * pattern is tied to the start, so a name without the prefix stays as it is.
 */
const changeRow = ({ actorName, action, created, reason }: TeamChange): Markup =>
  recordRow({ title: dotted(actorName, action.replace(/^page-team\./, '')), due: dateTime(created), line: reason });

/**
 * `me` is the viewer's user id and decides which row gets the personal fold. `hash` supplies the
 * search text, the pager's address and the way back.
 */
export const teamPage = (team: PageTeam, hash: string, me: string): Markup => {
  const { page, legacyRightsNotice, unowned, invitations, canManage, history } = team;
  // The return address that the hub put into the link is checked against the hub's two spellings;
  // the one with the slash is used by its link to older updates. If nothing usable comes back, the
  // plain hub address is taken.
  const back = scopedReturn(returnFrom(hash), '#/my-bands', '#/my-bands/') || '#/my-bands';
  // Invitations are left out when there are none, and the audit is for managers only, whatever the
  // page's status. Inviting also needs an active page, so an archived one keeps its history but
  // takes no new people through this form.
  return frame(
    [
      deskHead({ title: 'Page Team', back: { href: back, label: 'Back to Shared Pages' } }),
      identityCard(page),
      legacyRightsNotice && hint(legacyRightsNotice),
      unowned &&
        note(
          'warning',
          'No confirmed owner is recorded. Editing can continue under existing grants. Request K.X recovery review to establish ownership.',
        ),
      members(team, hash, me),
      canManage && page.status === 'active' && invite(team),
      invitations.length > 0 && section('Invitation status', invitationRows(invitations)),
      ownership(team),
      canManage &&
        fold(
          'Team audit / latest 100 changes',
          recordList(history.map(changeRow), {
            empty: 'No team changes recorded here yet. Older grants remain in Access & invitations.',
          }),
          { boxed: true },
        ),
    ],
    'form',
  );
};
