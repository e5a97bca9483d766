/** One commission: its state and next step, above its four tabs. */

import { path } from '../../kit/answers.ts';
import { html, type Value } from '../../kit/markup.ts';
import { nextStep } from '../../kit/parts/steps.ts';
import { cards, deskHead, dotted, factName, facts, hint, linkButton, panel, tabs } from '../../kit/parts.ts';
import { queryOf, withReturn } from '../../kit/return-links.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import type { FlyerCommission } from '../../records/flyer-records.ts';
import { deadlinePanel } from './claim-panels.ts';
import { commissionPath } from './flyer-rules.ts';
import {
  amountOf,
  backToList,
  draftDueOf,
  flyerNavigation,
  listReturn,
  ownerOf,
  stageSummary,
  termsOf,
  when,
  zoneOf,
} from './flyer-words.ts';

/**
 * The order here is the order of the tabs, and the first one is the default. Each loader imports
 * its module only when its tab is opened. The address uses the keys, so renaming one makes
 * existing links fall back to the brief.
 */
const sections = [
  ['brief', 'Brief', async () => (await import('./brief-tabs.ts')).briefTab],
  ['artwork', 'Artwork / versions', async () => (await import('./artwork-tabs.ts')).artworkTab],
  ['feedback', 'Feedback', async () => (await import('./artwork-tabs.ts')).feedbackTab],
  ['terms', 'Terms / payment', async () => (await import('./brief-tabs.ts')).termsTab],
] as const;

/**
 * A missing or unknown tab in the address leads to the first section, so there is always one to
 * show.
 */
const sectionAt = (hash: string) => sections.find(([key]) => key === queryOf(hash).get('tab')) ?? sections[0];

/** The tab in the address. The code for amendments is only loaded for managers. */
export const tabOf = async (view: FlyerCommission, hash: string, viewer: string): Promise<Value> => {
  const [key, , load] = sectionAt(hash);
  // Both modules load side by side. The second entry is false unless a manager is on the brief
  // tab, which is the only tab that draws the amendment form.
  const [tab, editor] = await Promise.all([load(), key === 'brief' && view.manage && import('./terms-editor.ts')]);
  return tab(view, editor ? editor.amendmentForm(view, viewer) : '');
};

/**
 * Takes the tab as finished content, because tabOf has to wait for imports and this function does
 * not. Both look up the section from the hash, so they must get the same one, or the highlighted
 * tab would not match the content below it.
 */
export const commissionPage = (view: FlyerCommission, hash: string, tab: Value): Value => {
  const { id, title, event, next, commission, legacyTerms, deliveries } = view;
  const [shown] = sectionAt(hash);
  const terms = termsOf(view);
  const zone = zoneOf(view);
  const count = deliveries.length;
  // Each tab link carries the address of the list the member came from. Without it, the way back
  // would be lost after the first change of tab.
  const tabPath = (key: string) => withReturn(`${commissionPath(id)}?tab=${key}`, listReturn(hash));
  // An empty credit name counts as missing, so the older job's credit is tried next, and then the
  // fixed text.
  const credit = terms?.credit?.name || legacyTerms?.creditName || 'Credit pending';
  const deadlines = `Deadlines shown in ${zone ? eventLocalTimeLabel(zone) : 'Unconfirmed time zone'}`;
  const summary = facts([
    ['Fee', html`<strong>${amountOf(terms)}</strong>`],
    ['Draft', when(draftDueOf(view), zone)],
    ['Final', when(terms?.finalDue, zone)],
    [factName('Decision owner'), ownerOf(view)],
  ]);
  // The count is left out at 0 and the plural starts at 2: 1 gives "1 version", 3 gives "3
  // versions". The artwork button needs at least one version and is dropped on the artwork tab
  // itself, where it would lead nowhere new.
  const nextPanel = nextStep({
    title: next,
    className: 'flyer-next',
    body: facts([
      ['Artwork credit', dotted(credit, count > 0 && `${count} version${count > 1 ? 's' : ''}`)],
      commission && ['Public flyer use', commission.terms.publicUse ? 'Allowed by this brief' : 'Requires permission'],
    ]),
    actions: [
      count > 0 && shown !== 'artwork' && linkButton(tabPath('artwork'), 'Review latest artwork', { small: true }),
      event.publicEventId &&
        linkButton(path`#/event/${event.publicEventId}`, 'View public show & flyer', { small: true }),
    ],
  });
  // The claim timeline adds nothing for commissions without open claim data, so the same list
  // serves both kinds.
  return [
    flyerNavigation(view, 'My flyers'),
    deskHead({ title, back: backToList(hash), attributes: html`data-way-out`, line: event.title }),
    stageSummary(view),
    hint(deadlines),
    cards([panel('', summary), nextPanel], { className: 'flyer-pair' }),
    deadlinePanel(view),
    tabs(
      'Commission sections',
      sections.map(([key, label]) => ({ href: tabPath(key), label, current: key === shown })),
    ),
    tab,
  ];
};
