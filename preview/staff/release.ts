/** The release status that administrators see of the running version. */
import { Hono } from 'hono';
import manifest from '../../package.json' with { type: 'json' };
import type { ReleaseStatus } from '../../site/records/staff-records.ts';
import type { Env } from '../server/http.ts';
import { administrator } from '../server/rights.ts';

/**
 * Built once when the module loads and the same for each request. Only the version is read from
 * elsewhere, the package manifest, so a release changes it there.
 */
const status: ReleaseStatus = {
  notice: 'This community runs on one machine, with a sample scene. Nothing of it is published.',
  evidenceCurrent: false,
  version: manifest.version,
  candidate: 'local preview',
  checks: [],
  journeys: [
    {
      title: 'Find a show',
      description: 'Filter the shows, open one and keep it for later.',
      href: '#/shows',
      action: 'Browse shows',
    },
    {
      title: 'Publish as a band',
      description: 'Choose the identity that new posts start with.',
      href: '#/context',
      action: 'Choose an identity',
    },
  ],
  knownLimits: [
    { title: 'Mail', state: 'not_connected', details: 'Messages stay in the outbox of the preview page.' },
    { title: 'Ticket sellers', state: 'not_connected', details: 'Ticket links lead to sample addresses.' },
  ],
  sourceHash: '',
};

export const routes = new Hono<Env>().get('/admin/release', (call) => {
  // Has to come before the answer. Its result is not used, so a refusal can only take effect by
  // leaving the handler with an exception.
  administrator(call);
  return call.json(status);
});
