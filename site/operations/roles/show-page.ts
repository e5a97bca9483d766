/** One show, for members who coordinate a part of it. Each right opens its own panels. */

import { path } from '../../kit/answers.ts';
import { moneyLabel } from '../../kit/forms/money.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { figures } from '../../kit/parts/figures.ts';
import { showStamp } from '../../kit/parts/meanings.ts';
import { parted } from '../../kit/parts/parted.ts';
import {
  actions,
  asTyped,
  badge,
  deskHead,
  facts,
  hint,
  linkButton,
  panel,
  recordList,
  recordRow,
} from '../../kit/parts.ts';
import { queryOf, returnFrom, scopedReturn } from '../../kit/return-links.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { deviceLabel } from '../../kit/time/labels.ts';
import { capitalised } from '../../kit/words.ts';
import type { ReadOnlyLedger, ShowCoordinationView, VisitInstructionsEditor } from '../../records/role-records.ts';
import { smallLink, timeOfDay } from '../shared/desk-words.ts';
import { publicationCalendar } from './publication-calendar.ts';
import { visitEditor } from './visit-editor.ts';

/**
 * Takes cents. A null amount reads "Not recorded", so that it is not mistaken for a sum of zero.
 */
const dollars = (cents: number | null): string => moneyLabel(cents, { empty: 'Not recorded' });

/**
 * Draws the tasks, the calendar and the publication list. `tasks` and `publication` may be absent
 * from the view and then count as empty. The calendar gets every publication item while the list
 * below it is filtered by day, which lets the other days keep their counts while one is chosen.
 */
const media = ({ event, tasks = [], publication = [], artwork }: ShowCoordinationView, hash: string): Markup => {
  // Null without the parameter and empty for `day=`; both leave the list unfiltered. With
  // `day=2027-05-03`, only items whose `due` is exactly that text remain.
  const day = queryOf(hash).get('day');
  // The chosen day does not narrow the tasks. Where `canOpen` is false, the row explains that the
  // files need their own access, and `smallLink` receives `false` in place of the address.
  return panel('Media & publication', [
    hint(
      'Coordinate the assigned content. Original files, reuse rights and publishing retain their source permissions. Provider handoffs remain manual.',
    ),
    recordList(
      tasks.map(({ title, status, owner, due, canOpen, href }) =>
        recordRow({
          title,
          stamp: badge(status),
          line: [
            `${owner?.name ?? 'Not assigned'} / ${deviceLabel(due, event.timeZone)}`,
            !canOpen && 'Task files and private comments require their own source access.',
          ],
          actions: smallLink(canOpen && href, 'Open original assignment'),
        }),
      ),
    ),
    html`<div class="role-publication">
      ${publicationCalendar(publication, event.date, hash)}
      ${recordList(
        publication
          .filter(({ due }) => !day || due === day)
          .map(({ title, status, channel, due }) =>
            recordRow({ title, stamp: badge(status), line: `${channel} / ${deviceLabel(due)}` }),
          ),
        { empty: 'No publication items for this view. Nothing has been posted automatically.' },
      )}
      ${
        artwork &&
        html`<figure><img src="${artwork.image.thumb ?? artwork.image.src}" alt="Published artwork for ${event.title}" loading="lazy"><figcaption>${artwork.rights}</figcaption></figure>`
      }
    </div>`,
  ]);
};

/**
 * Goes through whatever keys `logistics` holds, so a key added to that record appears here without
 * further work, under its capitalised name. `curfewNextDay` is left out, `loadIn` has its own
 * label and `curfew` is formatted as a time. For the remaining keys, an empty, null, zero or false
 * value reads "Not recorded".
 */
const venuePanels = ({
  name,
  publicHref,
  verified,
  logistics,
  holds,
}: NonNullable<ShowCoordinationView['venue']>): Value => [
  panel(
    'Venue holds & advance',
    publicHref ? actions(smallLink(publicHref, name || 'Venue page')) : hint('Venue not set.'),
  ),
  panel('Private venue instructions', [
    hint(`Last verified: ${deviceLabel(verified)}`),
    facts(
      Object.entries(logistics).map(
        ([key, value]) =>
          key !== 'curfewNextDay' && [
            key === 'loadIn' ? 'Load-in' : capitalised(key),
            key === 'curfew' ? timeOfDay(String(value)) : String(value || 'Not recorded'),
          ],
      ),
    ),
    recordList(holds.map(({ venue, date, status }) => recordRow({ title: parted(venue, deviceLabel(date), status) }))),
  ]),
];

/**
 * A split shows its share instead of a sum: `basis` "split" with `percent` 15 reads "15%". The
 * comparison is with null, so a share of 0 still reads "0%", and only a split without a percentage
 * falls back to `amount`. The settled amount and its day appear only once the status is "paid".
 */
const ledgerLine = (line: ReadOnlyLedger['lines'][number]): Markup =>
  recordRow({
    title: line.payee,
    stamp: badge(line.status),
    line: [
      `${line.basis === 'split' && line.percent !== null ? `${line.percent}%` : dollars(line.amount)} / ${line.category || 'Category not recorded'}`,
      `Due: ${deviceLabel(line.due)}`,
      line.status === 'paid' && `Recorded paid: ${dollars(line.settledAmount)} / ${deviceLabel(line.paidOn)}`,
    ],
  });

/**
 * Shows the two totals as they arrive and adds nothing up from `lines`, so a change to how lines
 * are drawn cannot alter them. It contains no form; the link to the budget appears only with
 * `canOpenSource`. The heading for participant terms is left out when there are no deals.
 */
const ledger = (
  { notice, net, netAfterCommitments, lines, deals, canOpenSource }: ReadOnlyLedger,
  show: string,
): Markup =>
  panel('Show ledger / read only', [
    hint(notice),
    figures([
      { label: 'Recorded net revenue', value: dollars(net) },
      { label: 'After recorded commitments', value: dollars(netAfterCommitments) },
    ]),
    recordList(lines.map(ledgerLine)),
    deals.length > 0 && html`<h3>Accepted participant terms</h3>`,
    recordList(
      deals.map(({ title, status, brief }) => recordRow({ title, stamp: badge(status), body: asTyped(brief) })),
    ),
    canOpenSource && actions(smallLink(path`#/operations/${show}/budget`, 'Original authorized finance tools')),
  ]);

/**
 * What the page needs besides the view itself. `show` goes into the addresses of links and forms,
 * so it has to be the show that the view describes.
 */
interface Page {
  /** From the page's address. */
  show: string;
  /**
   * Read twice: for the chosen `day` in the media panel and for the place that the back link
   * returns to.
   */
  hash: string;
  /**
   * Without it the visit form is left out, even for a member with the production right.
   */
  editor?: VisitInstructionsEditor | undefined;
}

/**
 * Puts the page together from the rights in the view. A panel for the venue, the ledger or the
 * visit needs both its right and its data, so a right whose data is absent draws no panel. The
 * production right also decides between the editing links and the hint about a scoped view.
 */
export const showPage = (view: ShowCoordinationView, { show, hash, editor }: Page): Value => {
  const { event, rights, venue, finances } = view;
  // Where `scopedReturn` yields nothing for the address's return place, the link leads to the list
  // of shows.
  const back = scopedReturn(returnFrom(hash), '#/work/roles') || '#/work/roles?section=shows';
  // Panels that are not open stay in this array as `false` or another empty value. Their order
  // here is their order on the page.
  return [
    deskHead({
      back: { href: back, label: 'Back to my show work' },
      eyebrow: `${deviceLabel(event.date, event.timeZone)} / ${eventLocalTimeLabel(event.timeZone)}`,
      title: event.title,
      line: event.venue || 'Venue not set',
      actions: showStamp(event.status),
    }),
    html`<div class="stack tight">
      ${
        rights.production
          ? actions([
              linkButton(path`#/work/show/${show}/sheet`, 'Show Sheet / edit facts'),
              linkButton(path`#/production/${show}`, 'Phases / guided review'),
              linkButton('#/work/assignments', 'Work / personal assignments'),
            ])
          : hint('This is your scoped coordination view. Production editing needs its own grant.')
      }
      <p>Production contact: <strong>${view.productionOwner?.name ?? 'Not assigned'}</strong></p>
    </div>`,
    rights.media && media(view, hash),
    (rights.venue || rights.finance) &&
      html`<div class="role-columns">
        ${rights.venue && venue && html`<div class="stack">${venuePanels(venue)}</div>`}
        ${rights.finance && finances && ledger(finances, show)}
      </div>`,
    rights.production && editor && visitEditor(show, view, editor),
    rights.audit && panel('Show audit', actions(smallLink(view.auditHref, 'Open original show audit'))),
  ];
};
