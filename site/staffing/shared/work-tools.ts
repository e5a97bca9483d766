/** What the crew's own tools have in common: the badge of a state, and the panel of filters above a list. */
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { searchForm } from '../../kit/parts/search-bar.ts';
import { button, clearsForm, type Extras, fold, formFrame, formGrid, linkButton, stamp } from '../../kit/parts.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { type DateShape, dayLabel } from '../../kit/time/labels.ts';
import { sceneZone } from '../../kit/time/scene-clock.ts';
import { validDay } from '../../kit/time/show-days.ts';
import './work-tools.css';

export const dateLabel = (day: string, shape: DateShape = 'Fri, Mar 5, 2027'): string =>
  validDay(day) ? dayLabel(day, { as: shape }) : 'Date not set';

/** What a time is given in. A list leaves it out where it is the scene's own. */
export const zoneWords = (zone?: string, before?: Value): Markup =>
  html`<span ${(!zone || zone === sceneZone) && html`data-left-out`}>${before}${eventLocalTimeLabel(zone)}</span>`;

/** An application waits for the lead; elsewhere what is applied is done. `group` stands in for the state as a hook. */
export const stateBadge = (state: string, label = spaced(state), group = state): Markup =>
  stamp(state === 'applied' ? 'waiting' : state, label, {
    className: 'crew-op-state',
    attributes: html`data-state="${group}"`,
  });

/** Leads down to the answer of a page that first says what is offered. */
export const wayToAnswer = (label: string, until: Value): Markup =>
  html`<div class="way-to-answer">${button(label, { kind: 'primary', attributes: html`data-to-answer` })}<p>${until}</p></div>`;

interface Filters extends Extras {
  clear: string;
  active?: Value;
  /** How many were found, at the end of the line. */
  count?: Value;
  open: boolean;
}

/** "Search & filters": open once something is chosen there. The attributes go to its form. */
export const filterPanel = (fields: Value, { clear, active, count, open, attributes }: Filters) =>
  fold(
    html`Search & filters${active}`,
    formFrame({
      attributes,
      className: searchForm,
      body: formGrid(fields),
      actions: [
        button('Apply filters', { submit: true }),
        linkButton(clear, 'Clear', { kind: 'text', attributes: clearsForm }),
      ],
    }),
    { due: count, open, className: 'work-filters' },
  );
