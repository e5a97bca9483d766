/** The forms of a show's policies: its exceptions, and the arrival changes that the venue proposes. */
import { path } from '../../kit/answers.ts';
import { unrefreshedMessage } from '../../kit/forms/after-write.ts';
import { preselected } from '../../kit/forms/decisions.ts';
import { area, checked, input, select } from '../../kit/forms/form-controls.ts';
import { type Sending, sending } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { hasTyping } from '../../kit/forms/typing.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { fold, foldList, formFrame, formGrid, hint, section, submitButton } from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { VenueFact, VenueFactKey } from '../../records/page-records.ts';
import type { Made } from '../../records/plain-answers.ts';
import type { ArrivalRequest, SavedPolicies, ShowPolicyView } from '../../records/venue-records.ts';
import { factEditor, readFact, undecided } from '../shared/fact-editors.ts';
import { arrivalFacts, factKeys, statesOf, venueFactLabels } from '../shared/venue-facts.ts';
import { factList, factRow } from './fact-rows.ts';

/**
 * Draws and sends two kinds of forms: a show's exceptions from its venue's policies, and the
 * requests to change its arrival facts. `showForm` and `arrivalSection` work from the same view
 * and write the show, the revision and the request onto each form, where `policyForms` reads them
 * when sending. Exceptions are saved together in one PUT, while each arrival step is its own POST.
 * After a save or a conflict the policies screen is asked to reload. `offerStates` keeps the
 * proposal's choices in line with the chosen fact.
 */
const hooks = (kind: string, show: string, revision: string | number, request?: string): Markup =>
  html`data-venue-form="${kind}" data-key="${kind} ${show} ${request}" data-id="${show}" data-revision="${revision}" ${request && html`data-request="${request}"`}`;

const privateNote = (name: string, label: string): Markup =>
  area(name, label, '', html`required maxlength="1000" rows="2"`);

/**
 * Gives undefined for a fact the view doesn't hold; `factRow` then shows it as unknown.
 */
const factOf = ({ facts }: ShowPolicyView, key: VenueFactKey) => facts.find((fact) => fact.key === key);

export const showForm = (view: ShowPolicyView): Markup => {
  // Age has a plain text field of its own, so it gets no editor. An editor starts from the show's
  // exception if there is one, otherwise from the venue's value. The last argument tests whether
  // the key exists, not what it holds.
  const editors = factKeys
    .filter((key) => key !== 'age')
    .map((key) => factEditor(key, view.overrides[key] ?? factOf(view, key)?.venue, key in view.overrides));
  return fold(
    'Edit show-specific access & policies',
    formFrame({
      attributes: hooks('show', view.id, view.revision),
      body: [
        hint(
          'These edits apply only to this show. Unchecked fields keep the venue default. Nothing here approves a phase.',
        ),
        input('age', 'This show’s age restriction', view.age, 'text', html`maxlength="100"`),
        foldList(editors),
        privateNote('reason', 'Change note'),
      ],
      actions: submitButton('Save show-specific policies'),
    }),
    { boxed: true },
  );
};

/* ---- Arrival requests ---- */

const proposedStates: [VenueFact['state'], string][] = [
  ['unknown', 'Unknown / not confirmed'],
  ['contact', 'Contact venue'],
  ['yes', 'Yes'],
  ['no', 'No'],
  ['provided', 'Provided'],
];

const statusTexts: Record<ArrivalRequest['status'], string> = {
  pending: 'Waiting for review',
  applied: 'Applied to the public show guide',
  declined: 'Declined',
  withdrawn: 'Withdrawn',
};

/**
 * The current value of every arrival fact is drawn here, and `offerStates` hides all but the
 * chosen one. The form has no request id, which is how the sender recognises a new proposal.
 */
const proposal = (view: ShowPolicyView): Markup =>
  formFrame({
    attributes: hooks('arrival-propose', view.id, view.revision),
    body: [
      hint(
        `Review goes to ${view.arrival?.reviewer} (${view.arrival?.reviewerRole}). Keep private directions, contacts and access codes out of the proposed public fields.`,
      ),
      select(
        'key',
        'Arrival fact',
        arrivalFacts.map((value) => ({ value, label: venueFactLabels[value] })),
      ),
      arrivalFacts.map((key) =>
        factList(
          factRow(`Current ${venueFactLabels[key]}`, factOf(view, key)?.effective),
          html`data-arrival-current-key="${key}"`,
        ),
      ),
      formGrid([
        select('state', 'Proposed status', proposedStates, 'unknown', preselected),
        area('detail', 'Proposed public detail', '', html`maxlength="600" rows="2"`),
        input('source', 'Public source', '', 'text', html`maxlength="160"`),
        input('sourceUrl', 'Public source link / optional', '', 'url', html`maxlength="2048"`),
        input('confirmed', 'Last confirmed', '', 'date'),
        privateNote('reason', 'Private change note for the reviewer'),
      ]),
    ],
    actions: submitButton('Send to named reviewer'),
  });

const requestBlock = (show: string, request: ArrivalRequest): Markup => {
  const { id, revision, sender, reviewer, reviewerRole, resolution } = request;
  const label = venueFactLabels[request.key] ?? 'Arrival information';
  // This form and the receipt below are built for each request, but placed in the fold only if the
  // view allows the visitor to review or to acknowledge.
  const decision = formFrame({
    attributes: hooks('arrival-review', show, revision, id),
    body: [
      privateNote('resolution', 'Private decision note'),
      checked('confirmPublic', 'I checked that the proposed fields contain public visitor information only.'),
    ],
    actions: [
      submitButton('Approve and publish arrival change', { name: 'action', value: 'apply' }),
      submitButton('Decline request', { name: 'action', value: 'decline', kind: 'danger' }),
    ],
  });
  // The form has no fields. The sender relies on that: without a `resolution` it treats the form
  // as an acknowledgement.
  const receipt = formFrame({
    attributes: hooks('arrival-receipt', show, revision, id),
    body: nothing,
    actions: submitButton('Acknowledge arrival decision'),
  });
  // The fold is marked unread as long as the visitor has something to decide or to acknowledge.
  return fold(
    `${label} · ${statusTexts[request.status]}`,
    [
      factList([factRow(`Previous ${label}`, request.before), factRow(`Proposed ${label}`, request.after)]),
      hint(`Submitted by ${sender} · ${reviewerRole}: ${reviewer}`),
      html`<p class="venue-words">${request.reason}</p>`,
      resolution && html`<p class="venue-words"><strong>Decision note</strong><br>${resolution}</p>`,
      request.acknowledgedAt && hint('Venue acknowledged the outcome.'),
      request.canReview && decision,
      request.canAcknowledge && receipt,
    ],
    {
      attributes: html`data-arrival-receipt="${id}" data-key="${id}"`,
      state: (request.canReview || request.canAcknowledge) && 'unread',
    },
  );
};

export const arrivalSection = (view: ShowPolicyView): Markup => {
  // A view without `arrival` gives no right to ask and an empty list, and the section is left out.
  // Someone who can't propose still sees requests that exist.
  const { canRequest, requests = [] } = view.arrival ?? {};
  if (!canRequest && !requests.length) return nothing;
  const blocks = requests.map((request) => requestBlock(view.id, request));
  return section(
    'Show arrival requests',
    foldList([canRequest && fold('Propose a show arrival change', proposal(view)), blocks]),
    { level: 3 },
  );
};

/** Shows the present value of the chosen fact, and offers only the states that this fact can have. */
export const offerStates = (within: Element): void => {
  // The selector is matched against the whole document, so this also works when `within` is the
  // proposal form itself and not something around it.
  const [key, state] = ['key', 'state'].map((name) =>
    within.querySelector<HTMLSelectElement>(`[data-venue-form="arrival-propose"] [name="${name}"]`),
  );
  // Without a proposal form there is nothing to adjust, so any part of a page may be passed in.
  if (!key || !state) return;
  for (const row of within.querySelectorAll<HTMLElement>('[data-arrival-current-key]'))
    row.hidden = row.dataset.arrivalCurrentKey !== key.value;
  const allowed: string[] = statesOf(key.value as VenueFactKey);
  // One assignment sets both properties: a state that the fact can't have leaves the list and
  // can't be chosen either.
  for (const option of state.options) option.hidden = option.disabled = !allowed.includes(option.value);
  // A state chosen for the previous fact may not fit the new one. If "provided" was chosen and the
  // new fact doesn't allow it, the choice goes back to "unknown". Setting the value from code
  // fires no change event, so this doesn't call itself again.
  if (!allowed.includes(state.value)) state.value = 'unknown';
};

/* ---- Sending ---- */

const arrivalMessages: Record<string, string> = {
  'arrival-propose': 'Arrival request sent to the named reviewer.',
  'arrival-review': 'Arrival decision recorded.',
  'arrival-receipt': 'Arrival decision acknowledged.',
};

export const policyForms = ({
  api,
  state,
  toast,
  screen,
}: ScreenHelpers): Record<'show' | 'arrival', Sending<unknown>> => {
  const reload = (request?: string) => screen('showPolicies').call('reload', request);
  const onConflict = () => reload();
  // The data is already saved at this point, so a failed reload must not look like a failed save:
  // it changes the message and raises no error. The toast waits until the reload has ended either
  // way.
  const finish = async (message: string, request?: string) =>
    toast(
      await reload(request).then(
        () => message,
        () => unrefreshedMessage,
      ),
    );
  const routeOf = ({ dataset }: HTMLFormElement) => path`/venue-guides/show/${dataset.id ?? ''}`;

  return {
    show: sending({
      onConflict,
      send(form, data) {
        // Unticked boxes are absent from the form data, so only ticked exceptions are read. With
        // two boxes ticked, `overrides` gets two keys, and text typed in an unticked editor isn't
        // sent.
        const editors = [...form.querySelectorAll<HTMLElement>('[data-venue-field]')].filter(({ dataset }) =>
          data.has(`guide_${dataset.venueField}_exception`),
        );
        // The first ticked editor that has typing but no clear answer stops the save. The error is
        // thrown before the request, so nothing is stored, and it names the fact concerned.
        const unclear = editors.find((editor) => hasTyping(editor) && undecided(readFact(editor)));
        if (unclear) {
          const label = venueFactLabels[unclear.dataset.venueField as VenueFactKey];
          throw new Error(`${label}: ${undecided(readFact(unclear))}`);
        }
        const overrides = editors.map((editor) => [editor.dataset.venueField, readFact(editor)]);
        const sent = { ...textsOf(data, 'age', 'reason'), overrides: Object.fromEntries(overrides) };
        return api<SavedPolicies>(routeOf(form), 'PUT', { ...sent, revision: form.dataset.revision });
      },
      saved({ age }, form) {
        // The age is also shown outside this form, and those cells are changed in place. If the
        // form has left the document, another page may be open, and its cells are left alone. An
        // empty age shows the fallback words.
        if (form.isConnected)
          for (const cell of document.querySelectorAll('[data-event-age]'))
            cell.textContent = age || 'Not provided for this show';
        // The catalogue entry is changed too, so code that reads it later finds the new age. If
        // the show isn't in the catalogue, the age lands in a throwaway object.
        Object.assign(state.catalogue?.events.find(({ id }) => id === form.dataset.id) ?? {}, { age });
        return finish('Show policies saved.');
      },
    }),
    arrival: sending({
      onConflict,
      // Serves all three arrival forms. A form without a request id creates a request; the others
      // add their id to the same route.
      send(form, data, requestId) {
        const { revision, request } = form.dataset;
        const route = `${routeOf(form)}/arrival-requests`;
        if (!request) {
          const fact = textsOf(data, 'state', 'detail', 'source', 'sourceUrl', 'confirmed');
          return api<Made>(route, 'POST', { ...textsOf(data, 'key', 'reason'), fact, revision, requestId });
        }
        // Only the decision form has a `resolution` field, and it is in the form data even when
        // empty, so its presence separates a decision from an acknowledgement. A decision takes
        // "apply" or "decline" from the pressed button.
        const answer = data.has('resolution') ? textsOf(data, 'action', 'resolution') : { action: 'acknowledge' };
        // A receipt has no confirmation box, so it sends `confirmPublic` as false.
        const sent = { ...answer, revision: Number(revision), confirmPublic: data.has('confirmPublic') };
        return api<Made>(route + path`/${request}`, 'POST', sent);
      },
      // The id in the answer is passed on to the reload, and the kind of the form picks the
      // message.
      saved: ({ id }, form) => finish(arrivalMessages[form.dataset.venueForm ?? ''] ?? '', id),
    }),
  };
};
