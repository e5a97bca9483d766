/** Markup that the production desk and the task desk share, in addition to the kit's parts. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { panel, recordList, recordRow, stamp, workSpace } from '../../kit/parts.ts';
import { type DateShape, dayLabel } from '../../kit/time/labels.ts';
import type { DeskItem } from '../../records/desk-records.ts';

/** The section around every page of the desk. */
export const deskPage = (key: string, ...body: Value[]): Markup =>
  workSpace(body, { className: 'desk-space', attributes: html`data-desk-page="${key}"` });

const under = (base: string, ...segments: (string | undefined)[]): string =>
  [base, ...segments.filter(Boolean)].join('/');

export const workspaceHref = (show: string, tab?: string): string => under(path`#/work/show/${show}`, tab);
export const ops = (show: string, tab: string, focus?: string): string => under(path`#/operations/${show}`, tab, focus);
export const staff = (show: string, tab: string): string => under(path`#/staff-show/${show}`, tab);

export const pref = '/workspace/desk/preferences';

export const dateLabel = (day?: string | null, as: DateShape = 'Mar 5'): string =>
  dayLabel(day, { empty: 'No date', as });

/** The short date of a show, which may not have one yet. */
export const pretty = (day?: string | null): string => dayLabel(day, { empty: 'Date to confirm', as: 'Mar 5' });

/** Without an address, only the title is shown. */
export const link = (href: string | undefined, title: Value): Markup =>
  href ? html`<a href="${href}">${title}</a>` : html`${title}`;

export const chip = (label: string, state = label): Markup => stamp(state, spaced(label), { className: 'work-status' });

export const person = (one?: { name: string; username?: string | null } | null): Markup =>
  one ? link(one.username ? path`#/profile/${one.username}` : '', one.name) : html`Unassigned`;

export const card: typeof panel = (title, body, options) => panel(title, body, { className: 'desk-panel', ...options });

export const eventRows = (rows: readonly DeskItem[], empty?: string): Markup =>
  recordList(
    rows.map(({ href, title, type, next, event, due }) =>
      recordRow({ href, title, line: [type || next, event?.title, due && dateLabel(due)] }),
    ),
    { empty },
  );

export const arrow = html`<span aria-hidden="true">→</span>`;
