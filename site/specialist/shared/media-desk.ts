/** Shared by the photo and the video desk: their frame, their forms, and the reading of typed times. */

import { apiError } from '../../kit/answers.ts';
import {
  area,
  hiddenFields,
  type Item,
  input,
  required,
  selectField,
  sentByButton,
} from '../../kit/forms/form-controls.ts';
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { searchBar } from '../../kit/parts/search-bar.ts';
import { actionBar, button, formFrame, linkButton, submitButton, workSpace } from '../../kit/parts.ts';
import { pageBackLink, pathOf, queryOf, returnFrom, scopedReturn, withReturn } from '../../kit/return-links.ts';
import { clockEntry } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { DatedShow } from '../../records/photography-records.ts';
import type { WorkPerson } from '../../records/production-store-records.ts';
import { specialistHeader } from './specialist-work-header.ts';
import './media-desk.css';

interface FormOptions {
  /** The rest of the server path, after the desk's own. */
  to?: string;
  hidden?: Record<string, string | number>;
  /** Distinguishes it from other forms of its kind on the page. */
  about?: string;
  /** A question to confirm before it is sent. */
  question?: string;
  /** For a form that is not the main one. */
  quiet?: boolean;
  /** For a long form on a page of its own: it has a sheet, and its button stays visible. */
  long?: boolean;
}

interface FrameOptions {
  width?: 'form' | 'full';
  /** Links in the heading to start something new, the main one first. */
  tools?: { label: string; ways: readonly { href: string; label: string }[] };
}

export const mediaDesk = (key: 'photography' | 'video', category: string, navigation: string) => {
  const home = `#/work/${key}`;
  const mark = { photography: html`data-photography-form`, video: html`data-video-form` }[key];
  const returnOf = (hash: string): string => scopedReturn(returnFrom(hash), home);
  return {
    home,
    /** Adds the page's way back to an address of this desk. */
    within: (href: string, hash: string): string => withReturn(href, returnOf(hash)),

    frame(hash: string, title: string, body: Value, { width = 'full', tools }: FrameOptions = {}): Markup {
      const back = scopedReturn(pathOf(hash).replace(/\/$/, ''), home)
        ? html`<nav aria-label="${navigation}" data-specialist-nav>${pageBackLink('#/work/home', 'Back to My work')}</nav>`
        : pageBackLink(returnOf(hash) || home, `Back to ${category}`);
      const ways = tools?.ways.map(({ href, label }, at) =>
        linkButton(href, label, { kind: at === 0 ? 'primary' : undefined }),
      );
      const head = specialistHeader({
        category,
        title,
        tools:
          tools &&
          html`<nav class="actions desk-actions" aria-label="${tools.label}" data-specialist-nav>${ways}</nav>`,
      });
      return workSpace([back, head, body], {
        className: 'media-desk',
        attributes: html`data-compact-specialist`,
        width,
      });
    },

    /** The search keeps the show for which the list was opened. */
    search: (q: Value, apply: string, eventId: string, filters?: Value): Markup =>
      searchBar({ search: [hiddenFields({ eventId }), q], filters, apply, attributes: html`${mark}="filter"` }),

    form: (
      kind: string,
      body: Value,
      label: string,
      { to = '', hidden = {}, about = '', question, quiet, long }: FormOptions = {},
    ) => {
      const send = quiet ? button(label, { submit: true }) : submitButton(label);
      return formFrame({
        body: [hiddenFields(hidden), body],
        ...(long ? { boxed: true, bar: actionBar(send) } : { actions: send }),
        attributes: html`${mark}="${kind}" data-key="${kind}:${to}:${about}" data-to="${to}" ${sentByButton} ${question && html`data-question="${question}"`}`,
      });
    },
  };
};

export const dayOf = (day: string | undefined): string => dayLabel(day, { zone: 'device', empty: 'Not set' });

export const neededLine = (name: string, label: string, longest: number, value = '', placeholder = ''): Markup =>
  input(
    name,
    label,
    value,
    'text',
    html`required maxlength="${longest}" ${placeholder && html`placeholder="${placeholder}"`}`,
  );

export const passage = (
  name: string,
  label: string,
  value: string | undefined,
  longest: number,
  attributes = nothing,
): Markup => area(name, label, value, html`maxlength="${longest}" ${attributes}`);

export const showChoices = (shows: readonly DatedShow[]) =>
  shows.map(({ id, title, date }) => [id, `${title} · ${dayOf(date)}`] as const);

export const memberChoices = (people: readonly WorkPerson[]) =>
  people.map(({ id, name, username }) => [id, `${name} / @${username}`] as const);

export const nobodyYet = 'Choose a person';

/** Nobody is preselected: an offer could otherwise go to the first person by mistake. */
export const personField = (name: string, label: string, among: readonly Item[], value = ''): Markup =>
  selectField(name, label, [['', nobodyYet], ...among], value, { attributes: required, search: among.length > 8 });

/** The same address with another offset; empty on the last page. */
export const moreLink = (hash: string, name: string, next: number | null, label: string): Value => {
  const query = queryOf(hash);
  query.set(name, String(next));
  return next !== null && html`<p>${linkButton(`${pathOf(hash)}?${query}`, label)}</p>`;
};

const noTime = 'Enter a time like 7:00 PM.';

/** Two typed times as times of day. The end is interpreted after the start. */
export const typedWindow = (start: unknown, end: unknown): [string, string] => {
  const from = clockEntry(String(start));
  const until = clockEntry(String(end), from);
  if (!from || !until) throw apiError(noTime);
  return [from, until];
};

/** Finds the time field that a refusal is about. */
export const wrongTime =
  (start: string, end: string) =>
  (message: string, form: HTMLFormElement): string | undefined => {
    const typed = new FormData(form).get(start);
    return message === noTime ? (clockEntry(String(typed)) ? end : start) : undefined;
  };
