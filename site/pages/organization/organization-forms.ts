/** Sends the forms of organizations. Each carries its own record and revision, so a write reaches the one on screen. */

import { type Api, type Method, path } from '../../kit/answers.ts';
import { drawAfterWrite, unrefreshedMessage } from '../../kit/forms/after-write.ts';
import { errorLine, type Sending } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { imageUpload } from '../../kit/forms/image-upload.ts';
import { csv, linksIn } from '../../kit/forms/typed-lists.ts';
import { redraw } from '../../kit/redraw.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { fileId } from '../../kit/sync/request-ids.ts';
import { contactPurposes } from '../shared/organization-vocabulary.ts';

/**
 * The order matches the parameters of `shell.api`, because `send` spreads the tuple straight into
 * that call.
 */
type Call = [route: string, method: Method, body: object];

/**
 * Reads the kind and id that `formHooks` wrote on the form, so the target is the organization the
 * form was drawn for, even if the address has changed since.
 */
const profileOf = ({ dataset: { kind = '', id = '' } }: HTMLFormElement): string =>
  path`/organization-profiles/${kind}/${id}`;

/** The media id of an image after this save. */
const imageOf = async (api: Api, form: HTMLFormElement, data: FormData, key: 'photo' | 'banner'): Promise<string> => {
  // A file input left empty still gives a `File`, but one without a name, so the name decides
  // whether something was chosen.
  const file = data.get(`${key}File`);
  // With no new file, a ticked removal gives an empty id and an untouched picture keeps the id
  // from the form's data. A new file wins over a ticked removal, because that box is not looked at
  // then.
  if (!(file instanceof File && file.name)) return data.has(`clear_${key}`) ? '' : (form.dataset[key] ?? '');
  const uploaded = await imageUpload(api, file, String(data.get(`${key}Credit`)), '', fileId(form, file));
  // Throwing here ends the building of the call, so the profile is not written without its
  // picture.
  if (!uploaded) throw new Error('Image upload did not finish. Try again.');
  return uploaded.id;
};

/**
 * These are the values of `data-org-form`, by which `send` finds the entry in `calls`.
 */
type Kind = 'profile' | 'verify' | 'follow-settings' | 'propose' | 'decision';

/**
 * Each entry turns a form into the arguments of one request; `send` makes that request.
 */
const calls: Record<Kind, (form: HTMLFormElement, data: FormData, api: Api) => Call | Promise<Call>> = {
  // The pictures are uploaded first, photo before banner, since the body needs their ids.
  // Spreading `false` adds nothing, so a page without the type field sends no `partnerType`.
  profile: async (form, data, api) => [
    profileOf(form),
    'PUT',
    {
      ...textsOf(
        data,
        'name',
        'sceneId',
        'serviceArea',
        'bio',
        'website',
        'contactUrl',
        'supportUrl',
        'photoCredit',
        'bannerCredit',
      ),
      ...(data.has('partnerType') && textsOf(data, 'partnerType')),
      genres: csv(String(data.get('genres'))),
      links: linksIn(form, 'links'),
      contacts: Object.fromEntries(contactPurposes.map((purpose) => [purpose, data.get(`contact_${purpose}`)])),
      photo: await imageOf(api, form, data, 'photo'),
      banner: await imageOf(api, form, data, 'banner'),
      revision: Number(form.dataset.revision),
    },
  ],
  verify: (form, data) => [
    `${profileOf(form)}/verify`,
    'POST',
    {
      ...textsOf(data, 'representativeId', 'reason', 'action'),
      evidence: linksIn(form, 'evidence'),
      revision: Number(form.dataset.revision),
      verificationRevision: Number(form.dataset.verificationRevision),
    },
  ],
  'follow-settings': (form, data) => [
    `${profileOf(form)}/follow-settings`,
    'PUT',
    { sceneOnly: data.has('sceneOnly'), notifications: data.has('notifications') },
  ],
  // `previous` maps an organization's id to the revision of its earlier request: with
  // `{"library":4}`, choosing `library` sends 4, and an organization without a request gives
  // undefined. `revision` stays a text here, as it can be one like `r1`, which `Number` would turn
  // into NaN.
  propose({ dataset: { id = '', revision, previous = '{}' } }, data) {
    const proposal = textsOf(data, 'organizationId', 'role', 'reason');
    const previousRevision = JSON.parse(previous)[proposal.organizationId];
    return [path`/organization-show-credits/${id}`, 'POST', { ...proposal, revision, previousRevision }];
  },
  // The date is the one the form was drawn with, so the decision says which date of the show it
  // was made for.
  decision: ({ dataset: { id = '', revision, date } }, data) => [
    path`/organization-credit-decisions/${id}`,
    'POST',
    { ...textsOf(data, 'reason', 'action'), revision: Number(revision), date },
  ],
};

/**
 * The forms sit in two places, the credits panel of a show and the page of an organization.
 * `isInPanel` tells them apart, and each place is brought up to date in its own way after a save
 * or a conflict.
 */
export const organizationForm = (shell: ScreenHelpers): Sending<unknown> => {
  const isInPanel = (form: Element) => form.closest('[data-org-credits]');
  const reloadPanel = () => shell.screen('organizerCredits').call('reload');
  /** Redraws the tab around a form from the newest record, and keeps its typing and files. */
  const renewTab = async (form: Element): Promise<void> => {
    const { body } = await shell.screen('organization').call('read', location.hash);
    const holder = form.closest('[data-org-body]');
    // The reading takes time, and the tab may have left the page by then; a holder that is gone is
    // not drawn into.
    if (holder?.isConnected) redraw(holder, body);
  };
  return {
    async send(form, data) {
      const line = errorLine(form);
      line.textContent = 'Saving…';
      try {
        // The `await` has to stay: without it `finally` would clear the line before the answer
        // came.
        return await shell.api(...(await calls[form.dataset.orgForm as Kind](form, data, shell.api)));
      } finally {
        // Clears the line after a failure too, so "Saving…" does not stay behind.
        line.textContent = '';
      }
    },
    onConflict: (form) => (isInPanel(form) ? reloadPanel() : renewTab(form)),
    // By now the write has succeeded, so a failed reload of the panel changes only the message and
    // is not reported as a failed save. A form that has left the page gets just the message, since
    // there is nothing around it to draw again.
    async saved(_, form) {
      if (isInPanel(form))
        shell.toast(
          await reloadPanel().then(
            () => 'Saved.',
            () => unrefreshedMessage,
          ),
        );
      else if (form.isConnected) await drawAfterWrite(shell, { message: 'Saved.', session: true });
      else shell.toast('Saved.');
    },
  };
};
