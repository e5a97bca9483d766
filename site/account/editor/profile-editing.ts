/** The behaviour of the page editor while a member uses it. All listeners are on the form. */

import { options } from '../../kit/forms/choices.ts';
import { clearInvalid } from '../../kit/forms/field-messages.ts';
import { isAcceptedImage } from '../../kit/forms/image-upload.ts';
import { syncPhotoCredits } from '../../kit/forms/photo-credit-fields.ts';
import { typedLines, writtenLinks } from '../../kit/forms/typed-lists.ts';
import { forgetTyping } from '../../kit/forms/typing.ts';
import { differsFromRecord } from '../../kit/forms/written-fields.ts';
import { built, fill, html } from '../../kit/markup.ts';
import { showOpenedFolds } from '../../kit/page/folds.ts';
import type { State } from '../../kit/room.ts';
import { isAdministrator } from '../../kit/session.ts';
import { syncEditor } from '../../pages/shared/editor-sections.ts';
import type { Profile, ProfileType } from '../../records/profile-records.ts';
import { mountProfilePresets } from '../shared/community-cosmetic-presets.ts';
import { plainLook, profileColors } from '../shared/community-customization.ts';
import { readableProfile } from '../shared/profile-presentation.ts';
import { mountCardPopovers } from './card-popovers.ts';
import { moveAmongTabs, revealField, selectTab } from './editor-tabs.ts';
import { formHistory } from './form-history.ts';
import { chooseLook, moveInTray, refreshLooks } from './look-picker.ts';
import { readLink } from './profile-data.ts';
import { editorCatalog, pinnedChoices } from './profile-editor-form.ts';
import { chosenFile, type LiveCard } from './profile-live-card.ts';

/**
 * Each name must be a field of the form, because resetStyle looks all of them up.
 */
const styleDefaults: Record<string, string> = {
  ...plainLook,
  profileMotion: 'system',
};

/**
 * The cast hides that a missing field gives null, so callers use "?." where a field may not be
 * drawn.
 */
const fieldOf = (form: HTMLFormElement, name: string) => form.elements.namedItem(name) as HTMLInputElement;
/**
 * Setting a value from code sends no event. This one bubbles to the form, where the change
 * listener updates what depends on the field.
 */
const signal = (field: Element) => field.dispatchEvent(new Event('change', { bubbles: true }));
const checkedValues = (form: HTMLFormElement, name: string): string[] => new FormData(form).getAll(name).map(String);

/* ---- Fields that depend on others ---- */

/** Shows the panels for the member's types, and whether a new type needs a review. */
const syncRoles = (form: HTMLFormElement, profile: Profile): void => {
  const types = checkedValues(form, 'types');
  // Searches the whole document, because the portfolio form is a form of its own outside this one.
  for (const panel of document.querySelectorAll<HTMLFieldSetElement>('fieldset[data-profile-role]')) {
    panel.hidden = !types.includes(panel.dataset.profileRole as string);
    // The browser neither checks nor sends the fields of a disabled fieldset, so a required field
    // that is hidden cannot hold up its form.
    panel.disabled = panel.hidden;
  }
  syncPhotoCredits();
  // A record without a list of approved types gets one from its approved reviews. Only the
  // photographer type leads to the review parts below.
  const approved: ProfileType[] =
    profile.approvedTypes ??
    (profile.reviews ?? []).filter(({ status }) => status === 'approved').map(({ type }) => type);
  const isNew = types.includes('photographer') && !approved.includes('photographer');
  for (const part of form.querySelectorAll<HTMLElement>('[data-review-submit], [data-review-explanation]'))
    part.hidden = !isNew;
};

const syncPinnedArtist = (form: HTMLFormElement, state: State): void => {
  const list = fieldOf(form, 'featured_artist_id');
  const choices = pinnedChoices(editorCatalog(state), checkedValues(form, 'favorite_artist_ids'));
  // Read before the list is filled, because new options replace the selection. The choice is put
  // back if it is still offered. An artist who is no longer a favorite is unpinned.
  const { value } = list;
  fill(list, options(choices, state.session.profile?.featured_artist_id));
  list.value = choices.some(([id]) => id === value) ? value : '';
};

/* ---- The order of the sections ---- */

const arrangeSections = (form: HTMLFormElement): void => {
  const list = form.querySelector('.profile-section-order') as HTMLElement;
  // Appending a row that is already in the list moves it, so going through the keys once leaves
  // the rows in that order.
  for (const key of JSON.parse(fieldOf(form, 'sectionOrder').value) as string[])
    list.append(list.querySelector(`[data-profile-section="${key}"]`) as Element);
  const buttons = [...list.querySelectorAll<HTMLButtonElement>('[data-section-move]')];
  // The first button moves the top row up and the last one moves the bottom row down, which is
  // impossible. With three rows of two buttons these are 0 and 5.
  for (const [at, button] of buttons.entries()) button.disabled = at === 0 || at === buttons.length - 1;
};

const moveSection = (form: HTMLFormElement, button: HTMLButtonElement): void => {
  const order = fieldOf(form, 'sectionOrder');
  const keys = JSON.parse(order.value) as string[];
  const row = button.closest<HTMLElement>('[data-profile-section]') as HTMLElement;
  const from = keys.indexOf(row.dataset.profileSection as string);
  const to = from + (button.dataset.sectionMove === 'up' ? -1 : 1);
  // The inner splice runs first and takes the key out, so the target counts in the shortened list.
  // Moving c up in a, b, c goes from 2 to 1: a, b remain, and c goes in at 1, giving a, c, b.
  keys.splice(to, 0, ...keys.splice(from, 1));
  order.value = JSON.stringify(keys);
  arrangeSections(form);
  signal(order);
  // Moving the row in the document can take the focus away, and a button that has just reached the
  // end is disabled. The focus then goes to the other button of the row.
  (button.disabled ? row.querySelector<HTMLElement>('[data-section-move]:enabled') : button)?.focus();
};

/* ---- Messages of the editor ---- */

/** Says whether the text is readable in the chosen look, and suggests colours if it is not. */
const showContrast = (form: HTMLFormElement, state: State): void => {
  // The stored picture counts unless its removal is checked. A newly chosen file counts in either
  // case.
  const keepsArtwork = state.session.profile?.backgroundPhoto && !fieldOf(form, 'clearBackground')?.checked;
  const hasArtwork = Boolean(chosenFile(form, 'backgroundFile') || keepsArtwork);
  fieldOf(form, 'backgroundCredit').required = hasArtwork;
  const { adjusted, ratio, suggestions } = readableProfile(
    {
      background: fieldOf(form, 'background').value,
      backgroundColor: fieldOf(form, 'backgroundColor').value,
      fontColor: fieldOf(form, 'fontColor').value,
      backgroundPhoto: hasArtwork ? 'artwork' : '',
    },
    isAdministrator(state.session),
  );
  const line = form.querySelector('[data-profile-contrast]') as HTMLElement;
  // Only suggestions that are in the list of profile colours get a button, because the label comes
  // from there.
  const words = adjusted
    ? html`Text adjusted for readability (${ratio.toFixed(1)}:1). Try a close color: ${suggestions.flatMap(({ value }) => profileColors.filter((color) => color.value === value)).map(({ value, label }) => html`<button type="button" class="text-button" data-readable-color="${value}">${label}</button> `)}`
    : html`Text contrast ${ratio.toFixed(1)}:1`;
  const next = built(words);
  // This runs at every refresh. Replacing equal content would take the focus from a suggested
  // colour that the member has reached with the keyboard.
  if (next.textContent !== line.textContent) line.replaceChildren(next);
};

const say = (form: HTMLFormElement, hook: string, words: string): void => {
  const line = form.querySelector(hook);
  if (line && line.textContent !== words) line.textContent = words;
};

export const showStatus = (form: HTMLFormElement, words: string): void => say(form, '[data-draft-status]', words);

/** Shows a message under a file field. */
export const showImageError = (field: HTMLInputElement, words: string): void => {
  // An empty text clears an existing line but does not create one. The cleared line stays and is
  // used for the next message.
  let line = field.parentElement?.querySelector('.kx-image-error');
  if (!line) {
    if (!words) return;
    line = document.createElement('small');
    line.className = 'kx-image-error kx-field-error';
    line.role = 'alert';
    field.after(line);
  }
  line.textContent = words;
};

const checkImage = (field: HTMLInputElement): void => {
  const file = field.files?.[0];
  const isRefused = Boolean(file && !isAcceptedImage(file));
  // An empty text is the only value that code may set on a file field, and it removes the chosen
  // file. It sends no event, so this does not run again.
  if (isRefused) field.value = '';
  showImageError(field, isRefused ? 'Choose a JPEG, PNG or WebP image under 12 MB.' : '');
  // The message was about the previous picture.
  say(field.form as HTMLFormElement, ':scope > .form-error', '');
};

/**
 * Gives an empty text when there is nothing to refuse, which also means "valid" to
 * setCustomValidity.
 */
const linkRefusal = (line: string, url: string): string => {
  if (!/^https:\/\//i.test(url)) return `Links begin with https://, unlike “${line}”.`;
  return /\s/.test(url) ? `Enter one address on each line, unlike “${url}”.` : '';
};

/** The page shows no link without https://, and no note without its artist. Stored values do not hold up a save. */
const checkUnshown = (form: HTMLFormElement): void => {
  const links = '[name$=links], [name^=connection_], [name=backgroundCreditUrl]';
  for (const field of form.querySelectorAll<HTMLInputElement>(links)) {
    // Only these links have a label. They do not share a line.
    const isLabelled = field.name === 'links';
    const read = isLabelled ? typedLines : writtenLinks;
    // The default value is what was drawn from the record. Entries are compared whole, so a stored
    // link counts as new once one letter of it changes.
    const stored = read(field.defaultValue);
    const added = read(field.value).filter((line) => !stored.includes(line));
    const refusals = added.map((line) => linkRefusal(line, isLabelled ? readLink(line).url : line));
    // The first refusal is shown. Without one, the empty text lifts an earlier refusal, which
    // would otherwise keep the field invalid.
    field.setCustomValidity(refusals.find(Boolean) ?? '');
  }
  const pinned = fieldOf(form, 'featured_artist_id');
  const note = fieldOf(form, 'featured_artist_note');
  // Only a note that is new or changed, and not blank, needs a pinned artist. The message belongs
  // to the artist list, since that is where the member can solve it.
  const isLost = Boolean(note.value.trim()) && note.value !== note.defaultValue && !pinned.value;
  pinned.setCustomValidity(isLost ? 'Pin the favorite artist that your note is about.' : '');
  // The message would stay after the note was deleted.
  if (!isLost) clearInvalid(pinned);
};

/* ---- The editor in use ---- */

interface Editing {
  state: State;
  card: LiveCard;
  /** Stores unsaved changes, or deletes them when there are none. */
  keepDraft(form: HTMLFormElement, isDirty: boolean): void;
  cancel(form: HTMLFormElement): void;
  /**
   * Aborting this removes the listeners and stops the observers of the editor.
   */
  signal: AbortSignal;
}

/**
 * Connects the fields with what depends on them. An event first updates the fields that follow
 * from the changed one, then asks for a refresh, which records the undo step, checks the fields,
 * stores the draft, and updates the messages and the live card.
 */
export const editProfile = (form: HTMLFormElement, { state, card, keepDraft, cancel, signal: until }: Editing) => {
  const profile = () => state.session.profile as Profile;
  const history = formHistory(form);
  let waits = false;

  /** Updates everything that depends on the fields. */
  const refresh = (undone = false): void => {
    // Comes first, so that the undo button below already knows about the new step.
    history.note();
    checkUnshown(form);
    const isDirty = differsFromRecord(form);
    if (!isDirty) forgetTyping(form);
    keepDraft(form, isDirty);
    showStatus(form, isDirty ? 'Unsaved changes' : '');
    say(
      form,
      '[data-profile-bio-count]',
      `${fieldOf(form, 'bio').value.length} / 1,200 characters including formatting`,
    );
    (form.querySelector('[data-profile-undo-all]') as HTMLButtonElement).disabled = !history.canUndo();
    refreshLooks(form);
    showContrast(form, state);
    card.sync({ undone });
  };

  /** Runs after the other handlers of the same event. */
  const refreshSoon = (): void => {
    // Several events in a row lead to one refresh. Resetting five style fields sends five change
    // events, but becomes a single step to undo.
    if (waits) return;
    waits = true;
    queueMicrotask(() => {
      waits = false;
      refresh();
    });
  };

  // Also runs for values that were put back by code, so that the dependent fields follow those
  // too.
  const follow = (name: string): void => {
    if (name === 'favorite_artist_ids') syncPinnedArtist(form, state);
    if (name === 'types') syncRoles(form, profile());
    if (name === 'sharedKinds') syncEditor(form);
  };

  /** Call this after the form was filled or reset. */
  const arrange = (): void => {
    syncRoles(form, profile());
    syncPinnedArtist(form, state);
    syncEditor(form);
    arrangeSections(form);
  };

  const undo = (): void => {
    // The history calls arrange after putting the values back and before taking its new snapshot.
    // What arrange adapts is therefore not recorded as a change by the refresh below.
    history.undo(arrange);
    refresh(true);
  };

  const resetStyle = (): void => {
    // Only fields that differ send an event. All values are set before the first event, so no
    // handler sees half of the defaults.
    const changed = Object.entries(styleDefaults).filter(([name, value]) => fieldOf(form, name).value !== value);
    for (const [name, value] of changed) fieldOf(form, name).value = value;
    for (const [name] of changed) signal(fieldOf(form, name));
  };

  // The first hook that matches is used, and no other. The search goes upwards from the clicked
  // element, so a click on a picture or label inside a button counts too.
  const clicks: [hook: string, run: (button: HTMLButtonElement) => void][] = [
    ['[data-look-option]', chooseLook],
    ['[data-profile-tab]', (button) => selectTab(form, button.dataset.profileTab as string)],
    ['[data-section-move]', (button) => moveSection(form, button)],
    [
      '[data-readable-color]',
      (button) => {
        const color = fieldOf(form, 'fontColor');
        color.value = button.dataset.readableColor as string;
        signal(color);
      },
    ],
    ['[data-profile-reset]', resetStyle],
    ['[data-profile-undo-all]', undo],
    ['[data-profile-cancel]', () => cancel(form)],
  ];

  const listening = { signal: until };
  form.addEventListener(
    'click',
    ({ target }) => {
      for (const [hook, run] of clicks) {
        const button = (target as Element).closest<HTMLButtonElement>(hook);
        if (button) return run(button);
      }
    },
    listening,
  );
  form.addEventListener('input', refreshSoon, listening);
  form.addEventListener(
    'input',
    ({ target }) => {
      // A slider sends input while it is dragged and change only when it is released, so the
      // banner is moved here.
      if ((target as HTMLInputElement).type === 'range') card.syncBanner();
    },
    listening,
  );
  for (const event of ['change', 'kx-typing-restored'])
    form.addEventListener(
      event,
      ({ target }) => {
        const field = target as HTMLInputElement;
        // Checked before the refresh is asked for, because a refused picture is taken out of the
        // field here.
        if (field.type === 'file') checkImage(field);
        follow(field.name);
        refreshSoon();
      },
      listening,
    );
  form.addEventListener(
    'keydown',
    (event) => {
      // The two do not get in each other's way: the first needs a tab as its target, the second an
      // open dropdown around it.
      moveAmongTabs(form, event);
      moveInTray(event);
    },
    listening,
  );
  // The invalid event does not bubble, so it is caught on the way down. The browser cannot focus a
  // field in a closed menu or a hidden tab, which is why the field is revealed first.
  for (const event of ['invalid', 'kx-field-wanted'])
    form.addEventListener(event, ({ target }) => revealField(form, target as Element), { capture: true, ...listening });

  document.addEventListener(
    'kx-signed-in',
    () => {
      for (const line of form.querySelectorAll('.kx-image-error')) line.textContent = '';
      refresh();
    },
    listening,
  );

  // Menus that share a name close each other in the browser, so looking for one is enough.
  const openMenu = () => form.querySelector<HTMLDetailsElement>('[name="profile-card-edit"][open]');
  document.addEventListener(
    'keydown',
    (event) => {
      const menu = openMenu();
      // A handler nearer to the key press may have used Escape already, and then the menu stays
      // open.
      if (event.key !== 'Escape' || event.defaultPrevented || !menu) return;
      event.preventDefault();
      menu.open = false;
      menu.querySelector('summary')?.focus({ preventScroll: true });
    },
    listening,
  );
  form.addEventListener(
    'focusout',
    ({ relatedTarget }) => {
      const menu = openMenu();
      // There is no related target when the window loses focus or the member clicks on something
      // that takes none. The dropdown stays open then, and closes only when the focus moves to
      // another element.
      const isLeft = relatedTarget instanceof Node && !menu?.contains(relatedTarget);
      if (isLeft && menu?.matches('.kx-look-dropdown')) menu.open = false;
    },
    listening,
  );
  mountCardPopovers(form, until);
  // The menus of the looks position themselves.
  showOpenedFolds(form, until, 'details:not(.kx-look-dropdown)');

  // The bar may need one line or two, and the messages above it move accordingly.
  const measure = new ResizeObserver(([bar]) => {
    form.style.setProperty('--savebar-height', `${bar?.borderBoxSize[0]?.blockSize}px`);
  });
  // An observer takes no signal, so it has to be stopped by hand.
  until.addEventListener('abort', () => measure.disconnect());

  // Runs at the start and each time the form is drawn again. The fields are arranged before the
  // history takes its snapshot, and the refresh comes last, because it compares with that
  // snapshot.
  const begin = (tab = 'identity'): void => {
    mountProfilePresets(form);
    arrange();
    selectTab(form, tab);
    // After the fields were drawn again, there is a new bar.
    measure.disconnect();
    measure.observe(form.querySelector('.profile-edit-savebar') as Element);
    // Without this, the refresh below would record the differences between the old and the newer
    // record as a step of the member.
    history.renewed();
    refresh();
  };
  begin();

  return {
    /** The form was drawn again from a newer record. */
    renewed: () => begin(form.dataset.profileEditorTab),
  };
};
