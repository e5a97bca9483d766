/** What was saved on this device before there was an account: a new member looks for it among the shows. */
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { withReturn } from '../../kit/return-links.ts';
import type { State } from '../../kit/room.ts';
import { counted } from '../../kit/words.ts';
import type { ShowDiscoveryCatalog } from '../../records/show-answers.ts';

export const waitingSaves = (
  ids: readonly string[],
  { events }: ShowDiscoveryCatalog,
  { saved }: Pick<State, 'saved'>,
): Markup => {
  const count = events.filter(({ id }) => ids.includes(id) && !saved.has(id)).length;
  return count > 0
    ? html`<p>${counted(count, 'show')} saved on this device, not in ur account yet. <a href="${withReturn('#/saved', location.hash)}">Review and add</a></p>`
    : nothing;
};
