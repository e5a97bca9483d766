/** Notices about a guide: staff hear of what they have to decide, the show's people of what was decided. */
import { reviewsInCity } from '../../cities/pilots/pilots.ts';
import { tell } from '../../posts/notices.ts';
import { holds } from '../../server/rights.ts';
import { audit } from '../../staff/audit.ts';
import { changeProduction, producersOf, type ShowAtWork } from '../productions.ts';

const addressOf = ({ show }: ShowAtWork, place: string): string => `#/production/${show.id}/${place}`;

const tellAll = (work: ShowAtWork, accounts: string[], text: string, href: string, note = ''): void => {
  const news = {
    kind: 'work',
    text,
    href,
    actor: work.account.id,
    show: work.show.id,
  } as const;
  for (const account of accounts) tell(work.town, { ...news, account, ...(note && { note }) });
};

export const tellStaff = (work: ShowAtWork, text: string, place: string): void => {
  const staff = [...work.town.accounts.values()].filter(
    (account) => holds(account, 'operations_lead') || reviewsInCity(work.town, account.id, work.show.id),
  );
  tellAll(
    work,
    staff.map(({ id }) => id),
    text,
    addressOf(work, place),
  );
};

/** What the show's people can do after a decision, and where. Without it, the notice links to what was decided. */
interface Next {
  words: string;
  href: string;
}

/** Records a staff decision: raises the revision, adds to both histories, and notifies the show's people. */
export const recordDecision = (
  work: ShowAtWork,
  deed: string,
  label: string,
  place: string,
  reason = '',
  next?: Next,
): void => {
  const { town, account, show } = work;
  changeProduction(town, show.id, account.id, label);
  const news = `${show.title}: ${label}${next ? `. ${next.words}` : ''}`;
  tellAll(work, producersOf(town, show.id), news, next?.href ?? addressOf(work, place), reason);
  audit(town, {
    actor: account,
    action: `production.${deed}`,
    did: `recorded a decision on ${show.title}: ${label}`,
    object: { id: show.id, name: show.title, href: addressOf(work, place) },
    reason: reason || label,
    scene: show.sceneId,
  });
};
