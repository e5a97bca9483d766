/** The clearance of a video, its public details, and its publication. */
import { path } from '../../kit/answers.ts';
import { preselected } from '../../kit/forms/decisions.ts';
import { checked, consent, input, required, selectField } from '../../kit/forms/form-controls.ts';
import { chooses } from '../../kit/forms/implied-choice.ts';
import { html, type Markup, nothing, spaced, type Value } from '../../kit/markup.ts';
import { promised } from '../../kit/page/promised-place.ts';
import { actions, badge, cards, formGrid, hint, hinted, linkButton, panel, wide } from '../../kit/parts.ts';
import { playTime } from '../../posts/shared/player-parts.ts';
import type { ReleaseDetails, VideoProject, VideoVersion } from '../../records/video-work-records.ts';
import { neededLine, passage } from '../shared/media-desk.ts';
import { deviceTime, stepForm } from './video-desk.ts';

/**
 * Fixed text that is the same for every project: nothing ticks these points off. The project's
 * actual state shows in the two badges on the checklist panel.
 */
const needs = [
  'Approved edit version',
  'Source, contributor and participant clearances',
  'Title, thumbnail credit, full creator / participant credits',
  'Caption or transcript availability',
  'Approved destination and release time',
  'Fresh YouTube check and human playback confirmation',
];

/**
 * The keys are the stored values of `rights.state`. `rightsForm` compares that state with
 * `pending`, so renaming the key means changing the test there.
 */
const usages = {
  pending: 'Rights pending',
  cleared: 'Clear for the selected public video',
  declined: 'Decline public use',
};

/**
 * `transcript` is also named in `releaseForm`, where it ties the transcript field to this choice,
 * and `none` is the choice for a project with no saved caption status.
 */
const captions = {
  provider_captions: 'Creator confirms captions on YouTube',
  transcript: 'Provide a public transcript below',
  none: 'Captions / transcript unavailable',
};

/** An instant as the value of a date-and-time field, in the device's time zone. */
const localEntry = (instant: string): string => {
  // An invalid instant makes `toISOString` below throw a RangeError, so callers must pass a real
  // one; `releaseForm` skips the call when no time is saved.
  const date = new Date(instant);
  // `toISOString` writes UTC, so the instant is first shifted until its UTC digits read like the
  // local clock. At UTC+2 the offset is -120 minutes: 10:00Z becomes 12:00Z, and the first 16
  // characters end in `T12:00`. The offset is taken for that date, so summer time comes out right.
  // The `release` rule in `videoForms` turns the value back into an instant.
  return new Date(date.getTime() - date.getTimezoneOffset() * 60_000).toISOString().slice(0, 16);
};

/**
 * Both the choices in `rightsForm` and the test in `releaseTab` for showing that form come from
 * here, so the form does not appear with nothing to choose.
 */
const approvedVersions = ({ versions }: VideoProject): VideoVersion[] =>
  versions.filter(({ data }) => data.status === 'approved');

/**
 * Ties the usage decision to one approved version. The panel carries `promised` while the decision
 * is pending, as `versionCard` does for a version that awaits review.
 */
const rightsForm = (project: VideoProject): Markup => {
  const { rights, approvedVersionId } = project.data;
  const versions = approvedVersions(project).map(({ id, data }) => [id, `Version ${data.number}`] as const);
  const fields = formGrid([
    selectField('versionId', 'Approved version', versions, approvedVersionId),
    selectField('state', 'Usage decision', Object.entries(usages), rights.state, { attributes: preselected }),
    passage('participants', 'Participant / release clearance', '', 1500),
    passage('note', 'Evidence / approval notes', '', 2000),
  ]);
  return panel('', stepForm(project, 'rights', fields, 'Save release clearance'), {
    attributes: rights.state === 'pending' ? promised : undefined,
  });
};

const releaseForm = (project: VideoProject): Markup => {
  // Before the first save there is no release, so any saved value may be undefined. The title then
  // falls back to the project's own.
  const saved: Partial<ReleaseDetails> = project.data.release ?? {};
  // The id is part of the label because two images may share a credit.
  const thumbnails = (project.thumbnailChoices ?? []).map(({ id, credit }) => [id, `${credit} / ${id}`] as const);
  // Turns the stored chapters back into the text that the field expects, one line each with the
  // time first, as in `1:32 Soundcheck`.
  const chapters = saved.chapters?.map(({ seconds, label }) => `${playTime(seconds)} ${label}`).join('\n');
  // The thumbnail is required only when there is one to choose; otherwise the browser would refuse
  // to send a form whose sole option is the blank one. A saved `captionReviewed` tick comes back,
  // but `chaptersVerified` gets no saved value, so the chapter times are confirmed anew with each
  // save.
  const fields = formGrid([
    neededLine('title', 'Public video title', 160, saved.title ?? project.data.title),
    input('url', 'Public YouTube video / Short / stream link', saved.url, 'url', html`required`),
    wide(
      hinted(
        selectField('thumbnailId', 'Team-authorized thumbnail', [['', 'Choose…'], ...thumbnails], saved.thumbnailId, {
          attributes: thumbnails.length > 0 ? required : nothing,
        }),
        'Only team-owned images with explicit Video thumbnail permission appear. Original files stay private.',
      ),
    ),
    passage('credits', 'Public capture / edit / audio credits', saved.credits, 2000),
    passage('participants', 'Public artist / participant credit', saved.participants, 1000),
    selectField('captionStatus', 'Captions / transcript', Object.entries(captions), saved.captionStatus ?? 'none'),
    passage(
      'transcript',
      'Public transcript / if selected',
      saved.transcript,
      20_000,
      chooses('captionStatus', 'transcript'),
    ),
    input('captionNote', 'Caption note / optional', saved.captionNote, 'text', html`maxlength="500"`),
    wide([
      checked(
        'captionReviewed',
        'I checked names, spoken content and meaningful sound in the captions or transcript.',
        saved.captionReviewed,
      ),
      hinted(
        passage('chapterLines', 'Chapters / one time and title per line', chapters, 4000),
        'Example · 1:32 Soundcheck. Check chapter times against the approved video.',
      ),
      consent('chaptersVerified', 'I checked each chapter time in the approved video.', { optional: true }),
    ]),
    input(
      'releaseAt',
      'Approved release time · your device time',
      saved.releaseAt && localEntry(saved.releaseAt),
      'datetime-local',
      html`required`,
    ),
  ]);
  return panel('', [
    actions(linkButton('#/media', 'Upload / permit a video thumbnail in Media library')),
    stepForm(project, 'release', fields, 'Save approved release details'),
  ]);
};

/**
 * Gives the two ways forward once release details are saved: showing a scheduled premiere, or
 * checking YouTube and publishing. They are separate forms with separate actions, so scheduling
 * sends no playback confirmation.
 */
const goingPublic = (project: VideoProject): Markup[] => {
  const { linkCheck } = project.data;
  const premiere = hint(
    'Future premieres stay Scheduled until someone verifies actual publication. The clock alone will not publish this.',
  );
  // Sending this form need not end in publication: the `publish` rule in `videoForms` picks its
  // message by the `published` flag in the answer.
  const playback = consent(
    'playbackConfirmed',
    'I checked that the released video actually plays on YouTube. It is not just an upload or future premiere.',
    { optional: true },
  );
  return [
    panel(
      '',
      stepForm(project, 'schedule', premiere, 'Show scheduled premiere', {
        quiet: true,
        question: 'Show this as a scheduled premiere, without saying it is live?',
      }),
    ),
    panel('', [
      stepForm(project, 'publish', playback, 'Check YouTube & mark published', {
        question: 'Check and publish this cleared video to K.X artist/show pages?',
      }),
      linkCheck && hint(`Last check: ${spaced(linkCheck.status)} · ${deviceTime(linkCheck.checkedAt)}`),
    ]),
  ];
};

/**
 * Puts the tab together from the visitor's rights on this project. Parts that do not apply come
 * out as false values and are left out of the page.
 */
export const releaseTab = (project: VideoProject): Value => {
  const { id, publisher, manager, review, clipReviewer, capture, editor, data } = project;
  const removal = stepForm(
    project,
    'unpublish',
    hint('Remove this release from K.X public pages; its host file stays on YouTube.'),
    'Unpublish from K.X',
    {
      quiet: true,
      question: 'Remove this video from K.X public pages?',
    },
  );
  // Any publication whose state is not `unpublished` counts as out. Without a publication the
  // value is falsy and there is nothing to remove.
  const isOut = data.publication && data.publication.state !== 'unpublished';
  // A publisher gets the publishing forms only after release details exist. Removal is open to a
  // manager as well, who may therefore see that panel alone.
  const steps = [
    publisher && data.release && goingPublic(project),
    (publisher || manager) && isOut && panel('', removal),
  ];
  // The rights form needs a reviewer and at least one approved version, and the release form needs
  // `canRelease` on top of the publisher's right. The last test avoids an empty group of cards
  // when neither step applies.
  return [
    (publisher || clipReviewer || capture || editor) &&
      actions(linkButton(path`#/work/companion/${id}`, 'Companion clip')),
    panel('Release checklist', html`<ol class="plain-steps">${needs.map((need) => html`<li>${need}</li>`)}</ol>`, {
      actions: [badge(data.rights.state), badge(data.publication?.state ?? 'not_published')],
    }),
    review && approvedVersions(project).length > 0 && rightsForm(project),
    publisher && project.canRelease && releaseForm(project),
    steps.some(Boolean) && cards(steps),
  ];
};
