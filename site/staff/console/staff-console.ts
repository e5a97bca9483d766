/** The older console: finds the tab for an address, and handles its forms and buttons. */
import { path, withoutNull } from '../../kit/answers.ts';
import { sending } from '../../kit/forms/form-sender.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { stack } from '../../kit/parts.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type { AccessKind } from '../../records/console-records.ts';
import type { AdminOverview } from '../../records/staff-records.ts';
import { rememberStaffProgress, updateReviewBoard } from '../overview/review-board.ts';
import { leadsOnTo } from '../staff-desk-shell.ts';
import { staffSections } from '../staff-sections.ts';
import { pageAccessMarkup } from './access-tab.ts';
import { accountApprovalsMarkup, profileApprovalsMarkup } from './approval-tabs.ts';
import { bulkPayload } from './bulk-payload.ts';
import { createBulkReview } from './bulk-review.ts';
import { checkinFormMarkup, createCheckinDesk } from './checkin-form.ts';
import { attendanceCorrectionForm, mountAttendanceEditor } from './community-attendance.ts';
import { claimsLink, holdsAnywhere, olderOverview } from './older-overview.ts';
import { reviewForm } from './review-forms.ts';
import { focusReviewItem, listControls, mountStaffUI } from './staff-lists.ts';
import './console.css';

/**
 * These fields live in the shell's shared state, so `mount`, the batch form and later drawings can
 * use what `page` stored.
 */
declare module '../../kit/room.ts' {
  interface State {
    /** The data of the last drawing of the older console, and its tab. */
    adminOverview?: AdminOverview;
    adminTab?: string;
    accessKind?: AccessKind;
    attendanceMember?: string;
  }
}

export type StaffConsole = ReturnType<typeof createStaffConsole>;

/** `#/admin/members` and `#/admin/door` belong to newer desks, so these two tabs have other names in the address. */
const otherNames = new Map([
  ['attendance', 'members'],
  ['check in', 'door'],
]);

/**
 * Anything but `venue` becomes `artist`, including a missing value or an unknown word from the
 * address.
 */
const kindOf = (kind: unknown): AccessKind => (kind === 'venue' ? 'venue' : 'artist');

/**
 * Creates the console once for a shell. `page` fetches and stores the data, and `mount` then
 * brings the drawn page to life using the stored tab and review, so it has to follow `page`.
 */
export const createStaffConsole = (shell: ScreenHelpers) => {
  const { state } = shell;
  const bulk = createBulkReview(shell);
  const door = createCheckinDesk(shell);
  // Carries the review in the address from `page` to `mount`, since its form can be focused only
  // once it is in the document.
  let wantedReview: string | null = null;

  // Updates the counts on the board in place, without drawing the page again. The listener is
  // never removed, so each further console created would add another.
  document.addEventListener('kx-staff-queues-changed', () => updateReviewBoard(document, state.session.approvalCounts));

  // Gives `false`, and so no editor, to a member without the attendance permission.
  const membersTab = (overview: AdminOverview): Value => {
    const { members = [], events = [] } = overview;
    const choices = members.map(({ id, display_name, username }) => ({
      value: id,
      label: `${display_name} / @${username}`,
    }));
    return (
      holdsAnywhere(overview, 'attendance_review') &&
      attendanceCorrectionForm(choices, state.attendanceMember ?? '', events)
    );
  };

  // Keys are tab names after `otherNames` has been applied. For band access, a kind in the address
  // goes before the remembered one.
  const bodies: Record<string, (overview: AdminOverview, query: URLSearchParams) => Value> = {
    'account approvals': accountApprovalsMarkup,
    'profile approvals': profileApprovalsMarkup,
    'band access': (overview, query) =>
      pageAccessMarkup(overview, kindOf(query.get('kind') ?? state.accessKind), state.catalogue),
    members: membersTab,
    door: ({ events = [] }) => checkinFormMarkup(events, door.show()),
  };

  // `data-console` is needed on the outer element: `mount` looks for it, and the form selectors in
  // room.ts depend on it.
  const adminMarkup = (overview: AdminOverview, tab: string, query: URLSearchParams): Markup => {
    const body = tab === 'overview' ? olderOverview(overview) : [claimsLink(overview), bodies[tab]?.(overview, query)];
    return stack([listControls(tab), body], { attributes: html`data-console` });
  };

  return {
    async page(visit: Visit<{ tab: string }>): Promise<Markup> {
      const review = visit.query.get('review');
      const address = review ? path`/admin?review=${review}` : '/admin';
      // Defaults such as `members = []` replace `undefined` but not null, so the tabs rely on an
      // answer without nulls.
      const overview = withoutNull(await visit.fresh(shell.api<AdminOverview>(address)));
      // For example, `check-in` becomes `check in` and then `door`, while `account-approvals`
      // becomes `account approvals` and keeps that name.
      const name = visit.params.tab.replaceAll('-', ' ');
      const asked = otherNames.get(name) ?? name;
      const landing = leadsOnTo(overview, asked, visit.hash);
      if (landing) visit.redirect(landing);
      // A tab that is unknown, or not among the sections for these permissions, falls back to the
      // overview.
      const tab = staffSections(overview.permissions).some(({ id }) => id === asked) ? asked : 'overview';
      state.adminOverview = overview;
      state.adminTab = tab;
      wantedReview = review;
      return shell.staffFrame(tab, adminMarkup(overview, tab, visit.query));
    },

    // The order matters. The lists first restore their filters and open sections; focusing the
    // wanted review comes last, because it clears the filters and opens the section again.
    mount(root: HTMLElement): void {
      const page = root.querySelector<HTMLElement>('[data-console]');
      if (!page) return;
      mountStaffUI(page, state.adminTab ?? '', shell.userId());
      mountAttendanceEditor(page, shell);
      door.mount(page);
      rememberStaffProgress(page, shell.userId());
      if (wantedReview) focusReviewItem(page, wantedReview);
    },

    // Remembers the kind and draws again. A `kind` in the address still wins over it.
    showKind(kind: unknown) {
      state.accessKind = kindOf(kind);
      return shell.render();
    },

    reviewForm: reviewForm(shell),
    batchForm: sending({
      staysUnsaved: true,
      // Saves nothing itself: it builds the batch from the form and the data last drawn, and hands
      // it to the dialog. The changes are sent by `applyBulk`, and without a batch nothing
      // happens.
      send(form: HTMLFormElement) {
        const batch = state.adminOverview && bulkPayload(form, state.adminOverview);
        if (batch) bulk.reviewBulk(batch, form);
      },
    }),
    applyBulk: bulk.applyBulk,
    checkinForm: door.form,
    scan: door.scan,
    preview: door.preview,
  };
};
