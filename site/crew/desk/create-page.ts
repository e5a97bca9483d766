/** The page that starts something new: a show, a band, or work for a show. */
import {
  bindRosterArtistDialog,
  newRosterArtistDialog,
  openRosterArtistDialog,
} from '../../booking/shared/new-band-dialog.ts';
import { path } from '../../kit/answers.ts';
import { options } from '../../kit/forms/choices.ts';
import { fill, html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { deskHead, emptyLine, statusLine } from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { AssignableShow, DeskHomeView } from '../../records/desk-records.ts';
import type { CreatedRosterBand, RosterList } from '../../records/roster-records.ts';
import { assignTaskButton } from '../shared/assign-task-button.ts';
import { dateLabel, ops } from '../shared/desk-markup.ts';

/**
 * Read with GET for the roster and its genres, and sent a POST to create a band.
 */
const bands = '/workspace/agency/directory/bands';

const tileWords = (title: string, line: string, sign: string): Markup =>
  html`<strong>${title}</strong> <small>${line}</small> <span aria-hidden="true">${sign}</span>`;

const tile = (href: string, title: string, line: string): Markup =>
  html`<a class="panel desk-link" href="${href}">${tileWords(title, line, '→')}</a>`;

/**
 * The first entry of each row is the right that quickLinks looks up in show.rights, and the second
 * and third are handed to ops for the address. As const keeps the rights literal, so a misspelt
 * one fails the type check.
 */
const quickTools = [
  ['assign', 'crew', 'new-shift', 'Post crew role', 'Share a shift that needs someone.'],
  ['assign', 'crew', 'new-photo', 'Post photographer role', 'Share a photo coverage opening.'],
  ['assign', 'flyers', 'new-flyer', 'Commission a flyer', 'Send the brief and deadline to an artist.'],
  ['assign', 'flyers', 'new-upload', 'Upload an existing flyer', 'Send finished artwork for review.'],
  ['edit', 'booking', 'new-hold', 'Add a venue hold', 'Reserve a date while plans come together.'],
] as const;

const quickTask = (show?: AssignableShow): Markup => (show?.rights.assign ? assignTaskButton(show.id) : nothing);

/**
 * Each tile depends on its own right. A show with only edit gets the venue hold and no task
 * button; one with only assign gets the other four tiles and the button. Without a show nothing is
 * drawn.
 */
const quickLinks = (show?: AssignableShow): Markup =>
  html`${quickTools.map(([right, tool, focus, title, line]) => show?.rights[right] && tile(ops(show.id, tool, focus), title, line))}`;

const quickCreate = (shows: readonly AssignableShow[], named: AssignableShow | undefined, canStart: boolean): Value => {
  // A named show counts by its own rights, but without one any show in the list is enough. The
  // empty line appears only if the member cannot start shows either.
  const hasWork = named ? named.rights.assign || named.rights.edit : shows.length > 0;
  if (!canStart && !hasWork) return emptyLine('No available actions for this show.');
  // Without a named show, the links and the button begin with the first show of the list, until
  // bindShowChoice follows the select.
  const target = named ?? shows[0];
  const choices = shows.map(({ id, title, date }) => [id, `${title} · ${dateLabel(date)}`] as const);
  return [
    canStart &&
      html`<div class="desk-tiles">
        ${tile('#/work/new-show', 'Request a show', 'Create a private draft and continue to Phase 1.')}
        ${tile('#/work/staff/show-plans', 'Reuse a show plan', 'Start with a saved production plan.')}
        <button type="button" class="panel desk-link" data-desk-new-band>${tileWords('Create a band', 'Add to the roster and create a Community band page.', '+')}</button>
      </div>`,
    html`<div class="desk-quick-show">
      ${!named && shows.length > 0 && html`<label>Which show?<select data-desk-quick-show>${options(choices, '')}</select></label>`}
      <div data-desk-quick-task>${quickTask(target)}</div>
    </div>`,
    html`<div class="desk-tiles" data-desk-quick-links>${quickLinks(target)}</div>`,
  ];
};

/**
 * Loads what the page needs and returns its body together with a mount function, which looks up
 * elements of that body and so has to run after it is drawn.
 */
export const createPage = async (
  { api, toast }: Pick<ScreenHelpers, 'api' | 'toast'>,
  { assignable, canStart }: DeskHomeView,
  id?: string,
) => {
  // An id that is not among the assignable shows is treated like no id: the page offers the choice
  // of shows.
  const named = assignable.find((show) => show.id === id);
  // False for members who cannot start shows. That saves the request and leaves out the status
  // line and the dialog below.
  const roster = canStart && (await api<RosterList>(bands));

  const bindNewBand = (root: HTMLElement, signal: AbortSignal): void => {
    const dialog = root.querySelector<HTMLDialogElement>('[data-new-roster-dialog]');
    const status = root.querySelector<HTMLElement>('[data-desk-created-band]');
    // Both are missing when no roster was loaded, and then there is nothing to bind.
    if (!dialog || !status) return;
    root
      .querySelector('[data-desk-new-band]')
      ?.addEventListener('click', () => openRosterArtistDialog(dialog), { signal });
    bindRosterArtistDialog(
      dialog,
      async (sent, requestId) => {
        // If the request fails, the lines after it do not run, so the dialog is not closed here
        // and no success is announced.
        const { band } = await api<CreatedRosterBand>(bands, 'POST', { ...sent, requestId });
        // The band exists by now, but the reader may have left the page, whose elements must then
        // be left alone and focus not taken.
        if (signal.aborted) return;
        dialog.close();
        // Has to be shown before the link inside is focused, because a hidden element cannot take
        // focus.
        status.hidden = false;
        fill(status, html`${band.name} added to the roster. <a href="${path`#/band/${band.id}`}">Open band page</a>`);
        status.querySelector('a')?.focus();
      },
      { signal, toast, listedIn: ['Booking contacts', '#/work/directory'] },
    );
  };

  const bindShowChoice = (root: HTMLElement, signal: AbortSignal): void => {
    const choice = root.querySelector<HTMLSelectElement>('[data-desk-quick-show]');
    // Replaces only the contents of the two containers. The select stands outside them, so it
    // keeps its value and its listener.
    const follow = () => {
      const show = assignable.find((one) => one.id === choice?.value);
      fill(root.querySelector('[data-desk-quick-links]') as Element, quickLinks(show));
      fill(root.querySelector('[data-desk-quick-task]') as Element, quickTask(show));
    };
    choice?.addEventListener('change', follow, { signal });
  };

  return {
    body: [
      deskHead({
        title: 'Create',
        line: named ? `Create work for ${named.title}` : 'Start a show, add a band or create work for a show.',
      }),
      roster && statusLine('', { attributes: html`data-desk-created-band hidden` }),
      quickCreate(assignable, named, canStart),
      roster && newRosterArtistDialog(roster.genres),
    ],
    mount(root: HTMLElement, signal: AbortSignal): void {
      bindNewBand(root, signal);
      bindShowChoice(root, signal);
    },
  };
};
