/** The control room's page, live or from its copy. */
import { signupInviteButton } from '../../account/shared/signup-invite-button.ts';
import { path } from '../../kit/answers.ts';
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { lowLightButton } from '../../kit/parts/night.ts';
import { actions, button, cluster, deskHead, linkButton, note, stack } from '../../kit/parts.ts';
import { localTime } from '../../kit/time/clock-display.ts';
import type { ArrivalQueue } from './arrivals.ts';
import { crewPanel, waitingArrivals } from './arrivals-panel.ts';
import { cueBlock } from './cue-markup.ts';
import type { ShownDay } from './day-copy.ts';
import { whenLine } from './day-lines.ts';
import {
  briefingPanel,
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

/**
 * dayParts draws the changing parts from this, and dayPage the frame around them.
 */
interface DayPage {
  day: ShownDay;
  show: string;
  /**
   * In milliseconds, as liveCue compares it with planned times.
   */
  now: number;
  /** The markup of the run of show. */
  schedule: Markup;
  arrivals: ArrivalQueue;
  door: DoorQueue;
  /** The connection is down: polls get no answer. */
  isCutOff: boolean;
}

/**
 * Needs both the right and the night itself. A copy has both set to false, so it shows the
 * guestlist panel in place of the door, and its guests are an empty list.
 */
const worksDoor = ({ access }: ShownDay): boolean => Boolean(access.door && access.today);

/**
 * `section` must be the name of a daySection, which the button carries as its id.
 */
const jump = (section: string, label: string, isMain = false): Markup =>
  button(label, { id: section, attributes: html`data-day="jump"`, ...(isMain && { kind: 'primary' }) });

/**
 * The negative tabindex lets a script move the focus here without adding a stop for the Tab key.
 * The name is also the key of the same part in dayParts, so the two must change together.
 */
const daySection = (name: string, body: Value): Markup =>
  html`<div data-day-section="${name}" data-key="${name}" tabindex="-1">${body}</div>`;

/**
 * The main button follows a fixed order: an open urgent update, then the door, then the run of
 * show. A copy has no notices and no door right, so it gets the run of show.
 */
const consoleOf = ({ day }: DayPage, cue?: Markup): Markup => {
  const urgent = day.notices.find(isUrgent);
  const [target, label] = urgent
    ? ['updates', 'Read urgent update']
    : worksDoor(day)
      ? ['door', 'Open Door']
      : ['schedule', 'Open run of show'];
  // An urgent update takes the place of the slot for the latest news, so the two are not shown
  // together. A copy without an urgent update shows neither.
  return html`<section class="panel stack day-console" aria-label="Show Day overview" data-key="console">
    <div data-live-cue data-key="cue">${cue}</div>
    ${cluster([
      jump(target, label, true),
      urgent
        ? html`<p class="day-urgent"><strong>Urgent</strong> ${urgent.data.title}</p>`
        : !day.offline && html`<p class="day-slot" data-day-latest data-keep="latest"></p>`,
    ])}
  </section>`;
};

/**
 * A copy keeps only the low-light and refresh buttons. The rest lead to the server's data or
 * depend on rights that the copy does not hold.
 */
const tools = ({ day: { access, offline }, show }: DayPage): Markup =>
  actions(
    [
      lowLightButton(),
      button('Refresh updates', { id: 'refresh', attributes: html`data-day="refresh"` }),
      !offline && [
        button('Download day sheet', { id: 'sheet', attributes: html`data-day="sheet"` }),
        linkButton(path`#/work/safety/show/${show}`, 'Security & care / private report'),
        access.manager && signupInviteButton('day', show),
        access.doorReport && linkButton(path`#/staff-show/${show}/door-report`, 'Door report'),
        access.doorReport && linkButton(path`#/staff-show/${show}/set-crowds`, 'Set crowd counts'),
      ],
    ],
    { attributes: html`data-key="tools"` },
  );

/**
 * A live day and a copy have separate notes: `isCutOff` matters only while the server's view is
 * still shown. The default for `cachedAt` is there for the type, as copyOf sets it on each copy.
 */
const lineNotes = ({ day: { offline, event, cachedAt = 0 }, door, isCutOff }: DayPage): Value => {
  if (!offline)
    return [
      event.calledOff &&
        note('warning', 'Nothing on its run of show goes ahead.', { title: `This show is ${event.calledOff}.` }),
      isCutOff && note('stale', 'No answer from the server. What you see may be behind; trying again.'),
    ];
  // Counts this tab's door entries rather than anything in the copy. They would be lost with the
  // tab, hence the request to keep it open.
  const waiting = door.pending().length;
  return [
    note('warning', `Offline copy saved at ${localTime(cachedAt)}. Reconnect for current changes and check-ins.`),
    waiting > 0 && note('warning', 'Keep this tab open.', { title: `${waiting} pending at the door.` }),
  ];
};

/** The parts that change during a night, by the `data-key` of their place on the page. */
export const dayParts = (page: DayPage): Record<string, Markup> => {
  // The run of show arrives already drawn, while the other parts are drawn here from `day`. The
  // vendors part is drawn even if there are none; dayPage then leaves its section out.
  const { day, show, now, schedule, arrivals } = page;
  return {
    cue: cueBlock(day, now),
    waiting: waitingArrivals(day, arrivals),
    brief: briefingPanel(day),
    updates: updatesPanel(day, show),
    schedule,
    crew: crewPanel(day, show, arrivals),
    vendors: vendorsPanel(day, show),
    door: worksDoor(day) ? doorPanel(page) : nothing,
  };
};

/**
 * Expects `parts` from dayParts for the same page. The handoff panels and the guestlist are not
 * among those parts and are drawn here directly from the day.
 */
export const dayPage = (page: DayPage, parts: Record<string, Markup>): Markup => {
  const { day, show } = page;
  const { title } = day.event;
  const line = whenLine(day);
  // Each jump that can be absent shares its condition with its section: updates need a live day,
  // vendors need hasVendors and the door needs worksDoor. If one of a pair changes alone, a button
  // can point to a section that is not there. The link to door check-in asks less than worksDoor:
  // it needs the door right and a public event, but not that the show is today.
  return html`${deskHead({ title, show: line, className: 'agency-header', attributes: html`data-keep="${title} ${line}"` })}
    <div class="stack tight day-slot" data-key="line">${lineNotes(page)}</div>
    ${consoleOf(page, parts.cue)}
    ${tools(page)}
    ${!day.offline && day.access.door && day.event.publicEventId && html`<p data-key="station">${linkButton('#/admin/door', 'Open door check-in')}</p>`}
    <nav class="page-jumps" aria-label="Jump to show-day tools" data-key="jumps">${[
      jump('brief', 'Briefing'),
      !day.offline && jump('updates', 'Changes'),
      jump('schedule', 'Run of show'),
      jump('crew', 'Arrivals'),
      hasVendors(day) && jump('vendors', 'Vendors'),
      worksDoor(day) && jump('door', 'Door'),
    ]}</nav>
    <div class="day-slot" data-day-offline data-key="waiting" aria-live="polite">${parts.waiting}</div>
    <div class="day-columns" data-key="columns">
      ${stack(
        [
          daySection('brief', parts.brief),
          !day.offline && html`<div class="day-slot" data-day-dispatch="${show}" data-keep="dispatch"></div>`,
          !day.offline && daySection('updates', parts.updates),
          daySection('schedule', parts.schedule),
        ],
        { gap: 'loose' },
      )}
      ${stack(
        [
          daySection('crew', parts.crew),
          hasVendors(day) && daySection('vendors', parts.vendors),
          handoffPanels(day, show),
          worksDoor(day) ? daySection('door', parts.door) : guestlistPanel(day),
        ],
        { gap: 'loose' },
      )}
    </div>
    ${!day.offline && html`<div class="day-slot" data-day-bands data-keep="bands"></div>`}`;
};
