/** The texts about a show that are shared outside the site. */
import { path } from '../../kit/answers.ts';
import { date } from '../../kit/small-markup.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { sceneZone } from '../../kit/time/scene-clock.ts';
import type { EventPage } from '../../records/show-answers.ts';

/** A cancellation or postponement, for a text and for the picture. */
const changeOf = ({ event, admission }: EventPage): { told: string; shouted: string } => {
  // The order decides which change is told: a show that was first moved and then cancelled reads
  // only CANCELLED, and its earlier date is left out.
  if (admission.cancelled) return { told: 'CANCELLED', shouted: 'CANCELLED' };
  if (admission.postponed)
    return { told: 'POSTPONED · new date unconfirmed', shouted: 'POSTPONED · NEW DATE UNCONFIRMED' };
  const { previousDate } = event;
  // A previous date equal to the current one counts as no move. The empty texts make `sharedText`
  // drop the line.
  if (!previousDate || previousDate === event.date) return { told: '', shouted: '' };
  return { told: `Rescheduled from ${date(previousDate)}`, shouted: `RESCHEDULED · WAS ${date(previousDate)}` };
};

/** The facts of a show as text, for sharing. */
export const sharedFacts = (view: EventPage) => {
  const { event, admission, flyerCredit, sharePath } = view;
  // The `||` fallbacks also catch empty strings, so a blank venue or age is told as unconfirmed. A
  // private address is tested before the venue, which keeps the venue out of the shared text. The
  // link is resolved against the page's origin, because a bare path would not work outside the
  // site.
  return {
    title: event.title,
    when: `${date(event.date)} · ${clockText(event.showTime || event.time) || 'Time unconfirmed'}`,
    where: event.addressPrivate ? 'Private location · see show instructions' : event.venue || 'Venue unconfirmed',
    age: event.age || 'Age policy unconfirmed',
    change: changeOf(view),
    price: admission.price.label,
    flyerBy: flyerCredit.name && `Flyer: ${flyerCredit.name}`,
    link: new URL(sharePath || path`/community/#/event/${event.id}`, location.origin).href,
  };
};

export const sharedText = (view: EventPage, together: boolean): string => {
  const { title, when, where, age, change, price, flyerBy, link } = sharedFacts(view);
  // Lines that do not apply are `false` or empty here, and the filter removes them before joining,
  // so no blank lines appear.
  return [
    together && 'Want to go together?',
    title,
    `${when} · ${view.event.timeZone || sceneZone}`,
    where,
    age,
    change.told,
    price,
    flyerBy,
    link,
    'Community access requires a confirmed, accepted account.',
  ]
    .filter(Boolean)
    .join('\n');
};
