/** The editor of a member's own page: `#/edit`. */
import { messageOf } from '../../kit/answers.ts';
import { errorLine, goOn, type Sending, sendForm, sending } from '../../kit/forms/form-sender.ts';
import { imageUpload } from '../../kit/forms/image-upload.ts';
import { formSaved, hasTyping, keepTyping, renewFields } from '../../kit/forms/typing.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { pageBackLink } from '../../kit/return-links.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { fileId } from '../../kit/sync/request-ids.ts';
import type { Profile, ProfileOptions } from '../../records/profile-records.ts';
import type { Session } from '../../records/session-records.ts';
import { boroughEditorForm } from '../boroughs/borough-panel.ts';
import { loadLookFont } from '../shared/look-sheets.ts';
import { revealField } from './editor-tabs.ts';
import { loadChoices } from './look-picker.ts';
import { portfolioForm } from './portfolio-form.ts';
import { type ProfileChange, pictureFields, profileData } from './profile-data.ts';
import { editProfile, showImageError, showStatus } from './profile-editing.ts';
import { profileFields } from './profile-editor-form.ts';
import { chosenFile, createLiveCard } from './profile-live-card.ts';
import '../shared/pack-picker.css';
import './profile-editor.css';

/**
 * The limit applies to the bio text that profileData builds, so markup counts too: 1,200 code
 * units pass and 1,201 are refused. The number is repeated in words in the error message in
 * saving, so change both together.
 */
const longestBio = 1200;

const fileFields = (form: HTMLFormElement) => [...form.querySelectorAll<HTMLInputElement>('input[type=file]')];

/** Remembers the chosen pictures, and puts them into the next copy of the form. */
const keepFiles = (form: HTMLFormElement) => {
  const kept = fileFields(form).map(({ files }) => files);
  return (next: HTMLFormElement): void => {
    // Files are matched by position, so both copies of the form need their file inputs in the same
    // order. Assigning null does nothing in a browser, so an input without a counterpart keeps
    // what it has.
    for (const [at, field] of fileFields(next).entries()) field.files = kept[at] ?? null;
  };
};

export type ProfileEditor = ReturnType<typeof createProfileEditor>;

/**
 * The drafts live in this closure and outlast a single visit, while owner, leaving and editing are
 * set again by each mount that finds its form. The page has to be drawn before mount, because
 * mount looks the form up in the document.
 */
export const createProfileEditor = (shell: ScreenHelpers) => {
  const { state, api, screen, userId, toast, refresh, go, loadCatalog } = shell;
  // Read anew at each call, because saving and conflicts replace the record in the session. A copy
  // kept in a variable would go on using the old revision.
  const profile = () => state.session.profile as Profile;

  /* ---- Drafts ---- */

  /** Whose page is in the form, even if somebody else signs in meanwhile. */
  let owner = '';
  /** By member and revision, so that a draft is dropped when the page has changed. */
  const drafts = new Map<string, (form: HTMLFormElement) => void>();
  // For owner m7 at revision 3 the key is "m7:3". Once the record reaches revision 4, mount looks
  // for "m7:4" and the older draft is not restored.
  const draftKey = () => `${owner}:${profile().editRevision}`;

  const keepDraft = (form: HTMLFormElement, isDirty: boolean): void => {
    if (!isDirty) drafts.delete(draftKey());
    // Typing that was given up on leaving no longer counts as unsaved, but the draft still has it.
    else if (hasTyping(form)) {
      const typing = keepTyping(form);
      const restoreFiles = keepFiles(form);
      drafts.set(draftKey(), (next) => {
        typing.restore(next);
        restoreFiles(next);
      });
    }
    // A Map lists keys in the order they were first added, and updating a draft does not move it.
    // A fifth key therefore pushes out the one added first, never the one just added.
    const [oldest] = drafts.keys();
    if (drafts.size > 4 && oldest) drafts.delete(oldest);
  };

  const dropDrafts = (): void => {
    // The colon belongs to the prefix: without it, owner m1 would also delete the drafts of m12.
    // Drafts of every revision go, not just the current one.
    for (const key of drafts.keys()) if (key.startsWith(`${owner}:`)) drafts.delete(key);
  };

  /* ---- The form on the page ---- */

  let leaving: AbortController | undefined;
  let editing: ReturnType<typeof editProfile> | undefined;

  const cancel = (form: HTMLFormElement): void => {
    form.reset();
    for (const left of document.querySelectorAll('#profile-form, #profile-borough-form')) formSaved(left);
    dropDrafts();
    go('#/me');
  };

  /** Draws the fields from the newest record. What the member has typed and chosen stays. */
  const renew = (form: HTMLFormElement): void => {
    renewFields(form, profileFields(state, profile()));
    editing?.renewed();
  };

  /* ---- Saving ---- */

  const uploadPictures = async (form: HTMLFormElement, change: ProfileChange): Promise<void> => {
    // Pictures are uploaded one after another, and each new id is written into the change that is
    // sent afterwards. A field is skipped if it has no file or if its removal box is ticked, since
    // FormData contains a checkbox only while it is ticked.
    for (const [field, removal, target] of pictureFields) {
      const file = chosenFile(form, field);
      if (!file || new FormData(form).has(removal)) continue;
      try {
        const stored = await imageUpload(api, file, '', '', fileId(form, file));
        if (stored) change[target] = stored.id;
      } catch (failure) {
        const input = form.elements.namedItem(field) as HTMLInputElement;
        showImageError(input, messageOf(failure));
        revealField(form, input);
        input.focus();
        // Thrown again so that send stops before the PUT; otherwise the page would be saved
        // without the chosen picture.
        throw failure;
      }
    }
  };

  /** Sends the saved page to review, if the member asked for that. Returns whether they did. */
  const askForReview = async (form: HTMLFormElement): Promise<boolean> => {
    try {
      await api('/profile/submit', 'POST', {});
      return true;
    } catch (failure) {
      // The page itself is already stored at this point, so the fields are redrawn from the saved
      // record first and the message is written afterwards.
      renew(form);
      errorLine(form).textContent = `Your profile saved, but the approval request did not: ${messageOf(failure)}`;
      return false;
    }
  };

  // The order in send matters. The length check comes first, so a bio that is too long sends
  // nothing, and the profile goes last because it needs the picture ids. A failure in an earlier
  // step means that no profile is sent.
  const saving = (forReview: boolean): Sending<unknown> =>
    sending<Profile, object>({
      async send(form) {
        showStatus(form, 'Saving…');
        try {
          const change = profileData(form, profile(), state.profileOptions);
          if (change.bio.length > longestBio)
            throw new Error(
              'Keep your bio to 1,200 characters including formatting. Your changes have not been saved.',
            );
          await screen('geography').call('saveEditorBorough');
          await uploadPictures(form, change);
          return await api<Profile>('/profile', 'PUT', change);
        } catch (failure) {
          showStatus(form, 'Failed · unsaved changes kept');
          throw failure;
        }
      },
      async saved(saved, form) {
        // Must come before the review request, because a failed request redraws the form from this
        // record.
        state.session.profile = saved;
        dropDrafts();
        // Empties the file inputs, so that a later send from the same form does not upload the
        // same pictures again.
        for (const field of fileFields(form)) field.value = '';
        showStatus(form, '');
        if (forReview && !(await askForReview(form))) return;
        const done = forReview ? 'Profile submitted for administrator approval.' : 'Profile saved.';
        const isFresh = await refresh().then(
          () => true,
          () => false,
        );
        // If refreshing failed, the session gets the answer of the save again, whatever the
        // attempt left there.
        if (!isFresh) state.session.profile = saved;
        goOn(form, '#/me', go);
        toast(
          isFresh
            ? done
            : 'Profile saved. The page could not refresh right now; reopen Profile to see the latest version.',
        );
      },
      fieldOf: (message) => (/username/i.test(message) ? 'username' : undefined),
      // With revision 3 in the session, an answer with revision 4 redraws the form, while another
      // 3 or a different member throws.
      async onConflict(form) {
        // Asks for the own profile, as the username may be what has just changed.
        const { profile: newest } = await api<Session>('/session');
        // A username that is taken is refused with the same status as an old revision.
        if (newest?.id !== profile().id || newest.editRevision === profile().editRevision)
          throw new Error('There is no newer version.');
        state.session.profile = newest;
        renew(form);
        const note = form.querySelector('.kx-field-note');
        if (!note) return;
        revealField(form, note);
        note.scrollIntoView({ block: 'center' });
      },
    });

  return {
    async page({ fresh }: Visit): Promise<Markup> {
      // Only the options are used by name; the other three are awaited because the form needs them
      // ready. The font is loaded after the choices, not beside them.
      const [options] = await fresh(
        Promise.all([
          api<ProfileOptions>('/profile-presentation?include=editor'),
          screen('profile').ready(),
          screen('geography').ready(),
          loadChoices(profile().cosmeticAccess).then(() => loadLookFont(profile())),
        ]),
      );
      // The editor's answer usually lists the possible choices. Otherwise they are in the catalogue.
      if (!options.editorCatalog) await fresh(loadCatalog());
      // Has to be set before the markup below, which reads the options from the state.
      state.profileOptions = options;
      return html`${pageBackLink('#/me', 'Back to Your Profile')}
        <h1 class="page-heading">Edit my page</h1>
        <form id="profile-form">${profileFields(state, profile())}</form>
        ${boroughEditorForm}${portfolioForm(state)}`;
    },
    mount(root: HTMLElement): void {
      const form = root.querySelector<HTMLFormElement>('#profile-form');
      const drawing = screen('profile').current();
      if (!form || !drawing) return;
      // Set before the draft is looked up, as the key is built from it.
      owner = userId();
      leaving = new AbortController();
      const card = createLiveCard(form, state, drawing.profileMarkup);
      leaving.signal.addEventListener('abort', card.clear);
      // Typing and files are put back before editProfile receives the form, so it starts from the
      // restored values.
      drafts.get(draftKey())?.(form);
      editing = editProfile(form, { state, card, keepDraft, cancel, signal: leaving.signal });
    },
    stop(): void {
      leaving?.abort();
    },
    form: saving(false),
    async submitForReview(button: HTMLButtonElement): Promise<void> {
      const form = button.form as HTMLFormElement;
      // This path starts from a button handler, so the browser's own field checks have to be asked
      // for here.
      if (!form.reportValidity()) return;
      button.disabled = true;
      await sendForm(form, saving(true), shell);
      button.disabled = false;
    },
  };
};
