/** The inbox, one assignment alone, and the same card for other rooms' pages. The desk's forms post themselves. */
import { messageOf, path } from '../../kit/answers.ts';
import { setPickerOptions } from '../../kit/forms/searchable-pickers.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { fold, foldList } from '../../kit/parts.ts';
import { pageBackLink } from '../../kit/return-links.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type { InboxItem, OffersInboxView } from '../../records/offers-inbox-records.ts';
import type { Replacements } from '../../records/shift-records.ts';
import { withDuty } from '../../staffing/shared/other-duty.ts';
import { toolTabs } from '../../staffing/shared/tool-tabs.ts';
import { agencySpace, panel, title } from '../shared/agency-markup.ts';
import { awaitsReply } from '../shared/awaits-reply.ts';
import { type InboxTab, inboxTabs, inboxViews } from './inbox-views.ts';
import { itemCard, itemPage } from './item-card.ts';
import { headOfRole, rolePage } from './role-page.ts';

export type OffersInbox = ReturnType<typeof createOffersInbox>;

export interface CardsLooks {
  title?: string;
  settled?: boolean;
}

const assignment = (items: readonly InboxItem[], opens = (_: InboxItem) => true, title = 'Your assignment'): Markup =>
  panel(title, foldList(items.map((item) => itemCard(item, { isAlone: true, open: opens(item) }))));

export const createOffersInbox = ({ api }: Pick<ScreenHelpers, 'api'>) => {
  const asked = new WeakSet<Element>();
  return {
    async assignment({ at }: Visit<{ assignment: string }>): Promise<Markup> {
      const { items } = await api<OffersInboxView>(path`/workspace/agency/assignment/${at.assignment}`);
      const [item] = items;
      const isOne = items.length === 1 && !item?.data.vendorApplicationId;
      return agencySpace([
        // The header leads there too, but whoever came from there looks for the way back above the title.
        html`<div class="kx-section-menu" data-way-out>${pageBackLink('#/work/home', 'Back to My work')}</div>`,
        item && isOne
          ? itemPage(item)
          : [title('Crew assignment', 'Review the details and respond here.'), assignment(items)],
        fold('Crew offer tools', inboxTabs('')),
      ]);
    },

    async page({ query }: Visit, tab: InboxTab): Promise<Markup> {
      const view = await api<OffersInboxView>('/workspace/agency/inbox');
      return agencySpace([
        title('Offers & availability', 'Reply to direct offers, signal crew role interest or set your availability.'),
        inboxTabs(tab, view),
        inboxViews[tab].draw(view, query),
      ]);
    },

    /** One role, asked for from the list of open work. When it is gone, the others stand there. */
    async role({ at, query }: Visit<{ role: string }>): Promise<Markup> {
      const view = await api<OffersInboxView>('/workspace/agency/inbox');
      const asked = view.openRoles.find(({ id }) => id === at.role);
      return agencySpace([
        toolTabs('opportunities'),
        asked
          ? rolePage(asked)
          : [headOfRole('Crew roles', 'That role is no longer open.'), inboxViews.roles.draw(view, query)],
      ]);
    },

    /** Among several, the first that waits for an answer stands open; of what is `settled`, none does. */
    advanceMarkup(items: readonly InboxItem[], { title, settled }: CardsLooks = {}): Markup {
      if (!items.length) return nothing;
      const first = settled ? undefined : (items.find(awaitsReply) ?? items[0]);
      return html`<section class="agency-space crew-advance-actions">${assignment(items, (item) => item === first, title)}</section>`;
    },

    /** Once for each drawing of its fold; after a failure, at the next opening. */
    async loadReplacements(fold: HTMLElement): Promise<void> {
      const line = fold.querySelector('[data-swap-status]');
      const select = fold.querySelector('select');
      if (asked.has(fold) || !line || !select) return;
      asked.add(fold);
      line.textContent = 'Loading qualified crew…';
      try {
        const { members } = await api<Replacements>(path`/workspace/agency/shift-swap/${fold.dataset.swapShift ?? ''}`);
        const people = members.map(
          ({ username, name, duty }) => [username, withDuty(`${name} · @${username}`, duty)] as const,
        );
        setPickerOptions(select, people, select.value);
        line.textContent = people.length ? '' : 'No qualified replacements are available to select.';
      } catch (failure) {
        asked.delete(fold);
        line.textContent = messageOf(failure);
      }
    },
  };
};
