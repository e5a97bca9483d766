/** The three queues, with their sections of the Admin Desk. */
const queue = (section: string, title: string) => ({
  section,
  title,
  href: `#/admin/${section.replace(' ', '-')}`,
});

export const reviewQueues = {
  accounts: queue('account approvals', 'Account approvals'),
  profiles: queue('profile approvals', 'Profile approvals'),
  access: queue('band access', 'Band + venue access'),
};
