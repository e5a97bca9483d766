/** The private files of a partner offer: the recipient sends them, and those who run the show read them. */

import { Hono } from 'hono';
import type { AgencyFile, AgencySaved } from '../../site/records/operations-records.ts';
import { showAtWork } from '../production/productions.ts';
import { attach, changeRow, checkRow, fileFrom } from '../server/desk-records.ts';
import { body, type Call, type Env, member, refuse } from '../server/http.ts';
import { privateFileAnswer } from '../server/private-files.ts';
import { showRights } from '../server/rights.ts';
import { tellProducers } from './desk-news.ts';
import { isEngaged } from './partners.ts';

/** The crew of the night needs a stage plot; an attachment is for the show's own people. */
const kinds = [
  { end: 'partner-file', field: 'attachment', reader: 'manage', what: 'an attachment' },
  { end: 'stage-plot', field: 'plotFile', reader: 'day', what: 'a stage plot' },
] as const;

/**
 * The recipient always reaches the offer; others do so only when a reader right is named and they
 * hold it on this show. A missing offer and a forbidden one get the same 404, so the answer does
 * not reveal which ids exist.
 */
const partnerOn = (call: Call, reader?: 'manage' | 'day') => {
  const { town } = call.var;
  const account = member(call);
  const partner = town.partners.get(call.req.param('id') ?? '');
  const reaches =
    partner && (partner.owner === account.id || (reader && showRights(town, account, partner.show)[reader]));
  if (!partner || !reaches) return refuse(404, 'This offer is not available to your account.');
  return { town, account, partner };
};

export const routes = new Hono<Env>();

// Each kind gets a GET and a POST on the same path. The field names the property of the partner
// row that holds the file.
for (const { end, field, reader, what } of kinds)
  routes
    .get(`/workspace/agency/${end}/:id`, async (call) => {
      const { town, partner } = partnerOn(call, reader);
      // The attachment stays shut until the offer is accepted, even for its recipient. A stage
      // plot has no such condition.
      if (field === 'attachment' && !isEngaged(partner)) refuse(403, 'An attachment opens once the offer is accepted.');
      return call.json((await privateFileAnswer(town, partner[field]?.id)) satisfies AgencyFile);
    })
    .post(`/workspace/agency/${end}/:id`, async (call) => {
      const sent = await body(call);
      // No reader right is passed, so only the recipient can send a file; a manager gets the 404.
      const { town, account, partner } = partnerOn(call);
      checkRow(partner, sent);
      if (!isEngaged(partner)) refuse(409, 'Files can be sent once the offer is accepted.');
      const file = fileFrom(sent) ?? refuse(400, 'Choose a file up to 4 MB.');
      // The old file is removed only after every check has passed, so a refused upload leaves it
      // in place. The row then points to the new one.
      town.privateFiles.delete(partner[field]?.id ?? '');
      changeRow(partner, { [field]: attach(town, file) });
      tellProducers(showAtWork(town, account, partner.show), `${what} came for “${partner.title}”`, 'partners');
      return call.json({ id: partner.id } satisfies AgencySaved);
    });
