/** Shared by a member's case pages and the staff inbox: cards, the thread, corrections and evidence. */
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { outsideLink } from '../../kit/outside-link.ts';
import { conversation, type Message } from '../../kit/parts/conversation.ts';
import { pager } from '../../kit/parts/pager.ts';
import { button, type Fact, facts, fileLine, fold, formFrame, hint, priority, stamp } from '../../kit/parts.ts';
import { pictures } from '../../kit/small-markup.ts';
import { capitalised, counted } from '../../kit/words.ts';
import type {
  AttendanceCorrection,
  CaseCard,
  CaseIntent,
  CaseList,
  CaseMessage,
  CaseState,
  PrivateCase,
} from '../../records/case-records.ts';
import { reviewQueueEmpty } from '../review-queue-empty.ts';
import { caseWords, isOpenCase } from '../shared/case-vocabulary.ts';
import { requiredText } from '../shared/desk-fields.ts';
import { asWait, pacificTime, shortAge } from '../shared/staff-words.ts';
import './cases.css';

/**
 * Builds the pieces of markup that case pages share: times, badges, lists, the conversation,
 * facts, the evidence fold and the forms. The forms are layered: actionForm adds a private reason
 * and hands over to caseForm, which writes the case id and the kind of form into the attributes of
 * the frame. Records come in as arguments and markup or words go out, and no state is kept between
 * calls.
 */
export const caseTime = (at: string | undefined): string => pacificTime(at, 'Time not recorded');

/** "3d waiting", or "3d old" if nobody has to act on the case any more. */
export const waited = (one: Pick<CaseCard, 'state' | 'ageSeconds'>): string =>
  `${shortAge(one.ageSeconds)} ${isOpenCase(one) ? 'waiting' : 'old'}`;

/** The same for staff, who see long waits highlighted. */
export const waitOf = (one: Pick<CaseCard, 'state' | 'ageSeconds'>): Value =>
  isOpenCase(one) ? asWait(waited(one), one.ageSeconds) : waited(one);

/** A form carries its case and kind, so that typing is never restored to another one. */
export const caseForm = ({ id }: Pick<PrivateCase, 'id'>, kind: string, body: Value, actions: Value): Markup =>
  formFrame({ body, actions, attributes: html`data-case-form="${kind}" data-key="case ${id} ${kind}"` });

export const plainSubmit = (label: string): Markup => button(label, { submit: true });

export const stateStamp = (state: CaseState): Markup => stamp(state, caseWords(state));

/**
 * The level 'routine' goes to priority as 'low' but is still labelled 'Routine'; other levels pass
 * unchanged. A case without a priority gets no such mark.
 */
export const badges = ({ state, unread, priority: level }: Pick<CaseCard, 'state' | 'unread' | 'priority'>): Markup =>
  html`<span class="ci-badges">${stateStamp(state)} ${unread && html`<span class="ci-unread">Unread</span>`} ${level && priority(level === 'routine' ? 'low' : level, capitalised(level))}</span>`;

interface Cards {
  /** The address of the list with its query. */
  hash: string;
  /**
   * Handed to the message for an empty list, as the address that drops the filters.
   */
  resetHref: string;
  /**
   * Called only with at least one card, so an implementation need not handle an empty list.
   */
  cards(items: readonly CaseCard[]): Markup;
}

/**
 * What an empty list says depends on unfilteredTotal. With no items and a total of 12, filtered is
 * true and the filters are the cause; with a total of 0, there are no cases at all. The pager
 * follows in both cases, so a reader on an empty page can still get the paging links it offers.
 */
export const caseList = (
  { items, unfilteredTotal, page, more }: CaseList,
  { hash, resetHref, cards }: Cards,
): Markup => {
  const help = 'Private receipts will appear after a submission.';
  return html`${
    items.length
      ? cards(items)
      : reviewQueueEmpty({ filtered: unfilteredTotal > 0, noun: 'cases', resetHref, help, className: 'empty' })
  }${pager({ hash, page, more, previous: 'Previous page', next: 'Next page' })}`;
};

/**
 * isOwn depends on the reader: a staff message is the reader's own in the inbox, but the other
 * side's on the member's page. The label in from stays the same for both.
 */
const messageOf = ({ side, at, body, links }: CaseMessage, reader: CaseMessage['side']): Message => ({
  from: side === 'staff' ? 'K.X response' : 'Member message',
  time: caseTime(at),
  text: body,
  isOwn: side === reader,
  more: links?.map((link) => html`<p>${outsideLink(link)}</p>`),
});

/**
 * Messages keep the order of the record; nothing is sorted here.
 */
export const thread = ({ messages }: PrivateCase, reader: CaseMessage['side']): Markup =>
  conversation(messages.map((message) => messageOf(message, reader)));

/** A record's values with their names, in the record's order. */
export const namedFacts = (record: object): Markup =>
  facts(
    Object.entries(record)
      .filter(([name]) => name !== 'actor')
      .map(
        ([name, value]): Fact => [
          caseWords(name),
          (typeof value === 'object' && value ? JSON.stringify(value) : String(value ?? '')) || '—',
        ],
      ),
  );

export const correctionFacts = (correction: PrivateCase['correction']): Markup => {
  if (!correction)
    return html`<p>No structured correction was submitted. Read the private thread before making changes.</p>`;
  // Only attendance corrections have a wording of their own. Any other kind lists its fields
  // through namedFacts, which leaves out actor.
  if (correction.kind !== 'attendance') return namedFacts(correction);
  // The cast makes each field optional, hence the fallbacks: eventId stands in for an empty title,
  // and a missing original reads as 'No verified attendance'.
  const { eventTitle, eventId, original, proposed, submitted } = correction as Partial<AttendanceCorrection>;
  return facts([
    ['Show', eventTitle || eventId],
    ['Record when requested', original?.verified ? 'Verified attendance' : 'No verified attendance'],
    ['Requested change', proposed?.verified ? 'Verify attendance' : 'Remove verified attendance'],
    ['Request received', caseTime(submitted)],
  ]);
};

/**
 * The audience argument is extra markup for the upload form, placed after the file field. Inside
 * the map below, the same name means the audience of one file and hides the argument.
 */
export const evidenceFold = (held: PrivateCase, audience?: Markup): Markup => {
  // Sizes are rounded up to whole KB: 1500 bytes are 1500 / 1024 = 1.46, shown as 2 KB. The button
  // carries the id in data-id, from which openFile in the case view builds the file's route.
  const files = held.files.map(
    ({ id, name, bytes, audience }) =>
      html`<button type="button" class="ci-file" data-ci="file" data-id="${id}"><strong>${name}</strong> <small>${Math.ceil(bytes / 1024)} KB · ${caseWords(audience)}</small></button>`,
  );
  // The label and the accept list only guide the choice. The limit itself is passed to fileData
  // when the upload is sent, so a change of the 4 MB has to be made in both places.
  const field = fileLine('file', 'Evidence image or PDF (up to 4 MB)', {
    accept: `${pictures},application/pdf`,
    attributes: html`required data-carried`,
  });
  // Uploading needs a case that is open and not merged. Files that are already there stay listed
  // and can be opened in any state.
  const body = [
    hint(
      'Images are prepared without location metadata. PDFs are downloaded, not published. Only the selected case audience can access them.',
    ),
    files.length > 0 && html`<div class="cluster">${files}</div>`,
    isOpenCase(held) &&
      !held.merged &&
      caseForm(held, 'file', [field, audience], plainSubmit('Upload private evidence')),
  ];
  // The title counts the files. The fold stays open when that number changes.
  return fold(`Private evidence · ${counted(files.length, 'file')}`, body, {
    attributes: html`data-key="evidence"`,
  });
};

/** Keys as the choices of a list. */
export const keyChoices = (keys: readonly string[]): [string, string][] =>
  keys.map((key) => [key, capitalised(caseWords(key))]);

/** A staff form: each asks for a private reason, and is previewed first. */
export const actionForm = (
  held: PrivateCase,
  intent: CaseIntent,
  fields: Value,
  submit: Markup,
  last?: Markup,
): Markup => caseForm(held, intent, [fields, requiredText('reason', 'Private action reason', 2000, 1), last], submit);
