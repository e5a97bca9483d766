/** One of the five groups of a closeout: what is outstanding in it, who has that in hand, and its review. */

import { path } from '../../kit/answers.ts';
import { hiddenFields, input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { actions, facts, fold, foldList, formGrid, hint, note, recordList, recordRow, toned } from '../../kit/parts.ts';
import { recordedLabel } from '../../kit/time/labels.ts';
import type { CloseoutGroup, CloseoutNeed, CloseoutReview, ShowStatistics } from '../../records/closeout-records.ts';
import { statisticLabels } from '../shared/show-statistics.ts';
import { chapter, form, gathered, isOver, link, reviewReason, showBadge, textField } from './closeout-parts.ts';

export const nameIn =
  ({ source: { owners, people } }: CloseoutReview) =>
  (person: string): string =>
    [...owners, ...people].find(({ id }) => id === person)?.name ?? 'Assigned reviewer';

export const statisticsIn = ({ source }: CloseoutReview) =>
  (Object.entries(source.statistics) as [keyof ShowStatistics, number | null][]).map(([key, value]) => ({
    key,
    value,
    label: statisticLabels[key],
  }));

/** A box of a list, or one that says that something was checked. It is never put back from remembered typing. */
export const tickBox = (name: string, label: Value, value = 'on', more?: Markup | false): Markup =>
  html`<label class="checkbox-line"><input type="checkbox" name="${name}" value="${value}" data-consent ${more}>${label}</label>`;

/** Nothing is sent without it; `missing` is said together with whatever else is missing. */
export const neededTick = (name: string, label: string, missing: string): Markup =>
  tickBox(name, label, 'on', html`required title="${missing}"`);

/** A group whose facts have changed since its review needs another. */
export const isCurrent = ({ reviews }: CloseoutReview, { key, basis }: CloseoutGroup): boolean =>
  reviews[key]?.basis === basis;

export const nextGroup = (view: CloseoutReview): CloseoutGroup | undefined =>
  Object.values(view.source.groups).find((group) => !isCurrent(view, group));

export const mayClose = (view: CloseoutReview): boolean => view.status !== 'closed' && !nextGroup(view);

export const groupPanel = (view: CloseoutReview, group: CloseoutGroup): Markup => {
  const { key, label, state, outstanding } = group;
  const { needs, financial } = view.source;
  const isReviewed = isCurrent(view, group);
  const owed = financial?.outstanding ?? null;
  const needsReview = showBadge(view, 'needs_review', 'Needs current review');
  const badges = [
    showBadge(
      view,
      state,
      state === 'complete'
        ? 'Recorded sources complete'
        : html`Still outstanding<span class="sr-only"> /</span> ${outstanding}`,
    ),
    isReviewed && showBadge(view, 'reviewed', 'Reviewed current facts'),
    // What is outstanding is seen to first, and the head of the page counts the reviews.
    !isReviewed && (state === 'complete' ? needsReview : html` <span class="sr-only">${needsReview}</span>`),
  ];
  const rows = gathered(
    needs.filter((need) => need.group === key),
    (need) => (view.rights.edit || need.href ? need.key : [need.label, need.followup]),
  );
  const {
    first = [],
    held = [],
    loose = [],
  } = Object.groupBy(rows, (need) => (isToVerify(view, need) ? 'first' : need.followup ? 'held' : 'loose'));
  const sources = [
    needList(view, [...first, ...held]),
    loose.length > 0 && [
      html`<p>${toned(isOver(view) ? 'attention' : 'quiet', ownerMissing)}</p>`,
      needList(view, loose),
    ],
    key === 'occurrence' && occurrence(view),
    key === 'financial' &&
      financial && [
        html`<p>Outstanding USD: <strong>${owed === null ? 'Not resolved' : (owed / 100).toFixed(2)}</strong></p>`,
        Boolean(owed) && hint('With expenses that still wait for approval.'),
        Boolean(owed) &&
          !view.rights.publish &&
          hint(
            'Paid already? A K.X administrator records it: assign the item to one, with the day and how it was paid.',
          ),
      ],
  ];
  // First it is verified that the show took place.
  const isReady = !isReviewed && !(key === 'occurrence' && mayVerify(view));
  const review =
    view.rights.edit &&
    fold('Review this group', reviewForm(view, group), {
      open: isReady,
      attributes: html`data-key="${`review ${key} ${isReady}`}"`,
    });
  return chapter(label, html`${sources}${review}`, {
    stamp: badges,
    // Only then it has two.
    className: isReviewed || state === 'complete' ? 'stamps-below' : undefined,
    // Another key makes it another fold: the one just reviewed closes.
    attributes: html`data-co-group="${key}" data-key="${`${key} ${isReviewed}`}"`,
  });
};

const ownerMissing = 'Choose an owner and actual due date before archiving.';

const needList = (view: CloseoutReview, needs: CloseoutNeed[]): Markup =>
  view.rights.edit
    ? foldList(needs.map((need) => needFold(view, need)))
    : recordList(needs.map((need) => needRow(view, need)));

const aboutNeed = (view: CloseoutReview, { key, href, followup }: CloseoutNeed) => {
  const { owner = 'Unassigned', status = '' } = view.handoffs.find(({ id }) => id === key) ?? {};
  return {
    line: [
      followup
        ? `Owner: ${nameIn(view)(followup.owner)} / due ${recordedLabel(followup.due)} / ${spaced(followup.status)}`
        : owner !== 'Unassigned' && `Work owner: ${owner}`,
      !href && 'Its details stay with the authorized reviewer.',
    ],
    // The head of the group counts what is outstanding.
    stamp: status === 'overdue' && showBadge(view, status),
    attributes: html`data-key="${key}" data-co-handoff="${key}"`,
  };
};

const followupLink = (view: CloseoutReview, { followup }: CloseoutNeed): Value =>
  followup &&
  view.followups.some(({ id }) => id === followup.id) &&
  link(path`#/work/closeout/followup/${followup.id}`, 'Follow-up & outcome');

const needRow = (view: CloseoutReview, need: CloseoutNeed): Markup => {
  const { label, href } = need;
  return recordRow({
    ...aboutNeed(view, need),
    title: href ? html`<span class="sr-only">Open actual work: </span>${label}` : label,
    href,
    actions: followupLink(view, need),
  });
};

/** Whoever may see to an item opens it to do so, or to give it to somebody. */
const needFold = (view: CloseoutReview, need: CloseoutNeed): Markup => {
  const { label, href, followup } = need;
  const assign = followup ? 'Change assignment' : 'Assign this follow-up';
  const assignment = followupForm(view, need);
  const ways = [href && link(href, 'Open actual work'), followupLink(view, need)];
  if (!isToVerify(view, need))
    return fold(label, [actions(ways), html`<h3>${assign}</h3>`, assignment], aboutNeed(view, need));
  const later = fold(assign, assignment, { line: !followup && ownerMissing });
  return fold(label, [verification(ways), later], { ...aboutNeed(view, need), open: isOver(view) });
};

const followupForm = ({ followups, source }: CloseoutReview, { key, restricted, followup }: CloseoutNeed): Markup => {
  const {
    id = 'new',
    revision = 0,
    owner = '',
    due = '',
    note = '',
  } = followups.find(({ id }) => id === followup?.id) ?? {};
  const owners = source.owners
    .filter((one) => !restricted || one[restricted])
    .map(({ id, name }): [string, string] => [id, name]);
  const fields = [
    hiddenFields({ key, itemId: id, revision }),
    formGrid([
      selectField('owner', 'Responsible person', [['', 'Choose an accepted owner'], ...owners], owner, {
        attributes: html`required`,
      }),
      input('due', 'Actual follow-up due date', due, 'date', html`required`),
    ]),
    textField('note', 'Specific next action', note),
    reviewReason,
  ];
  return form('followup', fields, 'Assign follow-up', { key });
};

export const mayVerify = ({ rights, source: { completed, cancelled } }: CloseoutReview): boolean =>
  rights.edit && !completed && !cancelled;

/** Nothing else of a closeout is settled before it. */
const isToVerify = (view: CloseoutReview, { key }: CloseoutNeed): boolean => key === 'completion' && mayVerify(view);

const verification = (beside: Value): Markup =>
  form(
    'occurrence',
    [
      neededTick(
        'confirmActual',
        'I verified this show actually happened and has finished.',
        'Confirm that u verified the show actually finished.',
      ),
      reviewReason,
    ],
    'Verify actual show completion',
    { beside },
  );

const occurrence = (view: CloseoutReview): Value => {
  const { occurrence } = view.source;
  return [
    facts(
      [
        ['Actual occurrence', occurrence],
        ...statisticsIn(view).map(({ label, value }) => [label, value ?? 'Not recorded'] as const),
      ],
      { className: 'sums closeout-measures' },
    ),
    hint('These are different measures. Ticket purchases and self-reports do not verify attendance.'),
  ];
};

const reviewForm = (view: CloseoutReview, { key, basis }: CloseoutGroup): Markup => {
  const { artists } = view.source;
  const lineup = key === 'occurrence' &&
    artists.length > 0 && [
      tickBox(
        'lineupReviewed',
        'I checked which listed artists actually performed.',
        'on',
        view.lineupReviewed && html`checked`,
      ),
      html`<div class="closeout-artists">${artists.map(({ id, name }) =>
        tickBox('actualArtistIds', name, id, view.actualArtistIds.includes(id) && html`checked`),
      )}</div>`,
    ];
  const changed = view.reviews[key]?.changed ?? [];
  const fields = [
    hiddenFields({ revision: view.revision, group: key, basis }),
    changed.length > 0 && note('info', `${changed.join(' · ')}.`, { title: 'Changed since the last review:' }),
    lineup,
    reviewReason,
  ];
  const isNext = !mayVerify(view) && nextGroup(view)?.key === key;
  return form('review', fields, 'Mark current facts reviewed', { key, quiet: !isNext });
};
