/** The Advance tab: the band's technical documents, and production's requests to it. */
import { path } from '../../kit/answers.ts';
import { area } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { judgedStamp } from '../../kit/parts/meanings.ts';
import {
  actions,
  button,
  cards,
  cluster,
  emptyLine,
  fieldset,
  fileLine,
  linkButton,
  panel,
  section,
  stack,
} from '../../kit/parts.ts';
import { pictures } from '../../kit/small-markup.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { AskedItem, BandDocument, BandWorkspace } from '../../records/band-records.ts';
import { dateLabel, lines } from './band-words.ts';
import { artistForm } from './workspace-frame.ts';

/**
 * Looked up by a document's `kind` with no fallback, so a new kind needs its title here.
 */
const documentNames = { 'stage-plot': 'Stage plot', 'input-list': 'Input list' };

/**
 * Without `canEdit` the card comes down to the file line, or the words for a missing file. The
 * sharing form also needs a file, because there is nothing to share before the first upload.
 */
const documentCard = (
  { id, canEdit, shows, documents }: BandWorkspace,
  { kind, file, sharedShows }: BandDocument,
): Markup => {
  // The revision belongs to the documents as a whole, not to this one, so the forms on each card
  // carry the same number.
  const subject = { id, kind, revision: documents.revision };
  const upload = fileLine('file', 'Upload / replace private document', {
    accept: `application/pdf,${pictures}`,
    hint: 'PDF, PNG, JPG or WebP / up to 4 MB.',
    attributes: html`required`,
  });
  // A cancelled show gets no box, even if its id is still in `sharedShows`. The other boxes start
  // out ticked where the document is shared already.
  const boxes = shows
    .filter(({ status }) => status !== 'cancelled')
    .map(
      (show) =>
        html`<label class="checkbox-line"><input type="checkbox" name="showIds" value="${show.id}" ${sharedShows.includes(show.id) && html`checked`}>${show.title} · ${dayLabel(show.date)}</label>`,
    );
  const sharing = fieldset('Share with these shows / explicit approval', html`<div>${boxes}</div>`);
  const open = button('Open document', { attributes: html`data-artist-document="${kind}" data-artist-id="${id}"` });
  // The size is rounded up to whole kilobytes: 1,025 bytes read as 2 KB, and a file of a few bytes
  // as 1 KB, not 0.
  return panel(
    documentNames[kind],
    [
      file
        ? cluster([html`<p class="band-lines">${file.name} · ${Math.ceil(file.bytes / 1024)} KB</p>`, open], {
            apart: true,
          })
        : emptyLine('Not provided.'),
      canEdit && artistForm('document', subject, upload, 'Save private file'),
      canEdit && file && artistForm('share-document', subject, sharing, 'Apply document sharing'),
    ],
    { level: 3 },
  );
};

const requestCard = ({ id, revision, title, status, due, instructions, response, reply }: AskedItem): Markup => {
  const field = area(
    'response',
    'Response / what is ready, or what u need help with',
    response,
    html`required maxlength="1500" rows="2"`,
  );
  // Acceptance turns the response into plain text. Under any other status the form stays, with the
  // earlier response handed to its field, so an answer can be changed until then. The revision
  // sent is the request's own.
  const answer =
    status === 'accepted'
      ? lines(response)
      : artistForm('advance-answer', { id, revision }, field, 'Submit to show production');
  return html`<article class="panel band-exchange" data-id="${id}">${stack(
    [
      html`<h3>${title}</h3><p>${judgedStamp(status)}${due && ` · due ${dateLabel(due)}`}</p>`,
      lines(instructions),
      reply && lines(`Production’s reply: ${reply}`),
    ],
    { gap: 'tight' },
  )}${answer}</article>`;
};

export const advanceTab = (workspace: BandWorkspace): Value => {
  const { id, shows, documents, requests } = workspace;
  // One link for each show, cancelled ones included, unlike the boxes for sharing.
  const technical = shows.map((show) =>
    linkButton(path`#/work/technical/show/${show.id}/artist/${id}`, `Technical advance · ${show.title}`, {
      small: true,
    }),
  );
  // Each card receives the whole workspace, since it needs the shows, the right to edit and the
  // shared revision besides its own document.
  return [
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
    section('Requested advance items', [
      actions(technical),
      requests.length ? requests.map(requestCard) : emptyLine('No requested items right now.'),
    ]),
  ];
};
