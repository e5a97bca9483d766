/** The tabs of the settings. One of them is a page of the notification center, which shows the same tabs. */
import type { Markup } from '../../kit/markup.ts';
import { sectionSwitch } from '../../kit/parts/section-switch.ts';

const labels = {
  account: 'Account',
  visibility: 'My visibility',
  borough: 'Borough',
  activity: 'Activity sharing',
  notifications: 'Notifications',
  connections: 'Connections',
  data: 'Data',
};

export type SettingsSection = keyof typeof labels;

export const settingsTabs = (current: SettingsSection): Markup =>
  sectionSwitch(
    Object.entries(labels).map(([key, label]) => ({
      href: `#/settings/${key}`,
      label,
      current: key === current,
    })),
    { tabs: 'Settings sections', selector: 'Section' },
  );
