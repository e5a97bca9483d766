/** The way from a show of a band to the names of its guests. */
import { path } from '../../kit/answers.ts';
import type { Value } from '../../kit/markup.ts';
import { linkButton } from '../../kit/parts.ts';
import type { GuestListWay } from '../../records/band-records.ts';

export const guestListWay = (way: GuestListWay): Value =>
  'assignment' in way
    ? linkButton(path`#/work/partners/${way.assignment}`, 'Name your guests', { small: true })
    : way.reason;
