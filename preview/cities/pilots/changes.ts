/** What all writes to a city share: the version check, the setup history and the notifications. */
import { path } from '../../../site/kit/answers.ts';
import type { CityChange, CityChangePreview } from '../../../site/records/city-records.ts';
import { type Account, isHere, withUsername } from '../../account/people.ts';
import { tell } from '../../posts/notices.ts';
import { read, type Sent } from '../../server/desk-records.ts';
import { checkRevision, refuse, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import type { Plan } from '../../server/two-steps.ts';
import { namedPerson } from '../../staff/paging.ts';
import type { City } from './pilots.ts';
import type { CityAtWork } from './rights.ts';

export type Working = Pick<CityAtWork, 'town' | 'account' | 'city'>;

/** A checked write. Nothing has changed until `apply` is called. */
export interface Change {
  preview: Omit<CityChangePreview, 'intent' | 'signature'>;
  /** For the audit history, before the city's name: "activated the private pilot of". */
  did: string;
  /** The name in the setup history, where that of the intent is not clear enough. */
  action?: string;
  reason?: string;
  /** Not a change of the setup: no new version, and no entry in the setup history. */
  aside?: boolean;
  apply?(): void;
  answer?: Omit<CityChange, 'id'>;
}

export type Intents<Work = CityAtWork> = Record<string, (work: Work, sent: Sent) => Change>;

export const cityHref = ({ id }: City, section = ''): string => path`#/work/cities/${id}` + (section && `/${section}`);

export const nameOf = ({ setup }: City): string => setup.identity.name;

export const nameIn = (town: Town, account: string | undefined, otherwise: string): string =>
  namedPerson(town, account)?.name ?? otherwise;

export const requiredText = (sent: unknown, refusal: string): string => read.passage(sent) || refuse(400, refusal);

export const acceptedMember = (town: Town, username: unknown): Account => {
  const account = withUsername(town, text(username, 1500));
  return account && isHere(account) ? account : refuse(400, 'No accepted member has this @username.');
};

export const tellOf = (
  { town, account: actor, city }: Working,
  account: string | undefined,
  news: string,
  href: string,
): void => {
  if (account && town.accounts.has(account))
    tell(town, { account, kind: 'work', text: `${nameOf(city)}: ${news}`, href, actor: actor.id });
};

/** Checks the write that a request asks for and returns its plan. */
export const planOf = <Work extends Working>(
  work: Work,
  intents: Intents<Work>,
  sent: Sent,
): Plan<Omit<CityChangePreview, 'signature'>, CityChange> => {
  const { town, account, city } = work;
  const intent = text(sent.intent);
  const check = (Object.hasOwn(intents, intent) && intents[intent]) || refuse(400, 'Choose what to review.');
  checkRevision(sent.version ?? 0, city.version, 'This city changed since you opened it.');
  const { preview, did, action = intent, reason = '', aside, apply, answer } = check(work, sent);
  return {
    revision: preview,
    preview: { intent, ...preview },
    apply() {
      apply?.();
      if (!aside) {
        city.version++;
        city.history.push({ action, by: account.id, at: town.clock.stamp(), reason });
      }
      return { id: city.id, ...answer };
    },
    audit: {
      action: `city.${intent}`,
      did: `${did} ${nameOf(city)}`,
      object: { id: city.id, name: nameOf(city), href: cityHref(city) },
      reason: reason || preview.effect,
      scene: city.id,
    },
  };
};
