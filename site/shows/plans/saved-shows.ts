/** A member's private list of shows, and the import of shows that were saved on this device. */
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { pageBackLink, scopedReturn } from '../../kit/return-links.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { empty } from '../../kit/small-markup.ts';
import { counted } from '../../kit/words.ts';
import type { MergedSaves, PlanGroup, SavedShows } from '../../records/show-answers.ts';
import { clearDevicePlans, devicePlans } from '../shared/device-plans.ts';
import { showRows } from '../shared/show-rows.ts';
import { plansButton, statusLine } from './plans-parts.ts';

/**
 * Key order is tab order. The first text stands on the tab and in the hidden heading, the second
 * inside the sentence for an empty group, as in No past saved shows.
 */
const groups: Record<PlanGroup, [tab: string, spoken: string]> = {
  upcoming: ['Upcoming', 'upcoming'],
  past: ['Past', 'past'],
  changed: ['Cancelled / rescheduled', 'cancelled or rescheduled'],
};

/** The highest number of saves in one request. */
const slice = 200;

const accountChanged = 'Your account changed. Review the device saves again.';

const findShows = html`<a class="pill" href="#/shows">Browse shows</a>`;

const unavailable = ({ unavailableCount, unavailable }: SavedShows): Markup =>
  unavailableCount > 0
    ? html`<details class="saved-unavailable"><summary>${unavailableCount} saved listing(s) currently unavailable</summary>
        <p class="muted">Your private saves were retained. Removing one does not cancel a ticket.</p>
        <ul class="rows">${unavailable.map(({ id }) => html`<li>Unavailable saved listing ${plansButton('remove-unavailable', 'Remove save', { id })}</li>`)}</ul></details>`
    : nothing;

export const createSavedShows = ({ api, refresh, render, state, toast, userId }: ScreenHelpers) => {
  // Set from the start of an import to its end, so a second press meanwhile sends nothing.
  let merging = false;

  const syncPrompt = (): Markup => {
    const { ids } = devicePlans();
    return ids.length
      ? html`<section class="panel plans-device"><h2>${counted(ids.length, 'show')} saved on this device</h2>
          <p>Device saves are separate from your account. Add them privately to @${state.session.profile?.username}, without duplicates.</p>
          <div class="actions">${plansButton('merge-device', 'Review device saves', { loud: true })}</div>${statusLine}</section>`
      : nothing;
  };

  const page = async ({ query }: Visit): Promise<Markup> => {
    const saved = await api<SavedShows>('/saves');
    const asked = query.get('tab') ?? '';
    // Checks own keys only, so an inherited name such as toString in the address gives the
    // upcoming group, as a missing tab does.
    const group = Object.hasOwn(groups, asked) ? (asked as PlanGroup) : 'upcoming';
    const back = scopedReturn(query.get('return'), '#/shows');
    const address = (tab: string) => `#/saved?${new URLSearchParams({ tab, ...(back && { return: back }) })}`;
    // Past shows run from the latest date back, the other groups from the earliest on: with -1,
    // 2026-12-30 comes before 2026-12-01.
    const turn = group === 'past' ? -1 : 1;
    const rows = saved.events
      .filter(({ planGroup }) => planGroup === group)
      .sort((one, other) => turn * one.date.localeCompare(other.date));
    return html`<div class="saved-shows">
      ${back ? pageBackLink(back, 'Back to Shows') : pageBackLink('#/me', 'Back to your profile')}
      <header><h1>Saved Shows</h1><p class="muted">Account saves are private. A save does not reserve a ticket or record attendance.</p></header>
      ${syncPrompt()}
      <div class="saved-bar"><nav class="page-tabs" aria-label="Saved-show groups">${Object.entries(groups).map(
        ([key, [tab]]) =>
          html`<a href="${address(key)}" ${key === group && html`aria-current="page"`}>${tab} <span>${saved.counts[key as PlanGroup]}</span></a>`,
      )}</nav>
      <div class="actions">${plansButton('calendar', 'Calendar options')}<a class="pill" href="#/shows">Find a show</a></div></div>
      ${unavailable(saved)}
      <h2 class="sr-only">${groups[group][0]}</h2>
      ${
        rows.length
          ? html`<div>${showRows(state, rows, { compact: true })}</div>`
          : empty(
              `No ${groups[group][1]} saved shows`,
              group === 'upcoming'
                ? 'Save a show to keep it here privately.'
                : 'Your other saved-show groups are unchanged.',
              findShows,
            )
      }</div>`;
  };

  const drawAnew = async (): Promise<void> => {
    await refresh();
    await render();
  };

  // Sends the device saves in slices, one after the other: 450 ids go as 200, 200 and 50. Each
  // answer clears its own saves from the device, so if the third request fails, what the first two
  // merged is neither lost nor sent again.
  const mergeDevice = async (): Promise<void> => {
    if (merging) return;
    merging = true;
    const actor = userId();
    let added = 0;
    try {
      const { ids } = devicePlans();
      for (let at = 0; at < ids.length; at += slice) {
        // Without this, the remaining slices would go on after somebody else has signed in. The
        // server also gets the expected user with each slice.
        if (userId() !== actor) throw new Error(accountChanged);
        const { merged } = await api<MergedSaves>('/plans/merge', 'POST', {
          expectedUserId: actor,
          ids: ids.slice(at, at + slice),
        });
        // The answer is for the earlier account now. The import ends here with no message, and
        // this slice stays on the device.
        if (userId() !== actor) return;
        // Goes by the ids in the answer, not by those sent: a listing that wasn't merged stays on
        // the device and out of the count.
        clearDevicePlans(merged.map(({ original }) => original));
        added += merged.length;
      }
    } catch (failure) {
      // The page may be outdated: some saves are on the list already, or somebody else has signed in.
      await drawAnew().catch(() => {});
      // The redraw's own failure is dropped above, so the caller gets the first failure, or the
      // message about the account if the user has changed.
      throw userId() === actor ? failure : new Error(accountChanged);
    } finally {
      // Also runs after the early return and after a failure; otherwise later presses would do
      // nothing.
      merging = false;
    }
    const message = `${counted(added, 'device save')} added privately. Unavailable listings remain on this device.`;
    await drawAfterWrite({ refresh, render, toast }, { session: true, message });
  };

  // The id leaves the local state only once the request has succeeded. If the account changed
  // meanwhile, the state is left alone, because it may belong to the new member.
  const removeUnavailable = async (id: string): Promise<void> => {
    const actor = userId();
    await api('/save', 'POST', { eventId: id, saved: false });
    if (userId() !== actor) return;
    state.saved.delete(id);
    await drawAfterWrite({ render, toast }, { message: 'Private save removed. Your ticket is unchanged.' });
  };

  return {
    page,
    verbs: { 'merge-device': mergeDevice, 'remove-unavailable': removeUnavailable },
  };
};
