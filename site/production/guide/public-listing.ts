/** The promoter's form that publishes a show. */
import { clockAfter, clockControl } from '../../kit/forms/clock-fields.ts';
import { checked, input } from '../../kit/forms/form-controls.ts';
import { html, nothing, type Value } from '../../kit/markup.ts';
import { outsideLink } from '../../kit/outside-link.ts';
import { button, formGrid, submitButton, wide } from '../../kit/parts.ts';
import type { GuidedView } from '../../records/production-records.ts';
import { formHead, guideForm, isSettled, mayEdit } from './guide-parts.ts';

/**
 * Both halves of the rule stand in the form's head, because its fields are independent: a show can
 * have the ticket link, the Sneak Peek, or both.
 */
const publishingRule =
  'Save a ticket link to publish this show. Without a link, only an enabled Sneak Peek can appear.';

/**
 * Draws nothing for a show that is not eligible or is already settled. Someone without edit rights
 * gets the ticket link alone, and everyone else the form.
 */
export const homepageTicket = (view: GuidedView): Value => {
  const { eligible, url, suggested, sneakPeek, livestreamUrl, endTime } = view.guide.homepageTicket;
  // These two only set up the clock for the end time: the start time counts, and the doors time
  // stands in while the start is empty.
  const { startTime, doorsTime } = view.guide.sheetFacts;
  if (!eligible || isSettled(view.guide)) return nothing;
  // With no link saved, this returns the empty `url` itself, which is why the result is a `Value`
  // and not a `Markup`.
  if (!mayEdit(view)) return url && html`<p>${outsideLink(url, 'Public ticket link')}</p>`;
  // Shared by the ticket and livestream fields, so both have the same length limit.
  const address = html`maxlength="2048" placeholder="https://"`;
  return guideForm(
    'homepage-ticket',
    [
      formHead('Public listing', publishingRule),
      formGrid([
        wide([
          input('url', 'Ticket Tailor or Eventbrite URL', url, 'url', address),
          suggested &&
            suggested !== url &&
            button('Use saved ticket link', { small: true, attributes: html`data-homepage-suggested="${suggested}"` }),
        ]),
        checked('sneakPeek', 'Show a Sneak Peek', sneakPeek),
        input('livestreamUrl', 'Livestream link', livestreamUrl, 'url', address),
        html`<label>Show end time${clockControl('endTime', endTime, false, clockAfter(startTime || doorsTime))}</label>`,
      ]),
    ],
    submitButton('Save public listing'),
    { boxed: true },
  );
};
