/** The work that a member would leave undone if they lost their access. */
import { path } from '../../site/kit/answers.ts';
import type { Account } from '../account/people.ts';
import type { Town } from '../server/town.ts';

const duties: Record<string, string> = { operations_lead: 'show lead', checkin: 'door', show_auditor: 'show audit' };

/** What a member was given to do on shows that are not over. */
export const workOf = (town: Town, { permissions }: Account) =>
  permissions.flatMap(({ capability, event_id }) => {
    const show = town.shows.get(event_id);
    const kind = duties[capability];
    const isOpen = show && kind && show.date >= town.clock.day(-1) && show.status !== 'cancelled';
    return isOpen ? [{ title: show.title, kind, state: 'assigned', href: path`#/work/show/${show.id}/sheet` }] : [];
  });
