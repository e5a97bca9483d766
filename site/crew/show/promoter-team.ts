/** The lead and the co-promoters of a show. */
import { signupInviteButton } from '../../account/shared/signup-invite-button.ts';
import { path } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { selectField } from '../../kit/forms/form-controls.ts';
import { sending } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { button, formFrame, recordList, recordRow } from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { CoPromoterChange, DeskShowView } from '../../records/desk-records.ts';
import { card } from '../shared/desk-markup.ts';

/** `invited` is the promoter who has just joined through an invite. */
export const promoterTeamMarkup = ({ promoterTeam, show }: DeskShowView, invited = ''): Markup => {
  if (!promoterTeam) return nothing;
  const { lead, team, manage, choices, revision } = promoterTeam;
  // An empty team is still drawn for those who manage it, as they need the form to add somebody.
  if (!lead && !team.length && !manage) return nothing;
  // Both the add form and the remove forms go through here, so each carries the hidden action and
  // revision that `promoterTeamForm` reads back. `key` tells them apart: "add" for the one, the
  // member's id for the others.
  const form = (action: string, key: string, body: Value, actions: Value) =>
    formFrame({
      attributes: html`data-promoter-team="${show.id}" data-key="promoter ${key}"`,
      body: html`<input type="hidden" name="action" value="${action}"><input type="hidden" name="revision" value="${revision}">${body}`,
      actions,
    });
  // A member whose person is missing still gets a row and can be removed, because the form sends
  // the member's id and not a name. The line about open tasks appears only when there are some.
  const rows = team.map(({ id, person, openTasks }) =>
    recordRow({
      title: person?.name ?? 'Former member',
      line: openTasks.length > 0 && `${openTasks.length} open assignments stay assigned unless reassigned.`,
      actions:
        manage &&
        form(
          'remove',
          id,
          html`<input type="hidden" name="member" value="${id}">`,
          button('Remove', {
            submit: true,
            small: true,
            attributes: html`aria-label="Remove ${person?.name ?? 'former member'}"`,
          }),
        ),
    }),
  );
  // The empty first choice means that nobody is picked by default. Sending it ends in the "Choose
  // a promoter." error of the form below.
  const offered = [['', 'Select a promoter'] as const, ...choices.map(({ id, name }) => [id, name] as const)];
  // The add form needs both the right to manage and somebody left to choose. `invited` preselects
  // the promoter who has just joined, while the invite button is also offered to those who may
  // only assign.
  const body = [
    html`<p>Lead · <strong>${lead?.name ?? 'Unassigned'}</strong></p>`,
    recordList(rows, { empty: 'No co-promoters assigned.' }),
    manage &&
      choices.length > 0 &&
      form(
        'add',
        'add',
        selectField('member', 'Add a working co-promoter', offered, invited),
        button('Add co-promoter', { submit: true }),
      ),
    (manage || show.rights?.assign) && signupInviteButton('promoter', show.id, 'promoter', { small: true }),
  ];
  return card('Promoter team', body);
};

/**
 * Sends the add and remove forms alike; the hidden action tells the server which change is meant.
 */
export const promoterTeamForm = (shell: Pick<ScreenHelpers, 'api' | 'render' | 'toast'>) =>
  sending({
    async send({ dataset }, data) {
      const { action, revision, member } = textsOf(data, 'action', 'revision', 'member');
      // Checked before the request, so an unpicked choice costs no call.
      if (!member) throw new Error('Choose a promoter.');
      const address = path`/workspace/shows/${dataset.promoterTeam ?? ''}/co-promoters`;
      // Form values are texts, so the revision is turned back into a number. It is the revision
      // the form was drawn with, not one read at the time of sending.
      const change: CoPromoterChange = { action, member, revision: Number(revision) };
      await shell.api(address, 'POST', change);
      // The action is handed on so that `saved` can choose its message.
      return action;
    },
    saved: (action: string) =>
      drawAfterWrite(shell, {
        message: action === 'add' ? 'Co-promoter added.' : 'Co-promoter removed. Existing task assignments were kept.',
      }),
    onConflict: 'drawn',
  });
