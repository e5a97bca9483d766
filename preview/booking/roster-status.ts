/** Whether a band is inactive in the roster. Administrators set this on the band's page and in its booking record. */
import type { Account } from '../account/people.ts';
import { changeDetails, detailsOf } from '../pages/kits.ts';
import type { BandRecord } from '../sample/roster.ts';
import type { Sent } from '../server/desk-records.ts';
import { refuse } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import { audit } from '../staff/audit.ts';

/**
 * Records a roster change in the audit trail; the caller words what was done. The object id has
 * the same 'artist:' form as the band's page key.
 */
export const auditRoster = (town: Town, actor: Account, { id, name }: BandRecord, did: string, reason: string): void =>
  void audit(town, {
    actor,
    did,
    reason,
    action: 'booking.roster',
    object: { id: `artist:${id}`, name, href: `#/band/${id}` },
  });

export const setRosterStatus = (town: Town, actor: Account, band: BandRecord, sent: Sent, reason = ''): void => {
  const inactive = sent.inactive === true;
  const held = detailsOf(town, band.id).rosterInactive;
  // Comes before the conflict check, so asking for the status that already holds succeeds quietly
  // and leaves no audit entry, even from an outdated page.
  if (inactive === held) return;
  // If the page was opened while the band was active, it sends false; should the band be inactive
  // by now, the two differ and nothing is changed.
  if (sent.previousInactive !== held)
    refuse(409, 'Another administrator changed this roster status since you opened it.');
  changeDetails(town, band.id, { rosterInactive: inactive });
  auditRoster(
    town,
    actor,
    band,
    `marked ${band.name} ${inactive ? 'inactive' : 'active'} in the booking roster`,
    reason,
  );
};
