/** The accounts: who they are, how they sign in, and how far they have come on the way to membership. */
import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto';
import type { EntryPreparation, EntryState } from '../../site/records/account-records.ts';
import type { Permission } from '../../site/records/session-records.ts';
import { mediaUrl } from '../posts/media.ts';
import type { Town } from '../server/town.ts';

export interface Account {
  id: string;
  username: string;
  email: string;
  /** The hash that `sealed` returns. */
  password: string;
  created?: string;
  verified: boolean;
  entry: EntryState | 'denied';
  /** A permission with a `grant` ends together with that grant. */
  permissions: (Permission & { grant?: string })[];
  /** The reviewers' note to the person. */
  memberMessage?: string;
  preparation: EntryPreparation;
  onboarded: boolean;
  /** The page that they wanted to open before they signed up or in. */
  returnTo?: string;
  /** When the last confirmation mail was sent, and whether it bounced. */
  mailed?: { at: number; failed?: boolean };
  /** While they are restricted: the state to go back to, why, by whom, and the decision that holds the notices. */
  restriction?: { previous: Account['entry']; reason: string; by: string; decision: string };
  testAccount?: boolean;
  disabled?: boolean;
  /** Staff have closed community posting to them. */
  postingClosed?: boolean;
  /** Who they are in the sample scene, as the preview page tells it. */
  about?: string;
}

/** Whether an account was accepted, and is not disabled. */
export const isHere = ({ entry, disabled }: Account): boolean => entry === 'accepted' && !disabled;

export const stores = () => ({ accounts: new Map<string, Account>() });

/** A member's name, link and picture, as lists show them. */
export const cardOf = (town: Town, { id, username }: Account) => {
  const { display_name = username, photo } = town.profiles.get(id) ?? {};
  const photoUrl = mediaUrl(town, photo);
  return { username, display_name, href: `#/profile/${username}`, ...(photoUrl && { photoUrl }) };
};

const digest = (password: string, salt: string): Buffer => scryptSync(password, salt, 32);

export const sealed = (password: string): string => {
  const salt = randomBytes(16).toString('hex');
  return `${salt}:${digest(password, salt).toString('hex')}`;
};

export const opens = (password: unknown, account: Account): boolean => {
  const [salt = '', kept = ''] = account.password.split(':');
  return typeof password === 'string' && timingSafeEqual(digest(password, salt), Buffer.from(kept, 'hex'));
};

const alike = (a: string, b: unknown): boolean => a.toLowerCase() === String(b).trim().replace(/^@/, '').toLowerCase();

export const withUsername = (town: Town, username: unknown): Account | undefined =>
  [...town.accounts.values()].find((account) => alike(account.username, username));

export const withEmail = (town: Town, email: unknown): Account | undefined =>
  [...town.accounts.values()].find((account) => alike(account.email, email));
