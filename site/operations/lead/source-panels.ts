/** Panels that only show records from elsewhere, with links to them. */
import { path } from '../../kit/answers.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { actions, hint, panel, recordList, recordRow, stamp } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { taskChip } from '../../production/shared/task-words.ts';
import { smallLink } from '../shared/desk-words.ts';
import type { LeadShow } from './lead-markup.ts';

/**
 * Draws four read-only panels for a show: artists with their documents, vendors, media work and
 * closeout. Each takes its records straight from the view and sends nothing, and changes are made
 * behind the links. Rights in the view decide whether the vendor desk and finance links appear.
 * Each list has its own wording for when it is empty, and missing fields such as a space, an owner
 * or a deadline get a phrase instead of a blank.
 */
const documentLine = ({ kind, name, href }: LeadShow['artists'][number]['documents'][number]): Markup =>
  html`<p class="cluster"><span>${kind} / ${name}</span> <a class="pill small" href="/api/community${href}" download="${name}">Open shared document</a></p>`;

/**
 * The line about missing documents is false, and so left out, once an artist has at least one
 * document. The production packet link belongs to the whole show and stays even when no artist is
 * confirmed.
 */
export const artists = (view: LeadShow): Markup =>
  panel('Confirmed artists / shared production documents', [
    recordList(
      view.artists.map(({ name, href, documents }) =>
        recordRow({
          title: name,
          onward: smallLink(href, 'Band page'),
          line: !documents.length && 'No documents explicitly shared with your current role for this show.',
          body: documents.map(documentLine),
        }),
      ),
      { empty: 'No confirmed artists yet.' },
    ),
    actions(smallLink(path`#/work/technical/show/${view.show}`, 'Open production packet')),
  ]);

/**
 * An empty space and an absent arrival time are worded separately, so a vendor may read "Space not
 * assigned / Arrived". The Vendor Desk link needs canAppoint, while each vendor's own packet link
 * does not.
 */
export const vendors = (view: LeadShow): Markup =>
  panel('Vendor access / allocations', [
    recordList(
      view.vendors.map(({ name, state, space, arrivedAt, href }) =>
        recordRow({
          title: name,
          stamp: stamp(state),
          line: `${space || 'Space not assigned'} / ${arrivedAt ? 'Arrived' : 'Not yet arrived'}`,
          onward: smallLink(href, 'Open exact vendor agreement / packet'),
        }),
      ),
      { empty: 'No vendors recorded.' },
    ),
    view.rights.canAppoint && actions(smallLink(path`#/work/staff/vendors/${view.show}`, 'Open Vendor Desk')),
  ]);

/**
 * Work without an owner reads "Unassigned" and work without a due date "No deadline", so a line
 * can be "Unassigned / No deadline".
 */
export const media = (view: LeadShow): Markup =>
  panel(
    'Media work / same assignment records',
    recordList(
      view.media.map(({ title, status, owner, due, href }) =>
        recordRow({
          title,
          stamp: taskChip(status),
          line: `${owner?.name ?? 'Unassigned'} / ${dayLabel(due, { empty: 'No deadline' })}`,
          onward: smallLink(href, 'Open original assignment'),
        }),
      ),
      { empty: 'No media assignments recorded.' },
    ),
  );

export const closeout = ({ show, closeout }: LeadShow): Markup => {
  const { happened, datePassed, status, unfinishedWork, href, canFinance } = closeout;
  // A past date is not proof that the show took place. With happened false and datePassed true the
  // page says that completion is not confirmed; happened alone gives "Confirmed happened",
  // whatever the date.
  const unconfirmed = datePassed ? 'Date passed / completion not confirmed' : 'Not confirmed happened';
  return panel('Closeout', [
    html`<div class="stack tight">
      <p>Show occurrence: <strong>${happened ? 'Confirmed happened' : unconfirmed}</strong></p>
      <p>Audit status: <strong>${status}</strong></p>
      <p><strong>${unfinishedWork}</strong> unfinished assignments</p>
    </div>`,
    actions([
      smallLink(href, 'Open closeout workflow'),
      canFinance
        ? smallLink(path`#/operations/${show}/budget`, 'Authorized finance records')
        : hint('Financial records remain separately authorized.'),
    ]),
  ]);
};
