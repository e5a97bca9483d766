/** Sends the forms of shared pages. Each form carries the record and the revision that it was drawn from. */
import { path } from '../../kit/answers.ts';
import { drawAfterWrite, drawLatest, unrefreshedMessage } from '../../kit/forms/after-write.ts';
import { goOn, type Sending, sending } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { csv, linksIn, typedLinks, writtenLinks } from '../../kit/forms/typed-lists.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { ClaimChange, ClaimRequest, InvitationAnswer, PageTeamChange } from '../../records/page-team-records.ts';
import type { Made } from '../../records/plain-answers.ts';
import { readPositions } from '../shared/community-positions.ts';
import { asksForActions } from '../shared/page-vocabulary.ts';
import type { PageWrite } from './room.ts';

/** Functions that read a form's fields in the shapes that the server expects. */
const reading = (form: HTMLFormElement, data: FormData) => {
  // A missing kind or id becomes an empty string, but a missing user stays undefined. `revision`
  // is text here and is turned into a number below; a form without one, such as the notice form,
  // gives NaN, which does no harm there because that sender uses only the id.
  const { kind = '', id = '', user, revision } = form.dataset;
  // `Object.fromEntries` keeps just the last value of a repeated name, so two ticked boxes would
  // shrink to one. `actions` is therefore taken out of `fields` and read again with `getAll`,
  // which returns both.
  const { actions, ...fields } = Object.fromEntries(data);
  const text = (name: string) => String(data.get(name) ?? '');
  // A draft may hold a link that is half written.
  const readEvidence = text('action') === 'save' ? writtenLinks : typedLinks;
  return {
    form,
    kind,
    id,
    user,
    revision: Number(revision),
    fields,
    text,
    evidenceLinks: readEvidence(text('evidenceLinks')),
    actions: data.getAll('actions').map(String),
    positions: readPositions(data),
  };
};

/**
 * Ticked actions are sent only for a request type that asks for them; for other types the list is
 * empty even if boxes were ticked before the type changed. `submit` is true only when the pressed
 * action is 'submit', so a draft goes out in the same shape with false.
 */
const claimRequest = (form: HTMLFormElement, data: FormData): ClaimRequest => {
  const { kind, id, text, evidenceLinks, actions, positions } = reading(form, data);
  return {
    kind,
    pageId: id,
    identityRevision: form.dataset.identity ?? '',
    ...textsOf(data, 'requestType', 'relationship', 'statement'),
    evidenceLinks,
    publicAssociation: text('publicAssociation') === 'true',
    requestedActions: asksForActions(text('requestType')) ? actions : [],
    positions,
    proposed: {
      ...textsOf(data, 'name', 'bio', 'sceneId', 'partnerType'),
      hometown: text('hometown').trim(),
      genres: csv(text('genres')),
      // Nobody can correct these before the page is approved.
      links: typedLinks(text('publicLinks')),
    },
    submit: text('action') === 'submit',
  };
};

/**
 * The `Record` over `PageWrite` ties this to the list in room.ts: a name added there fails type
 * checking until it has a sender here.
 */
export const pageForms = (shell: ScreenHelpers): Record<PageWrite, Sending<unknown>> => {
  const { api } = shell;
  const onConflict = () => drawLatest(shell);
  const after = (message: string) => drawAfterWrite(shell, { message, session: true });
  // The write has already succeeded when this runs, so a failed refresh is only reported in a
  // toast and the move to the next screen still happens. Letting the error through would make a
  // stored change look like a failed one.
  const leaveFor = async (form: HTMLFormElement, hash: string): Promise<void> => {
    await shell.refresh().catch(() => shell.toast(unrefreshedMessage));
    goOn(form, hash, shell.go);
  };
  // Builds a sender for the plain case: the form is read once, `send` picks the values it needs,
  // success draws again with the message, and a conflict draws the latest state.
  const row = (message: string, send: (said: ReturnType<typeof reading>) => Promise<unknown>): Sending<unknown> => ({
    send: (form, data) => send(reading(form, data)),
    saved: () => after(message),
    onConflict,
  });

  // `fields` is spread first so that the named values replace the raw ones; otherwise
  // `evidenceLinks` would go out as the text of the box, not as a list. The ticked boxes are sent
  // as `approvedActions`. The `request` and `review` forms share this sender.
  const request = row('Request updated.', ({ id, fields, text, evidenceLinks, revision, actions, positions }) =>
    api(path`/page-claims/${id}`, 'POST', {
      ...fields,
      action: text('action'),
      revision,
      evidenceLinks,
      positions,
      approvedActions: actions,
    } satisfies ClaimChange),
  );

  return {
    notice: row('Update marked read.', ({ id }) => api('/page-notices/seen', 'POST', { ids: [id] })),

    invitation: row('Invitation updated.', ({ id, text, revision }) =>
      api(path`/page-invitations/${id}`, 'POST', {
        action: text('action'),
        revision,
        publicAssociation: text('publicAssociation') === 'true',
      } satisfies InvitationAnswer),
    ),

    positions: row('Positions saved.', ({ id, user, positions }) =>
      api(path`/bands/${id}/positions`, 'POST', { userId: user, positions }),
    ),

    edit: row('Page saved.', ({ form, kind, id, fields, revision }) =>
      api(path`/organizations/${kind}/${id}`, 'PUT', { ...fields, links: linksIn(form, 'links'), revision }),
    ),

    team: {
      send(form, data) {
        const { kind, id, user, fields, text, revision, actions } = reading(form, data);
        // An unticked box is absent from the form data, so the test is whether the form has a
        // `confirm` field whose value did not arrive. Forms without that field, such as an
        // invitation, pass. The error is thrown before anything is sent.
        if (form.elements.namedItem('confirm') && !data.has('confirm'))
          throw new Error('Review and check the confirmation before continuing.');
        // One shape serves the different operations, so a form without action boxes sends an empty
        // list and one without the `visible` field sends false. An invitation has no `data-user`,
        // which leaves `userId` undefined.
        const change: PageTeamChange = {
          action: form.dataset.pageOperation,
          userId: user,
          revision,
          actions,
          visible: text('visible') === 'true',
        };
        // `change` is spread last so that its converted values win: the text 'true' in
        // `fields.visible` becomes the boolean.
        return api(path`/page-teams/${kind}/${id}`, 'POST', { ...fields, ...change });
      },
      // Someone who has just left goes to their own list of pages instead of having the team they
      // left drawn again; other operations stay on the screen.
      saved: (_, form) =>
        form.dataset.pageOperation === 'leave' ? leaveFor(form, '#/my-bands') : after('Team updated.'),
      elsewhere: 'Team updated.',
      onConflict,
    },

    claim: sending({
      inert: true,
      send: (form, data, requestId) => api<Made>('/page-claims', 'POST', { ...claimRequest(form, data), requestId }),
      // The answer holds the id of the stored claim, which leads to its receipt at `#/claims/`
      // followed by that id.
      saved: ({ id }: Made, form) => leaveFor(form, path`#/claims/${id}`),
      elsewhere: 'Request saved.',
      listedIn: ['Your Shared Pages', '#/my-bands'],
      onConflict,
    }),

    request,
    review: request,
  };
};
