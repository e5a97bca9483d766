/** One promo item: its caption, the next step of its workflow, its evidence and its history. */
import { timeField } from '../../kit/forms/clock-fields.ts';
import { consent, hiddenField, input, reasonField, required, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { parted } from '../../kit/parts/parted.ts';
import {
  actions,
  badge,
  button,
  fold,
  formGrid,
  hint,
  note,
  panel,
  recordList,
  recordRow,
  split,
  wide,
} from '../../kit/parts.ts';
import { deviceLabel } from '../../kit/time/labels.ts';
import { wallClock } from '../../kit/time/show-clock.ts';
import { capitalised } from '../../kit/words.ts';
import type { Named, PromoAsset, PromoItem, PromoItemView } from '../../records/promotion-records.ts';
import { countedTitle } from '../../staff/shared/counted-title.ts';
import { promoMeaning } from '../shared/promo-states.ts';
import { itemChannels, itemPurposes, offeredIntents, placeholdersIn, promoActions } from '../shared/promo-workflow.ts';
import { factList } from './facts-and-exports.ts';
import { backToShow, captionText, form, heading, safeLink, textArea } from './marketing-markup.ts';

/**
 * One option of a select field: the value sent, then the text shown.
 */
type Choice = readonly [value: string, label: string];

/** Keeps the stored value in the list, so that saving does not change it. */
const including = (choices: Choice[], held: Choice | undefined): Choice[] =>
  !held || choices.some(([value]) => value === held[0]) ? choices : [...choices, held];

/**
 * Used for the exports on offer and for the one stored with an item. Without a `ready` mark the
 * label ends in "Not ready", as in "Story / Not approved / Not ready".
 */
const exportChoice = ({
  id,
  format,
  versionLabel,
  ready,
}: NonNullable<PromoItem['asset']> & { ready?: boolean }): Choice => [
  id,
  `${format} / ${versionLabel || 'Not approved'}${ready ? '' : ' / Not ready'}`,
];

/**
 * Adds the credit as a line of its own: "Tonight" with the credit "Studio" becomes "Tonight", then
 * "Flyer: Studio", followed by the link if one is given. Without a credit the copy stays as it is
 * and the link is not used. Calling it twice adds the line twice.
 */
export const withCredit = (copy: string, asset: PromoAsset | undefined, link = ''): string =>
  asset?.credit ? `${copy}\nFlyer: ${asset.credit}${link && ` / ${link}`}` : copy;

/**
 * Counts the bracketed placeholders left in the caption. Any number above zero gives a warning;
 * zero gives a reminder to check the text, not an approval.
 */
export const captionPreview = (copy: string): Markup => {
  const open = placeholdersIn(copy);
  return html`<h3>Live caption preview</h3>${captionText(copy)}${
    open
      ? note('warning', `Resolve ${open} bracketed item(s) before approval.`)
      : hint('No generated missing-fact brackets found. Review accuracy before approval.')
  }`;
};

/**
 * The same form creates and edits. Without an item the fields start from the show, the member and
 * the prepared caption, and the revision is 0.
 */
const captionForm = ({ item, event, people, assets, caption }: PromoItemView, member: Named): Markup => {
  // A new item belongs to the member who prepares it, until another owner is chosen.
  const owner = item?.owner ?? member;
  // Preselected for a new item only. An existing item without an image stays without one, so
  // saving does not attach an export by accident.
  const firstReady = assets.find(({ ready }) => ready);
  // Stored copy is taken unchanged, even when empty. The credit is added only to the prepared
  // caption, or it would be repeated each time the form is opened.
  const copy = item?.copy ?? withCredit(caption?.copy ?? '', firstReady);
  // Shown in the show's time zone and not in that of the device. Empty if the item has no due
  // time.
  const dueTime = item?.dueAt ? wallClock(Date.parse(item.dueAt), event.timeZone).time : '';
  // This value is also handed to `including`, so a stored channel that is no longer on offer stays
  // selectable.
  const channel = item?.channel ?? 'Instagram feed';
  const purpose = item?.purpose ?? 'announcement';
  const short = html`maxlength="200"`;
  // Shared length limit of the short text fields.
  return form(
    'save',
    [
      hiddenField('revision', item?.revision ?? 0),
      formGrid([
        wide(
          input(
            'title',
            'Content title',
            item?.title ?? `Announcement / ${event.title}`,
            'text',
            html`required ${short}`,
          ),
        ),
        selectField(
          'purpose',
          'Content purpose',
          itemPurposes.map((one): Choice => [one, capitalised(one)]),
          purpose,
        ),
        selectField(
          'channel',
          'Channel',
          including(
            itemChannels.map((one) => [one, one]),
            [channel, channel],
          ),
          channel,
        ),
        wide(
          selectField(
            'owner',
            'Assigned owner',
            including(
              people.map(({ id, name }) => [id, name]),
              [owner.id, owner.name],
            ),
            owner.id,
          ),
        ),
        input('due', 'Due date', item?.due, 'date', required),
        timeField('dueTime', 'Due time / optional, show zone', dueTime),
        selectField(
          'assetId',
          'Exact flyer export',
          including([['', 'No image selected'], ...assets.map(exportChoice)], item?.asset && exportChoice(item.asset)),
          (item ? item.asset : firstReady)?.id,
        ),
        input('metricTag', 'Tracking label / optional', item?.metricTag, 'text', short),
        input('destination', 'Destination account/channel label', item?.destination, 'text', short),
        input('audience', 'Audience description / no personal recipient list', item?.audience, 'text', short),
        wide([
          actions(
            button('Generate copy from current facts', { small: true, attributes: html`data-marketing-regenerate` }),
          ),
          textArea('copy', 'Working caption / announcement', copy, html`rows="7" data-marketing-caption`),
          hint(
            'Keep unconfirmed access details and private contacts out of public copy. Add the approved flyer credit before review.',
          ),
          html`<div class="stack tight" data-caption-preview>${captionPreview(copy)}</div>`,
        ]),
        wide(input('reason', 'Edit reason / optional', '', 'text', short)),
      ]),
    ],
    'Save working draft',
  );
};

/**
 * The form for the next step. Which actions it offers depends on the item's state and the member's
 * rights; if there are none, the whole panel is left out.
 */
const decision = (item: PromoItem): Value => {
  const intents = offeredIntents(item.state, item.rights);
  // Destination, audience, proof and evidence start with what the item holds, while the schedule
  // starts empty. The audience consent is optional because the same fields serve channels other
  // than Email and SMS.
  const handoff = formGrid([
    input('destination', 'Exact destination / account', item.destination),
    input('audience', 'Intended audience', item.audience),
    input('scheduleDate', 'Scheduled date / show zone', '', 'date'),
    timeField('scheduleTime', 'Scheduled time / show zone'),
    wide(input('proof', 'Actual post / distribution evidence link', item.proof, 'url')),
    textArea('evidence', 'Actual publication evidence', item.evidence, html`rows="2"`),
    wide(
      consent('audienceConsent', 'For Email/SMS: I checked that the intended audience consented to this handoff.', {
        optional: true,
      }),
    ),
  ]);
  // The revision ties the decision to the item as it was drawn. The handoff fields are folded
  // away, as most of the form can be filled in without them.
  const fields = [
    hiddenField('revision', item.revision),
    selectField(
      'intent',
      'Action',
      intents.map((intent): Choice => [intent, promoActions[intent].label]),
    ),
    fold('External handoff details / only for scheduling or publication', handoff),
    reasonField('What u checked / decision reason', 15_000),
  ];
  return (
    intents.length > 0 &&
    panel('Next workflow action', form('decision', fields, 'Preview exact action'), { line: item.next })
  );
};

/**
 * Takes its texts from the item, so inside this function `evidence` is the recorded text and not
 * the function. The button's label depends on the state: a draft offers the working copy, every
 * other state the recorded caption.
 */
const evidence = ({ proof, evidence, author, approver, state }: PromoItem): Markup =>
  panel('Publication evidence', [
    html`<p class="as-typed">${safeLink(proof)}</p>`,
    html`<p class="as-typed">${evidence || 'No actual publication evidence recorded'}</p>`,
    hint(`Author: ${author?.name ?? 'Not recorded'} / approver: ${approver?.name ?? 'Not approved'}`),
    actions(
      button(state === 'draft' ? 'Copy working draft' : 'Copy recorded caption', {
        attributes: html`data-marketing-copy`,
      }),
    ),
  ]);

/**
 * Inside, `history` is the item's list of changes and not this function.
 */
const history = ({ history, event }: PromoItem): Value => {
  // `toReversed` makes a new array, so the order in the item itself is untouched. An entry without
  // an earlier state is titled "New" before the arrow. Times are shown in the show's zone.
  const rows = history.toReversed().map(({ from, to, at, reason, copy, proof, evidence }) =>
    recordRow({
      title: parted(`${spaced(from) || 'New'} → ${spaced(to)}`, deviceLabel(at, event.timeZone)),
      line: reason,
      body: fold('Earlier caption and evidence', [
        captionText(copy),
        html`<p class="as-typed">${safeLink(proof)}\n${evidence}</p>`,
      ]),
    }),
  );
  // Without entries there is no fold at all, rather than an empty one.
  return (
    rows.length > 0 &&
    fold(countedTitle('Retained workflow & caption history', '/', rows.length), recordList(rows), { boxed: true })
  );
};

/**
 * Puts the page together. Without an item it has just the heading, the caption form and the show's
 * facts; state, next step, evidence and history need a saved one. A member without the right to
 * edit sees the caption as text instead of the form, but the decision panel is judged separately,
 * by the actions on offer.
 */
export const itemPage = (view: PromoItemView, show: string, member: Named): Value => {
  const { item, event } = view;
  return [
    heading(item?.title ?? 'Prepare promotion', {
      back: backToShow(show),
      show: event,
      actions: item && [
        badge(item.state, item.label, promoMeaning(item.state)),
        !item.current && badge('warning', 'Show facts changed / review needed'),
      ],
    }),
    item?.lastError && note('error', item.lastError),
    split(
      [
        panel('Caption & source', !item || item.rights.edit ? captionForm(view, member) : captionText(item.copy)),
        item && decision(item),
      ],
      [
        item && evidence(item),
        fold('Canonical show facts / check the caption against these', factList(view.facts), { boxed: true }),
        item && history(item),
      ],
    ),
  ];
};
