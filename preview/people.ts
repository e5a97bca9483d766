/** Accounts of the town: who they are, how they sign in and how far they have come through the door. */
import type { Permission } from '../site/kit/session.ts';

export type EntryState =
  'email_needed' | 'email_sent' | 'waiting_review' | 'changes_requested' | 'denied' | 'restricted' | 'accepted';

export interface Account {
  id: string;
  username: string;
  email: string;
  password: string;
  verified: boolean;
  entry: EntryState;
  permissions: Permission[];
  testAccount?: boolean;
  disabled?: boolean;
}
