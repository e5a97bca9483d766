/** One show on the Lead Desk: its heading, its sections, and the panels of the chosen one. */

import { html, type Markup, type Value } from '../../kit/markup.ts';
import { showStamp } from '../../kit/parts/meanings.ts';
import { unbroken } from '../../kit/parts/parted.ts';
import { sectionSwitch } from '../../kit/parts/section-switch.ts';
import { deskHead, dotted, stamp } from '../../kit/parts.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { LeadPanel } from '../../records/lead-records.ts';
import { attentionQueue, attentionSummary } from './attention-panels.ts';
import { commandPanel, handoffHistory, supervision } from './command-panels.ts';
import { briefs, changes, contacts, crewNotes, liveRunOfShow, schedule, staffing } from './day-panels.ts';
import { type LeadShow, panelHref } from './lead-markup.ts';
import { artists, closeout, media, vendors } from './source-panels.ts';

/**
 * Draws one show's page around a single chosen section. The view names the section, a table maps
 * that name to a label and a run of panel functions, and the same view and hash go to each of
 * those functions. The heading is worked out from the viewer's rights and the show's state, and
 * the section switch offers the panels that the view lists.
 */
type Panel = (view: LeadShow, hash: string) => Value;

/**
 * The first item of an entry is the label of its tab, and the rest are panels drawn from top to
 * bottom in that order. A panel may serve several sections, as staffing and liveRunOfShow do.
 */
const sections: Record<LeadPanel, [label: string, ...panels: Panel[]]> = {
  attention: ['Needs attention', attentionQueue],
  day: ['Show day', attentionSummary, liveRunOfShow, staffing, contacts, changes, crewNotes],
  staffing: ['Staffing', staffing],
  schedule: ['Schedule', liveRunOfShow, schedule, briefs],
  artists: ['Artists', artists],
  vendors: ['Vendors', vendors],
  media: ['Media', media],
  closeout: ['Closeout', closeout],
  handoff: ['Lead handoff', commandPanel, handoffHistory],
  supervisors: ['Supervisors', supervision],
};

/**
 * The first match wins: the lead on duty, then staffing rights, then the viewer's departments. A
 * department without a name in the view shows its key, so keys a and b with a name "Sound" for a
 * give "Sound / b". With no departments the joined text is empty and the oversight wording
 * appears.
 */
const scopeOf = ({ command, rights, departments }: LeadShow): string => {
  if (command.active) return unbroken(`On duty: ${command.active.name}`);
  if (rights.staffing) return 'Staffing scope';
  return rights.departments.map((key) => departments[key] ?? key).join(' / ') || 'Production oversight';
};

/**
 * Cancellation comes before any right, so that no viewer's access stamp can hide it. Oversight
 * then outranks canCommand.
 */
const statusStamp = ({ event, rights }: LeadShow): Markup => {
  if (event.status === 'cancelled') return showStamp(event.status, 'Cancelled');
  if (rights.oversight) return stamp('quiet', 'Operations oversight');
  return stamp('quiet', rights.canCommand ? 'Command access' : 'Scoped view');
};

export const showPage = (view: LeadShow, hash: string): Value => {
  const { title, date, venue, timeZone } = view.event;
  // The leading comma skips the label and keeps the panels. A panel name that the table lacks
  // falls back to the closeout panels.
  const [, ...panels] = sections[view.panel] ?? sections.closeout;
  return [
    deskHead({
      title,
      back: { href: '#/work/lead', label: 'Back to Lead Desk' },
      show: dotted(dayLabel(date, { empty: 'Date not set' }), venue || 'Venue not recorded'),
      line: dotted(eventLocalTimeLabel(timeZone), scopeOf(view)),
      actions: statusStamp(view),
    }),
    sectionSwitch(
      view.panels.map((key) => ({
        href: panelHref(view.show, key),
        label: sections[key]?.[0] ?? key,
        current: key === view.panel,
      })),
      { tabs: 'Show lead sections', selector: 'Show section', attributes: html`data-lead-panel` },
    ),
    html`<div class="lead-panels" data-panels="${view.panel}">${panels.map((panel) => panel(view, hash))}</div>`,
  ];
};
