/** The audit history as administrators read, check and export it. */

import { Hono } from 'hono';
import { dayInZone, sceneZone } from '../../../site/kit/time/scene-clock.ts';
import type { AuditExport, AuditFilters, AuditIntegrity, AuditList } from '../../../site/records/audit-records.ts';
import { sceneChoices } from '../../cities/scenes.ts';
import { type Env, text } from '../../server/http.ts';
import { administrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { twoSteps } from '../../server/two-steps.ts';
import { sealOf } from '../audit.ts';
import { matches, pageAt } from '../paging.ts';

/**
 * Filters the whole history first and then cuts a page of 25, so `total` counts the matches and
 * not the lines on the page. The list and the export both use it, which makes them agree on what a
 * page holds.
 */
const listOf = (town: Town, asked: Partial<AuditFilters> | undefined, page: unknown): AuditList => {
  const read = (name: keyof AuditFilters) => text(asked?.[name], 200);
  const actor = read('actor');
  const object = read('object');
  const scene = read('scene');
  const category = read('category');
  const from = read('from');
  const to = read('to');
  // Days are compared as text in the scene's zone, both ends included. An unset start lets each
  // day pass by itself, but an unset end needs its own test. Reversing before the stable sort puts
  // the later of two lines with equal times first.
  const found = [...town.audit.values()]
    .filter((line) => {
      const { at, sentence, technical } = line.entry;
      const day = dayInZone(Date.parse(at), sceneZone);
      return (
        matches(actor, line.actorName) &&
        matches(object, line.objectName, technical.objectId, sentence) &&
        matches(category, technical.action) &&
        (!scene || line.scene === scene) &&
        day >= from &&
        (!to || day <= to)
      );
    })
    .map(({ entry }) => entry)
    .reverse()
    .sort((one, other) => Date.parse(other.at) - Date.parse(one.at));
  return {
    filters: { actor, object, scene, category, from, to },
    scenes: sceneChoices(town),
    ...pageAt(page, found, 25),
    total: found.length,
  };
};

/**
 * Recomputes each seal from the line and the one stored before it, so the order of the map
 * matters. The first line has no predecessor, and an empty history counts as intact.
 */
const integrityOf = (town: Town): AuditIntegrity => {
  const lines = [...town.audit.values()];
  const altered = lines.filter((line, place) => line.seal !== sealOf(lines[place - 1], line)).length;
  const notice = altered
    ? 'Some records no longer match their seals.'
    : 'Every record matches its seal and the one before it.';
  return {
    integrity: { state: altered ? 'differences_found' : 'intact', sealed: lines.length, unsealed: 0, altered, notice },
  };
};

export const routes = new Hono<Env>()
  .get('/admin/audit', (call) => {
    administrator(call);
    // `integrity` and `page` are taken out, so that only filters remain. Any non-empty `integrity`
    // asks for the check instead of the list.
    const { integrity, page, ...filters } = call.req.query();
    return call.json(integrity ? integrityOf(call.var.town) : listOf(call.var.town, filters, page));
  })
  .post('/admin/audit/export', async (call) => {
    administrator(call);
    const { town } = call.var;
    // The entries themselves are the revision, so new lines that shift the page also change it.
    const plan = (sent: { filters?: AuditFilters; page?: number }) => {
      const { filters, page, items } = listOf(town, sent.filters, sent.page);
      // Left out: the reasons, as they are written for the staff and may quote evidence.
      const entries = items.map(({ id, at, sentence, technical }) => ({ id, at, sentence, ...technical }));
      return {
        revision: entries,
        preview: {
          effect: 'The file holds who did what and when. Reasons, evidence and snapshots are left out.',
          count: entries.length,
        },
        // Changes nothing in the town; it only writes out the entries gathered above.
        apply: (): AuditExport => ({
          data: JSON.stringify({ filters, page, entries }, null, 2),
          filename: `kx-audit-${town.clock.day()}-page-${page}.json`,
        }),
        audit: {
          action: 'audit.export',
          did: 'exported a page of the audit history',
          object: { id: 'audit' },
          reason: `Page ${page}`,
        },
      };
    };
    return call.json(await twoSteps(call, plan));
  });
