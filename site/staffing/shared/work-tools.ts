/** What the crew's own tools have in common: the badge of a state, and the panel of filters above a list. */
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { searchForm } from '../../kit/parts/search-bar.ts';
import { button, clearsForm, type Extras, fold, formFrame, formGrid, linkButton, stamp } from '../../kit/parts.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { sceneZone } from '../../kit/time/scene-clock.ts';
import { validDay } from '../../kit/time/show-days.ts';
import './work-tools.css';

export const dateLabel = (day: string): string =>
  validDay(day) ? dayLabel(day, { as: 'Fri, Mar 5, 2027' }) : 'Date not set';

/** What a time is given in. A list leaves it out where it is the scene's own. */
export const zoneWords = (zone?: string, before?: Value): Markup =>
  html`<span ${(!zone || zone === sceneZone) && html`data-left-out`}>${before}${eventLocalTimeLabel(zone)}</span>`;

/** An application waits for the lead; elsewhere what is applied is done. `group` stands in for the state as a hook. */
export const stateBadge = (state: string, label = spaced(state), group = state): Markup =>
  stamp(state === 'applied' ? 'waiting' : state, label, {
    className: 'crew-op-state',
    attributes: html`data-state="${group}"`,
  });

/** "Search & filters": open once something is chosen there. The attributes go to its form. */
export const filterPanel = (
  fields: Value,
  { clear, active, open, attributes }: Extras & { clear: string; active?: Value; open: boolean },
) =>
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
    { open, className: 'work-filters' },
  );
