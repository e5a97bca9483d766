/** A show's booking board: its five panels below one heading. */
import { path, withoutNull } from '../../kit/answers.ts';
import { html, type Value } from '../../kit/markup.ts';
import { sectionSwitch } from '../../kit/parts/section-switch.ts';
import { actions, fold } from '../../kit/parts.ts';
import { queryOf } from '../../kit/return-links.ts';
import { smallLink } from '../../operations/shared/desk-words.ts';
import type { BookingBoard } from '../../records/booking-records.ts';
import { boardHref, bookingHead } from './booking-markup.ts';
import { holdsPanel } from './holds-panel.ts';

/**
 * The keys are the values of `panel` in the address, and their order here is the order of the
 * tabs. A new key also needs its own case in `panelFor`; without one it would open the advance
 * readiness.
 */
const panels = {
  holds: 'Holds',
  compare: 'Compare dates',
  offers: 'Offers',
  confirmed: 'Confirmed lineup',
  advance: 'Advance readiness',
};

/** `rosterTools` is the lineup panel of the operations desk, for members who may use it. */
type Drawing = (board: BookingBoard, show: string, hash: string, rosterTools: Value) => Value;

/** The panel for dates loads with the page; the others load when they are opened. */
const panelFor = async (chosen: string): Promise<Drawing> => {
  // The hold to show comes from the `hold` part of the same address, so a link can lead to one
  // particular hold.
  if (chosen === 'holds') return (board, show, hash) => holdsPanel(board, show, queryOf(hash).get('hold'));
  if (chosen === 'compare') return (await import('./compare-panel.ts')).comparePanel;
  const { offersPanel, lineupPanel, readinessPanel } = await import('./artist-panels.ts');
  if (chosen === 'offers') return offersPanel;
  // Any value not handled above ends at the readiness panel, and an unknown one such as
  // `panel=other` leaves every tab unmarked.
  return chosen === 'confirmed' ? (board, show) => lineupPanel(withoutNull(board), show) : readinessPanel;
};

/**
 * Works in two stages. The panel's code is awaited once for the given address, and the function
 * returned can then draw each new board without waiting. Panel and marked tab both follow from
 * `chosen`, so they agree. The `||` also sends an empty `panel=` to the holds.
 */
export const boardPage = async (show: string, hash: string) => {
  const chosen = queryOf(hash).get('panel') || 'holds';
  const panel = await panelFor(chosen);
  return (board: BookingBoard, rosterTools: Value): Value => {
    const { event } = board;
    return [
      bookingHead(event.title, event),
      sectionSwitch(
        Object.entries(panels).map(([key, label]) => ({
          href: boardHref(show, key),
          label,
          current: key === chosen,
        })),
        { tabs: 'Booking sections', selector: 'Booking section', attributes: html`data-booking-panel` },
      ),
      fold(
        'Related show work',
        actions([
          smallLink(path`#/work/show/${show}/sheet`, 'Show Sheet'),
          smallLink(path`#/production/${show}`, 'Phases'),
          smallLink(path`#/work/show/${show}/tasks`, 'Work'),
        ]),
      ),
      panel(board, show, hash, rosterTools),
    ];
  };
};
