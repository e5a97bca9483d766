/** The advance of one artist on one show, as production prepares it and as the artist's team reads it. */
import { path } from '../../kit/answers.ts';
import { consent, input, select } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { dueWords } from '../../kit/parts/due-words.ts';
import { judgedStamp } from '../../kit/parts/meanings.ts';
import {
  asTyped,
  badge,
  button,
  cluster,
  fieldset,
  fold,
  foldList,
  hint,
  linkButton,
  note,
  panel,
  recordList,
  recordRow,
  stamp,
  submitButton,
} from '../../kit/parts.ts';
import type { AdvanceRequest } from '../../records/band-records.ts';
import type { AdvanceView } from '../../records/booking-records.ts';
import { requestedSections, sectionName } from '../shared/packet-words.ts';
import { backToArtist, backToPanel, bookingForm, bookingHead, showRoute, textArea, when } from './booking-markup.ts';
import { externalLinks, hasCurrentPacket, packetEditor } from './packet-editor.ts';
import { packetSummary } from './summaries.ts';

export { createdLink } from './packet-editor.ts';

/** Whether a request waits for the band. */
const isOpen = ({ direction, status }: AdvanceRequest): boolean =>
  !direction && (status === 'draft' || status === 'changes_requested');

const requestHref = ({ event, artist }: AdvanceView, { id }: AdvanceRequest): string =>
  path`#/work/booking/artist/${artist.id}/show/${event.id}?request=${id}`;

/** The task is the most pressing of the band's open requests: it stands first. */
const openRequests = (view: AdvanceView): AdvanceRequest[] => {
  if (view.production) return [];
  const open = view.requests.filter(isOpen);
  const first = open.find((request) => requestHref(view, request) === view.task?.href);
  return first ? [first, ...open.filter((request) => request !== first)] : open;
};

/** What the band has answered and the packet does not hold yet, by the names of the packet's lines. */
const answeredSections = ({ requests }: AdvanceView): string[] =>
  requests
    .filter(({ status, direction }) => !direction && (status === 'submitted' || status === 'accepted'))
    .flatMap(({ title, requestedFields = [] }) => [title, ...requestedFields.map(sectionName)])
    .map((name) => name.toLowerCase());

const dueOn = (due?: string): Value => due && dueWords(due, { label: when(due) });

interface Step {
  href: string;
  title: string;
  line?: Value;
  due?: Value;
  stamp?: Value;
}

const nextAction = (view: AdvanceView, focused: string | null): Value => {
  const { change, task, production, packet } = view;
  if (!change && !task && production) return;
  const changeStep: Step | undefined = change && {
    href: change.latestHref,
    title: change.seen ? 'Open acknowledged show change' : 'Review and acknowledge current show change',
    line: !change.seen && 'On a page of its own, apart from the packet below.',
    stamp: change.seen ? stamp('recorded', 'Acknowledged') : stamp('needs_review', 'Needs acknowledgement'),
  };
  const requests = openRequests(view).map(
    (request): Step => ({
      href: requestHref(view, request),
      title: request.title,
      due: dueOn(request.due),
      stamp: judgedStamp(request.status),
    }),
  );
  const isListed = requests.some(({ href }) => href === task?.href);
  const tasks = [task && !isListed && { href: task.href, title: task.label, due: dueOn(task.due) }, ...requests];
  const steps = (change?.seen ? [...tasks, changeStep] : [changeStep, ...tasks]).filter((step) => !!step);
  // Whoever came for one request finds the loud button at its answer.
  const leads = !focused && (tasks.some(Boolean) || change?.seen === false);
  return panel('Your next action', [
    recordList(
      steps.map((step, at) =>
        recordRow({
          ...step,
          actions: leads && at === 0 && linkButton(step.href, 'Open', { kind: 'primary' }),
        }),
      ),
      { className: 'titled-rows' },
    ),
    !task && !production && html`<p>No outstanding advance request for this role.</p>`,
    packet?.reportTo && asTyped(`Approved reporting contact · ${packet.reportTo}`),
  ]);
};

const approvedPacket = (view: AdvanceView, route: string): Markup => {
  const { packet, signature, acknowledged, documents } = view;
  return panel(
    `Approved packet / version ${view.revision}`,
    [
      packetSummary(view, { answered: answeredSections(view), foldsTimes: true }),
      hasCurrentPacket(view) && [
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

/** Section by section where sections were asked for, or one text. */
const answerFields = ({ requestedFields = [], answers, response }: AdvanceRequest): Markup | Markup[] =>
  requestedFields.length
    ? requestedFields.map((key) => textArea(`answer.${key}`, sectionName(key), answers?.[key]))
    : textArea('response', 'Your response', response);

const answerForm = (request: AdvanceRequest, route: string, quiet: boolean): Markup => {
  const { id, revision, requestedFields } = request;
  const form = { route, key: id, fields: answerFields(request) };
  const button = 'Save your allocated response';
  if (!requestedFields?.length)
    return bookingForm('answer', { ...form, hidden: { id, revision, status: 'submitted' }, button, quiet });
  return bookingForm('answer', {
    ...form,
    hidden: { id, revision },
    buttons: [
      html`<span class="booking-save-as hint">${button} as</span>`,
      submitButton('Submit requested information', {
        name: 'status',
        value: 'submitted',
        kind: quiet ? undefined : 'primary',
      }),
      submitButton('Draft / not submitted', { name: 'status', value: 'draft', kind: undefined }),
    ],
  });
};

const said = ({ response }: AdvanceRequest): Markup =>
  response ? html`<div class="booking-said">${asTyped(response)}</div>` : hint('No submitted response');

const requestEntry = (request: AdvanceRequest, form: Value, focused: string | null): Markup => {
  const { id, title, instructions, reply } = request;
  return html`<article class="booking-entry stack tight" data-id="${id}" ${id === focused && html`tabindex="-1" data-booking-focus`}>
    ${cluster([html`<h3>${title}</h3>`, judgedStamp(request.status)], { apart: true })}
    ${asTyped(instructions)}
    ${said(request)}
    ${asTyped(reply && `Production’s reply: ${reply}`)}
    ${form}
  </article>`;
};

/** To the band a request is one line, but for the one that is next. */
const foldedRequest = (request: AdvanceRequest, form: Value, focused: string | null, open: boolean): Markup => {
  const { id, title, instructions, response, reply, due } = request;
  return html`<article data-id="${id}" ${id === focused && html`tabindex="-1" data-booking-focus`}>
    ${fold(
      html`<h3>${title}</h3>`,
      [asTyped(instructions), asTyped(reply && `Production’s reply: ${reply}`), form || said(request)],
      {
        open,
        line: response || 'No submitted response',
        due: isOpen(request) && dueOn(due),
        stamp: judgedStamp(request.status),
      },
    )}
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
    const next = focused ?? openRequests(view)[0]?.id;
    const entryOf = (request: AdvanceRequest): Markup => {
      if (production) return requestEntry(request, edits && reviewForm(request, productionRoute), focused);
      const answers = request.direction !== 'artist_question' && request.status !== 'accepted';
      const form = answers && answerForm(request, artistRoute, request.id !== focused);
      return foldedRequest(request, form, focused, request.id === next);
    };
    return [
      bookingHead(
        `${artist.name} / advance`,
        event,
        production ? backToPanel(event.id, 'advance', 'Advance readiness') : backToArtist(artist.id),
      ),
      view.stale &&
        note('error', 'Show facts changed. Production must review this packet again; external links are unavailable.'),
      view.expired && note('error', 'This packet expired. Production must approve a current version.'),
      asksFirst && askProduction(artistRoute),
      nextAction(view, focused),
      edits && packetEditor(view, productionRoute),
      html`<div class="booking-columns">
      <div class="stack">
        ${approvedPacket(view, artistRoute)}
        ${edits && view.packet && externalLinks(view, productionRoute)}
      </div>
      <div class="stack">
        ${panel(
          'Requested information',
          production && requests.length
            ? requests.map(entryOf)
            : foldList(requests.map(entryOf), { empty: 'No allocated requests yet.' }),
        )}
        ${production ? edits && askArtist(productionRoute) : !asksFirst && askProduction(artistRoute)}
      </div>
    </div>`,
    ];
  };
