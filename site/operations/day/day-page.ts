/** The control room's page, live or from its copy. Clock and current cue come first. */
import { signupInviteButton } from '../../account/shared/signup-invite-button.ts';
import { path } from '../../kit/answers.ts';
import { html, isEmpty, type Markup, type Value } from '../../kit/markup.ts';
import { lowLightButton } from '../../kit/parts/night.ts';
import { actions, button, deskHead, linkButton, moreMenu, note, stack } from '../../kit/parts.ts';
import { clockText, localTime } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { DayNotice } from '../../records/show-day-records.ts';
import { joined } from '../shared/agency-markup.ts';
import type { ArrivalQueue } from './arrivals.ts';
import { arrivedLine, crewPanel, ownArrival, ownNewTerms, waitingArrivals } from './arrivals-panel.ts';
import { cueBlock } from './cue-markup.ts';
import type { ShownDay } from './day-copy.ts';
import { whenLine } from './day-lines.ts';
import {
  briefingPanel,
  gearPanel,
  guestlistPanel,
  handoffPanels,
  hasVendors,
  isUrgent,
  updatesPanel,
  vendorsPanel,
} from './day-panels.ts';
import { doorPanel } from './door-panel.ts';
import type { DoorQueue } from './door-queue.ts';
import './day.css';

export interface DayPage {
  day: ShownDay;
  show: string;
  now: number;
  /** The order of the crew is that of this moment. */
  orderedAt: number;
  /** The run of show as it is to stand. */
  schedule: Markup;
  arrivals: ArrivalQueue;
  door: DoorQueue;
  /** Entries that wait at the door station. */
  atStation(): number;
  /** Polls get no answer. */
  isCutOff: boolean;
}

const worksDoor = ({ access }: ShownDay): boolean => Boolean(access.door && access.today);

const jump = (section: string, label: string, isMain = false): Markup =>
  button(label, { id: section, attributes: html`data-day="jump"`, ...(isMain && { kind: 'primary' }) });

const daySection = (name: string, body: Value): Markup =>
  html`<div data-day-section="${name}" data-key="${name}" tabindex="-1">${body}</div>`;

const urgentNote = ({ data }: DayNotice): Markup =>
  note('warning', data.message, {
    title: `Urgent · ${data.title}`,
    actions: jump('updates', 'Read urgent update'),
    className: 'day-urgent',
  });

const consoleOf = (page: DayPage): Markup => {
  const { day, now } = page;
  const arrival = ownArrival(page);
  const urgent = day.notices.find(isUrgent);
  // Before the day there is nothing to do yet, and whoever runs the night has its next press right below.
  const isMain = isEmpty(arrival) && day.access.today && !day.access.canProgress;
  const [target, label] = worksDoor(day) ? ['door', 'Open Door'] : ['schedule', 'Open run of show'];
  const foot = html`<div class="day-console-foot">
    ${jump(target, label, isMain)}
    ${!day.offline && html`<p class="day-slot" data-day-latest data-keep="latest"></p>`}
  </div>`;
  return html`<section class="day-console" aria-label="Show Day overview" data-key="console" data-day-section="console" tabindex="-1">
    <div data-live-cue>${cueBlock(day, now)}</div>
    ${urgent ? urgentNote(urgent) : foot}
    ${arrival}
    ${arrivedLine(day)}
  </section>`;
};

const tools = ({ day: { access, offline }, show }: DayPage): Markup =>
  actions(
    [
      lowLightButton(),
      button('Refresh updates', { id: 'refresh', attributes: html`data-day="refresh"` }),
      !offline &&
        moreMenu('More tools', [
          button('Download day sheet', { id: 'sheet', attributes: html`data-day="sheet"` }),
          linkButton(path`#/work/safety/show/${show}`, 'Security & care / private report'),
          access.manager && signupInviteButton('day', show),
          access.doorReport && linkButton(path`#/staff-show/${show}/door-report`, 'Door report'),
          access.doorReport && linkButton(path`#/staff-show/${show}/set-crowds`, 'Set crowd counts'),
        ]),
    ],
    { className: 'day-tools', attributes: html`data-key="tools"` },
  );

const lineNotes = ({ day, door }: DayPage): Value => {
  const { offline, event, cachedAt = 0 } = day;
  if (!offline)
    return event.calledOff
      ? note('warning', 'Nothing on its run of show goes ahead.', { title: `This show is ${event.calledOff}.` })
      : ownNewTerms(day);
  const waiting = door.pending().length;
  return [
    ownNewTerms(day),
    note('warning', `Offline copy saved at ${localTime(cachedAt)}. Reconnect for current changes and check-ins.`),
    waiting > 0 && note('warning', 'Keep this tab open.', { title: `${waiting} pending at the door.` }),
  ];
};

export const dayPage = (page: DayPage): Markup => {
  const { day, show, schedule, arrivals, isCutOff } = page;
  const { title, date, venue, time } = day.event;
  const head = deskHead({
    title,
    show: joined(dayLabel(date), venue),
    line: clockText(time),
    className: 'agency-header',
    attributes: html`data-keep="${title} ${whenLine(day)}"`,
  });
  return html`${head}
    <div class="day-cut-off" data-key="cut off">${!day.offline && isCutOff && note('stale', 'No answer from the server. What you see may be behind; trying again.')}</div>
    <div class="stack tight day-slot" data-key="line">${lineNotes(page)}</div>
    ${consoleOf(page)}
    <div class="day-strip" data-key="strip">${tools(page)}
    <nav class="page-jumps" aria-label="Jump to show-day tools" data-key="jumps">${[
      jump('schedule', 'Run of show'),
      jump('updates', 'Changes'),
      jump('brief', 'Briefing'),
      worksDoor(day) && jump('door', 'Door'),
      jump('crew', 'Arrivals'),
      hasVendors(day) && jump('vendors', 'Vendors'),
    ]}</nav></div>
    <div class="day-slot" data-day-offline data-key="waiting" aria-live="polite">${waitingArrivals(day, arrivals)}</div>
    <div class="day-columns" data-key="columns">
      ${stack(
        [
          daySection('schedule', schedule),
          !day.offline && html`<div class="day-slot" data-day-dispatch="${show}" data-keep="dispatch"></div>`,
          daySection('updates', updatesPanel(day, show)),
          daySection('brief', briefingPanel(day)),
          // The door makes the other column the longer one.
          worksDoor(day) && gearPanel(day),
        ],
        { gap: 'loose' },
      )}
      ${stack(
        [
          worksDoor(day) && daySection('door', doorPanel(page)),
          daySection('crew', crewPanel(page)),
          hasVendors(day) && daySection('vendors', vendorsPanel(day, show)),
          handoffPanels(day, show),
          !worksDoor(day) && [gearPanel(day), guestlistPanel(day)],
        ],
        { gap: 'loose' },
      )}
    </div>
    ${!day.offline && html`<div class="day-slot" data-day-bands data-keep="bands"></div>`}`;
};
