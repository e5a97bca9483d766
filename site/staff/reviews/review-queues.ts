/** The three queues, with their sections of the Admin Desk. */
import type { ReviewQueueName } from '../../records/review-records.ts';

const queue = (name: ReviewQueueName, section: string, title: string) => ({
  name,
  section,
  title,
  href: `#/admin/${section.replace(' ', '-')}`,
});

export const reviewQueues = {
  accounts: queue('accounts', 'account approvals', 'Account approvals'),
  profiles: queue('profiles', 'profile approvals', 'Profile approvals'),
  access: queue('access', 'band access', 'Band + venue access'),
};
