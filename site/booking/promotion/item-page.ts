/** One promo item: its caption, the next step of its workflow, its evidence and its history. */
import { timeField } from '../../kit/forms/clock-fields.ts';
import { consent, hiddenField, input, reasonField, required, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { parted } from '../../kit/parts/parted.ts';
import {
  actions,
  badge,
  button,
  facts,
  fieldGroup,
  fieldset,
  fold,
  foldedPanel,
  formFrame,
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
import { morvaneClock } from '../../kit/time/show-clock.ts';
import { capitalised } from '../../kit/words.ts';
import type { Named, PromoAsset, PromoItem, PromoItemView, PromoState } from '../../records/promotion-records.ts';
import { countedTitle } from '../../staff/shared/counted-title.ts';
import {
  isFinishedItem,
  itemChannels,
  itemPurposes,
  offeredIntents,
  type PromoIntent,
  placeholdersIn,
  promoActions,
} from '../shared/promo-workflow.ts';
import { factList } from './facts-and-exports.ts';
import {
  backToShow,
  captionText,
  credited,
  form,
  heading,
  safeLink,
  sourceFacts,
  stateBadge,
  textArea,
} from './marketing-markup.ts';

type Choice = readonly [value: string, label: string];

/** What the record holds is always on offer, so that a save cannot change it unseen. */
const including = (choices: Choice[], held: Choice | undefined): Choice[] =>
  !held || choices.some(([value]) => value === held[0]) ? choices : [...choices, held];

const exportChoice = ({
  id,
  format,
  versionLabel,
  ready,
}: NonNullable<PromoItem['asset']> & { ready?: boolean }): Choice => [
  id,
  `${format} / ${versionLabel || 'Not approved'}${ready ? '' : ' / Not ready'}`,
];

/** Exports that go by the same words are told apart by who made them. */
const exportChoices = (assets: PromoAsset[]): Choice[] => {
  const choices = assets.map(exportChoice);
  return choices.map(([id, label], at) => {
    const isShared = choices.some(([other, words]) => words === label && other !== id);
    return [id, isShared ? `${label} / ${assets[at]?.credit || 'Credit not recorded'}` : label];
  });
};

export const withCredit = (copy: string, asset: PromoAsset | undefined, link = ''): string =>
  asset?.credit ? `${copy}\nFlyer: ${asset.credit}${link && ` / ${link}`}` : copy;

export const captionPreview = (copy: string): Markup => {
  const open = placeholdersIn(copy);
  return html`<h3>Live caption preview</h3>${captionText(copy)}${
    open
      ? note('warning', `Resolve ${open} bracketed item(s) before approval.`)
      : hint('No generated missing-fact brackets found. Review accuracy before approval.')
  }`;
};

const captionForm = ({ item, event, people, assets, caption }: PromoItemView, member: Named): Markup => {
  const owner = item?.owner ?? member;
  const firstReady = assets.find(({ ready }) => ready);
  const copy = item?.copy ?? withCredit(caption?.copy ?? '', firstReady);
  const dueTime = item?.dueAt ? morvaneClock(Date.parse(item.dueAt), event.timeZone).time : '';
  const channel = item?.channel ?? 'Instagram feed';
  const purpose = item?.purpose ?? 'announcement';
  const short = html`maxlength="200"`;
  return form(
    'save',
    [
      hiddenField('revision', item?.revision ?? 0),
      formGrid([
        fieldGroup('The content', [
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
        ]),
        fieldGroup('Who and when', [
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
        ]),
        fieldGroup('Flyer and audience', [
          selectField(
            'assetId',
            'Exact flyer export',
            including([['', 'No image selected'], ...exportChoices(assets)], item?.asset && exportChoice(item.asset)),
            (item ? item.asset : firstReady)?.id,
          ),
          input('metricTag', 'Tracking label / optional', item?.metricTag, 'text', short),
          input('destination', 'Destination account/channel label', item?.destination, 'text', short),
          input('audience', 'Audience description / no personal recipient list', item?.audience, 'text', short),
        ]),
        fieldGroup('The words', [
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
      ]),
    ],
    'Save working draft',
  );
};

/** The caption is written, and what is next happens to it. */
const isPastWriting = ({ state, current }: PromoItem): boolean =>
  current && (state === 'needs_review' || state === 'approved' || state === 'scheduled_external');

const usualIntents: Partial<Record<PromoState, PromoIntent>> = {
  needs_review: 'approve',
  approved: 'published',
  scheduled_external: 'published',
  failed: 'retry',
};

/** The usual decision is the button itself. The others are folded, with what only a handoff has. */
const decision = (item: PromoItem, isWriting: boolean): Value => {
  const intents = offeredIntents(item.state, item.rights);
  const usual = item.current ? usualIntents[item.state] : undefined;
  const chosen = intents.find((intent) => intent === usual) ?? intents[0];
  if (!chosen) return false;
  const offered = intents.map((intent): Choice => [intent, promoActions[intent].label]);
  const isPosted = chosen === 'published';
  const proof = [
    wide(input('proof', 'Actual post / distribution evidence link', item.proof, 'url')),
    textArea('evidence', 'Actual publication evidence', item.evidence, html`rows="2"`),
  ];
  const handoff = formGrid([
    input('destination', 'Exact destination / account', item.destination),
    input('audience', 'Intended audience', item.audience),
    input('scheduleDate', 'Scheduled date / show zone', '', 'date'),
    timeField('scheduleTime', 'Scheduled time / show zone'),
    !isPosted && proof,
    wide(
      consent('audienceConsent', 'For Email/SMS: I checked that the intended audience consented to this handoff.', {
        optional: true,
      }),
    ),
  ]);
  const others = fold(
    'Other actions and handoff details',
    [
      selectField('intent', 'Action', offered, chosen),
      fieldset('External handoff details / only for scheduling or publication', handoff),
      actions(button('Preview exact action', { submit: true })),
    ],
    { className: 'marketing-others' },
  );
  const decide = button(promoActions[chosen].label, {
    kind: isWriting ? undefined : 'primary',
    submit: true,
    name: 'intent',
    value: chosen,
  });
  return panel(
    'Next workflow action',
    [
      isPastWriting(item) && captionText(item.copy),
      formFrame({
        attributes: html`data-marketing-action="decision" data-key="decision"`,
        body: [
          hiddenField('revision', item.revision),
          // Whoever has posted it records where; the rest is for those who schedule it.
          isPosted && formGrid(proof),
          reasonField('What u checked / decision reason', 15_000),
        ],
        actions: [decide, others],
      }),
    ],
    { line: item.next },
  );
};

const evidence = (item: PromoItem): Markup =>
  panel('Publication evidence', [
    item.proof && html`<p class="as-typed">${safeLink(item.proof)}</p>`,
    (item.evidence || !item.proof) &&
      html`<p class="as-typed">${item.evidence || 'No actual publication evidence recorded'}</p>`,
    hint(credited(item, 'Not recorded')),
    actions(
      button(item.state === 'draft' ? 'Copy working draft' : 'Copy recorded caption', {
        attributes: html`data-marketing-copy`,
      }),
    ),
  ]);

const history = ({ history, event }: PromoItem): Value => {
  const rows = history.toReversed().map(({ from, to, at, reason, copy, proof, evidence }) =>
    recordRow({
      title: parted(`${spaced(from) || 'New'} → ${spaced(to)}`, deviceLabel(at, event.timeZone)),
      line: reason,
      body: fold(
        'Earlier caption and evidence',
        [captionText(copy), html`<p class="as-typed">${safeLink(proof)}\n${evidence}</p>`],
        {
          className: 'marketing-more',
        },
      ),
    }),
  );
  return (
    rows.length > 0 &&
    fold(countedTitle('Retained workflow & caption history', '/', rows.length), recordList(rows), { boxed: true })
  );
};

/** What is to be done comes first. A caption that is still being written is that itself. */
const work = (view: PromoItemView, member: Named): Value => {
  const { item } = view;
  const isOpen = !item || (item.rights.edit && !isFinishedItem(item.state));
  const isWriting = isOpen && !(item && isPastWriting(item));
  const next = item && decision(item, isWriting);
  if (next && isOpen && !isWriting) return [next, foldedPanel('Caption & source', captionForm(view, member))];
  const caption = isOpen ? captionForm(view, member) : [captionText(item.copy), facts(sourceFacts(item))];
  return [panel('Caption & source', caption), next];
};

export const itemPage = (view: PromoItemView, member: Named): Value => {
  const { item, event } = view;
  return [
    heading(item?.title ?? 'Prepare promotion', {
      back: backToShow(event.id),
      show: event,
      actions: item && [stateBadge(item), !item.current && badge('warning', 'Show facts changed / review needed')],
    }),
    item?.lastError && note('error', item.lastError),
    split(work(view, member), [
      item && evidence(item),
      fold('Canonical show facts / check the caption against these', factList(view.facts), { boxed: true }),
      item && history(item),
    ]),
  ];
};
