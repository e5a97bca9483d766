/** Shared parts of the staff pages about one show. */
import { path } from '../../kit/answers.ts';
import type { Markup } from '../../kit/markup.ts';
import { dotted, linkButton } from '../../kit/parts.ts';
import { dayLabel, instantLabel } from '../../kit/time/labels.ts';
import type { CycleShow } from '../../records/show-cycle-records.ts';

export const operationsLink = (show: string): Markup => linkButton(path`#/operations/${show}`, 'Show operations');

export const showLine = ({ title, date, venue }: CycleShow): Markup => dotted(title, dayLabel(date), venue);

/** "Mar 5, 7:00 PM". */
export const shortInstant = (at: string): string => instantLabel(at, { as: 'Mar 5, 7:00 PM' });

/** For the button of a form that is one among many. */
export const quiet = { kind: undefined } as const;
