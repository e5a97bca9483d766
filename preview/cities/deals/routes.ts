/** The routes of booking inquiries and deal memos. */
import { Hono } from 'hono';
import { crewMember } from '../../crew/workspace.ts';
import { workOn } from '../../production/productions.ts';
import type { Env } from '../../server/http.ts';
import { toolRoutes } from '../tool-routes.ts';
import { agreementsOf, writeMemo } from './deal-memos.ts';
import { decideInquiry, inquiriesOf, submitInquiry } from './inquiries.ts';

/**
 * Both tools are mounted at the root, since each brings its own path. What open returns is handed
 * to read and write.
 */
export const routes = new Hono<Env>()
  .route(
    '/',
    toolRoutes('/booking', {
      open: (call) => ({ town: call.var.town, account: crewMember(call) }),
      read: ({ town, account }) => inquiriesOf(town, account),
      // An inquiry that exists is named by its id, so a request with an id is a decision and one
      // without is a new inquiry.
      write: ({ town, account }, sent) => (sent.id ? decideInquiry : submitInquiry)(town, account, sent),
    }),
  )
  .route(
    '/',
    toolRoutes('/show/:id/agreements', { open: (call) => workOn(call), read: agreementsOf, write: writeMemo }),
  );
