/** The paths of the video desk, and who may take which step of a project. */
import { Hono } from 'hono';
import type { VideoRights } from '../../../site/records/video-work-records.ts';
import { checkRevision, type Env, member, refuse } from '../../server/http.ts';
import { writing } from '../media-fields.ts';
import { approveClip, publishClip, removeClip, saveClip } from './clips.ts';
import { createProject, feedback, reassign, reply, review, type Step, source, version, withdraw } from './making.ts';
import { atWork, projectFor } from './projects.ts';
import { publish, release, rights, schedule, unpublish } from './releasing.ts';
import { projectView, videoList } from './views.ts';

/**
 * Any one of the listed rights is enough for a step. `reply` takes `ownCapture` and `ownEdit`,
 * which hold from the offer on, whereas `source` and `version` need the rights that come with
 * accepted work.
 */
const steps = new Map<unknown, [Step, ...who: (keyof VideoRights)[]]>([
  ['reply', [reply, 'ownCapture', 'ownEdit']],
  ['reassign', [reassign, 'manager']],
  ['source', [source, 'capture', 'editor']],
  ['version', [version, 'editor']],
  ['feedback', [feedback, 'review']],
  ['review', [review, 'review']],
  ['rights', [rights, 'review']],
  ['release', [release, 'publisher']],
  ['schedule', [schedule, 'publisher']],
  ['publish', [publish, 'publisher']],
  ['unpublish', [unpublish, 'publisher', 'manager']],
  ['clip-save', [saveClip, 'publisher', 'capture', 'editor']],
  ['clip-approve', [approveClip, 'review']],
  ['clip-publish', [publishClip, 'publisher']],
  ['clip-remove', [removeClip, ...atWork]],
]);

/**
 * The action is checked first, then the right, then the revision, and the step runs last. Somebody
 * without the right gets 403 even when their form is also out of date.
 */
export const takeVideoStep: Step = (at, sent) => {
  const [step, ...who] = steps.get(sent.action) ?? refuse(400, 'Choose an action.');
  if (!who.some((right) => at.rights[right])) refuse(403, 'You cannot take this step on this video work.');
  checkRevision(sent.revision, at.video.revision, 'This video work changed since you opened it.');
  return step(at, sent);
};

/**
 * `/create` must stand before the POST on `/:id`, which would otherwise take “create” for a
 * project id. The withdrawal paths carry the id of a source or version instead of a project, so
 * they bypass `projectFor` and the table of steps.
 */
export const routes = new Hono<Env>()
  .basePath('/workspace/video')
  .get('/', (call) => call.json(videoList(call.var.town, member(call), call.req.query())))
  .get('/:id', (call) =>
    call.json(projectView(projectFor(call.var.town, member(call), call.req.param('id')), call.req.query())),
  )
  .post(
    '/create',
    writing((town, account, sent) => ({ id: createProject(town, account, sent) })),
  )
  .post(
    '/source/:id',
    writing((town, account, sent, id) => withdraw(town, account, 'source', id, sent)),
  )
  .post(
    '/version/:id',
    writing((town, account, sent, id) => withdraw(town, account, 'version', id, sent)),
  )
  .post(
    '/:id',
    writing((town, account, sent, id) => takeVideoStep(projectFor(town, account, id), sent)),
  );
