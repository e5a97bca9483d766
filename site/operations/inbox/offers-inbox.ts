/** The inbox, a single assignment, and the same card for other rooms' pages. The forms room sends the forms. */
import { messageOf, path } from '../../kit/answers.ts';
import { setPickerOptions } from '../../kit/forms/searchable-pickers.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { foldList, panel } from '../../kit/parts.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type { InboxItem, OffersInboxView } from '../../records/offers-inbox-records.ts';
import type { Replacements } from '../../records/shift-records.ts';
import { agencySpace, title } from '../shared/desk-parts.ts';
import { type InboxTab, inboxTabs, inboxViews } from './inbox-views.ts';
import { itemCard } from './item-card.ts';

export type OffersInbox = ReturnType<typeof createOffersInbox>;

/**
 * The single page and other rooms' pages share this panel, so their cards stand open and carry no
 * link to themselves.
 */
const assignment = (items: readonly InboxItem[]): Markup =>
  panel('Your assignment', foldList(items.map((item) => itemCard(item, { isAlone: true }))));

export const createOffersInbox = ({ api }: Pick<ScreenHelpers, 'api'>) => {
  // Folds are remembered by element and not by id. A redrawn fold is a new element and loads
  // afresh, while removed ones can be freed from memory.
  const asked = new WeakSet<Element>();
  return {
    // An empty name matches no tab, so none is marked as current.
    async assignment({ params }: Visit<{ assignment: string }>): Promise<Markup> {
      const { items } = await api<OffersInboxView>(path`/workspace/agency/assignment/${params.assignment}`);
      return agencySpace([
        inboxTabs(''),
        title('Crew assignment', 'Review the details and respond here.'),
        assignment(items),
      ]);
    },

    // One answer holds the data of all views, which is why every tab can show its count whichever
    // one is drawn.
    async page({ query }: Visit, tab: InboxTab): Promise<Markup> {
      const view = await api<OffersInboxView>('/workspace/agency/inbox');
      return agencySpace([
        title('Offers & availability', 'Reply to direct offers, signal crew role interest or set your availability.'),
        inboxTabs(tab, view),
        inboxViews[tab].draw(view, query),
      ]);
    },

    // The caller brings items that are already loaded. For an empty list there is no section at
    // all, not an empty panel.
    advanceMarkup: (items: readonly InboxItem[]): Markup =>
      items.length ? html`<section class="agency-space crew-advance-actions">${assignment(items)}</section>` : nothing,

    /** Loads once for each drawing of the fold. After a failure, it tries again at the next opening. */
    async loadReplacements(fold: HTMLElement): Promise<void> {
      const line = fold.querySelector('[data-swap-status]');
      const select = fold.querySelector('select');
      if (asked.has(fold) || !line || !select) return;
      // The mark is set before the request, so closing and reopening the fold while it loads does
      // not send a second one.
      asked.add(fold);
      line.textContent = 'Loading qualified crew…';
      try {
        const { members } = await api<Replacements>(path`/workspace/agency/shift-swap/${fold.dataset.swapShift ?? ''}`);
        const people = members.map(({ username, name }) => [username, `${name} · @${username}`] as const);
        // The current value is handed over along with the new options, so that a choice is not
        // lost when they are filled in.
        setPickerOptions(select, people, select.value);
        line.textContent = people.length ? '' : 'No qualified replacements are available to select.';
      } catch (failure) {
        // Only a failure removes the mark. An empty list counts as loaded and is not asked for
        // again.
        asked.delete(fold);
        line.textContent = messageOf(failure);
      }
    },
  };
};
