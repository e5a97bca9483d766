/** Sends the forms of the photography desk. */
import { path } from '../../kit/answers.ts';
import { list, number, type Post, pathForm } from '../../kit/forms/path-form.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { typedWindow, wrongTime } from '../shared/media-desk.ts';
import { base } from './photo-desk.ts';

/**
 * `terms` becomes a copy of the whole body with the two typed times converted. They follow the
 * spread because they must replace the raw text. The original fields stay beside it.
 */
const withTerms = ({ body }: Post): void => {
  const [shootStart, shootEnd] = typedWindow(body.shootStart, body.shootEnd);
  body.terms = { ...body, shootStart, shootEnd };
};

/**
 * `withTerms` has to run first, since it copies from the full body that is then cut down to these
 * five keys.
 */
const offered = (post: Post): void => {
  withTerms(post);
  const { eventId, owner, title, expires, terms } = post.body;
  post.body = { eventId, owner, title, expires, terms };
};

const photos = { mediaIds: list, publicationIds: list };

/**
 * The first rule has no `when` and holds what the forms share: the address and the numeric
 * revisions. The others are chosen by form name, except the batch rule, which goes by the hidden
 * `batchId` because three forms carry it.
 */
export const photoForms = (shell: ScreenHelpers) => ({
  ...pathForm(shell, {
    pathOf: (form) => form.dataset.photographyForm,
    rules: [
      {
        // The form's own path follows `base`, so `/offer` goes to `/workspace/photography/offer`.
        to: ({ form }) => base + form.dataset.to,
        fields: { revision: number, briefRevision: number },
        message: 'Photography updated.',
      },
      {
        when: 'profile',
        fields: { galleryIds: list },
        send: ({ body, requestId }) => shell.api(`${base}/profile`, 'PUT', { ...body, requestId }),
        message: 'Photography preferences saved.',
        // The photographer's own page shows them, and is drawn from the session.
        session: true,
      },
      {
        when: 'offer',
        convert: offered,
        // The new assignment's id is known only from the answer, so the page to open next is built
        // from it.
        next: (_, { id }) => path`#/work/photography/${String(id)}`,
        listedIn: ['Photography', '#/work/photography'],
      },
      { when: 'amend', convert: withTerms },
      { when: 'deliver', fields: photos },
      {
        when: 'voluntary',
        fields: photos,
        next: (_, { id }) => path`#/work/photography/batch/${String(id)}`,
        listedIn: ['Photography', '#/work/photography'],
      },
      { when: ({ body }) => 'batchId' in body, fields: { mediaIds: list } },
      { when: 'publish', message: 'Selected gallery photos published.' },
    ],
  }),
  fieldOf: wrongTime('shootStart', 'shootEnd'),
});
