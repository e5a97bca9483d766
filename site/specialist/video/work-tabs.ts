/** The brief of a video project, its sources and its review versions. */

import { decisionField, preselected } from '../../kit/forms/decisions.ts';
import { choiceField, consent, input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { httpsAddress, outsideLink } from '../../kit/outside-link.ts';
import { promised } from '../../kit/page/promised-place.ts';
import { asTyped, badge, cards, facts, fieldset, fold, formGrid, hint, panel, wide } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { capitalised } from '../../kit/words.ts';
import { playTime } from '../../posts/shared/player-parts.ts';
import type { WorkPerson } from '../../records/production-store-records.ts';
import type { VideoProject, VideoSource, VideoVersion } from '../../records/video-work-records.ts';
import { dayOf, moreLink, neededLine, passage, personField } from '../shared/media-desk.ts';
import { sourceUses } from '../shared/video-terms.ts';
import { deviceTime, stepForm } from './video-desk.ts';

/**
 * The fallback covers an id that is not among the project's people, so a page can still be drawn
 * when an owner is not listed.
 */
export const nameIn = ({ people }: VideoProject, id: string): string =>
  people.find((one) => one.id === id)?.name ?? 'Unavailable account';

/**
 * Returns `false` when there is nothing to show, which `briefTab` uses to leave out the whole
 * group of cards.
 */
const offerPanel = (project: VideoProject, role: 'capture' | 'edit', isOwn: boolean): Value => {
  const { owner, status, compensation } = project.data[role];
  // Someone else's offer shows only if its compensation is present in the data; one's own shows
  // regardless, so that it can be answered. A blank compensation counts as present: the panel
  // appears, just without that text. An owner missing from `people` hides the offer in either
  // case.
  if ((compensation === undefined && !isOwn) || !project.people.some(({ id }) => id === owner)) return false;
  const response = decisionField('response', 'Response', {
    accept: 'Accept this assignment',
    decline: 'Decline assignment',
  });
  // The reply form appears on one's own offer while it still has the status `offered`. Its hidden
  // `role` tells the capture reply from the edit reply, since both send the same action for the
  // same project.
  return panel(
    `${capitalised(role)} offer · ${nameIn(project, owner)}`,
    [
      compensation && asTyped(compensation),
      isOwn &&
        status === 'offered' &&
        stepForm(project, 'reply', response, 'Send response', { hidden: { role }, about: role }),
    ],
    { actions: badge(status) },
  );
};

/**
 * The keys are sent as `role` by the reassignment form. Capture and edit match the two offers
 * above; review and publish have no offer panel.
 */
const responsibilities = Object.entries({
  capture: 'Capture',
  edit: 'Edit',
  review: 'Review',
  publish: 'Publish · existing content permission required',
});

/**
 * `people` matters only to the manager's form for changing owners. The caller passes an empty
 * array for anyone else, so nothing outside that form may depend on it.
 */
export const briefTab = (project: VideoProject, people: readonly WorkPerson[]): Value => {
  const { formats, duration, equipment, audio, captureDate, start, end, contactId, instructions } = project.data.brief;
  // The two offers are judged separately, so one person may see and answer both.
  const offers = [offerPanel(project, 'capture', project.ownCapture), offerPanel(project, 'edit', project.ownEdit)];
  const owners = formGrid([
    selectField('role', 'Responsibility', responsibilities, '', { attributes: preselected }),
    personField(
      'owner',
      'New owner',
      people.map(({ id, name }) => [id, name] as const),
    ),
  ]);
  // A detail that was left out keeps its label and gets no text, whereas missing instructions are
  // replaced by `Not set`.
  return [
    panel('', [
      facts([
        ...Object.entries({ formats, duration, equipment, audio }).map(
          ([label, words]) => [capitalised(label), words && asTyped(words)] as const,
        ),
        ['Capture window', `${dayOf(captureDate)} · ${clockText(start)} → ${clockText(end)}`],
        ['Contact', nameIn(project, contactId)],
      ]),
      html`<h2>Instructions</h2>`,
      asTyped(instructions || 'Not set'),
    ]),
    offers.some(Boolean) && cards(offers),
    project.manager &&
      fold(
        'Change work owners',
        [
          hint(
            'Capture/edit replacements receive a new offer. Earlier private links are not automatically shared with replacements.',
          ),
          stepForm(project, 'reassign', owners, 'Reassign responsibility'),
        ],
        { boxed: true },
      ),
  ];
};

/**
 * A link is drawn only for an address that `httpsAddress` accepts. Anything else gives the hint,
 * so other text is not turned into a link.
 */
const privateLink = (url: string, words: string): Markup =>
  httpsAddress(url) ? html`<p>${outsideLink(url, words)}</p>` : hint('Its private link is not shared with you.');

/**
 * The source form and the version form both send their link as `url`; the action tells them apart.
 */
const linkField = (label: string): Markup => input('url', label, '', 'url', html`required`);

/**
 * A withdrawn source shows neither the link nor the hint about sharing; its title, credit and
 * former uses stay readable.
 */
const sourceCard = ({ data: { title, credit, uses, withdrawn, url } }: VideoSource): Markup =>
  panel(
    title,
    [
      html`<p>Contributor: ${credit}</p><p>Permitted: ${uses.map(spaced).join(' · ')}</p>`,
      !withdrawn && privateLink(url, 'Open private source on approved host'),
    ],
    { actions: badge(withdrawn ? 'withdrawn' : 'private_source') },
  );

export const sourcesTab = (project: VideoProject, hash: string): Value => {
  // The checkboxes share the name `uses`, and the `source` rule in `videoForms` reads them as a
  // list. A renamed field must be changed there too.
  const uses = Object.entries(sourceUses).map(
    ([use, label]) =>
      html`<label class="checkbox-line"><input type="checkbox" name="uses" value="${use}">${label}</label>`,
  );
  const fields = [
    formGrid([
      neededLine('title', 'Source label', 160),
      linkField('Private source link · YouTube / Google Drive / Dropbox'),
      neededLine('credit', 'Contributor credit', 500),
      wide(fieldset('Creator-approved uses', uses)),
    ]),
    consent(
      'authorized',
      'I created this source or have the creator’s authorization for these uses and sharing with the current project team',
      { optional: true },
    ),
  ];
  // The form to submit a source is for those who capture or edit in this project; others read how
  // to get there. The sources already submitted are listed for both.
  return [
    html`<p>Paste a hosted file link and grant access to the project team in Drive or Dropbox.</p>`,
    project.sources.length > 0 && cards(project.sources.map(sourceCard)),
    project.capture || project.editor
      ? panel('', stepForm(project, 'source', fields, 'Submit private source'))
      : hint(
          'Accept the capture/edit offer to submit sources. Replacements do not automatically receive earlier private links.',
        ),
    moreLink(hash, 'sourceOffset', project.sourceNext, 'More source files'),
  ];
};

const decisions = {
  approve: 'Approve this version · keep private',
  changes: 'Request another edit',
  decline: 'Decline this version',
};

/**
 * Draws one version with its link, its remarks and, for a reviewer, the forms to answer it.
 * `isAwaited` marks the card that is next for review.
 */
const versionCard = (project: VideoProject, { id, revision, data }: VideoVersion, isAwaited: boolean): Markup => {
  const { number, status, credit, submittedAt, note, url, publicAllowed, review } = data;
  // Feedback is kept for the whole project, so it is filtered by version here. The inner `data` is
  // that of a feedback entry and hides the version's `data` of the same name.
  const remarks = project.feedback
    .filter(({ data }) => data.versionId === id)
    .map(({ data }) => asTyped(html`<strong>v${number} · ${playTime(data.seconds)}</strong> — ${data.message}`));
  const feedback = [
    input('timecode', 'Timecode · mm:ss or hh:mm:ss', '0:00'),
    passage('message', 'Feedback for this exact version', '', 2000),
  ];
  const decision = [
    decisionField('decision', 'Decision', decisions),
    passage('review', 'Review note / changes needed', '', 2000),
  ];
  // Feedback can be added at any status, but a decision only while the version is `submitted`. Two
  // revisions travel with it: `stepForm` sets `revision` to the project's after spreading the
  // hidden fields, so a version's number under that name would be overwritten. Hence the separate
  // `versionRevision`.
  const forms = [
    stepForm(project, 'feedback', feedback, 'Add timecoded feedback', {
      hidden: { versionId: id },
      about: id,
      quiet: true,
    }),
    status === 'submitted' &&
      stepForm(project, 'review', decision, 'Save version review', {
        hidden: { versionId: id, versionRevision: revision },
        about: id,
      }),
  ];
  // Withdrawal overrides the editor's permission: the link disappears and the hint reads as
  // private even if `publicAllowed` is still true.
  return panel(
    `Version ${number}`,
    [
      note && asTyped(note),
      status !== 'withdrawn' && privateLink(url, 'Open private review version'),
      hint(
        publicAllowed && status !== 'withdrawn'
          ? 'Editor permits public video use; release review still required.'
          : 'Private review only. No public editing-use permission.',
      ),
      facts([['Review', review && asTyped(review)]]),
      remarks,
      project.review && formGrid(forms),
    ],
    {
      line: `${credit} · ${deviceTime(submittedAt)}`,
      actions: badge(status),
      attributes: html`data-video-version="${id}" ${isAwaited && promised}`,
    },
  );
};

export const versionsTab = (project: VideoProject, hash: string): Value => {
  // Choices may be absent from the project, in which case the field is built from an empty list.
  const sources = (project.sourceChoices ?? []).map(({ id, title }) => ({ value: id, label: title }));
  // `authorized` covers review within the team and `publicAllowed` covers public use. They are
  // separate ticks so that a cut can be submitted for review alone.
  const fields = [
    formGrid([
      linkField('Private review link · approved host'),
      neededLine('credit', 'Editing / contributor credit', 500),
      wide(
        fieldset(
          'Sources actually used',
          choiceField('sourceIds', 'Choose the sources used in this cut', sources, { bulk: true }),
        ),
      ),
      passage('note', 'Version note / changes made', '', 2000),
    ]),
    consent('authorized', 'I authorize review of my editing contribution by this project’s current team', {
      optional: true,
    }),
    consent('publicAllowed', 'My editing contribution may be used in the approved public video', { optional: true }),
  ];
  // `find` returns the first submitted version, and the cards are compared with it by identity, so
  // at most one is marked even when several await review. With none submitted it is undefined and
  // matches no card.
  const awaited = project.versions.find(({ data }) => data.status === 'submitted');
  // The form for a new version is for the editor. The note about an empty list is independent of
  // it, so an editor without versions sees both.
  return [
    project.versions.map((version) => versionCard(project, version, version === awaited)),
    project.editor && panel('', stepForm(project, 'version', fields, 'Submit a new review version')),
    !project.versions.length &&
      panel(
        'No review versions yet',
        hint('Sources and accepted editing work come first. Each submitted cut gets its own review history.'),
      ),
    moreLink(hash, 'versionOffset', project.versionNext, 'More review versions'),
  ];
};
