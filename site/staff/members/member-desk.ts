/** The Member Desk: staff look members up and make changes to one of them at a time, each with a reason. */
import { path } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import type { Sending } from '../../kit/forms/form-sender.ts';
import { forgetTyping } from '../../kit/forms/typing.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { stack } from '../../kit/parts.ts';
import { pathOf, withQuery } from '../../kit/return-links.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { reviewPage } from '../../kit/sync/review-page.ts';
import { signed } from '../../kit/sync/reviewed-write.ts';
import type {
  MemberChange,
  MemberChanged,
  MemberChangePreview,
  MemberDirectory,
  MemberRecord,
} from '../../records/member-desk-records.ts';
import { memberTab } from '../shared/member-vocabulary.ts';
import { changeReview } from './change-review.ts';
import { customizationForm } from './customization.ts';
import { type DirectoryView, directoryHref, listHref, type MemberView, returnFrom } from './desk-view.ts';
import { countSelection, directoryPage, selectAll } from './directory.ts';
import { changeFrom } from './member-changes.ts';
import { mountMemberFinder } from './member-finder.ts';
import { memberPage } from './member-page.ts';
import { formOf, openMember, permissionDialog } from './open-member.ts';
import { followRecord } from './participation-tab.ts';
import { testAccountForm } from './test-accounts.ts';
import './member-desk.css';

type View = MemberView | DirectoryView;

/** A change and the id of the member that it is about; a bulk change has none. */
type Proposal = MemberChange & { member: string };

/**
 * Empty for the directory, and also while nothing is drawn. `stepsFor` turns the empty id into the
 * `bulk` path.
 */
const memberId = (view: View | undefined): string => (view && 'record' in view ? view.record.id : '');

/**
 * The parts returned here share `drawn` and `listening`. `page` records what it drew, `mount` then
 * attaches the behaviour to it, and the forms read the view when they are sent. Calling `mount`
 * before `page` has finished does nothing.
 */
export const createMemberDesk = (shell: ScreenHelpers) => {
  const { api } = shell;
  /** The page that was drawn last, the staff member it was drawn for, and the server path of its data. */
  let drawn: { view: View; actor: string; route: string } | undefined;
  // Set from `mount` until `stop`, so it also tells whether a page of the desk is on the screen.
  let listening: AbortController | undefined;

  /* ---- Reading ---- */

  /** Unsaved changes are kept when their page is redrawn, and attendance corrections while the same member is open. */
  const begunOn = ({ actor, hash }: Visit, { id }: MemberRecord) => {
    // Both the staff member and the record must match; otherwise corrections begun for one member
    // would turn up on another, or in front of a different colleague.
    const before =
      drawn?.actor === actor && 'record' in drawn.view && memberId(drawn.view) === id ? drawn.view : undefined;
    // After `stop` nothing is listening, so coming back to the same member brings the corrections
    // back, but not the added shows or the explanation.
    const samePage = before && listening && pathOf(before.hash) === pathOf(hash) ? before : undefined;
    return {
      corrections: before?.corrections ?? { changes: new Map(), reason: '' },
      addedShows: samePage?.addedShows ?? new Map(),
      explanation: samePage?.explanation,
    };
  };

  // Loads and draws either the directory or one tab of a member. The `section` tells which staff
  // section frames it and whether links lead to Access tabs.
  const page = async (
    visit: Visit<{ member?: string; tab?: string }>,
    section: 'members' | 'access',
  ): Promise<Markup> => {
    const { params, hash, actor } = visit;
    const place = { hash, access: section === 'access', returnTo: returnFrom(visit.query) };
    const query = new URLSearchParams(visit.query);
    // The return address matters to the links of the page, not to the server. It was read from the
    // visit's own query above, so deleting it from this copy loses nothing.
    query.delete('return');
    const tab = memberTab(params.tab);
    // Participation is the one member tab whose query reaches the server. The names are copied
    // into an array first, because deleting while iterating over the live keys would skip some.
    if (params.member && tab !== 'participation') for (const name of [...query.keys()]) query.delete(name);
    const route = withQuery(params.member ? path`/admin/members/${params.member}/${tab}` : '/admin/members', query);
    const answer = await visit.fresh(api<MemberRecord | MemberDirectory>(route));
    // An `identity` in the answer marks a member's record; anything else is taken as the
    // directory. `begunOn` looks at the page before this one, so it has to run before `drawn` is
    // replaced.
    const view: View =
      'identity' in answer ? { ...place, record: answer, ...begunOn(visit, answer) } : { ...place, directory: answer };
    if ('record' in view) followRecord(view);
    const body = stack('record' in view ? memberPage(view) : directoryPage(view), {
      gap: 'loose',
      className: 'member-desk',
      attributes: html`data-member-desk="${memberId(view)}"`,
    });
    const framed = await visit.fresh(shell.staffFrame(section, body));
    // Set after the last wait, so a load that fails leaves the earlier page's view in place, with
    // its unsaved corrections.
    drawn = { view, actor, route };
    return framed;
  };

  /* ---- Changing ---- */

  const stepsFor = (member: string) =>
    signed<MemberChange, MemberChangePreview, MemberChanged>(api, path`/admin/members/${member || 'bulk'}`);

  /** The applied form starts fresh. Other unsaved changes on the page stay. */
  const forgetApplied = ({ member, ...change }: Proposal): void => {
    // Works on the view that is drawn now, which may be newer than the one the change was sent
    // from. If another member or the directory is open, there is nothing to forget.
    const view = drawn?.view;
    if (!view || !('record' in view) || view.record.id !== member) return;
    // A new map is put in place of the old one, because `begunOn` would otherwise carry the
    // applied corrections into the next drawing.
    if (change.intent === 'attendance') view.corrections = { changes: new Map(), reason: '' };
    if (change.intent === 'permission') view.addedShows.clear();
    // The explanation goes when each field of its wish is found unchanged in the applied change.
    // Applying some other form leaves it open. Without an explanation the list is empty and the
    // assignment changes nothing.
    const explained = Object.entries(view.explanation?.wish ?? {});
    if (explained.every(([name, value]) => change[name as keyof typeof change] === value)) view.explanation = undefined;
  };

  // Each proposal carries its member from `input` to `done`. `preview` and `apply` split it off
  // again, because the member belongs in the path and not in the change.
  const review = reviewPage<Proposal, MemberChangePreview, MemberChanged>(shell, {
    input(form, data) {
      // The cast relies on a form being sent from a drawn page, so `drawn` is set by then.
      const { view } = drawn as { view: View };
      return { member: memberId(view), ...changeFrom(form, data, view) };
    },
    // The rest copy is shallow, so the versions are written onto the proposal's own `people`
    // objects, and an `apply` with that proposal sends them too. The records load one after
    // another, and one failed load fails the whole preview.
    async preview({ member, ...change }) {
      // Members in the directory have no version, so load it.
      for (const person of change.intent === 'bulk' ? change.people : [])
        person.version = (await api<MemberRecord>(path`/admin/members/${person.id}/recognitions`)).version;
      return stepsFor(member).preview(change);
    },
    apply: ({ member, ...change }, preview, requestId) => stepsFor(member).apply(change, preview, requestId),
    panel: changeReview,
    // Where a name occurs more than once, its last value is the one that stays.
    more: (data) => Object.fromEntries(data),
    // A review drawn behind a modal dialog could not be used, so the dialog is closed and its
    // parent takes the review. A form outside a dialog gives null.
    place(form) {
      const dialog = form.closest('dialog');
      dialog?.close();
      return dialog?.parentElement ?? null;
    },
    // `place` closed the permission dialog for the review, so cancelling opens it again.
    cancelled: ({ intent }) => intent === 'permission' && permissionDialog(document)?.showModal(),
    hooks: { panel: html`data-mm-preview` },
    texts: {
      refused: ' Your proposed edits are retained.',
      failed: ' Your proposed edits stay here.',
      done: ({ pending }) =>
        pending ? 'Full-admin change is waiting for an independent admin.' : 'Named changes saved.',
    },
    // Forgetting comes before the check whether the reader has moved on, because corrections
    // outlive their page and would reappear as unsaved after having been applied.
    done({ deleted }, proposal) {
      forgetApplied(proposal);
      // The staff member has opened another page in the meantime.
      if (!listening || memberId(drawn?.view) !== proposal.member) return;
      // The session is included when the change may concern the viewer: their own record, or a
      // bulk change, which has an empty member.
      if (!deleted) return drawAfterWrite(shell, { session: !proposal.member || proposal.member === shell.userId() });
      // These forms belong to a member who is gone, so their typing is forgotten before the desk
      // moves on to the directory.
      for (const form of document.querySelectorAll('[data-mm-form]')) forgetTyping(form);
      return shell.go(directoryHref);
    },
  });

  // Sending the filters writes nothing to the server: it turns the fields into a new address and
  // goes there, and `page` then loads that address.
  const filters: Sending<unknown> = {
    staysUnsaved: true,
    send(_, data) {
      const { hash, returnTo } = (drawn as { view: View }).view;
      // The query is built from the form alone, so old parameters that are not fields disappear.
      // Fields with the same name stay separate pairs, and the return address has to be added
      // again.
      const query = new URLSearchParams([...data].map(([name, value]) => [name, String(value)]));
      if (returnTo) query.set('return', returnTo);
      // Attendance corrections are kept in memory, so leaving the page loses nothing.
      const attendance = formOf(document, 'attendance');
      if (attendance) forgetTyping(attendance);
      shell.go(withQuery(pathOf(hash), query));
    },
  };

  /* ---- On the page ---- */

  const mount = (root: HTMLElement): void => {
    const desk = root.querySelector<HTMLElement>('[data-member-desk]');
    if (!desk || !drawn) return;
    const { view, route } = drawn;
    // Each mount gets its own controller. The listeners below, the finder and the member's page
    // take its signal, so one abort in `stop` ends them together.
    listening = new AbortController();
    const { signal } = listening;
    const isMember = 'record' in view;
    // Results lead to Access tabs when the desk was opened from the Access section or when the
    // member's open tab is Access. Without a return address they lead back to the list.
    mountMemberFinder(desk, {
      api,
      signal,
      access: view.access || (isMember && view.record.tab === 'access'),
      returnTo: view.returnTo || listHref(view),
    });
    // Handlers by the value of `data-mm`. A member's page reloads by the route it was drawn from,
    // so polling asks for the same tab and query.
    const verbs: Record<string, (button: HTMLElement) => unknown> = isMember
      ? openMember(desk, view, { api, signal, load: () => api<MemberRecord>(route), dropReview: review.drop })
      : { 'select-visible': () => selectAll(desk, true), 'clear-selected': () => selectAll(desk, false) };
    desk.addEventListener(
      'click',
      ({ target }) => {
        // `closest` also catches clicks on elements inside the button. An action that the page has
        // no handler for is ignored.
        const button = (target as Element).closest<HTMLElement>('[data-mm]');
        if (button) verbs[button.dataset.mm as string]?.(button);
      },
      { signal },
    );
    desk.addEventListener('input', () => countSelection(desk), { signal });
    // The count is drawn once at the start, as no `input` event has come yet.
    countSelection(desk);
  };

  return {
    page,
    mount,
    // Leaves `drawn` alone, because `begunOn` takes the corrections from it when the same member
    // is opened again.
    stop(): void {
      listening?.abort();
      listening = undefined;
      review.stop();
    },
    forms: {
      filters,
      change: review.form,
      testAccount: testAccountForm(shell),
      customization: customizationForm(shell, () => memberId(drawn?.view)),
    },
  };
};

export type MemberDesk = ReturnType<typeof createMemberDesk>;
