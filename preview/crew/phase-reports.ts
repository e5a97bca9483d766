/** The log of phases that were handed in and of their reviews. It is read from the guides. */

import { Hono } from 'hono';
import type { PhaseReportEntry, PhaseReportEvidence, PhaseReportLog } from '../../site/records/desk-records.ts';
import { keptPhase, type Submission } from '../production/guide/guides.ts';
import { phasePlans } from '../production/guide/phase-plans.ts';
import { tasksOn } from '../production/tasks/tasks.ts';
import { type Call, type Env, member, refuse } from '../server/http.ts';
import { holds } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { withoutUndefined } from '../server/without-undefined.ts';
import { pageFrom } from '../staff/paging.ts';
import { personName } from './crew-members.ts';

/** The newest first. */
const logOf = (call: Call) => {
  const { town } = call.var;
  // Both routes below get their lines from this method, so this one check covers the list and the
  // single entry alike.
  if (!holds(member(call), 'operations_lead'))
    refuse(403, 'Phase reports are for administrators and operations leads.');
  // The log is put together again for each request by walking through every guide and every phase
  // plan. A submission without a review gives one line, a reviewed one gives two.
  return [...town.guides]
    .flatMap(([show, guide]) =>
      phasePlans.flatMap(({ id: phase, title }) =>
        keptPhase(guide, phase).submissions.flatMap((submission) => {
          const { id, by, at, review } = submission;
          // A guide can name a show that is not in the store. Its entries stay in the log under
          // the substitute title.
          const event = { id: show, title: town.shows.get(show)?.title ?? 'Unavailable show' };
          const line = (type: string, id: string, status: string, actor: string, created: string, note = '') => ({
            type,
            submission,
            note,
            entry: { id, title, status, phase, event, created, actor: personName(town, actor) },
          });
          // Both lines share the submission but need ids of their own, because the second route
          // looks entries up by id. A reviewed submission `s1` gives `s1` and `s1-review`.
          const handedIn = line('submissions', id, 'submitted', by, at);
          // The decision stands before the submission. The sort is stable, so it stays on top even
          // if both have the same time.
          return review
            ? [line('decisions', `${id}-review`, review.status, review.by, review.at, review.note), handedIn]
            : handedIn;
        }),
      ),
    )
    .sort((one, other) => other.entry.created.localeCompare(one.entry.created));
};

/**
 * Shows the evidence as it stood when the phase was handed in: deliveries made later than `at` are
 * left out, one made at that very moment counts. The tasks themselves are read as they are now, so
 * a new title shows, and a task that `tasksOn` no longer returns is missing.
 */
const evidenceOf = (town: Town, show: string, { snapshot, at }: Submission): PhaseReportEvidence[] =>
  tasksOn(town, show)
    .filter(({ id }) => snapshot.evidenceTaskIds.includes(id))
    .map(({ id, title, deliveries, files }) => ({
      id,
      title,
      deliveries: deliveries
        .filter(({ created }) => created <= at)
        .map(({ version, stage, url, fileId }) =>
          withoutUndefined({ version, stage, url, file: files.find((file) => file.id === fileId) }),
        ),
    }));

export const routes = new Hono<Env>()
  .get('/workspace/desk/phase-reports', (call) => {
    const log = logOf(call);
    // A filter that is absent or empty lets everything through; any other value must match
    // exactly.
    const fits = (name: string, value: string) => [undefined, '', value].includes(call.req.query(name));
    const { items, page, more } = pageFrom(
      call,
      log.filter(({ type, entry }) => fits('show', entry.event.id) && fits('phase', entry.phase) && fits('type', type)),
      25,
    );
    // The choice of shows comes from the whole log, not from the filtered lines, so picking one
    // show does not remove the others from the list. The map keeps one entry for each show, in the
    // order of its newest line.
    return call.json({
      shows: [...new Map(log.map(({ entry: { event } }) => [event.id, event])).values()],
      phases: phasePlans.map(({ id, title }) => ({ id, title })),
      entries: items.map(({ entry }) => entry),
      page,
      more,
    } satisfies PhaseReportLog);
  })
  .get('/workspace/desk/phase-reports/:id', (call) => {
    const { entry, submission, note } =
      logOf(call).find((line) => line.entry.id === call.req.param('id')) ??
      refuse(404, 'This report is not in the log.');
    const { fields, summary, links } = submission.snapshot;
    const evidence = evidenceOf(call.var.town, entry.event.id, submission);
    return call.json({
      entry,
      snapshot: { fields, summary, links, evidence, report: { note, logId: submission.id } },
    } satisfies PhaseReportEntry);
  });
