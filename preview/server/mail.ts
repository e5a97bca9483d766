/** Mail that would have been sent. It waits in the outbox of the preview page, with links that work once. */
import { hour } from './clock.ts';
import { type Call, ownedBy, refuse, secret } from './http.ts';
import type { Town } from './town.ts';

export type LinkKind = 'verify' | 'reset' | 'invite' | 'administrator';

export interface Mail {
  id: string;
  to: string;
  at: number;
  subject: string;
  text: string;
  /** The token of the link in this mail. */
  token?: string;
  /** The link in this mail, if it needs no token. */
  href?: string;
}

/** A link that proves who opened it. */
export interface MailedLink {
  kind: LinkKind;
  /** The account it was made for; an invite has none yet. */
  account?: string;
  email: string;
  until: number;
  used?: boolean;
}

export const stores = () => ({
  mail: new Map<string, Mail>(),
  /** By the token that the link carries. */
  links: new Map<string, MailedLink>(),
});

/** A key for the first administrator is typed by hand, so it has no address. */
const addresses: Partial<Record<LinkKind, string>> = {
  verify: '/community/?verify=',
  reset: '/community/?reset=',
  invite: '/community/#/signup-invite/',
};

export const lifetimes: Record<LinkKind, number> = {
  verify: 24 * hour,
  reset: hour,
  invite: 7 * 24 * hour,
  administrator: 24 * hour,
};

export const send = (town: Town, mail: Omit<Mail, 'id' | 'at'>): void => {
  const id = secret();
  town.mail.set(id, { id, at: town.clock.now(), ...mail });
};

/** Mails a link. It replaces earlier links of the same kind to this address. */
export const sendLink = (
  town: Town,
  link: Pick<MailedLink, 'kind' | 'account' | 'email'>,
  letter: Pick<Mail, 'subject' | 'text'>,
): string => {
  for (const older of town.links.values())
    if (older.kind === link.kind && older.email === link.email) older.used = true;
  const token = secret();
  town.links.set(token, { ...link, until: town.clock.now() + lifetimes[link.kind] });
  send(town, { to: link.email, ...letter, token });
  return token;
};

export const closeLink = (town: Town, token: string): void => {
  const link = town.links.get(token);
  if (link) link.used = true;
};

export const isOpen = (town: Town, link: MailedLink | undefined): link is MailedLink =>
  link !== undefined && !link.used && link.until > town.clock.now();

/** Whether an account was sent a link of this kind that still works. */
export const holdsLink = (town: Town, kind: LinkKind, account: string): boolean =>
  ownedBy(town.links, account).some((link) => link.kind === kind && isOpen(town, link));

/** Takes a link that works once; a used or expired one is refused. */
export const takeLink = (call: Call, kind: LinkKind, token: unknown, refusal: string): MailedLink => {
  const { town } = call.var;
  const link = town.links.get(String(token));
  if (!isOpen(town, link) || link.kind !== kind) return refuse(400, refusal);
  link.used = true;
  return link;
};

/** The outbox, newest first, with the address that each letter leads to. */
export const outbox = (town: Town): (Mail & { open: boolean })[] =>
  [...town.mail.values()].reverse().map((mail) => {
    const link = town.links.get(mail.token ?? '');
    const address = link && addresses[link.kind];
    return { ...mail, open: Boolean(mail.href) || isOpen(town, link), ...(address && { href: address + mail.token }) };
  });
