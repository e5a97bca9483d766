/** Visit instructions for one band, current and outdated; a delegate with read access; a coordinator for media only. */
import type { Account } from '../../account/people.ts';
import { savePacket } from '../../booking/packets.ts';
import { join } from '../../pages/teams.ts';
import { productionOf, showAtWork } from '../../production/productions.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { passCrewGates } from '../../sample/sample-work.ts';
import { hour } from '../../server/clock.ts';
import type { Town } from '../../server/town.ts';
import { earlier } from '../../staffing/shifts/sample-shifts.ts';

export const seed = (town: Town): void => {
  // The crew gates are passed before the instructions are shared and the positions handed out.
  for (const username of ['marisol', 'cass.t', 'lostproperty']) passCrewGates(town, sampleId(username));
  // Saves instructions for one band as Ines and returns the packet, so the caller can still adjust
  // it.
  const share = (show: string, instructions: object) => {
    const work = showAtWork(town, town.accounts.get(sampleId('ines.k')) as Account, show);
    // The production's current revision is read for each show, because a save with an old one is
    // refused as a conflict.
    const agreed = { confirm: true, reason: 'The advance is complete.', projectRevision: work.production.revision };
    // The save runs as if it were 48 hours ago, so the instructions look older than the town's
    // present.
    return earlier(town, town.clock.now() - 48 * hour, () =>
      savePacket(work, 'velvet-hinge', { ...agreed, ...instructions }),
    );
  };
  share('exit-sign', {
    reportTo: 'Ines Kaplan, at the side door. Ring twice.',
    loadInNote: 'Four steps down from the alley, no elevator.\nThe house kit stays up; bring cymbals and snare.',
    travelNotes: 'One van fits behind the building. The bridge closes at eleven, so leave by the canal road.',
    advance: {
      parking: 'Behind the building, from four.',
      backline: 'House kit and an 8x10 cabinet.',
      hospitality: 'Soup at six. Tell us about allergies.',
      wifi: 'anvil-backstage / strike-while-hot',
      curfew: '11:30 PM',
    },
    resources: [{ label: 'Map of the alley', url: 'https://files.example.org/anvil-room/alley' }],
  });
  // Out of date: the doors time has changed since.
  share('foghorn-in-e', { reportTo: 'The ticket window on the pier.' }).basis = '';
  // `as const` keeps the literal type, so the list fits the known page actions and not just
  // strings.
  const actions = ['organization.booking.read' as const];
  // This membership is hidden and carries a single action, reading bookings. The manager can
  // therefore see offers but not accept them.
  join(town, {
    account: sampleId('ren.a'),
    page: 'artist:dj-lost-property',
    role: 'Manager',
    positions: [],
    actions,
    hidden: true,
  });
  // This replaces the whole marketing list of the show, so anybody listed there before would lose
  // the position.
  productionOf(town, 'exit-sign').positions.marketing = [sampleId('jo.m')];
};
