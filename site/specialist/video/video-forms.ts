/** Sends the forms of the video desk. */
import { apiError, path } from '../../kit/answers.ts';
import { list, number, pathForm, ticked } from '../../kit/forms/path-form.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { typedWindow, wrongTime } from '../shared/media-desk.ts';
import { secondsOf } from '../shared/video-terms.ts';
import { base } from './video-desk.ts';

/**
 * The first rule names no action and holds what the steps share: the address, the numeric
 * `revision` and the usual message. The others add what a single action needs.
 */
export const videoForms = (shell: ScreenHelpers) => ({
  ...pathForm(shell, {
    pathOf: (form) => form.dataset.videoForm,
    rules: [
      { to: ({ form }) => base + form.dataset.to, fields: { revision: number }, message: 'Video work saved.' },
      {
        when: 'create',
        fields: { artistIds: list },
        // Start and end are converted as a pair, and both results replace the typed text in the
        // body.
        convert({ body }) {
          [body.start, body.end] = typedWindow(body.start, body.end);
        },
        next: (_, { id }) => path`#/work/video/${String(id)}`,
        listedIn: ['K.X TV work', '#/work/video'],
      },
      { when: 'source', fields: { uses: list, authorized: ticked } },
      { when: 'version', fields: { sourceIds: list, authorized: ticked, publicAllowed: ticked } },
      {
        when: 'feedback',
        // The test is for `undefined`, not for a falsy value, because `0:00`, the field's default,
        // means second 0.
        convert({ body }) {
          body.seconds = secondsOf(String(body.timecode));
          if (body.seconds === undefined) throw apiError('Use mm:ss or hh:mm:ss for the feedback time.');
        },
      },
      { when: 'review', fields: { versionRevision: number } },
      {
        when: 'release',
        fields: { captionReviewed: ticked, chaptersVerified: ticked },
        // A date and time without a zone is read as device time, which undoes `localEntry`: 12:00
        // at UTC+2 is sent as 10:00Z. The check comes first because `toISOString` throws on an
        // invalid date.
        convert({ body }) {
          const instant = new Date(String(body.releaseAt));
          if (Number.isNaN(instant.getTime())) throw apiError('Choose a valid release date and time.');
          body.releaseAt = instant.toISOString();
        },
      },
      {
        when: 'publish',
        fields: { playbackConfirmed: ticked },
        message: (_, { published }) =>
          published
            ? 'Video published after availability check.'
            : 'YouTube availability could not be confirmed. No new release published.',
      },
    ],
  }),
  fieldOf: wrongTime('start', 'end'),
});
