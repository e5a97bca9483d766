/** The advance of one artist on one show, as production prepares it and as the artist's team reads it. */
import { path } from '../../kit/answers.ts';
import { consent, input, type PickerItem, select } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { dueWords } from '../../kit/parts/due-words.ts';
import {
  asTyped,
  badge,
  button,
  cluster,
  emptyLine,
  fieldset,
  fold,
  hint,
  note,
  panel,
  stamp,
} from '../../kit/parts.ts';
import { smallLink } from '../../operations/shared/desk-words.ts';
import type { AdvanceRequest } from '../../records/band-records.ts';
import type { AdvanceView } from '../../records/booking-records.ts';
import { requestedSections, sectionName } from '../shared/packet-words.ts';
import { answerFields, planFacts, requestBadge } from '../shared/section-answers.ts';
import { backToArtist, backToPanel, bookingForm, bookingHead, showRoute, textArea, when } from './booking-markup.ts';
import { externalLinks, hasCurrentPacket, packetEditor } from './packet-editor.ts';
import { packetSummary } from './summaries.ts';

export { createdLink } from './packet-editor.ts';

/** The task is the most pressing of the band's open requests: the others stand beside it. */
const otherRequests = ({ event, artist, task, production, requests }: AdvanceView): Markup[] =>
  requests
    .filter(
      ({ status, direction }) => !production && !direction && (status === 'draft' || status === 'changes_requested'),
    )
    .map(({ id, title, due }) => ({
      href: path`#/work/booking/artist/${artist.id}/show/${event.id}?request=${id}`,
      title,
      due,
    }))
    .filter(({ href }) => task && href !== task.href)
    .map(({ href, title, due }) => cluster([smallLink(href, title), due && hint(dueWords(due, { label: when(due) }))]));

/** What the band has answered and the packet does not hold yet, by the names of the packet's lines. */
const answeredSections = ({ requests }: AdvanceView): string[] =>
  requests
    .filter(({ status, direction }) => !direction && (status === 'submitted' || status === 'accepted'))
    .flatMap(({ title, requestedFields = [] }) => [title, ...requestedFields.map(sectionName)])
    .map((name) => name.toLowerCase());

const nextAction = (view: AdvanceView): Value => {
  const { change, task, production, packet } = view;
  if (!change && !task && production) return;
  return panel('Your next action', [
    change &&
      cluster([
        change.seen ? stamp('recorded', 'Acknowledged') : stamp('needs_review', 'Needs acknowledgement'),
        smallLink(
          change.latestHref,
          change.seen ? 'Open acknowledged show change' : 'Review and acknowledge current show change',
        ),
        !change.seen && hint('On a page of its own, apart from the packet below.'),
      ]),
    task
      ? cluster([smallLink(task.href, task.label), task.due && hint(dueWords(task.due, { label: when(task.due) }))])
      : !production && html`<p>No outstanding advance request for this role.</p>`,
    otherRequests(view),
    packet?.reportTo && asTyped(`Approved reporting contact · ${packet.reportTo}`),
  ]);
};

const approvedPacket = (view: AdvanceView, route: string): Markup => {
  const { packet, signature, acknowledged, documents } = view;
  return panel(
    `Approved packet / version ${view.revision}`,
    [
      packetSummary(view, answeredSections(view)),
      hasCurrentPacket(view) && [
        bookingForm('acknowledge', {
          route,
          hidden: { signature },
          fields: consent('confirm', 'I read this exact current packet.'),
          button: acknowledged ? 'Read receipt recorded / acknowledge again' : 'Acknowledge this version',
          quiet: acknowledged || view.production,
        }),
        bookingForm('download', { route, button: 'Download private printable copy', quiet: true }),
      ],
      documents.map(
        ({ href, name, kind }) =>
          html`<p>${button(name, { small: true, attributes: html`data-booking-document="${href}"` })} / ${kind} / shared by the band</p>`,
      ),
    ],
    { actions: packet?.withdrawn && badge('withdrawn') },
  );
};

/** Open where the band's answer waits for it. */
const reviewForm = ({ id, revision, status }: AdvanceRequest, route: string): Markup => {
  const form = bookingForm('review_item', {
    route,
    key: id,
    hidden: { id, revision },
    button: 'Record review',
    quiet: true,
    fields: [
      select('status', 'Decision', [
        ['accepted', 'Accept supplied information'],
        ['changes_requested', 'Request corrections'],
      ]),
      textArea('response', 'Review / requested correction'),
    ],
  });
  return status === 'submitted' ? form : fold('Review band response', form);
};

const answerForm = (request: AdvanceRequest, route: string): Markup => {
  const { id, revision, requestedFields, response } = request;
  const draft: PickerItem[] = requestedFields?.length ? [['draft', 'Draft / not submitted']] : [];
  return bookingForm('answer', {
    route,
    key: id,
    hidden: { id, revision },
    button: 'Save your allocated response',
    fields: [
      answerFields(request, textArea('response', 'Your response', response)),
      select('status', 'Save as', [...draft, ['submitted', 'Submit requested information']], 'submitted'),
    ],
  });
};

const requestEntry = (request: AdvanceRequest, form: Value, focused: string | null): Markup => {
  const { id, title, instructions, response, reply } = request;
  return html`<article class="booking-entry stack tight" data-id="${id}" ${id === focused && html`tabindex="-1" data-booking-focus`}>
    ${cluster([html`<h3>${title}</h3>`, requestBadge(request)], { apart: true })}
    ${asTyped(instructions)}
    ${response ? html`<div class="booking-said">${asTyped(response)}</div>` : hint('No submitted response')}
    ${asTyped(reply && `Production’s reply: ${reply}`)}
    ${form}
  </article>`;
};

const askArtist = (route: string): Markup =>
  fold(
    'Ask this artist for specific information',
    bookingForm('request_item', {
      route,
      button: 'Send in-app request',
      fields: [
        input('title', 'Requested item', '', 'text', html`required maxlength="140"`),
        textArea('instructions', 'What is needed', '', true),
        input('due', 'Due date', '', 'date'),
        fieldset(
          'Allocated sections / optional',
          cluster(
            requestedSections.map(
              (key) =>
                html`<label class="checkbox-line"><input type="checkbox" name="requestedFields" value="${key}">${sectionName(key)}</label>`,
            ),
          ),
          { className: 'agency-wide' },
        ),
      ],
    }),
    { boxed: true },
  );

const askProduction = (route: string): Markup =>
  panel(
    'Something missing?',
    bookingForm('request_info', {
      route,
      button: 'Ask production',
      quiet: true,
      fields: textArea('note', 'Ask production for missing information', '', true),
    }),
  );

export const advancePage =
  (focused: string | null) =>
  (view: AdvanceView): Value => {
    const { event, artist, production, requests } = view;
    const edits = production && view.rights.edit;
    const productionRoute = showRoute(event.id) + path`/advance/${artist.id}`;
    const artistRoute = path`/workspace/booking/artist/${artist.id}/show/${event.id}`;
    // Before production has shared anything, a question is all that a band can do here.
    const asksFirst = !production && !view.packet && !requests.length;
    const formOf = (request: AdvanceRequest): Value =>
      production
        ? edits && reviewForm(request, productionRoute)
        : request.direction !== 'artist_question' && request.status !== 'accepted' && answerForm(request, artistRoute);
    return [
      bookingHead(
        `${artist.name} / advance`,
        event,
        production ? backToPanel(event.id, 'advance', 'Advance readiness') : backToArtist(artist.id),
      ),
      view.stale &&
        note('error', 'Show facts changed. Production must review this packet again; external links are unavailable.'),
      view.expired && note('error', 'This packet expired. Production must approve a current version.'),
      view.plan && panel('Your show', planFacts(view.plan)),
      asksFirst && askProduction(artistRoute),
      nextAction(view),
      edits && packetEditor(view, productionRoute),
      html`<div class="booking-columns">
      <div class="stack">
        ${approvedPacket(view, artistRoute)}
        ${edits && view.packet && externalLinks(view, productionRoute)}
      </div>
      <div class="stack">
        ${panel(
          'Requested information',
          requests.length
            ? requests.map((request) => requestEntry(request, formOf(request), focused))
            : emptyLine('No allocated requests yet.'),
        )}
        ${production ? edits && askArtist(productionRoute) : !asksFirst && askProduction(artistRoute)}
      </div>
    </div>`,
    ];
  };
