/**
 * Changes that the preview page makes to a shared draft as another editor, so that one person can try editing together.
 */
import { cardOf } from '../account/people.ts';
import { sampleId } from '../sample/sample-people.ts';
import { refuse } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import { draftOf, setField, startDraft } from './shared-drafts.ts';
import { pageCard, sharedPage } from './teams.ts';

/** Bands and venues that a member edits, or whose editor they have opened. */
export const draftedPages = (town: Town): [page: string, name: string][] =>
  [...new Set([...town.sharedDrafts.keys(), ...[...town.memberships.values()].map(({ page }) => page)])]
    .filter((page) => /^(?:artist|venue):/.test(page))
    .map((page) => [page, pageCard(town, page)?.name ?? page]);

/**
 * Gives the published record itself and not a copy, which is why the outside change can write to
 * it. The other two call this only for its refusal of an unknown page.
 */
const recordOf = (town: Town, page: string) =>
  sharedPage(town, ...(page.split(':') as [string, string])) ?? refuse(404, 'Choose a page.');

export const meddling = {
  types: {
    label: 'Another editor types',
    // The name goes into the draft as typed, without the trimming and the check for emptiness that
    // the outside change has.
    run(town: Town, page: string, name: string): string {
      recordOf(town, page);
      const other = town.accounts.get(sampleId('noor.h')) ?? refuse(404, 'The other editor has left town.');
      const draft = draftOf(town, page);
      const by = cardOf(town, other).display_name;
      draft.heard.set(other.id, town.clock.now());
      setField(draft, 'name', name, by);
      return `${by} has typed “${name}” into the draft.`;
    },
  },
  outside: {
    label: 'Rename it outside the draft',
    run(town: Town, page: string, name: string): string {
      // Writes past the draft, whose own name stays as it was. The page is looked up before the
      // name is checked, so an unknown page is refused first. A name of spaces alone counts as
      // empty.
      recordOf(town, page).name = name.trim() || refuse(400, 'Type a name.');
      return 'The page is renamed. A draft with another new name has a conflict now.';
    },
  },
  reset: {
    label: 'Start the draft again',
    run(town: Town, page: string): string {
      recordOf(town, page);
      startDraft(town, page);
      return 'The draft is the published page again.';
    },
  },
};
