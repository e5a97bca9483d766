/** The Advance tab: the band's technical documents, and what production has asked of it. */
import { acceptedAnswer, answerFields, requestBadge } from '../../booking/shared/section-answers.ts';
import { path } from '../../kit/answers.ts';
import { area } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import {
  button,
  cards,
  cluster,
  emptyLine,
  fieldset,
  fileLine,
  fold,
  hint,
  panel,
  recordList,
  recordRow,
  section,
  stack,
  stamp,
} from '../../kit/parts.ts';
import { pictures } from '../../kit/small-markup.ts';
import type { AdvanceRequest, BandDocument, BandWorkspace } from '../../records/band-records.ts';
import { dateLabel, lines } from './band-words.ts';
import { artistForm } from './workspace-frame.ts';

const documentNames = { 'stage-plot': 'Stage plot', 'input-list': 'Input list' };

const documentCard = (
  { id, canEdit, shows, documents }: BandWorkspace,
  { kind, file, sharedShows }: BandDocument,
): Markup => {
  const subject = { id, kind, revision: documents.revision };
  const upload = fileLine('file', 'Upload / replace private document', {
    accept: `application/pdf,${pictures}`,
    hint: 'PDF, PNG, JPG or WebP / up to 4 MB.',
    attributes: html`required`,
  });
  const boxes = shows
    .filter(({ status }) => status !== 'cancelled')
    .map(
      (show) =>
        html`<label class="checkbox-line"><input type="checkbox" name="showIds" value="${show.id}" ${sharedShows.includes(show.id) && html`checked`}>${show.title} · ${show.date}</label>`,
    );
  const sharing = fieldset('Share with these shows / explicit approval', html`<div>${boxes}</div>`);
  const open = button('Open document', { attributes: html`data-artist-document="${kind}" data-artist-id="${id}"` });
  const save = artistForm('document', subject, upload, 'Save private file');
  const share = artistForm('share-document', subject, sharing, 'Apply document sharing');
  return panel(
    documentNames[kind],
    [
      file
        ? cluster([html`<p class="band-lines">${file.name} · ${Math.ceil(file.bytes / 1024)} KB</p>`, open], {
            apart: true,
          })
        : emptyLine('Not provided.'),
      canEdit && (file ? fold('Replace or share it', [save, share]) : save),
    ],
    { level: 3 },
  );
};

type Request = BandWorkspace['requests'][number];

/** An answer keeps its place until production has accepted it, so that nobody loses sight of what they sent. */
const isOpen = ({ status }: AdvanceRequest): boolean => status !== 'accepted';

const requestCard = ({ id: band, shows }: BandWorkspace, request: Request): Markup => {
  const show = shows.find(({ id }) => id === request.showId);
  const { id, revision, title, status, due, instructions, response, reply, showId } = request;
  const whole = area(
    'response',
    'Response / what is ready, or what u need help with',
    response,
    html`required maxlength="1500" rows="2"`,
  );
  const form = artistForm(
    'advance-answer',
    { id, revision },
    answerFields(request, whole),
    'Submit to show production',
  );
  const waiting = status === 'submitted' ? fold('Read or change your answer', form) : form;
  const answer = isOpen(request) ? waiting : acceptedAnswer(request, showId);
  return html`<article class="panel band-exchange" data-id="${id}">${stack(
    [
      cluster([html`<h3>${title}</h3>`, requestBadge(request)], { apart: true }),
      due && hint(`Due ${dateLabel(due)}`),
      show && html`<p>For <a href="${path`#/work/booking/artist/${band}/show/${show.id}`}">${show.title}</a></p>`,
      show?.assignment &&
        status !== 'submitted' &&
        isOpen(request) &&
        hint(
          html`What u sent with <a href="${path`#/work/partners/${show.assignment.id}`}">your assignment for this show</a> does not answer this.`,
        ),
      lines(instructions),
      reply && lines(`Production’s reply: ${reply}`),
    ],
    { gap: 'tight' },
  )}${answer}</article>`;
};

export const advanceTab = (workspace: BandWorkspace): Value => {
  const { id, shows, documents, requests } = workspace;
  const technical = shows.map(({ id: show, title, date, status }) =>
    recordRow({
      title: html`<span class="sr-only">Technical advance · </span>${title}`,
      href: path`#/work/technical/show/${show}/artist/${id}`,
      due: dateLabel(date),
      stamp: status === 'cancelled' && stamp(status),
    }),
  );
  const pressing = [...requests.filter(isOpen), ...requests.filter((request) => !isOpen(request))];
  return [
    section('Requested advance items', [
      pressing.length
        ? pressing.map((request) => requestCard(workspace, request))
        : emptyLine('No requested items right now.'),
    ]),
    technical.length > 0 && section('Technical advance', recordList(technical)),
    section(
      'Stage plot & input list',
      cards(
        documents.items.map((one) => documentCard(workspace, one)),
        { className: 'band-pairs' },
      ),
      {
        line: 'Private to the band team. Share each document with selected confirmed shows. Only their authorized production/technical crew can open it. Replacing a file clears its previous show sharing.',
      },
    ),
  ];
};
