/** The three queues, with their sections of the Admin Desk. */
const queue = (section: string, title: string, approved: string) => ({
  section,
  title,
  /** What an applicant reads with an approval, unless the reviewer writes something else. */
  approved,
  href: `#/admin/${section.replace(' ', '-')}`,
});

export const reviewQueues = {
  accounts: queue(
    'account approvals',
    'Account approvals',
    'Welcome in. Your account is open: look at the shows and say where u are going.',
  ),
  profiles: queue(
    'profile approvals',
    'Profile approvals',
    'Your page is approved. Open it to see how others find it.',
  ),
  access: queue(
    'band access',
    'Band + venue access',
    'Your request is approved. If it came with an offer, accept it under “Shared pages” to begin.',
  ),
};
