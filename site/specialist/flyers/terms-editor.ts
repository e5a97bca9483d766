/** The fields of a commission's terms, and the two pages that create a commission. */
import { askedShow, showItems } from '../../crew/shared/asked-show.ts';
import { area, checked, consent, input, select, selectField } from '../../kit/forms/form-controls.ts';
import { chooses } from '../../kit/forms/implied-choice.ts';
import { fill, html, type Markup, type Value } from '../../kit/markup.ts';
import { deskHead, fold, formGrid, hint, panel, wide } from '../../kit/parts.ts';
import { queryOf } from '../../kit/return-links.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { localDateTime } from '../../kit/time/local-date-time.ts';
import type { FlyerCommission, FlyerOptions, FlyerTerms, ShowFacts } from '../../records/flyer-records.ts';
import { personChoices } from '../shared/desk-words.ts';
import { factLabels } from './flyer-rules.ts';
import { actionForm, backToList, flyerNavigation, noteField, toBoard } from './flyer-words.ts';

/** A tick only counts for the value that was confirmed. */
const factBoxes = (labels: Record<string, string>, facts: ShowFacts, terms?: Partial<FlyerTerms>): Markup =>
  html`${Object.entries(labels).map(([key, label]) => {
    const isConfirmed = Boolean(facts[key] && terms?.confirmations?.[key] && terms.facts?.[key] === facts[key]);
    return checked(`fact_${key}`, `${label} · ${facts[key] || 'Unconfirmed'}`, isConfirmed);
  })}`;

/**
 * The mode decides which fields are offered. `open` has no first-draft date and no artist credit
 * to type, and `direct` adds a hint on what the artist needs before accepting.
 */
interface Editing {
  mode: 'direct' | 'open' | 'amend';
  terms?: Partial<FlyerTerms> | undefined;
  /** The fields that come first: the people involved. */
  parties: Value;
  /**
   * Comes as finished markup because the creation page wraps the checkboxes in an element that
   * `followShow` can refill, while an amendment belongs to one show and needs no wrapper.
   */
  facts: Markup;
  hasBrief: boolean;
}

/**
 * Builds the fields shared by creating and amending. Without terms every field starts empty, which
 * is how the creation pages use it; an amendment passes the current terms to start from.
 */
const termsEditor = ({ mode, terms = {}, parties, facts, hasBrief }: Editing): Value => {
  // The name is both the key in the terms and the name of the form field, so a term that is
  // renamed changes what the form sends.
  const deadline = (name: 'draftDue' | 'finalDue' | 'paymentDue', label: string) =>
    input(name, `${label} · device time`, localDateTime(terms[name]), 'datetime-local');
  const words = (name: 'paymentTerms' | 'logos' | 'sizes' | 'formats' | 'usage', label: string, longest: number) =>
    area(name, label, terms[name], html`maxlength="${longest}" rows="2"`);
  // An unset fee leaves the field blank and a fee of 0 shows "0.00", which keeps "unconfirmed"
  // apart from "free". A stored 12550 is edited as "125.50".
  const fee = terms.fee == null ? '' : (terms.fee / 100).toFixed(2);
  // No artist is known while an open commission is being written. A hidden field therefore says
  // where the credit comes from, in place of a name and link.
  const credit =
    mode === 'open'
      ? wide(
          html`${hint('Credit is the claiming artist’s profile name, repeated before acceptance.')}<input type="hidden" name="creditMode" value="claimant_profile">`,
        )
      : [
          input('creditName', 'Agreed public artist credit', terms.credit?.name, 'text', html`maxlength="150"`),
          input('creditUrl', 'Artist credit link · optional', terms.credit?.url, 'url'),
        ];
  // The first-draft date is left out in open mode because `claimWindow` asks for the rule that
  // sets it.
  return [
    formGrid(parties),
    formGrid(
      [
        input(
          'fee',
          'Flat fee · leave blank if unconfirmed',
          fee,
          'text',
          html`inputmode="decimal" autocomplete="off"`,
        ),
        input(
          'currency',
          'Currency code · e.g. USD',
          terms.currency,
          'text',
          html`maxlength="3" autocapitalize="characters"`,
        ),
        input(
          'revisions',
          'Included revisions for this terms version',
          terms.revisions ?? '',
          'number',
          html`min="0" max="100" step="1"`,
        ),
        mode !== 'open' && deadline('draftDue', 'First draft'),
        deadline('finalDue', 'Final assets'),
        deadline('paymentDue', 'Payment due'),
      ],
      { columns: 3 },
    ),
    mode === 'direct' &&
      hint(
        'The artist needs a payment due date and complete terms before they can accept. A $0 fee still needs these fields.',
      ),
    words('paymentTerms', 'Payment basis / conditions', 2000),
    formGrid(
      [
        words('logos', 'Required logos and credits · say none if none', 2000),
        words('sizes', 'Required deliverable sizes', 1500),
        words('formats', 'Required formats / restricted source-file handoff', 1000),
        words('usage', 'Exact permitted usage', 3000),
        credit,
      ],
      { className: 'passages' },
    ),
    checked('publicUse', 'The agreed usage permits deliberate show/social publication.', terms.publicUse),
    fold('Confirm the actual show facts', [
      hint('Unknown stays unconfirmed. Change the Show Sheet / show first, then confirm here.'),
      facts,
    ]),
    hasBrief &&
      area(
        'brief',
        'Creative brief / visual direction',
        terms.creativeBrief,
        html`required maxlength="12000" rows="5"`,
      ),
    noteField('Brief / amendment reason', 1800, { name: 'reason' }),
  ];
};

/**
 * Starts from the terms now in force and offers them again with the changes. The creative brief
 * appears only for a commission that has an open part.
 */
export const amendmentForm = (view: FlyerCommission, viewer: string): Markup => {
  const terms = view.commission?.terms;
  const owner = terms?.reviewerId;
  // The present owner comes first and the viewer is added only if that is someone else, so nobody
  // is listed twice. Owner `a` and viewer `b` give two choices; if both are `a`, there is one.
  // Without an owner the viewer is the only choice and is preselected.
  const owners = [
    ...(owner ? [[owner, view.reviewer?.name ?? 'Current decision owner'] as const] : []),
    ...(owner === viewer ? [] : [[viewer, 'Me · must have show-review access'] as const]),
  ];
  // The boxes compare the confirmed facts with the current ones. If the doors were confirmed as
  // "19:00" and the show now says "20:00", that box starts without a tick and has to be confirmed
  // again.
  const editor = termsEditor({
    mode: 'amend',
    terms,
    hasBrief: Boolean(view.open),
    parties: selectField('reviewerId', 'Decision owner', owners, owner || viewer),
    facts: factBoxes(view.factLabels, view.currentFacts, terms),
  });
  return actionForm('amend', editor, 'Offer brief / amendment');
};

/**
 * Only for open commissions. Each of the two deadline fields is tied through `chooses` to the rule
 * it belongs to, so the values given there must match the keys of the `rule` choices.
 */
const claimWindow = (): Value => [
  formGrid([
    selectField(
      'rule',
      'First-draft deadline rule',
      Object.entries({ from_claim: 'Days from claim', fixed: 'Fixed early due date' }),
    ),
    input(
      'days',
      'Days from claim · 24-hour periods, rounded up to the minute',
      3,
      'number',
      html`min="1" max="90" step="1" ${chooses('rule', 'from_claim')}`,
    ),
    input('fixedDue', 'Fixed early deadline · device time', '', 'datetime-local', chooses('rule', 'fixed')),
  ]),
  noteField('Eligibility · qualification / requirements', 1000, { name: 'eligibility' }),
  consent(
    'confirmOpen',
    'Post this brief to qualified flyer artists. Reopen after each missed first-draft deadline, with notice to the artist and reviewer. Earlier work stays private and cannot be reused by another artist.',
  ),
];

/**
 * Serves both ways of creating a commission. The open form has no artist to choose and adds the
 * brief and the claim window; the direct one names the artist.
 */
export const creationPage = (options: FlyerOptions, isOpen: boolean, hash: string, viewer: string): Value => {
  const { shows, people } = options;
  const show = askedShow(shows, queryOf(hash).get('show'));
  const showChoices = shows.map(
    ({ id, event }) => [id, `${event.title} · ${dayLabel(event.date, { empty: 'Unconfirmed' })}`] as const,
  );
  // People without a list of qualifications are left out here, but they can still be chosen as the
  // decision owner below.
  const artists = personChoices(people.filter(({ qualifies }) => qualifies?.includes('flyer')));
  // No terms are passed to `factBoxes`, so no fact starts out ticked. The wrapper stores the id of
  // the show its boxes were drawn for, which `followShow` compares with the choice. If no show was
  // asked for, every fact reads "Unconfirmed".
  const editor = termsEditor({
    mode: isOpen ? 'open' : 'direct',
    hasBrief: isOpen,
    parties: [
      select('eventId', 'Show', showItems(showChoices, show), show?.id, html`required`),
      !isOpen && selectField('artistId', 'Assigned artist', [['', 'Choose an artist'], ...artists]),
      input('title', 'Commission title', '', 'text', html`required maxlength="180"`),
      selectField('reviewerId', 'Decision owner', personChoices(people), viewer),
    ],
    facts: html`<div class="stack tight" data-flyer-facts="${show?.id}">${factBoxes(factLabels, show?.facts ?? {})}</div>`,
  });
  const head = isOpen
    ? {
        back: toBoard,
        title: 'Create open commission',
        line: 'Choose the fixed asking fee and exact scope. Qualified flyer artists can claim one place; claiming explicitly accepts the displayed terms.',
      }
    : {
        back: backToList(hash),
        title: 'Direct flyer commission',
        line: 'Use confirmed show facts; leave unknown details unconfirmed. This creates an offer, not acceptance or payment.',
      };
  const layout = { long: true };
  const form = isOpen
    ? actionForm('create_open', [editor, claimWindow()], 'Create open commission', layout)
    : actionForm('create', editor, 'Send direct commission', layout);
  return [
    flyerNavigation(options),
    deskHead({ ...head, attributes: html`data-way-out` }),
    panel('', form, { className: 'flyer-form' }),
  ];
};

/** Shows the checkboxes of the chosen show. Ticks for another show do not count. */
export const followShow = (section: HTMLElement, { shows }: FlyerOptions): void => {
  // Does nothing while the boxes already belong to the chosen show. A `change` event bubbles up
  // from every field in the section, so without this check editing the title or ticking a fact
  // would redraw the boxes and lose the ticks. An unknown or empty choice leaves the old boxes in
  // place.
  const follow = () => {
    const boxes = section.querySelector<HTMLElement>('[data-flyer-facts]');
    const chosen = section.querySelector<HTMLSelectElement>('[name=eventId]')?.value;
    const show = shows.find(({ id }) => id === chosen);
    if (!boxes || !show || boxes.dataset.flyerFacts === show.id) return;
    // Records the new show together with the refill, otherwise the next change in the form would
    // redraw the boxes again.
    boxes.dataset.flyerFacts = show.id;
    fill(boxes, factBoxes(factLabels, show.facts));
  };
  for (const type of ['change', 'kx-typing-restored']) section.addEventListener(type, follow);
  // Runs once right away, for a form whose chosen show already differs from the one its boxes were
  // drawn for.
  follow();
};
