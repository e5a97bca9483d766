/** The band that a request is about, with the caller's role and rights in it. */
import type { Account } from '../account/people.ts';
import { type Call, keyOf, member, refuse } from '../server/http.ts';
import { isAdministrator, pageRights } from '../server/rights.ts';
import type { Town } from '../server/town.ts';

/**
 * Adds the workspace right, which an administrator has even without belonging to the band; the
 * other rights come from pageRights unchanged.
 */
export const bandRights = (town: Town, account: Account, band: string) => {
  const rights = pageRights(town, account, `artist:${band}`);
  return { ...rights, workspace: rights.member || isAdministrator(account) };
};

/**
 * Handlers call this first: it settles who is asking before it looks up the band, and an unknown
 * band ends the request with a 404.
 */
export const aboutBand = (call: Call) => {
  const account = member(call);
  const { town } = call.var;
  const band = town.bands.get(call.req.param('id') ?? '') ?? refuse(404, 'This band page is not available.');
  const page = `artist:${band.id}`;
  const membership = town.memberships.get(keyOf(account.id, page));
  // A role held in the band comes before 'administrator', and someone with neither gets an empty
  // string.
  const role = membership?.role ?? (isAdministrator(account) ? 'administrator' : '');
  return {
    town,
    account,
    band,
    page,
    role,
    positions: membership?.positions ?? [],
    rights: bandRights(town, account, band.id),
  };
};
