/** The member's plan to go to a show, and who may see it. */

import { path } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { checked, selectField } from '../../kit/forms/form-controls.ts';
import type { Sending } from '../../kit/forms/form-sender.ts';
import { chooses } from '../../kit/forms/implied-choice.ts';
import { renewFields } from '../../kit/forms/typing.ts';
import { askBeforeClosing } from '../../kit/forms/unsaved-dialog.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import type { ScreenHelpers, State } from '../../kit/room.ts';
import type { GoingAnswer, GoingPlan } from '../../records/show-answers.ts';

/**
 * The keys are what the server stores; the order is that of the choices. The labels also name the
 * account-wide setting in `formBody`.
 */
const audiences: Record<GoingPlan['audience'], string> = {
  only_you: 'Only me',
  followers: 'Approved followers',
  everyone: 'Everyone who can view my profile',
};

/**
 * Stands in when the server has no plan yet: not going, the narrowest audience, and revision 0 for
 * the first save.
 */
const noPlan: GoingPlan = { going: false, audience: 'only_you', revision: 0 };

const readPlan = async (api: ScreenHelpers['api'], show: string): Promise<GoingPlan> =>
  (await api<GoingAnswer>(path`/plans/${show}/going`)).plan ?? noPlan;

/**
 * The fields without the form around them, so that they can be drawn at opening and renewed after
 * a conflict.
 */
const formBody = ({ session: { profile } }: State, { going, audience }: GoingPlan): Markup => {
  // The account's own setting for plans comes first. Without one, `futurePublic` decides between
  // everyone and only the member.
  const shared = profile?.sharing?.plans ?? (profile?.futurePublic ? 'everyone' : 'only_you');
  // After a saved plan was unticked, another audience must not tick it again.
  const attributes = going ? nothing : chooses('going');
  return html`${checked('going', 'I’m going', going)}
    ${selectField('audience', 'Who can see this Going plan?', Object.entries(audiences), audience, { attributes })}
    <p class="muted">Your account’s Going visibility also applies: ${audiences[shared]}. <a href="#/settings/visibility">Change account visibility</a><br>Private/Ghost profile protections still apply.</p>
    <p class="form-error" role="alert"></p>
    <div class="actions"><button class="pill primary">Save Going choice</button></div>`;
};

/**
 * The plan is read before the dialog opens, so a failed read rejects and opens nothing. The form
 * keeps the show and the revision as data attributes for `goingForm`.
 */
export const openGoingPlan = async ({ api, dialog, modal, state }: ScreenHelpers, show: string): Promise<void> => {
  const plan = await readPlan(api, show);
  modal(html`<h2>Your Going plan</h2><p>Choose who can see that you’re going.</p>
    <form class="sheet-form" data-going-form="${show}" data-revision="${plan.revision}">${formBody(state, plan)}</form>`);
  // Has to follow `modal`, which puts the form into the dialog.
  askBeforeClosing(dialog, dialog.querySelector('form') as HTMLFormElement, 'Discard this unsaved Going choice?');
};

/**
 * Saves a plan against the revision it was read at. If the form was opened at revision 0 and the
 * server refuses because it holds 3, `onConflict` stores 3 on the form, and the next press sends
 * the member's choice with 3.
 */
export const goingForm = (shell: ScreenHelpers): Sending<unknown> => {
  const { api, dialog, state, toast } = shell;
  return {
    // An unticked checkbox is absent from form data, so its presence alone is the answer. The
    // revision is text in the dataset and is turned back into a number.
    send: ({ dataset }, data) =>
      api(path`/plans/${dataset.goingForm ?? ''}/going`, 'PUT', {
        revision: Number(dataset.revision),
        going: data.has('going'),
        audience: data.get('audience') as GoingPlan['audience'],
      } satisfies GoingPlan),
    async saved(_, form) {
      // If the form has left the page meanwhile, the dialog may hold something else and must not
      // be closed.
      if (form.isConnected) dialog.close();
      toast('Going choice saved. Saves, tickets and attendance are unchanged.');
      // The member's own page lists the shows they go to, so the session is read again.
      await drawAfterWrite(shell, { session: true });
    },
    async onConflict(form) {
      const plan = await readPlan(api, form.dataset.goingForm ?? '');
      // Without the new revision, each further try would send the old one and be refused again.
      form.dataset.revision = String(plan.revision);
      renewFields(form, formBody(state, plan));
    },
  };
};
