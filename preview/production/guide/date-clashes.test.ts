/*
 * Asks the app, as a named member, what else is on the day of a given show, and checks the lines
 * that come back. One town and app serve all the cases, so the request approved at the top holds
 * for each of them.
 */
import { expect, test } from 'vitest';
import type { DateClashes } from '../../../site/records/production-records.ts';
import { visit } from '../../../testing/visits.ts';
import { createApp } from '../../server/app.ts';
import { openTown } from '../../server/town.ts';
import { productionOf } from '../productions.ts';

const town = openTown();
const app = createApp(town);
productionOf(town, 'paper-boat-regatta').dateRequest.status = 'approved';

test.each([
  ['rafa.d', 'exit-sign', 'anvil-room', ['Exit Sign is at The Anvil Room.']],
  ['rafa.d', 'exit-sign', 'kiln-yard', []],
  ['rafa.d', 'feedback-picnic', '', ['Feedback Picnic is yours to lead.']],
  ['rafa.d', 'paper-boat-regatta', 'dry-dock-4', ['Another show is at Dry Dock 4.']],
  ['sol', 'paper-boat-regatta', 'dry-dock-4', ['Paper Boat Regatta is at Dry Dock 4.']],
])('%s is told what a show on the day of %s would meet at “%s”', async (username, other, venue, told) => {
  const { call } = await visit(app, username);
  const date = town.shows.get(other)?.date;
  const { body } = await call<DateClashes>('GET', `/workspace/date-clashes?dates=${date}&venues=${venue}`);
  // The day label before the first colon is cut off, so the expected lines hold whatever the
  // show's date is.
  expect(body.clashes.map((line) => line.replace(/^.*?: /, ''))).toEqual(told);
});
