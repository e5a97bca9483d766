/** What the writes of a city have in common: the version they are made on, the history, and who is told. */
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

/** A write that was checked and has changed nothing yet. */
export interface Change {
  preview: Omit<CityChangePreview, 'intent' | 'signature'>;
  /** For the audit history, before the city's name: "activated the private pilot of". */
  did: string;
  /** What the setup history calls it, where its intent says too little. */
  action?: string;
  reason?: string;
  /** It is no part of the setup: the version stays, and the setup history does not tell of it. */
  aside?: boolean;
  apply?(): void;
  answer?: Omit<CityChange, 'id'>;
}

export type Intents<Work = CityAtWork> = Record<string, (work: Work, sent: Sent) => Change>;

export const cityHref = ({ id }: City, section = ''): string => path`#/work/cities/${id}` + (section && `/${section}`);

export const nameOf = ({ setup }: City): string => setup.identity.name;

export const nameIn = (town: Town, account: string | undefined, otherwise: string): string =>
  namedPerson(town, account)?.name ?? otherwise;

export const needed = (sent: unknown, refusal: string): string => read.passage(sent) || refuse(400, refusal);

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

/** Checks the write that a body names. */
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
