/** The page of one record: its origin, its editor, and the panels beside that. */
import { exactData } from '../../cities/shared/exact-data.ts';
import { input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import {
  actionBar,
  actions,
  button,
  cluster,
  emptyLine,
  facts,
  fieldset,
  fileLine,
  fold,
  foldList,
  formFrame,
  hint,
  linkButton,
  note,
  panel,
  sectionHead,
  split,
  stack,
  stamp,
  submitButton,
} from '../../kit/parts.ts';
import { pageBackLink, withReturn } from '../../kit/return-links.ts';
import { pictures } from '../../kit/small-markup.ts';
import { liveLine } from '../../kit/sync/live-page.ts';
import { capitalised, counted } from '../../kit/words.ts';
import type { ContentEntry, ContentHistoryRow, ContentIntent, RuleImpact } from '../../records/content-records.ts';
import { codeWords, readersTime } from '../shared/staff-words.ts';
import { editorFields } from './content-fields.ts';
import { loadedEntry } from './content-reading.ts';
import { changeReason, type Section, sections, sectionTabs, stateStamps } from './content-sections.ts';

/**
 * Where the record is shown. The section and id also make up the key of the editor form, so two
 * records do not share one.
 */
export interface RecordPlace {
  section: Section;
  id: string;
  /**
   * This page's own address. Some related links carry it along so that the page they open can lead
   * back here.
   */
  hash: string;
  /** The list that it was opened from. */
  back: string;
}

/**
 * Decides three things on this page: the line about the rule version, the choice of a rule policy,
 * and the button that publishes the next version.
 */
const hasRule = ({ kind }: ContentEntry): boolean => kind === 'achievement' || kind === 'reward';

/**
 * Kinds with a rule tell their live rule version, the others just whether a public version exists.
 * A published rule without a recorded number counts as version 1.
 */
const sourcePanel = (record: ContentEntry): Markup => {
  const { source, published, current, kind } = record;
  const rule = published ? `Live rule version ${current?.ruleVersion ?? 1}.` : 'No published rule version yet.';
  const version = published ? 'A public version exists.' : 'This item is not public.';
  return panel(
    'Source & current version',
    html`<div class="cc-source">
      <p>${source.notice}</p>
      <p>Protected fields: ${source.manualFields?.join(', ') || 'None recorded'}.</p>
      ${kind === 'venue' && html`<p>Venue override: ${source.venueOverride ? 'protected' : 'not protected'}.</p>`}
      <p>${hasRule(record) ? rule : version} Draft changes never replace the live version until explicit publication.</p>
    </div>`,
    { level: 3 },
  );
};

/**
 * Gives false for an empty list, so the fieldset disappears when nothing needs a review. Each
 * checkbox holds the reservation's id as its value and the version in `data-version`, so a tick
 * refers to the terms of that version. The row's key has both too: "r1 2" and "r1 3" are different
 * rows. `isAdopted` changes the wording, not the values.
 */
const benefitReview = (reservations: RuleImpact['reviewRequired'], isAdopted: boolean): Value =>
  reservations.length > 0 &&
  fieldset(
    isAdopted
      ? 'Existing benefits — review each current reservation'
      : 'Existing benefits — review before publishing a rule version',
    stack(
      reservations.map(
        ({ id, version, name, holder, state, terms }) => html`<div class="stack tight" data-key="${id} ${version}">
          <p><strong>${isAdopted ? `${holder} · ${name}` : `${name} · ${holder} · ${codeWords(state)}`}</strong></p>
          ${hint(terms)}
          <label class="checkbox-line"><input type="checkbox" name="reviewed" value="${id}" data-version="${version}" data-consent>${isAdopted ? 'Reviewed — keep accepted terms' : 'Reviewed — keep this reservation’s accepted terms'}</label>
        </div>`,
      ),
      { gap: 'loose' },
    ),
  );

/**
 * The empty value stands for a policy that nobody has chosen yet. It comes first, so that
 * reviewing is an explicit choice.
 */
const ruleModes = [
  ['', 'Choose before publishing a rule change'],
  ['review_existing', 'Review each existing benefit before applying a new rule version'],
] as const;

/**
 * Every button made here submits the same form. The name and value of the pressed one tell what is
 * wanted, and the ContentIntent type rejects a misspelt value when the code is checked.
 */
const intent = (value: ContentIntent, label: string): Markup => button(label, { submit: true, name: 'intent', value });

const editor = (record: ContentEntry, { section, id }: RecordPlace, isAdopted: boolean): Markup => {
  const isEditorial = record.kind === 'editorial';
  // What is offered depends on the kind and state. A published achievement gets the policy,
  // review, next version and archive. An unpublished editorial gets review and schedule, and the
  // cancel button too while its state is `scheduled`.
  const rarer = [
    hasRule(record) && selectField('ruleMode', 'Live rule change policy / choose explicitly', ruleModes),
    actions([
      intent('review', 'Send draft for review'),
      isEditorial && intent('schedule', 'Preview scheduled publication'),
      isEditorial && record.state === 'scheduled' && intent('cancel_schedule', 'Cancel scheduled publication'),
      hasRule(record) && intent('version', 'Publish next rule version'),
      record.published && intent('archive', 'Archive public item'),
    ]),
  ];
  // `novalidate` turns off the browser's own checks, so a draft with empty required fields can
  // still be submitted. The name in `data-cc-form` must stay the same as in the room's list of
  // forms, which finds its handler by it and guards this form.
  return formFrame({
    body: [
      !record.published && hint('A draft needs only a change reason. Required fields are needed to publish.'),
      editorFields(record, loadedEntry(record)),
      panel(
        'Review the change',
        [
          changeReason(),
          benefitReview(record.impact?.reviewRequired ?? [], isAdopted),
          isEditorial && input('publishAt', 'Schedule publication / optional; your local time', '', 'datetime-local'),
          foldList([fold('Review, version & archive actions', rarer)]),
        ],
        { level: 3 },
      ),
    ],
    bar: actionBar([
      submitButton('Save private draft', { name: 'intent', value: 'save' }),
      intent('publish', 'Preview publication'),
    ]),
    attributes: html`data-cc-form="editor" data-key="content ${section} ${id}" novalidate`,
  });
};

/**
 * A record without an impact gets a single line instead of the figures. `earned` is compared with
 * undefined, so that a count of 0 still gets its text.
 */
const impactPanel = (impact?: RuleImpact): Markup =>
  panel(
    'Recorded impact',
    impact
      ? [
          facts(
            [
              ['Already earned', impact.earned !== undefined && `${counted(impact.earned, 'sticker')} retained`],
              ['Used / unreturned allocation', impact.committedAllocation],
              ['Existing benefits to review', impact.reviewRequired.length],
              ['Benefits using this sticker', impact.benefits?.map(({ name }) => name).join(', ')],
            ],
            { className: 'sums' },
          ),
          hint(
            'Attendance is unchanged. A new rule version creates no stock. Every affected active benefit needs an explicit review first.',
          ),
        ]
      : emptyLine('No award or benefit rule is being edited.'),
    { level: 3 },
  );

/**
 * Built once when the module loads and used for every record that shows it, so nothing of a
 * particular record may go in here. It is a form of its own beside the editor: sending an image
 * does not submit the draft.
 */
const uploadFold = fold(
  'Upload your artwork / image',
  formFrame({
    body: [
      fileLine('image', 'Image file / required', { accept: pictures, attributes: html`data-carried` }),
      input('credit', 'Creator credit / required'),
      input('caption', 'Image title / optional'),
      hint('Uploaded media still needs the relevant creator permissions before public reuse.'),
    ],
    actions: button('Upload image without publishing', { submit: true }),
    attributes: html`data-cc-form="upload" novalidate`,
  }),
  { boxed: true },
);

const ruleText = (title: string, rule: unknown): Markup =>
  html`<h4>${title}</h4>${exactData(JSON.stringify(rule, null, 2))}`;

/**
 * A row that recorded no rule shows the actor and the reason alone. Otherwise the rules before and
 * after follow as indented JSON, so that they can be compared line by line.
 */
const historyFold = ({ action, at, actor, reason, rule }: ContentHistoryRow): Markup =>
  fold(`${capitalised(action)} · ${readersTime(at)}`, [
    html`<p><strong>${actor}</strong></p><p>${reason}</p>`,
    rule && [ruleText('Previous rule', rule.before), ruleText('Recorded next rule', rule.after)],
  ]);

/**
 * Puts the page together from one loaded record. The parts that depend on a condition become
 * false, an empty string or undefined when it fails, and stay in their place in the list at the
 * end.
 */
export const recordPage = (record: ContentEntry, place: RecordPlace, isAdopted = false): Markup => {
  const { kind, entry, source, scheduleFailure, scheduledAt, links, impact, history } = record;
  const { section, hash, back } = place;
  // Matches addresses such as "#/production/abc", and just when the page was opened under Shows.
  // "#/production" without the second slash does not match.
  const leadsBack = (href: string) => section === 'shows' && /^#\/(?:work\/show|production)\//.test(href);
  const head = stack(
    [
      html`<div data-way-out>${pageBackLink(back, `Back to ${sections[section].title}`)}</div>`,
      sectionHead(entry.name || entry.title || `New ${kind}`, {
        className: 'record-head',
        line: html`<span class="cc-stamps">${stateStamps(record)} ${stamp('source', source.provider)}</span>${scheduledAt && ` Scheduled: ${readersTime(scheduledAt)}`}`,
      }),
    ],
    { gap: 'tight' },
  );
  // Appears when a planned publication failed. The draft itself stays in the editor below.
  const stopped =
    scheduleFailure &&
    note(
      'error',
      html`<p>${scheduleFailure}</p><p>Save a corrected draft, then explicitly publish or schedule it again.</p>`,
      {
        title: 'Schedule stopped - review required',
      },
    );
  // Links to the matching show pages take this page's address with them; the others keep their
  // address unchanged.
  const related =
    links.length > 0 &&
    cluster(
      links.map(({ href, label }) =>
        linkButton(leadsBack(href) ? withReturn(href, hash) : href, label, { small: true }),
      ),
    );
  // The card is drawn empty here, and its contents are put in separately. The upload form is for
  // the three kinds named in the list; other kinds get no upload form on this page.
  const aside = [
    fold('Live preview & rule examples', html`<div class="cc-card stack tight" data-cc-card data-keep="card"></div>`, {
      boxed: true,
      open: true,
    }),
    impactPanel(impact),
    ['achievement', 'gallery', 'editorial'].includes(kind) && uploadFold,
    panel('Content history', foldList(history.map(historyFold), { empty: 'No Content Desk history yet.' }), {
      level: 3,
    }),
  ];
  return html`${[
    sectionTabs(section, record),
    head,
    liveLine(),
    stopped,
    related,
    split([sourcePanel(record), editor(record, place, isAdopted)], aside),
  ]}`;
};
