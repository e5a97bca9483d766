/** A member's private message about a listing: a correction or a report to staff, or a response to its contact. */

import { path } from '../../kit/answers.ts';
import { area, hiddenField } from '../../kit/forms/form-controls.ts';
import { goOn, sending } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { asTyped, deskHead, formFrame, submitButton } from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { recordedLabel } from '../../kit/time/labels.ts';
import type { OpportunityBrief, SceneReply, SceneResource } from '../../records/scene-listing-records.ts';
import { budgetText, type ScenePlace } from './words.ts';

/**
 * Draws and sends the three private messages that a member can write from a record: a correction,
 * a report or a response. The page picks one entry of this table from the place's kind and mode,
 * then writes the entry's name and the API path into data attributes of the form. The sender reads
 * those attributes back on submission, so one sender serves all three without knowing the record.
 * The record's version makes the same trip in a hidden field.
 */
const replies = {
  correction: {
    title: 'Suggest a correction',
    label: 'What needs correction?',
    send: 'Send private correction',
    to: 'corrections',
    says: 'Your suggestion becomes a private staff case. It does not change any official page.',
  },
  report: {
    title: 'Report listing',
    label: 'What should staff review?',
    send: 'Send private report',
    to: 'reports',
    says: 'Your report goes privately to authorized staff. It is not sent to the listing owner.',
  },
  response: {
    title: 'Write a private response',
    label: 'Introduction / proposal',
    send: 'Send private inquiry',
    to: 'respond',
    says: '',
  },
};

/**
 * Used when an entry's says is empty, which here is the response alone. The record then has to be
 * an OpportunityBrief with terms, contact and expiresAt; the page casts it and doesn't check.
 */
const brief = (listing: OpportunityBrief): Markup =>
  html`<p class="opportunity-budget">${budgetText(listing)}</p>
    ${asTyped(listing.terms)}
    <p class="scene-tear">For ${listing.contact.name} · closes ${recordedLabel(listing.expiresAt, listing.scene.timeZone)}</p>`;

const sharing = html`<label class="checkbox-line"><input type="checkbox" name="confirm">Share this private response with the named contact. This starts a discussion, not a booking or contract.</label>`;

export const replyPage = (record: SceneResource | OpportunityBrief, { kind, mode, target }: ScenePlace): Markup => {
  // A resource takes corrections whatever the mode is. For an opportunity, mode 'report' gives the
  // report and any other mode gives the response, so 'respond' selects the entry named 'response'.
  const name = kind === 'resources' ? 'correction' : mode === 'report' ? mode : 'response';
  const { title, label, send, to, says } = replies[name];
  const back = {
    href: path`#/${kind}/${target}`,
    label: `Back to ${kind === 'resources' ? 'resource' : 'opportunity'}`,
  };
  return html`${deskHead({ back, title })}
    <section class="scene-sheet on-paper"><h2>${record.title}</h2>${says ? html`<p>${says}</p>` : brief(record as OpportunityBrief)}</section>
    ${formFrame({
      body: [
        hiddenField('version', JSON.stringify(record.version)),
        area('body', label, '', html`rows="6" maxlength="2000"`),
        name === 'response' && sharing,
      ],
      actions: submitButton(send),
      attributes: html`data-sr-form="${name}" data-path="${path`/scene-${kind}/${target}/${to}`}"`,
    })}`;
};

export const replyForm = (shell: ScreenHelpers) =>
  sending({
    inert: true,
    tail: ' Your text is retained.',
    send(form: HTMLFormElement, data: FormData, requestId: string) {
      // The page wrote the version with JSON.stringify, so it has to be parsed here to get its
      // type back: a version 3 arrives as the text "3" and leaves as a number.
      const { body, version } = textsOf(data, 'body', 'version');
      // The same text goes out under both body and message. Corrections and reports have no
      // confirm box, so they send confirm as false, as does a response whose box isn't ticked.
      const reply: SceneReply = {
        body,
        message: body,
        version: JSON.parse(version),
        confirm: data.has('confirm'),
        requestId,
      };
      return shell.api<{ id?: string; caseId?: string }>(form.dataset.path ?? '', 'POST', reply);
    },
    onConflict: 'drawn',
    // Splits the forms as saved does below: responses belong to the inquiries, the other two to
    // the cases.
    listedIn: ({ dataset }) =>
      dataset.srForm === 'response' ? ['Your work inquiries', '#/inquiries'] : ['Your private cases', '#/cases'],
    // The answer may name the new record by id or by caseId, and id wins if both are there. A
    // report answered with just caseId 'c7' leads to #/cases/c7.
    saved({ id, caseId = '' }, form) {
      const isInquiry = form.dataset.srForm === 'response';
      shell.toast(isInquiry ? 'Private inquiry sent.' : 'Private case received.');
      goOn(form, path`#/${isInquiry ? 'inquiries' : 'cases'}/${id ?? caseId}`, shell.go);
    },
  });
