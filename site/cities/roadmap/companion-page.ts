/** The companion clip of a video release, with the next step for each person involved. */
import { path } from '../../kit/answers.ts';
import { consent } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { asTyped, cluster, deskHead, hint, linkButton, note, panel, stamp, workSpace } from '../../kit/parts.ts';
import type { CompanionClip, VideoProject } from '../../records/video-work-records.ts';
import { webLink } from '../shared/web-link.ts';
import { longField, roadmapForm, textField } from './roadmap-form.ts';

/**
 * Draws the work on a video's companion clip, from submitting it to its review, publication and
 * removal. The clip's state and the viewer's rights in the project together decide which forms
 * appear. All the forms post to the project's path and differ in their action.
 */
const clipFields = ({ title, url, credit, transcript }: Partial<CompanionClip> = {}): Value => [
  textField('title', 'Clip title', title, { longest: 140 }),
  textField('url', 'YouTube clip URL', url, { longest: 2048, type: 'url' }),
  textField('credit', 'Clip creator credit', credit, { longest: 400 }),
  longField('transcript', 'Caption transcript', transcript, { longest: 5000 }),
  consent('rightsConfirmed', 'The separate clip has creator, participant and promotional-use permission', {
    optional: true,
  }),
];

export const companionPage = (project: VideoProject): Markup => {
  const { id, revision, canPrepareClip, publisher, data } = project;
  const { companion: clip } = data;
  // Each form carries the revision of the project, not one of the clip. Removal is the one action
  // marked as undoing something.
  const form = (action: string, submit: string, fields?: Value) =>
    roadmapForm({
      action,
      submit,
      fields,
      revision,
      to: path`/workspace/video/${id}`,
      undoes: action === 'clip-remove',
    });
  // The address is shown as plain text when `webLink` gives no link, so the reviewer can still see
  // what was submitted.
  const review = (clip: CompanionClip) => [
    html`<p>${webLink(clip.url, 'Review clip on YouTube') ?? clip.url}</p>`,
    hint(clip.credit),
    asTyped(clip.transcript),
    form(
      'clip-approve',
      'Approve exact clip',
      consent('captionConfirmed', 'I checked the video captions and clip permissions.', { optional: true }),
    ),
  ];
  // The submit form doesn't look at the clip's state, so it stays, filled in, after a clip was
  // sent. A `submitted` clip adds the review panel for a clip reviewer, and an `approved` one adds
  // the publish button for a publisher. Neither of these tests `canPrepareClip`. Removal needs
  // `clipRemovable` and a clip that is not yet `withdrawn`.
  return workSpace(
    [
      deskHead({ title: 'Companion clip', ways: linkButton(path`#/work/video/${id}`, 'Video work') }),
      panel(data.title, [
        clip?.state ? stamp(clip.state) : stamp('none', 'No clip'),
        canPrepareClip
          ? clip?.state === 'published' && linkButton(path`#/video/${id}`, 'View full release and clip')
          : note('info', 'Publish the full release and confirm promo clip use on each source first.'),
      ]),
      canPrepareClip &&
        (publisher || project.capture || project.editor) &&
        panel('Submit a separate clip', form('clip-save', 'Submit for review', clipFields(clip))),
      clip?.state === 'submitted' && project.clipReviewer && panel('Review the submitted clip', review(clip)),
      cluster([
        clip?.state === 'approved' && publisher && form('clip-publish', 'Check availability and publish'),
        project.clipRemovable &&
          clip?.state &&
          clip.state !== 'withdrawn' &&
          form('clip-remove', 'Remove companion clip'),
      ]),
    ],
    { width: 'form' },
  );
};
