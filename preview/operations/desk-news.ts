/** Notices about what happens on a show's operations desk. */
import { path } from '../../site/kit/answers.ts';
import { tell } from '../posts/notices.ts';
import { producersOf, type ShowAtWork } from '../production/productions.ts';
import { holds } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { audit } from '../staff/audit.ts';

/** A show, and the member who does something on it. */
export type Acting = Pick<ShowAtWork, 'town' | 'account' | 'show'>;

export const deskHref = (show: string, tab: string): string => `${path`#/operations/${show}`}/${tab}`;

/** The page on which a recipient answers an assignment. */
export const assignmentHref = (id: string): string => path`#/work/partners/${id}`;

/** Sends "<show>: <news>" to these people. */
export const tellPeople = (
  { town, account, show }: Acting,
  people: readonly (string | undefined)[],
  news: string,
  href: string,
  { urgent = false, note = '' } = {},
): void => {
  const text = `${show.title}: ${news}`;
  for (const one of new Set(people))
    if (one && town.accounts.has(one))
      tell(town, {
        account: one,
        actor: account.id,
        kind: 'work',
        show: show.id,
        text,
        href,
        urgent,
        ...(note && { note }),
      });
};

/** Co-promoters do not see the finances, so only the lead gets the news of those tabs. */
export const tellProducers = (acting: Acting, news: string, tab: string): void => {
  const { town, show } = acting;
  const people = /^(?:budget|closeout)/.test(tab) ? [town.productions.get(show.id)?.lead] : producersOf(town, show.id);
  tellPeople(acting, people, news, deskHref(show.id, tab));
};

export const holdersOf = (town: Town, capability: string): string[] =>
  [...town.accounts.values()].filter((account) => holds(account, capability)).map(({ id }) => id);

/** Asks the administrators, or those with another capability, for a decision. */
export const askStaff = (acting: Acting, news: string, tab: string, capability = 'admin'): void =>
  tellPeople(acting, holdersOf(acting.town, capability), news, deskHref(acting.show.id, tab));

/** Notifies the show's people of a staff decision, and adds it to the audit. */
export const staffDecided = (acting: Acting, deed: string, news: string, tab: string, reason = ''): void => {
  const { town, account, show } = acting;
  tellProducers(acting, news, tab);
  audit(town, {
    actor: account,
    action: `operations.${deed}`,
    did: `recorded a decision on ${show.title}: ${news}`,
    object: { id: show.id, name: show.title, href: deskHref(show.id, tab) },
    reason: reason || news,
    scene: show.sceneId,
  });
};
