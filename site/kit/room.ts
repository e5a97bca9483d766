/**
 * What a room brings to the member page, and what the member page gives to it. A room consists of small rows: the
 * addresses it draws, the clicks, fields and forms it handles, and the moments at which it acts. These rows load when
 * the table of rooms says that they are needed; the code behind a row loads when the row is first used.
 */
import type { Catalog, FollowCounts, MemberCatalog } from '../records/catalog-records.ts';
import type { CommunityPhoto } from '../records/photo-records.ts';
import type { Profile, ProfileOptions } from '../records/profile-records.ts';
import type { Session } from '../records/session-records.ts';
import type { Api } from './answers.ts';
import type { DeferredScreen } from './deferred.ts';
import type { Sending } from './forms/form-sender.ts';
import type { Markup } from './markup.ts';
import type { PageStyle } from './page-tone.ts';
import type { PlacesOf } from './places.ts';

/* ---- What rooms share ---- */

/** All screens by name. A room adds its own with `declare module '../kit/room.ts' { interface Screens { … } }`. */
// biome-ignore lint/suspicious/noEmptyInterface: every room adds to it
export interface Screens {}

/** One object for the life of the page, shared by reference. Each room declares the fields that it keeps on it. */
export interface State {
  /** The signed-in session. It is replaced as a whole, never changed. */
  session: Session;
  /** The scene's catalogue. Absent until the first session has loaded. */
  catalogue?: Catalog;
  saved: Set<string>;
  /** Keys of what the member follows: `profile:<id>`, `artist:<id>` and so on. */
  following: Set<string>;
  followers: Set<string>;
  requested: Set<string>;
  connectionCounts?: FollowCounts;
  photoCredits: MemberCatalog['photoCredits'];
  /** The profile that was opened last; the photo viewer reads its portfolio. */
  viewedProfile?: Profile;
  /** The photos that this member has seen on pages, by id. */
  photoCache?: Map<string, CommunityPhoto>;
  profileOptions?: ProfileOptions;
  renderRevision: number;
}

/* ---- Addresses ---- */

/** The parts of a page address. Segments are decoded. */
export interface RouteParts {
  page: string;
  segments: readonly string[];
}

export interface RenderOptions {
  /**
   * The current page is drawn again, and stays if that fails. With `read`, a toast then reports the failure. With
   * `saved`, the caller reports what happened, which is usually that a write has succeeded.
   */
  again?: 'read' | 'saved';
}

/**
 * One drawing of one page. `params` holds the parts of its address, under the names that the route's path gives them.
 */
export interface Visit<Places = unknown> extends RouteParts {
  readonly params: Places;
  /** The whole fragment, `#/…`. */
  readonly hash: string;
  /** The title of the page. */
  readonly title: string;
  readonly query: URLSearchParams;
  /** The signed-in member's id, empty when signed out. */
  readonly actor: string;
  readonly options: RenderOptions;
  /** Waits for some work. If a newer drawing has begun meanwhile, this one ends silently. */
  fresh<T>(work: T | Promise<T>): Promise<T>;
  /** Draws another address instead, without a new entry in the browser's history. */
  redirect(hash: string): never;
}

export interface Route<Path extends string = string> {
  /**
   * The first segments of the address: `work/technical/show/:show`. `:show` is any segment, `:view?` one that may be
   * missing, and `$` is the end of the address. The longest match wins.
   */
  path: Path;
  /**
   * Who may see the page: admitted members (the default), everyone, only people who are not admitted, or anyone signed
   * in.
   */
  for?: 'members' | 'everyone' | 'guests' | 'signed-in';
  when?(visit: Visit): boolean;
  /** Which catalogue the page needs: none, the one that is loaded already (the default), or a new one each time. */
  catalogue?: 'none' | 'held' | 'new';
  /** The screen that draws the page. It loads while the page still waits for other things. */
  screen?: keyof Screens;
  /** The name of the page, when that is not the first segment of its address. */
  page?: string;
  /** The page replaces the one before it under the same title, without moving the focus or the scroll position. */
  quiet?: boolean;
  draw(visit: Visit<PlacesOf<Path>>): Promise<Markup> | Markup;
  /** What the page shows after a failure, in place of the usual notice. */
  failed?(failure: unknown, visit: Visit<PlacesOf<Path>>): Markup | Promise<Markup>;
}

/* ---- What people do on a page ---- */

/**
 * Where a row stands among rows of its kind. Most rows leave it out, which means 50. The member page's own listeners
 * begin at 100; actions and forms are handled at 190.
 */
export type Place = 'first' | 'last' | number;

type Events = HTMLElementEventMap;

/**
 * A listener on the whole document, for any kind of event, bubbling or not. It finds out by its `hook` whether an event
 * is its own; the code that `run` needs may load first.
 */
export type Listener = {
  [On in keyof Events]: {
    on: On;
    place?: Place;
    /** A selector: the listener gets the nearest such element around the event's target. */
    hook: string;
    /** Whether the event belongs to this row, when the hook alone does not tell. */
    takes?(element: HTMLElement, event: Events[On]): boolean;
    /** Prevents the browser's default, and keeps the event from every row below. */
    stops?: boolean;
    run(element: HTMLElement, event: Events[On]): unknown;
  };
}[keyof Events];

/** What a `data-action` does. If it fails, a toast shows the error. */
export type Action = (element: HTMLElement, event: MouseEvent) => unknown;

/** `form` is a selector for the form. */
export type FormRow = Sending<unknown> & { form: string };

/* ---- Moments ---- */

/** A page that has just been put on the screen. */
export interface Drawn {
  readonly root: HTMLElement;
  readonly visit: Visit;
}

/** The reader arrives on a new page through its address. */
export interface Arrival {
  readonly root: HTMLElement;
  readonly from: string;
  readonly to: string;
  /** Whether they have come back to a page they had left. */
  readonly returning: boolean;
  /** How far the window was scrolled when the address changed. */
  readonly top: number;
  /** Scrolls to where they were on this page before, or to the top. */
  scroll(): void;
}

export interface Moments {
  /** Runs once, when the room opens: for whatever cannot be written as a row. */
  start: undefined;
  /**
   * Runs once, after the first session has loaded. Only the rooms of the first page get it, and that page waits for
   * them.
   */
  opened: { readonly query: URLSearchParams };
  /** The session was replaced. A room that opens later gets the current session. */
  session: { readonly session: Session; readonly newActor: boolean };
  /**
   * A screen is drawing its page. A step may return that page with something added; its requests run at the same time
   * as those of the screen.
   */
  composing: { readonly visit: Visit; readonly page: Promise<Markup> };
  /** The page takes long to load. A step that returns `true` shows this in its own way, in place of the skeleton. */
  waiting: { readonly root: HTMLElement; readonly visit: Visit };
  /** The page is about to be replaced. */
  leaving: { readonly root: HTMLElement };
  /**
   * A page or its notice (but no gate) was put on the screen, and nothing in it works yet: a step may put a frame
   * around it.
   */
  framing: Drawn;
  /** A page was put on the screen. Steps add their behaviour to what is in `root`. */
  drawn: Drawn;
  /** The server does not know the record of the page. A step may return the address that has replaced it. */
  missing: Visit;
  /** The dialog was filled. */
  dialog: HTMLDialogElement;
  dialogClosed: HTMLDialogElement;
  /** The address is about to change. A step that returns `false` keeps the reader on the page. */
  departing: { readonly from: string; readonly to: string };
  /**
   * A new page is on the screen. A step that returns `true` has already scrolled or moved the focus to the right place.
   */
  placing: Arrival;
  /** A staff page is being drawn. A step returns it with the frame around it. */
  staffPage: { readonly section: string; readonly body: Markup };
  /** Somebody has to sign in, sign up or reset their password. */
  signIn: 'signin' | 'signup' | 'forgot';
  /** Asked before signing out: a step returns how many writes on this device were never sent. */
  unsent: undefined;
  /** The member with this id has signed out: steps delete what the device keeps for them. */
  signedOut: string;
  /** New live counts, from a poll or from the answer to a write. */
  status: Record<string, unknown>;
  /** A write was answered. */
  answered: { readonly route: string; readonly answer: Record<string, unknown> };
}

export type Step = {
  [At in keyof Moments]: { at: At; place?: Place; name: string; run(about: Moments[At]): unknown };
}[keyof Moments];

/**
 * Checked before every page, except those that a route opens to `everyone`, `guests` or the `signed-in`. The markup it
 * returns takes the place of the page; `nothing` lets the reader pass. Admission to the community itself is checked
 * here too.
 */
export interface Gate {
  place?: Place;
  /** The name of the page while the gate is shown, when it is not the page's own: "entry", "measurements". */
  page?: string;
  ask(visit: Visit): Promise<Markup | undefined> | Markup | undefined;
  failed(failure: unknown, visit: Visit): Markup;
}

/** A style sheet that loads with the first page that needs it. */
export interface Sheet {
  /**
   * The first segments of addresses, as in the table of rooms. Without them, the sheet loads whenever its room is open.
   */
  paths?: string;
  href: string;
}

/* ---- The room ---- */

export interface Room {
  name: string;
  screens?: Partial<{ [Name in keyof Screens]: () => Promise<Screens[Name]> }>;
  routes?: readonly Route[];
  gates?: readonly Gate[];
  actions?: Readonly<Record<string, Action>>;
  forms?: readonly FormRow[];
  listeners?: readonly Listener[];
  steps?: readonly Step[];
  sheets?: readonly Sheet[];
  /** Forms with unsaved typing that people are asked about before they leave the page. */
  guarded?: readonly string[];
  /** The titles and colours of Crew HQ pages. */
  pageStyle?: PageStyle;
  /** More rows for the table of rooms, which are valid from the moment this room opens. */
  rooms?: readonly LateRoom[];
}

/** What the member page gives to every room and its screens. */
export interface ScreenHelpers {
  readonly state: State;
  readonly api: Api;
  /** Draws the page of the current address. */
  render(options?: RenderOptions): Promise<boolean | undefined>;
  /** Loads the session again, and the catalogue with it. */
  refresh(options?: { session?: Session; initialRoute?: string }): Promise<void>;
  /** Loads the catalogue, when the first page did not need it. */
  loadCatalog(): Promise<void>;
  /**
   * Loads the shows list. As long as there is no catalogue, the member's saved shows and follows are taken from the
   * answer.
   */
  discoveryRequest<Answer>(route: string): Promise<Answer>;
  /**
   * Signs out on the server, and loads the site again without the member. Only returns if they chose to stay signed in.
   */
  signOut(): Promise<void>;
  /** Shows one line for six seconds. */
  toast(message: string, options?: { success?: boolean; approval?: boolean }): void;
  /** Fills and opens the one dialog of the page. */
  modal(markup: Markup, preview?: boolean): void;
  readonly dialog: HTMLDialogElement;
  /** Asks a visitor to sign in or sign up. */
  auth(mode: 'signin' | 'signup' | 'forgot'): void;
  /** A screen of any room, loaded on first use. */
  screen<Name extends keyof Screens>(name: Name): DeferredScreen<Screens[Name]>;
  /** Goes to an address. When the page is already there, it is drawn again. */
  go(hash: string): void;
  /**
   * Changes the address without drawing the page again, as when a filter was chosen or a page number corrected. With
   * `push`, the Back button undoes it.
   */
  readdress(hash: string, push?: boolean): void;
  admitted(): boolean;
  /** The signed-in member's id, empty when signed out. */
  userId(): string;
  /** Shows live counts that a screen has received. */
  updateLiveStatus(result: Record<string, unknown>): void;
  /** Puts the frame of the Admin Desk around a page. */
  staffFrame(section: string, body: Markup): Promise<Markup>;
}

export type OpenRoom = (shell: ScreenHelpers) => Room;

/**
 * A row of the table of rooms: it says when a room opens. An open room stays open. Addresses are listed by their first
 * segments, separated by spaces: `me work/staff/vendors`. `:` is any one segment, and `*` every page.
 */
export interface LateRoom {
  /** The pages that the room draws, guards or adds to while they load. These pages wait for the room. */
  paths?: string;
  /**
   * Pages of other rooms that it adds something to. It opens after the page is drawn, and then gets the `drawn` moment.
   */
  addsTo?: string;
  /** A selector. The room opens for any page or dialog that contains such an element, and for events inside one. */
  hooks?: string;
  /** Its `data-action` names that may be on any page, separated by spaces. The room opens when one is pressed. */
  actions?: string;
  /** Its screens that other rooms use. */
  screens?: readonly (keyof Screens)[];
  /**
   * Moments for which the room must open. `signedOut` is for rooms that keep something on the device, and includes
   * `unsent`.
   */
  moments?: readonly ('signedOut' | 'staffPage' | 'missing')[];
  load(): Promise<{ openRoom: OpenRoom }>;
}
