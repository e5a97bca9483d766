/**
 * Scene & Identity: the city that a member looks at, the identity they publish under, and the show they work on. Each
 * is saved as soon as it is changed.
 */
import { messageOf, path, statusOf } from '../../kit/answers.ts';
import type { Item } from '../../kit/forms/choices.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { labelWithNote, selectField } from '../../kit/forms/form-controls.ts';
import { searchableSelect } from '../../kit/forms/searchable-pickers.ts';
import { fill, html, type Markup, nothing } from '../../kit/markup.ts';
import { fieldset } from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { ContextKey, IdentityContext, Preference } from '../../records/identity-records.ts';
import './identity-context.css';

/**
 * The number of items, an empty choice included, from which a list can be searched.
 */
const searchedFrom = 9;

/**
 * The key on the block is how the rest finds its way: a save reads from it which preference was
 * changed, and messages look up the status line inside it.
 */
const field = (key: ContextKey, control: Markup): Markup =>
  html`<div data-context-field="${key}">${control}<p class="muted" data-context-status role="status"></p></div>`;

/**
 * With 8 items the result is a plain select, with 9 a searchable one. Both carry the key as their
 * name and sit in the same kind of block, so saving does not need to tell them apart.
 */
const choice = (key: ContextKey, label: string, items: readonly Item[], value: string): Markup =>
  field(
    key,
    items.length < searchedFrom
      ? selectField(key, label, items, value)
      : searchableSelect(key, label, items, { value, empty: null, retainSelection: true, toggle: true }),
  );

/**
 * Also used after a save to redraw just these links. An empty value means that no show is chosen,
 * and then there are none.
 */
const showLinks = ({ value: show }: Preference<string>): Markup =>
  show
    ? html`<a class="pill" href="${path`#/work/show/${show}/sheet`}">Show Sheet</a><a class="pill" href="${path`#/production/${show}`}">Phases</a><a class="pill" href="#/work/assignments">Work</a>`
    : nothing;

/**
 * Draws purely from the record it is given, so the same record gives the same page. The scenes
 * serve three times: for browsing, for the home scene with an empty choice in front, and as boxes
 * for travelling.
 */
const contextPage = ({ scenes, identities, shows, preferences }: IdentityContext): Markup => {
  const { scene, homeScene, travelScenes, actingAs, show } = preferences;
  const places = scenes.map(({ id, name }): Item => [id, name]);
  // This preference may not exist yet, and that counts as no box ticked.
  const travels = travelScenes?.value ?? [];
  const travelScene = ({ id, name }: (typeof scenes)[number]) =>
    html`<label class="checkbox-line"><input type="checkbox" name="travelScenes" value="${id}" ${travels.includes(id) && html`checked`}>${name}</label>`;
  return html`<div class="context-page">
    <header><a class="pill" href="#/access">Access & invitations</a>
      <h1 class="page-heading">Scene & Identity</h1>
      <p class="muted">Choose your scene, publishing identity and active show.</p></header>
    <section class="panel"><h2>Scene</h2>
      ${choice('scene', 'Browsing scene', places, scene.value)}
      <p class="muted small">Covers Morvane, North Morvane, Lowfield and the unincorporated valley. Venue locations keep their actual municipality and neighborhood.</p>
      ${choice('homeScene', 'Home scene / optional', [['', 'Not selected'], ...places], homeScene.value)}
      <p class="muted small">A preference u choose. Never taken from your profile location.</p>
      ${field('travelScenes', fieldset(labelWithNote('Travel scenes / optional'), html`<div class="context-travels">${scenes.map(travelScene)}</div>`))}
      <p class="muted small">Only launched choices appear. Travel and following a touring artist never change your home scene or broaden a local-only feed.</p></section>
    <section class="panel"><h2>Publishing identity</h2>
      ${choice(
        'actingAs',
        'Acting as',
        identities.map(({ value, name }) => [value, name]),
        actingAs.value,
      )}
      <p class="muted small">New posts start with this identity selected. Shared-page posts are public. Your personal account and permissions stay yours.</p>
      <div class="actions"><button type="button" class="pill" data-action="new-post">Write a post</button></div></section>
    <section class="panel"><h2>Show work</h2>
      ${choice(
        'show',
        'Show',
        [
          ['', 'Choose a show'],
          ...shows.map(({ id, date, title }): Item => [id, [dayLabel(date), title].filter(Boolean).join(' / ')]),
        ],
        show.value,
      )}
      <p class="muted small">Show Sheet: edit the facts. Phases: follow the steps. Work: batch similar tasks. All use the same show records.</p>
      <div class="actions" data-context-show-links>${showLinks(show)}</div>
      ${!shows.length && html`<p class="muted small">No show-management assignments yet. Assigned tasks remain available in Work.</p>`}</section>
  </div>`;
};

/**
 * Both sent and listened for here, so the page and other parts that show the identity can keep up
 * with each other.
 */
const changed = 'kx-identity-changed';

export const createIdentityContextUI = ({ api, render }: Pick<ScreenHelpers, 'api' | 'render'>) => {
  // The last record that the server gave. Revisions are taken from it, so it has to be replaced
  // after each read and each save.
  let held: IdentityContext | undefined;
  /** Changes are sent one after the other, so that each has the newest revision. */
  let last: Promise<unknown> = Promise.resolve();
  // True only while this screen sends its own event. Listeners run before dispatchEvent returns,
  // so the flag is up for exactly that long.
  let isOwnChange = false;

  // The listener sits on the document and stays when the member goes to another page, so it first
  // looks whether a field of this page is there to be redrawn.
  document.addEventListener(changed, () => {
    // The identity was changed in the account menu.
    if (!isOwnChange && document.querySelector('[data-context-field]')) void render({ again: 'read' });
  });

  // Looks the line up at each call, because a redraw replaces it. If the member has left the page,
  // the message is dropped.
  const say = (key: ContextKey, text: string): void => {
    const line = document.querySelector(`[data-context-field="${key}"] [data-context-status]`);
    if (line) line.textContent = text;
  };

  // When the request fails, nothing below it runs: the held record stays, and neither "Saved." nor
  // the event goes out.
  const send = async (key: ContextKey, value: string | string[]): Promise<void> => {
    // Read when the request is sent and not when the choice was made, so a save that waited its
    // turn uses the revision of the one before. A preference that was never stored counts as
    // revision 0.
    const revision = held?.preferences[key]?.revision ?? 0;
    held = await api<IdentityContext>('/identity-context', 'PUT', { key, value, revision });
    say(key, 'Saved.');
    isOwnChange = true;
    // The new record goes along as the detail, and it is already held at this point.
    document.dispatchEvent(new CustomEvent(changed, { detail: held }));
    isOwnChange = false;
    // Filled in place, as the screen's own event does not redraw the page.
    const links = document.querySelector('[data-context-show-links]');
    if (links) fill(links, showLinks(held.preferences.show));
  };

  return {
    async page(): Promise<Markup> {
      held = await api<IdentityContext>('/identity-context');
      return contextPage(held);
    },

    /** Saves a choice as soon as it is made. */
    async save(control: HTMLSelectElement | HTMLInputElement): Promise<void> {
      const block = control.closest('[data-context-field]') as HTMLElement;
      const key = block.dataset.contextField as ContextKey;
      const isBox = control.type === 'checkbox';
      // The boxes of one block form a single preference, so its value is the list of all that are
      // ticked, such as c1 and c3, or an empty list. It is read right now, before waiting, so each
      // save keeps the state of the moment it was made.
      const ticked = [...block.querySelectorAll<HTMLInputElement>(':checked')].map(({ value }) => value);
      const value = isBox ? ticked : control.value;
      say(key, 'Saving…');
      // People can tick the next box while the last one is still being saved.
      const mine = last.then(() => whileDisabled(isBox ? [] : [control], () => send(key, value)));
      // The failure is swallowed only for the chain. Without this, one refused save would keep all
      // later ones from being sent. The promise that is awaited below still fails, so the member
      // hears about it.
      last = mine.catch(() => {});
      try {
        await mine;
      } catch (failure) {
        // It was changed in another window, so the page shows the current choice again.
        if (statusOf(failure) === 409) await render({ again: 'read' });
        // Comes after the redraw, which would otherwise wipe the message. For failures other than
        // a conflict the page is not redrawn, and the member's choice stays as it was made.
        say(key, messageOf(failure));
      }
    },
  };
};

/**
 * Follows the returned object, so the methods need not be listed twice.
 */
export type IdentityContextUI = ReturnType<typeof createIdentityContextUI>;
