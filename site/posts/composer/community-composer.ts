/** The post composer's dialogs: the choice of what to post, the composer itself, and the list of drafts. */
import { messageOf, path, statusOf } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { forgetTyping, hasTyping } from '../../kit/forms/typing.ts';
import { askBeforeClosing } from '../../kit/forms/unsaved-dialog.ts';
import { fill, html } from '../../kit/markup.ts';
import { fromHere } from '../../kit/page/from-here.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { tellOfRefusal } from '../../kit/sync/writes.ts';
import type { CommunityPost, DraftFields, DraftList, PostDraft } from '../../records/post-records.ts';
import type { ActingIdentity } from '../../records/session-records.ts';
import { postMenu } from './community-publishing.ts';
import {
  composerForm,
  draftList,
  leaveQuestion,
  publishedNote,
  reloadPhotoButton,
  showAudience,
} from './composer-markup.ts';
import { type Draft, type OpenDraft, openDraft } from './open-draft.ts';
import './community-composer.css';

interface Identities {
  identities: ActingIdentity[];
  /**
   * The preferred identity may be absent, or may name one that the list no longer holds, so `open`
   * looks it up before using it.
   */
  preferences: { actingAs?: { value: string } };
}

/**
 * The dialogs share one closure. `open` sets `current`, and `press`, `publish` and `edited` then
 * act on that draft. Pressed buttons and the publication go through `run`, which shows a failure
 * in the dialog, while `begin` and `edit` let theirs reject to the caller.
 */
export const createPostWorkflow = (shell: ScreenHelpers) => {
  const { api, dialog, modal, state, toast } = shell;
  /** The composer that was opened last. */
  let current: OpenDraft | undefined;
  /** The dialog content for which an action is running. */
  let busy: Element | undefined;

  // Asks only while the dialog is open, the form is still in the document and it holds unsaved
  // typing. If the dialog is closed or shows other content, the answer is yes without a question.
  const mayLeave = (): boolean => {
    const form = dialog.open ? current?.form : undefined;
    return !form?.isConnected || !hasTyping(form) || confirm(leaveQuestion);
  };

  /** Opens the composer, unless the member has left the page on which they asked for it. */
  const open = async (post: Partial<CommunityPost> = {}, draft?: Draft, from = location.hash): Promise<void> => {
    // Asked before any request, so a member who stays keeps the composer as it was.
    if (!mayLeave()) return;
    const [context] = await Promise.all([api<Identities>('/identity-context'), shell.loadCatalog()]);
    if (location.hash !== from) return;
    // The member's own identity is offered only with posting access; the other identities stay in
    // the list regardless.
    const identities = context.identities.filter(({ value }) => value !== 'person' || state.session.profile?.canPost);
    // A draft's fields replace those of the post as a whole; the two are not merged.
    const source: Partial<DraftFields> = draft?.fields ?? post;
    // Stays undefined if the filter left no identity, and the publisher then falls back to
    // `person`.
    const usual = identities.find(({ value }) => value === context.preferences.actingAs?.value) ?? identities[0];
    // A new draft gets a fresh id and revision 0. Editing post `p7` at revision 4 gives `editId`
    // `p7` and `postRevision` 4, and `person` as publisher if the post names none. The `||` also
    // skips empty strings, while `??` keeps a revision of 0.
    const start = {
      id: draft?.id ?? crypto.randomUUID(),
      revision: draft?.revision ?? 0,
      fields: {
        ...source,
        publisher: source.publisher || (post.id ? 'person' : (usual?.value ?? 'person')),
        editId: source.editId || post.id || '',
        postRevision: source.postRevision ?? post.revision ?? 0,
      },
    };
    // The earlier form is about to be replaced, so its typing must no longer count as unsaved.
    if (current) forgetTyping(current.form);
    modal(composerForm(state, start.fields, identities));
    // The form can be found only after `modal` has put the markup into the dialog.
    const form = dialog.querySelector('#post-form') as HTMLFormElement;
    current = openDraft(shell, form, start, identities);
    // The markup always shows the audience field, so it has to be matched to the starting
    // publisher once here; later changes arrive through `edited`.
    showAudience(form);
    askBeforeClosing(dialog, form, leaveQuestion);
  };

  // If the request fails, `modal` is not reached and the dialog keeps its present content.
  const drafts = async (): Promise<void> => {
    if (mayLeave()) modal(draftList(await api<DraftList>('/post-drafts')));
  };

  // Reads the draft again instead of relying on the list, because it may have been published since
  // the list was loaded.
  const resume = async (id: string): Promise<void> => {
    const draft = await api<PostDraft>(path`/post-drafts/${id}`);
    if (draft.state === 'published') toast('This draft is already published.');
    else await open({}, draft);
  };

  const discard = async (button: HTMLElement): Promise<void> => {
    const { discardPost: id = '', revision } = button.dataset;
    if (!confirm('Delete this private draft? Published posts and uploaded images stay unchanged.')) return;
    // Sends the revision that the list showed. A 404 counts as success, since the draft is gone
    // either way.
    const failure = await api(path`/post-drafts/${id}`, 'DELETE', { revision: Number(revision) }).then(
      () => undefined,
      (reason) => (statusOf(reason) === 404 ? undefined : reason),
    );
    // A conflict goes on to reload the list below; other failures are left to `run`.
    if (failure && statusOf(failure) !== 409) throw failure;
    // Must be read before the row is removed, because that also disconnects the button.
    const isShown = dialog.open && button.isConnected;
    // Remove the deleted draft even if the list cannot be loaded again. After a conflict, the list shows the newest
    // version.
    if (!failure) button.closest('li')?.remove();
    if (isShown) await drafts().catch(() => {});
    // Reported on the dialog and not on the old frame, which the reloaded list may have replaced.
    if (failure) say(dialog, failure);
  };

  // Puts the failure into the frame's error line, or into a toast if that line has left the
  // document. The form is treated as the composer only if the frame is the current form, so a
  // failure in the draft list does not touch it.
  const say = (frame: Element, failure: unknown) => {
    const line = frame.querySelector('[data-publish-error]');
    const message = messageOf(failure);
    if (!line?.isConnected) return toast(message);
    const form = frame === current?.form ? current.form : undefined;
    if (form) tellOfRefusal(form, failure);
    // If the composer was closed during the action, it opens again with its contents.
    if (!dialog.open && form) {
      dialog.showModal();
      askBeforeClosing(dialog, form, leaveQuestion);
    }
    // `publishedAs` is an empty string unless the draft turned out to be published, so the link
    // appears only after such a conflict.
    const post = form && statusOf(failure) === 409 && current?.publishedAs();
    fill(
      line,
      html`${message}${post && publishedNote(post)}${form && current?.offersPhotoReload(failure) && reloadPhotoButton}`,
    );
    line.scrollIntoView({ block: 'nearest' });
  };

  /** Runs one action at a time. */
  const run = async (pressed: HTMLButtonElement, work: () => unknown): Promise<void> => {
    const frame = pressed.closest('.dialog-frame');
    // The lock belongs to one frame: a second press in it is ignored, but new dialog content can
    // start its own action.
    if (!frame || busy === frame) return;
    busy = frame;
    frame.querySelector('[data-publish-error]')?.replaceChildren();
    const others = [...frame.querySelectorAll<HTMLButtonElement>('[data-post-step], [type="submit"]')].filter(
      (button) => button !== pressed,
    );
    for (const button of others) button.disabled = true;
    try {
      // The async wrapper turns an error thrown directly by `work` into a rejection as well.
      await whileDisabled([pressed], async () => work());
    } catch (failure) {
      say(frame, failure);
    } finally {
      for (const button of others) button.disabled = false;
      // Another frame may have taken the lock meanwhile, and its lock must stay.
      if (busy === frame) busy = undefined;
    }
  };

  // The keys are the values of `data-post-step`; a press with another name does nothing.
  const steps: Record<string, (draft: OpenDraft) => unknown> = {
    save: (draft) => draft.save(),
    preview: (draft) => draft.preview(),
    edit: (draft) => draft.edit(),
    // These two actions replace the form, so it is disabled in the meantime.
    drafts: ({ form }) => whileDisabled([form], drafts),
    'reload-photo': (draft) => whileDisabled([draft.form], async () => open({}, await draft.withPresentPhoto())),
  };

  return {
    open,
    drafts,

    /** Handles the button for a new post. */
    async begin(publisher?: string, from = location.hash): Promise<void> {
      if (location.hash !== from) return;
      const { user, profile } = state.session;
      // A given publisher skips the profile checks here and goes straight to the composer.
      if (publisher) return open({ publisher });
      if (!user) return shell.auth('signin');
      if (profile?.canPost) return profile.types?.includes('photographer') ? modal(postMenu(profile)) : open();
      const { identities } = await api<Identities>('/identity-context');
      // With `person` alone there is one identity and nothing to post as. With `person` and one
      // page there are two, and `open` then leaves out `person`.
      return identities.length < 2 ? toast('Your profile does not have community posting access.') : open();
    },

    edit: async (id: string): Promise<void> => open(await api<CommunityPost>(path`/posts/${id}`)),

    press(button: HTMLButtonElement): Promise<void> {
      const { postStep = '', resumePost, discardPost } = button.dataset;
      return run(button, () => {
        if (resumePost) return resume(resumePost);
        return discardPost ? discard(button) : current && steps[postStep]?.(current);
      });
    },

    publish: (form: HTMLElement): Promise<void> =>
      run(form.querySelector('[type="submit"]') as HTMLButtonElement, async () => {
        const { id, alreadyPublished } = await (current as OpenDraft).publish();
        // Noted before the dialog closes and the form is removed, since either would make it
        // false.
        const isWatched = form.isConnected && dialog.open;
        if (isWatched) dialog.close();
        form.remove();
        toast(alreadyPublished ? 'Already published once. Opened that post.' : 'Post published.', { success: true });
        // Taken before the refresh, so that a member who moves on while it runs is not pulled to
        // the post.
        const isHere = fromHere();
        // The post was published, even if the next read fails.
        await shell.refresh().catch(() => {});
        if (isWatched && isHere()) shell.go(path`#/post/${id}`);
      }),

    edited: (): void => current?.edited(),
  };
};

export type PostWorkflow = ReturnType<typeof createPostWorkflow>;
