/*
 * Runs the page editor in a real browser against a fake server that keeps one profile record in
 * `held`. Before each test the record, the session and the list of sent calls are set back, and a
 * new editor is made and mounted. The tests then work the form as a member would and check three
 * things: what the page shows, what was sent, and where the member is led. Saving goes through
 * `save`, which hands the form to the same sender with the editor's own rules. A test that needs
 * another starting page leaves, changes the session's profile and opens again.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { madeUpShell, refusal } from '../../../testing/made-up-shell.ts';
import '../../look/tokens.css';
import { apiError } from '../../kit/answers.ts';
import { sendForm } from '../../kit/forms/form-sender.ts';
import { fill } from '../../kit/markup.ts';
import type { Visit } from '../../kit/room.ts';
import type { Profile, ProfileOptions, SectionLayout } from '../../records/profile-records.ts';
import type { SessionUser } from '../../records/session-records.ts';
import { openRoom as openBoroughRoom } from '../boroughs/borough-room.ts';
import { openRoom as openProfileRoom } from '../profile/profile-room.ts';
import { createProfileEditor, type ProfileEditor } from './profile-editor.ts';

/**
 * Chosen so that some values have no field: `legacyTypes`, `genres` and `privacy` must survive a
 * save although the form does not ask for them. `cosmeticAccess` gives one extra frame, and
 * `editRevision` starts at 4.
 */
const stored: Profile = {
  id: 'ines',
  username: 'ines.k',
  display_name: 'Ines',
  bio: 'Bass first',
  types: ['fan'],
  legacyTypes: ['artist'],
  genres: ['Punk'],
  photo: 'm0',
  favorite_artist_ids: ['b1'],
  featured_artist_id: 'b1',
  cosmeticAccess: ['profile:frame:chain'],
  privacy: 'private',
  editRevision: 4,
};
/**
 * The artists get the ids `b1` for Marrow and `b2` for Dial Tone, which the tests use to pick
 * favourites.
 */
const options: ProfileOptions = {
  scenes: [{ id: 'mv', name: 'Morvane' }],
  editorCatalog: {
    artists: ['Marrow', 'Dial Tone'].map((name, at) => ({ id: `b${at + 1}`, name, genres: [] })),
    venues: [],
    categories: { genres: ['Punk'], services: [] },
  },
  photographers: [],
  requests: [],
};

/** The record on the fake server. */
let held: Profile;
/**
 * The session's answer has to be a function. `state` comes out of this very call and is declared
 * further down, so reading it at once would throw; read at the time of the request, it also gives
 * the latest record.
 */
const {
  shell,
  sent,
  answers,
  main,
  open: openRoom,
} = madeUpShell({
  '/profile-presentation?include=editor': options,
  '/session': () => ({ ...state.session, profile: held }),
  'PUT /profile'(change: unknown) {
    // The revision is split off so that the rest can be merged over the record. A change without
    // one counts as revision 0, which does not match the stored 4 and is refused.
    const { editRevision = 0, ...content } = change as Profile;
    if (editRevision !== held.editRevision) throw apiError('Your page was changed elsewhere.', 409);
    // Answers with the same status, 409, as a stale revision. The editor has to tell the two apart
    // by something other than the status.
    if (content.username === 'marisol') throw apiError('This username is taken.', 409);
    // Merging keeps what the change leaves out. Each accepted save raises the revision by one, so
    // 4 becomes 5 and a second save with 4 would be a conflict.
    held = { ...held, ...content, editRevision: editRevision + 1 };
    return held;
  },
});
const { state, toast, go } = shell;
// Stays in force for all tests, because `vi.clearAllMocks` forgets the calls but not this result.
shell.refresh.mockResolvedValue();
state.photoCredits = { photographers: [] };
openRoom(openProfileRoom);
openRoom(openBoroughRoom);
let editor: ProfileEditor;

/**
 * The cast hides that a missing element gives null. `words` relies on that with its `?.`, and so
 * does the borough test, which polls until the list exists.
 */
const part = <Kind extends HTMLElement = HTMLInputElement>(selector: string) => main.querySelector(selector) as Kind;
const form = () => part<HTMLFormElement>('#profile-form');
/**
 * Meant for names that occur once. For several boxes with one name, `namedItem` gives a list and
 * not an input, so those are found with `part` and their value.
 */
const field = (name: string) => form().elements.namedItem(name) as HTMLInputElement;
const words = (selector: string) => part(selector)?.textContent?.trim();
/**
 * Sends the form without a click on the button. The result tells whether the save went through.
 */
const save = () => sendForm(form(), editor.form, { toast });
const calls = (call: string) => sent.filter((one) => one.call === call);
const sentChange = () => calls('PUT /profile').at(-1)?.body as Profile;
const tab = (name: string) => userEvent.click(part(`[data-profile-tab="${name}"]`));
/**
 * The markup has to be in `main` before `mount`, which looks for its elements there. The visit
 * offers only `fresh`, which hands back what it is given.
 */
const open = async () => {
  fill(main, await editor.page({ fresh: (work: unknown) => work } as unknown as Visit));
  editor.mount(main);
};
/**
 * Stops the editor before its page is removed. The same editor object is used when `open` follows,
 * which is how a test can see which edits it kept.
 */
const leave = () => {
  editor.stop();
  main.replaceChildren();
};
/**
 * The bytes are those of an empty canvas, drawn as PNG. Name and type are only labels, so the GIF
 * in a later test is one by its declared type.
 */
const picture = (name = 'a.png', type = 'image/png') =>
  new Promise<File>((done) => {
    const canvas = document.createElement('canvas');
    canvas.toBlob((blob) => done(new File([blob as Blob], name, { type })));
  });

beforeEach(async () => {
  // Server and session get separate copies. A test can then change one behind the other's back,
  // and `stored` itself stays as written.
  held = structuredClone(stored);
  state.session = { user: { id: 'ines', permissions: [] } as unknown as SessionUser, profile: structuredClone(stored) };
  // Emptied in place, because the fake server writes to this same array.
  sent.length = 0;
  // Set again each time, since some tests replace it with a refusal that would otherwise last into
  // the next one.
  answers['POST /uploads'] = { id: 'm9' };
  vi.clearAllMocks();
  editor = createProfileEditor(shell);
  await open();
});
afterEach(leave);

test('the card is there at once; it follows what is written, and leaves the writer alone', async () => {
  expect(words('.profile-name h2')).toBe('Ines');
  await userEvent.click(part('[data-card-controls="identity"] .kx-card-edit-fold:nth-of-type(2) summary'));
  await userEvent.fill(field('display_name'), 'Ines Karras');
  expect(document.activeElement).toBe(field('display_name'));
  await expect.poll(() => words('.profile-name h2')).toBe('Ines Karras');
  expect(words('[data-draft-status]')).toBe('Unsaved changes');
  // Writing the old name back clears the notice, so the status has to come from a comparison with
  // the stored page and not from a mark that something was touched.
  await userEvent.fill(field('display_name'), 'Ines');
  expect(words('[data-draft-status]')).toBe('');
});

test('an open menu stays where it is while the page above it grows', async () => {
  const menu = part('[data-card-controls="about"] summary');
  menu.scrollIntoView();
  await userEvent.click(menu);
  await userEvent.click(part('[data-rich-editor]'));
  const before = menu.getBoundingClientRect().top;
  // About 840 characters, which makes the page grow while staying below the limit of 1200.
  await userEvent.fill(part('[data-rich-editor]'), 'Bass first, feelings later. '.repeat(30));
  await expect.poll(() => words('.profile-about')).toContain('feelings later');
  // A precision of -1 allows a difference of less than 5 pixels, enough for rounding but not for a
  // line of text.
  expect(menu.getBoundingClientRect().top).toBeCloseTo(before, -1);
});

test('only looks that were given are offered; arrows and Escape move through them', async () => {
  await tab('style');
  const frames = [...part('[data-look-dropdown="frame"]').querySelectorAll<HTMLElement>('[data-look-option]')];
  // `plain` is open to everyone here, and `chain` comes from `cosmeticAccess`; other frames must
  // be absent.
  expect(frames.map(({ dataset }) => dataset.lookOption)).toEqual(['plain', 'chain']);
  await userEvent.click(part('[data-look-dropdown="frame"] summary'));
  await userEvent.keyboard('{ArrowUp}');
  expect(document.activeElement).toBe(frames[1]);
  await userEvent.keyboard('{Escape}');
  expect(document.activeElement).toBe(part('[data-look-dropdown="frame"] summary'));
  await userEvent.click(part('[data-look-dropdown="frame"] summary'));
  await userEvent.click(frames[1] as HTMLElement);
  expect(field('frame').value).toBe('chain');
  await expect.poll(() => part('.kx-profile-edit-card').dataset.frame).toBe('chain');
});

// The first half makes six steps: two uploads, a removal, a favourite taken away, an accent and a
// reset. They are then undone in reverse.
test('Undo takes back every kind of field, one step at a time, and no more than twenty', async () => {
  await userEvent.upload(field('photoFile'), await picture('a.png'));
  await userEvent.upload(field('photoFile'), await picture('b.png'));
  part('[name="remove-file"]').click();
  // Gives work queued as a microtask its turn before the next change, so that the two changes are
  // not taken together.
  await Promise.resolve();
  const box = part('[name="favorite_artist_ids"][value="b1"]');
  box.click();
  // Taking the artist out of the favourites also empties the pin. Both belong to one step, which
  // is why a single undo brings both back further down.
  expect(field('featured_artist_id').value).toBe('');
  await Promise.resolve();
  await tab('style');
  await userEvent.click(part('[data-look-dropdown="accent"] summary'));
  await userEvent.click(part('[data-look-field="accent"][data-look-option="gold"]'));
  await userEvent.click(part('[data-profile-reset]'));
  expect(field('accent').value).toBe('white');

  const undo = () => userEvent.click(part('[data-profile-undo-all]'));
  await undo();
  expect(field('accent').value).toBe('gold');
  // The first of these two takes back the gold accent, the second the favourite.
  await undo();
  await undo();
  expect([box.checked, field('featured_artist_id').value]).toEqual([true, 'b1']);
  for (const name of ['b.png', 'a.png']) {
    await undo();
    expect(field('photoFile').files?.[0]?.name).toBe(name);
  }
  await undo();
  expect(field('photoFile').files).toHaveLength(0);
  expect(part('[data-profile-undo-all]').disabled).toBe(true);

  await tab('identity');
  // Twenty-five steps against a limit of twenty: the oldest are dropped, and twenty undos lead
  // from `p25` back to `p5`.
  for (let step = 1; step <= 25; step++) await userEvent.fill(field('pronouns'), `p${step}`);
  for (let step = 0; step < 20; step++) part('[data-profile-undo-all]').click();
  expect(part('[data-profile-undo-all]').disabled).toBe(true);
  expect(field('pronouns').value).toBe('p5');
});

test('edits that were left behind are there again, until the page has changed', async () => {
  await userEvent.fill(field('pronouns'), 'they');
  await userEvent.upload(field('photoFile'), await picture());
  // The artist has to be a favourite first, because the pin offers only favourites once the editor
  // is running.
  part('[name="favorite_artist_ids"][value="b2"]').click();
  await Promise.resolve();
  field('featured_artist_id').value = 'b2';
  // A value set by a script fires no event, so the change is announced by hand. It has to bubble
  // to reach a listener further up.
  field('featured_artist_id').dispatchEvent(new Event('change', { bubbles: true }));
  await Promise.resolve();
  leave();
  await open();
  expect([field('pronouns').value, field('featured_artist_id').value]).toEqual(['they', 'b2']);
  expect(field('photoFile').files).toHaveLength(1);
  expect(words('[data-draft-status]')).toBe('Unsaved changes');
  leave();
  // The kept edits belong to revision 4. With the session at 5 they no longer fit the page and are
  // dropped.
  state.session.profile = { ...stored, editRevision: 5 };
  await open();
  expect(field('pronouns').value).toBe('');
});

test('a saved page keeps what the editor does not show, and leads to it', async () => {
  await userEvent.upload(field('photoFile'), await picture());
  // One line with a label and one without; the second must come back with its address as the
  // label.
  field('links').value = 'Zine | https://zine.example\nhttps://bare.example';
  expect(await save()).toBe(true);
  // The sent types join `fan` with the legacy `artist`, though no box was ticked. The photo is
  // `m9`, the id the upload answered with.
  expect(sentChange()).toMatchObject({
    photo: 'm9',
    types: ['fan', 'artist'],
    genres: ['Punk'],
    privacy: 'private',
    links: [
      { label: 'Zine', url: 'https://zine.example' },
      { label: 'https://bare.example', url: 'https://bare.example' },
    ],
  });
  expect(go).toHaveBeenCalledWith('#/me');
  expect(toast).toHaveBeenCalledWith('Profile saved.');
});

test('an untouched form sends a full page back as it is', async () => {
  const full: Partial<Profile> = {
    photo: 'm0',
    banner: 'm1',
    backgroundPhoto: 'm2',
    backgroundCredit: 'Ada',
    bannerX: 20,
    backgroundY: 80,
    pronouns: 'she',
    firstShowMemory: 'A barn',
    profileSceneId: 'mv',
    contactPreference: 'bookings',
    business: 'Zines',
    categories: ['Print', 'Tape'],
    frame: 'chain',
    profileMotion: 'reduced',
    types: ['fan', 'vendor', 'photographer', 'artist'],
    shop_links: ['https://shop.example/'],
    booking_links: ['https://book.example/'],
    portfolio_links: ['https://photos.example/'],
    links: [{ label: 'Zine', url: 'https://zine.example/' }],
    connections: { youtube: 'https://youtube.com/@ines' },
    favorite_genres: ['Punk', 'zydeco'],
    featured_artist_note: 'Loud',
  };
  // These three are taken out because the comparison is only about the content. The rest still
  // includes `editRevision`, which has to be sent unchanged.
  const { id, legacyTypes, cosmeticAccess, ...content } = { ...stored, ...full };
  leave();
  state.session.profile = { ...stored, ...full };
  await open();
  await save();
  expect(sentChange()).toMatchObject(content);
});

test('a new link or note that the page would not show is pointed out, a stored one is not', async () => {
  leave();
  state.session.profile = { ...stored, types: ['fan', 'vendor'], shop_links: ['old.example'], featured_artist_id: '' };
  await open();
  // `:invalid` also matches a fieldset around a faulty field. Those have no name, and the empty
  // list makes `flatMap` leave them out. The names come in the order of the page.
  const invalid = () => [...form().querySelectorAll<HTMLInputElement>(':invalid')].flatMap(({ name }) => name || []);
  const type = async (name: string, value: string) => {
    field(name).value = value;
    field(name).dispatchEvent(new Event('input', { bubbles: true }));
    await Promise.resolve();
  };
  expect(invalid()).toEqual([]);
  await type('shop_links', 'https://shop.example\nNew | https://new.example');
  await type('links', 'Zine | zine.example');
  await type('featured_artist_note', 'Loud');
  expect(invalid()).toEqual(['featured_artist_id', 'links', 'shop_links']);
  // Words after an address are refused in shop links, and two addresses on one line are refused in
  // the website links.
  await type('shop_links', 'https://shop.example my shop');
  await type('links', 'https://zine.example https://shop.example');
  expect(invalid()).toEqual(['featured_artist_id', 'links', 'shop_links']);
  // `old.example` is accepted because it was stored that way, and the capital in `Https` does no
  // harm. In shop links, unlike website links, two addresses may share a line.
  await type('shop_links', 'old.example\nHttps://shop.example\nhttps://a.example https://b.example');
  await type('links', 'Zine | https://zine.example');
  // The note alone was the fault: it needs a pinned artist to be shown with, so choosing one
  // clears the mark.
  await type('featured_artist_id', 'b1');
  expect(invalid()).toEqual([]);
});

test('a taken username is said at its field, and is no conflict', async () => {
  await userEvent.click(part('[data-card-controls="identity"] .kx-card-edit-fold:nth-of-type(2) summary'));
  await userEvent.fill(field('username'), 'marisol');
  // Opens another tab first, so the focus check below also proves that the editor goes back to the
  // field.
  await tab('sections');
  expect(await save()).toBe(false);
  expect(document.activeElement).toBe(field('username'));
  expect(words('.kx-field-error')).toBe('This username is taken.');
  expect(words('[data-draft-status]')).toBe('Failed · unsaved changes kept');
  expect(part('[data-profile-undo-all]').disabled).toBe(false);
});

test('a removed picture is not replaced by a chosen one', async () => {
  await userEvent.upload(field('photoFile'), await picture());
  // Ticked after the upload, so both wishes are in the form when it is saved.
  field('clearPhoto').checked = true;
  await save();
  expect(calls('POST /uploads')).toEqual([]);
  expect(sentChange().photo).toBe('');
});

// The value is set directly, past any limit on typing. At 1201 the form is refused before a
// request is made, so no call may be listed.
test.each([1200, 1201])('a bio of %i characters', async (length) => {
  field('bio').value = 'x'.repeat(length);
  expect(await save()).toBe(length === 1200);
  expect(calls('PUT /profile')).toHaveLength(length === 1200 ? 1 : 0);
});

test('a failed upload is said under its field, and the form keeps everything', async () => {
  await userEvent.upload(field('bannerFile'), await picture());
  answers['POST /uploads'] = refusal(503, 'The darkroom is full.');
  await tab('sections');
  expect(await save()).toBe(false);
  expect(words('.kx-image-error')).toBe('The darkroom is full.');
  expect(document.activeElement).toBe(field('bannerFile'));
  expect(words('[data-draft-status]')).toBe('Failed · unsaved changes kept');
  // The chosen file has to stay, or the member would have to pick it again before another try.
  expect(field('bannerFile').files).toHaveLength(1);
});

test('after a conflict the newest page is shown with one’s own words, and can be saved', async () => {
  await userEvent.fill(field('pronouns'), 'they');
  await userEvent.upload(field('photoFile'), await picture());
  await tab('sections');
  const songUrl = 'https://open.spotify.com/track/4uLU6hMCjMI75M1A2tKUQC';
  // Another save has moved the record to revision 7 while the form still holds 4. The song is
  // changed only there, the pronouns on both sides.
  held = { ...held, songUrl, pronouns: 'she', username: 'ines.karras', editRevision: 7 };
  expect(await save()).toBe(false);
  await expect.element(field('pronouns')).toBeVisible();
  expect(words('#profile-form > .form-error')).toContain('Your page was changed elsewhere.');
  expect(field('songUrl').value).toBe(held.songUrl);
  expect(await save()).toBe(true);
  // Own edits win over the newer page, so `they` replaces `she`, while the untouched song comes
  // from the server. The second save carries revision 7 and is therefore accepted.
  expect(sentChange()).toMatchObject({ pronouns: 'they', photo: 'm9', editRevision: 7, songUrl: held.songUrl });
});

test('a page that was saved is not called unsaved because its review could not be asked for', async () => {
  const review = part<HTMLButtonElement>('[data-review-submit]');
  expect(review.hidden).toBe(true);
  part('[name="types"][value="photographer"]').click();
  expect(review.hidden).toBe(false);
  await userEvent.upload(field('photoFile'), await picture());
  answers['POST /profile/submit'] = refusal(503, 'The desk is closed.');
  // Two calls in a row: the page is saved, then the approval is refused. The status must be empty
  // because nothing is unsaved, and the member stays on the page to read the error.
  await editor.submitForReview(review);
  expect(words('#profile-form > .form-error')).toBe(
    'Your profile saved, but the approval request did not: The desk is closed.',
  );
  expect(words('[data-draft-status]')).toBe('');
  expect(go).not.toHaveBeenCalled();
});

test('the page waits for the borough, and is not saved without it', async () => {
  const borough = '/borough-preference?context=profile';
  const preference = {
    borough: '',
    choices: ['Millrace'],
    required: false,
    showOnProfile: false,
    revision: 1,
    map: [],
  };
  answers[borough] = preference;
  answers[`PUT ${borough}`] = refusal(400, 'Choose a borough on the map.');
  // The borough has its own screen and is mounted separately into the same page.
  shell.screen('geography').current()?.mount(main);
  part('[data-profile-borough]').scrollIntoView();
  const list = () => part<HTMLSelectElement>('[data-profile-borough] select');
  await expect.poll(list).toBeTruthy();
  await userEvent.selectOptions(list(), 'Millrace');
  await save();
  expect(words('[data-profile-borough] .form-error')).toBe('Choose a borough on the map.');
  // The borough is sent first. Its refusal stops the save, so the profile must not have been sent
  // at all.
  expect(calls('PUT /profile')).toEqual([]);

  answers[`PUT ${borough}`] = { ...preference, borough: 'Millrace', revision: 2 };
  await save();
  expect(calls('PUT /profile')).toHaveLength(1);
});

test('a field that must be mended is shown, whatever tab is open', async () => {
  await tab('style');
  field('display_name').value = '';
  // Fires an `invalid` event at each faulty field without sending anything. That alone has to be
  // enough to switch from the style tab to the field's own tab.
  form().checkValidity();
  expect(form().dataset.profileEditorTab).toBe('identity');
  await expect.element(field('display_name')).toBeVisible();
});

test('artwork asks for its artist’s name; another kind of file is refused', async () => {
  await tab('style');
  await userEvent.upload(field('backgroundFile'), await picture('x.gif', 'image/gif'));
  expect(words('.kx-image-error')).toBe('Choose a JPEG, PNG or WebP image under 12 MB.');
  // A refused file must not make the credit required; only an accepted one does.
  expect(field('backgroundCredit').required).toBe(false);
  await userEvent.upload(field('backgroundFile'), await picture());
  expect(words('.kx-image-error')).toBe('');
  expect(field('backgroundCredit').required).toBe(true);
});

test('sections move, and their order is what is saved', async () => {
  await tab('sections');
  await userEvent.click(part('[data-profile-section="rotation"] [data-section-move="up"]'));
  // At the top there is no further way up, so the focus moves to the button that still has
  // something to do.
  expect(document.activeElement).toBe(part('[data-profile-section="rotation"] [data-section-move="down"]'));
  await userEvent.click(part('[data-profile-section="plans"] input'));
  await save();
  const { order, hidden } = sentChange().sections as SectionLayout;
  // Starting with `about` before `rotation`, one move swaps them. Clearing the box puts `plans` in
  // `hidden`.
  expect([order.slice(0, 2), hidden]).toEqual([['rotation', 'about'], ['plans']]);
});

test('Cancel drops every edit', async () => {
  await userEvent.fill(field('pronouns'), 'they');
  await userEvent.click(part('[data-profile-cancel]'));
  expect(go).toHaveBeenCalledWith('#/me');
  // The revision is unchanged, so edits that were merely left behind would return here. The empty
  // field shows that Cancel discarded them.
  leave();
  await open();
  expect(field('pronouns').value).toBe('');
});
