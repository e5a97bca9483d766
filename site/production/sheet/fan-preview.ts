/** A preview of the show's public facts, as they are saved. */
import { html, type Markup } from '../../kit/markup.ts';
import { button, dialogFrame, emptyLine, type Fact, facts } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { richText } from '../../kit/widgets/rich-text.ts';
import type { ShowGuide } from '../../records/production-records.ts';

/**
 * The mode decides how much appears: `listing` shows all facts and the flyer, `teaser` only title
 * and date, and any other mode a line saying that nothing is public.
 */
export const fanPreview = ({ sheetFacts: sheet, publicPreview, homepageTicket: { mode } }: ShowGuide): Markup => {
  const { flyer, addressPrivate, admissionLabel, flyerCredit } = publicPreview;
  const isListed = mode === 'listing';
  // Built in every mode but used only for a listing. A private address replaces the venue's name
  // here, so the preview does not reveal it. A separate flyer credit goes before the one stored
  // with the flyer.
  const details: Fact[] = [
    ['Venue', addressPrivate ? 'Private location' : sheet.venue],
    ['Doors', clockText(sheet.doorsTime)],
    ['Music start', clockText(sheet.startTime)],
    ['Ages', sheet.age],
    ['Lineup', sheet.lineup],
    ['Public description', richText(sheet.description)],
    ['Tickets', admissionLabel],
    ['Flyer credit', flyerCredit?.name || flyer?.credit],
  ];
  const listing = html`<h3>${sheet.title}</h3>
    ${facts([['Date', dayLabel(sheet.date)], ...(isListed ? details : [])])}
    ${isListed && flyer?.src && html`<img src="${flyer.src}" alt="Show flyer">`}`;
  // The form's `dialog` method closes the dialog natively, so the button needs no script.
  return dialogFrame({
    title: 'Fan preview',
    className: 'fan-preview',
    wide: true,
    body: isListed || mode === 'teaser' ? listing : emptyLine('No public listing yet.'),
    foot: html`<form method="dialog">${button('Close', { submit: true })}</form>`,
  });
};
