/** The paths of the photography desk. */
import { Hono } from 'hono';
import type { PhotoBatchView } from '../../../site/records/photography-records.ts';
import type { Account } from '../../account/people.ts';
import { isPhotographer } from '../../account/portfolio.ts';
import { showAtWork } from '../../production/productions.ts';
import { type Call, type Env, member, refuse, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { eventFacts, showNamed } from '../desk-facts.ts';
import { writing } from '../media-fields.ts';
import { assignmentFor } from './assignments.ts';
import { batchFor, batchRights, batchView, moveBatch, submitBatch } from './batches.ts';
import { preferencesOf, savePreferences } from './preferences.ts';
import { offerCoverage, takeStep } from './steps.ts';
import { accessList, assignmentView, isQualified, photographyList, takesVoluntaryPhotos } from './views.ts';

/**
 * Returns the account itself, so that the check can be wrapped around an argument. The profile
 * routes use it for reading and saving alike.
 */
const photographer = (town: Town, account: Account): Account =>
  isPhotographer(town, account) ? account : refuse(403, 'A photographer profile is required.');

/**
 * The parameter is typed as optional. An absent one becomes an empty id, which the lookups then
 * handle as any other id.
 */
const idOf = (call: Call): string => call.req.param('id') ?? '';

/**
 * Hono tries handlers in the order of registration, so the fixed paths have to stay above `/:id`.
 * Otherwise a request for `/profile` would be taken for an assignment with the id "profile".
 */
export const routes = new Hono<Env>()
  .basePath('/workspace/photography')
  .get('/', (call) => call.json(photographyList(call.var.town, member(call), call.req.query())))
  .get('/access', (call) =>
    call.json(accessList(showAtWork(call.var.town, member(call), call.req.query('eventId') ?? '', 'day'))),
  )
  .get('/profile', (call) => call.json(preferencesOf(call.var.town, photographer(call.var.town, member(call)))))
  .put(
    '/profile',
    writing((town, account, sent) => savePreferences(town, photographer(town, account), sent)),
  )
  .post(
    '/offer',
    writing((town, account, sent) => ({
      id: offerCoverage(showAtWork(town, account, text(sent.eventId), 'assign'), sent),
    })),
  )
  .post(
    '/voluntary',
    writing((town, account, sent) => {
      // These checks keep the promise that submitBatch expects of its caller: first that the
      // person may deliver at all, then that the show takes voluntary photos.
      if (!isQualified(town, account)) refuse(403, 'An approved photographer profile is required.');
      const show = showNamed(town, text(sent.eventId));
      if (!takesVoluntaryPhotos(town, show)) refuse(400, 'Choose a public show that has taken place.');
      // No assignment is passed, which is what makes the batch voluntary.
      return { id: submitBatch({ town, account, show }, sent).id };
    }),
  )
  .get('/batch/:id', (call) => {
    const { town } = call.var;
    const account = member(call);
    // Comes before the event is looked up, so an account without rights gets a 404 and learns
    // nothing about the show.
    const batch = batchFor(town, account, idOf(call));
    const { title, timeZone } = eventFacts(town, showNamed(town, batch.show));
    const rights = batchRights(town, account, batch);
    // The rights go out beside the batch, so the page can tell which actions this viewer has. They
    // are worked out again when an action is sent.
    return call.json({
      ...rights,
      event: { title, timeZone },
      batch: batchView(town, account, batch),
    } satisfies PhotoBatchView);
  })
  .post(
    '/batch/:id',
    writing((town, account, sent, id) => {
      // Opening the batch needs any one right, and moveBatch then asks for the right that belongs
      // to the action. A reviewer who tries to withdraw therefore gets a 403, and a stranger a
      // 404.
      const batch = batchFor(town, account, id);
      moveBatch({ town, account, show: showNamed(town, batch.show) }, batch, sent);
    }),
  )
  .get('/:id', (call) => {
    const { town } = call.var;
    const account = member(call);
    return call.json(assignmentView(town, account, assignmentFor(town, account, idOf(call))));
  })
  .post(
    '/:id',
    writing((town, account, sent, id) => {
      // The assignment is fetched first because it names the show on which the account's access is
      // then checked.
      const assignment = assignmentFor(town, account, id);
      takeStep(showAtWork(town, account, assignment.show, 'view'), assignment, sent);
    }),
  );
