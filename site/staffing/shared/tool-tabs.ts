/** The tabs for members who are looking for work. */
import type { Markup } from '../../kit/markup.ts';
import { tabs } from '../../kit/parts.ts';

/**
 * Draws the tabs of the work tools: each key of `tools` ends its tab's address and is the name by
 * which a caller marks the current tab.
 */
const tools = { opportunities: 'Open opportunities', availability: 'Availability', qualifications: 'Qualifications' };

export type ToolTab = keyof typeof tools;

export const toolTabs = (tool: ToolTab): Markup => {
  const items = Object.entries(tools).map(([key, label]) => ({ href: `#/work/${key}`, label, current: key === tool }));
  return tabs('Participation tools', items, { className: 'production-subnav' });
};
