/** The advance of one artist for one show, for production and for the artist's team. */
import { path, withoutNull } from '../../kit/answers.ts';
import { decisionField } from '../../kit/forms/decisions.ts';
import { consent, input, type PickerItem, select } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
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
  recordList,
  recordRow,
  stamp,
  wide,
} from '../../kit/parts.ts';
import type { AdvanceRequest } from '../../records/band-records.ts';
import type { AdvanceView } from '../../records/booking-records.ts';
import { requestedSections, sectionName } from '../shared/packet-words.ts';
import { backToArtist, backToPanel, bookingForm, bookingHead, showRoute, textArea, when } from './booking-markup.ts';
import { externalLinks, packetEditor } from './packet-editor.ts';
import { packetSummary } from './summaries.ts';

export { createdLink } from './packet-editor.ts';

/**
 * Production with neither a show change nor a task gets no panel at all, while the artist's side
 * gets one in each case. The line about no outstanding request looks at `task` alone, so an artist
 * with a show change but no task sees the change in the list and this line below it.
 */
const nextAction = ({ change, task, production, packet }: AdvanceView): Value => {
  // The test must come before the panel is built, because the panel has a heading of its own and
  // would otherwise stand empty on production's page.
  if (!change && !task && production) return;
  return panel('Your next action', [
    recordList(
      [
        change &&
          recordRow({
            href: change.latestHref,
            title: change.seen ? 'Open acknowledged show change' : 'Review and acknowledge current show change',
            stamp: change.seen ? stamp('recorded', 'Acknowledged') : stamp('needs_review', 'Needs acknowledgement'),
          }),
        task && recordRow({ href: task.href, title: task.label, due: task.due && `Due ${when(task.due)}` }),
      ].filter((row) => !!row),
    ),
    !task && !production && html`<p>No outstanding advance request for this role.</p>`,
    packet?.reportTo && asTyped(`Approved reporting contact · ${packet.reportTo}`),
  ]);
};

/**
 * The panel is drawn in every state, even without a packet, and `isCurrent` decides whether it
 * offers the two forms. The documents do not depend on it and stay listed under a withdrawn, stale
 * or expired packet. The acknowledgement sends back the `signature` from the same view as the
 * summary above it, so it refers to the packet that was on the screen.
 */
const approvedPacket = (view: AdvanceView, route: string): Markup => {
  const { packet, signature, acknowledged, documents } = view;
  // All four conditions must hold. A packet at version 3 that has expired still shows its summary
  // and number, but can be neither acknowledged nor downloaded here.
  const isCurrent = packet && !packet.withdrawn && !view.stale && !view.expired;
  return panel(
    `Approved packet / version ${view.revision}`,
    [
      packetSummary(view),
      isCurrent && [
        bookingForm('acknowledge', {
          route,
          hidden: { signature },
          fields: consent('confirm', 'I read this exact current packet.'),
          button: acknowledged ? 'Read receipt recorded / acknowledge again' : 'Acknowledge this version',
          quiet: true,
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

/**
 * Each request on production's page has its own form with this same action, so the request's id
 * serves as the key that tells them apart. The hidden `revision` is the one that was drawn, which
 * lets the server see which state of the request was judged.
 */
const reviewForm = ({ id, revision }: AdvanceRequest, route: string): Markup =>
  bookingForm('review_item', {
    route,
    key: id,
    hidden: { id, revision },
    button: 'Record review',
    quiet: true,
    fields: [
      wide(
        decisionField('status', 'Decision', {
          accepted: 'Accept supplied information',
          changes_requested: 'Request corrections',
        }),
      ),
      textArea('response', 'Review / requested correction'),
    ],
  });

/** One field for each requested section, or a single text. */
const answerFields = ({ requestedFields = [], answers, response }: AdvanceRequest): Markup | Markup[] =>
  requestedFields.length
    ? requestedFields.map((key) => textArea(`answer.${key}`, sectionName(key), answers?.[key]))
    : textArea('response', 'Your response', response);

/**
 * With two requested sections the form has two text areas, `answer.` plus each key, and the choice
 * between draft and submission. With none it has a single `response` area, and submission is the
 * sole choice. Submission is preselected in both cases, so an artist who wants a draft has to pick
 * it.
 */
const answerForm = (request: AdvanceRequest, route: string): Markup => {
  const { id, revision, requestedFields = [] } = request;
  const draft: PickerItem[] = requestedFields.length ? [['draft', 'Draft / not submitted']] : [];
  return bookingForm('answer', {
    route,
    key: id,
    hidden: { id, revision },
    button: 'Save your allocated response',
    quiet: true,
    fields: [
      answerFields(request),
      wide(select('status', 'Save as', [...draft, ['submitted', 'Submit requested information']], 'submitted')),
    ],
  });
};

/**
 * An entry whose id equals `focused` gets the `data-booking-focus` mark that `mount` in the
 * workspace looks for when the page is first reached. It also needs `tabindex="-1"`, as an article
 * cannot take the focus without it. `form` may be false, for example for an accepted request on
 * the artist's side, and the entry then has no form.
 */
const requestEntry = (request: AdvanceRequest, form: Value, focused: string | null): Markup => {
  const { id, title, status, instructions, response, reply } = request;
  return html`<article class="booking-entry stack tight" data-id="${id}" ${id === focused && html`tabindex="-1" data-booking-focus`}>
    ${cluster([html`<h3>${title}</h3>`, badge(status)], { apart: true })}
    ${asTyped(instructions)}
    ${response ? html`<div class="booking-said">${asTyped(response)}</div>` : hint('No submitted response')}
    ${asTyped(reply && `Production’s reply: ${reply}`)}
    ${form}
  </article>`;
};

/**
 * The checkboxes share one name, so the form data holds one `requestedFields` entry for each
 * ticked box and none when all are left blank. The title and the instructions are required; the
 * due date and the sections may stay empty.
 */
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

/**
 * The artist's counterpart to `askArtist`. It goes to the artist's route, and its one field is
 * required, so an empty question is stopped in the browser.
 */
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

/**
 * Takes the address parts first and the view later, so the workspace can prepare the page while
 * the data is loading and call the inner function again for each redraw. Both sides share this
 * page: `view.production` decides which forms appear, not the address.
 */
export const advancePage =
  (show: string, band: string, focused: string | null) =>
  (view: AdvanceView): Value => {
    const { event, artist, production, requests } = view;
    // Missing rights count as permission to edit; an explicit `edit: false` is needed to take the
    // forms away. On the artist's side `production` is falsy and so is the result, whatever the
    // rights say.
    const edits = production && view.rights?.edit !== false;
    const productionRoute = showRoute(show) + path`/advance/${band}`;
    // Built for both sides, because `approvedPacket` sends its acknowledgement and download to the
    // artist's route even when production is looking.
    const artistRoute = path`/workspace/booking/artist/${band}/show/${show}`;
    // Chooses the form for one request. Production with edit rights gets the review form whatever
    // the status is.
    const formOf = (request: AdvanceRequest): Value => {
      if (production) return edits && reviewForm(request, productionRoute);
      // An artist cannot answer a question that came from the artist, nor a request that was
      // accepted. One with the status `changes_requested` still passes, so that the correction can
      // be sent.
      const answers = request.direction !== 'artist_question' && request.status !== 'accepted';
      // The default `requestedFields = []` in the answer form replaces undefined but not null, and
      // a null would throw at `.length`. The request therefore goes through `withoutNull` first.
      return answers && answerForm(withoutNull(request), artistRoute);
    };
    // Stale and expired are separate flags, so both notes can appear together. Either of them also
    // makes `isCurrent` false in `approvedPacket`, which removes the acknowledgement and the
    // download.
    return [
      bookingHead(
        `${artist.name} / advance`,
        event,
        production ? backToPanel(show, 'advance', 'Advance readiness') : backToArtist(band),
      ),
      view.stale &&
        note('error', 'Show facts changed. Production must review this packet again; external links are unavailable.'),
      view.expired && note('error', 'This packet expired. Production must approve a current version.'),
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
        ${production ? edits && askArtist(productionRoute) : askProduction(artistRoute)}
      </div>
    </div>`,
    ];
  };
