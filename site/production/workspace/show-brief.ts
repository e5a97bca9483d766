/** A short summary of a show, for the people who work on it. */
import type { Markup } from '../../kit/markup.ts';
import { httpsAddress, outsideLink } from '../../kit/outside-link.ts';
import { facts } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import type { WorkTask } from '../../records/task-records.ts';
import { workDate } from '../shared/task-words.ts';

/** An unsafe address is shown as plain text. */
export const typedLink = (address: string, words: string): Markup =>
  outsideLink(address, httpsAddress(address) ? words : address);

export const showBrief = ({ title, date, time, venue, age, lineup, ticketUrl }: Partial<WorkTask['event']>): Markup =>
  facts([
    ['Show', title],
    ['Date + time', `${workDate(date)} · ${clockText(time) || 'Time not confirmed'}`],
    ['Venue', venue || 'Not announced'],
    ['Ages', age || 'Not confirmed'],
    ['Lineup', lineup || 'See confirmed show details'],
    ['Tickets', ticketUrl && typedLink(ticketUrl, 'Ticket page ↗')],
  ]);
