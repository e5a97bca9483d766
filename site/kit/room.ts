/**
 * What a room brings to the member page, and what the member page hands it. A room is a handful of
 * small rows: which addresses it draws, which clicks, fields and forms are its own, and at which moments it acts.
 * The rows load when the table of rooms says they are needed, the code behind a row when the row is first used.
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

/** All screens by name. A room adds its own: `declare module '../kit/room.ts' { interface Screens { … } }`. */
// biome-ignore lint/suspicious/noEmptyInterface: every room adds to it
export interface Screens {}

/** One record for the life of the page, shared by reference. Rooms declare the fields they keep on it. */
export interface State {
  /** The signed-in session; replaced whole. */
  session: Session;
  /** The scene's catalogue; absent until the first session has come. */
  catalogue?: Catalog;
  saved: Set<string>;
  /** Keys of what the member follows: `profile:<id>`, `artist:<id>` and so on. */
  following: Set<string>;
  followers: Set<string>;
  requested: Set<string>;
  connectionCounts?: FollowCounts;
  photoCredits: MemberCatalog['photoCredits'];
  /** The member's page that was opened last; the photo viewer reads its portfolio. */
  viewedProfile?: Profile;
  /** The photos that pages have drawn for this member, by id. */
  photoCache?: Map<string, CommunityPhoto>;
  profileOptions?: ProfileOptions;
  renderRevision: number;
}

/* ---- Addresses ---- */

/** A page address taken apart. Segments are plain text, decoded once. */
export interface RouteParts {
  page: string;
  segments: readonly string[];
}

export interface RenderOptions {
  /**
   * The current page is drawn again, and is kept if that fails. After `read` a toast reports the failure. After `saved`
   * the caller does, as the write itself was accepted.
   */
  again?: 'read' | 'saved';
}

/** One drawing of one page. `params` holds the parts of its address by the names that the route's path gives them. */
export interface Visit<Places = unknown> extends RouteParts {
  readonly params: Places;
  /** The whole fragment, `#/…`. */
  readonly hash: string;
  /** What the page is called. */
  readonly title: string;
  readonly query: URLSearchParams;
  /** The signed-in member's id, empty when signed out. */
  readonly actor: string;
  readonly options: RenderOptions;
  /** Waits for something; ends this drawing without a word when a newer one has begun meanwhile. */
  fresh<T>(work: T | Promise<T>): Promise<T>;
  /** Leaves for another address in the same history entry and draws that instead. */
  redirect(hash: string): never;
}

export interface Route<Path extends string = string> {
  /**
   * Leading segments: `work/technical/show/:show`. `:show` names a segment that must be there, `:view?` one that may be,
   * `$` ends the address. The longest match wins.
   */
  path: Path;
  /** Who is served: members let in (the default), everyone, only those not let in, or anyone signed in. */
  for?: 'members' | 'everyone' | 'guests' | 'signed-in';
  when?(visit: Visit): boolean;
  /** Which catalogue the page waits for: none, the one already held (the default), or a new one each time. */
  catalogue?: 'none' | 'held' | 'new';
  /** The screen that draws it, fetched while the page still waits for other things. */
  screen?: keyof Screens;
  /** The name the page goes by when it is not its first segment. */
  page?: string;
  /** Stands under the old title, without moving the reader. */
  quiet?: boolean;
  draw(visit: Visit<PlacesOf<Path>>): Promise<Markup> | Markup;
  /** The page's own words for a failure; without it the usual notice is drawn. */
  failed?(failure: unknown, visit: Visit<PlacesOf<Path>>): Markup | Promise<Markup>;
}

/* ---- What people do on a page ---- */

/**
 * Where a row stands among its kind; most rows leave it out, and stand at 50 in the order of the table of rooms.
 * The member page's own listeners begin at 100, and verbs and forms are served at 190.
 */
export type Place = 'first' | 'last' | number;

type Events = HTMLElementEventMap;

/**
 * One behaviour of the whole document. The row hears any kind of event, bubbling or not, and knows by its
 * hook whether an event is its own; what `run` needs may load first.
 */
export type Listener = {
  [On in keyof Events]: {
    on: On;
    place?: Place;
    /** The nearest element around the event's target that this selector names. */
    hook: string;
    /** Whether the event is its own, when the hook alone does not tell. */
    takes?(element: HTMLElement, event: Events[On]): boolean;
    /** Stops the browser's default and every row below. */
    stops?: boolean;
    run(element: HTMLElement, event: Events[On]): unknown;
  };
}[keyof Events];

/** What a `data-action` verb does. Its failure is shown as a toast. */
export type Action = (element: HTMLElement, event: MouseEvent) => unknown;

/** `form` is the form's id or marker, as a selector. */
export type FormRow = Sending<unknown> & { form: string };

/* ---- Moments ---- */

/** A page that has just been put in place. */
export interface Drawn {
  readonly root: HTMLElement;
  readonly visit: Visit;
}

/** The reader comes to a new page by its address. */
export interface Arrival {
  readonly root: HTMLElement;
  readonly from: string;
  readonly to: string;
  /** They come back to a page they left. */
  readonly returning: boolean;
  /** How far the window was scrolled when the address changed. */
  readonly top: number;
  /** Scrolls to where they were on this page, or to its top. */
  scroll(): void;
}

export interface Moments {
  /** Once, when the room opens: for behaviour that cannot be a row. */
  start: undefined;
  /** Once, when the first session has come and before the first page is drawn, in that page's rooms; it waits for them. */
  opened: { readonly query: URLSearchParams };
  /** The session was replaced. A room that opens late is told of the present one. */
  session: { readonly session: Session; readonly newActor: boolean };
  /**
   * A screen draws its page. A step may answer that page with something added to it; what it asks the server for
   * runs beside the screen's own requests.
   */
  composing: { readonly visit: Visit; readonly page: Promise<Markup> };
  /** The page is slow to come. A step that answers `true` shows so in its own way, in place of the skeleton. */
  waiting: { readonly root: HTMLElement; readonly visit: Visit };
  /** The page is about to be replaced by another drawing. */
  leaving: { readonly root: HTMLElement };
  /** A page or its notice, but no gate, was put in place and has no behaviour yet: a step may put a frame around it. */
  framing: Drawn;
  /** A page was put in place; each step binds its behaviour under `root`. */
  drawn: Drawn;
  /** The server does not know the page's record: a step may answer the address that took its place. */
  missing: Visit;
  /** The dialog was filled. */
  dialog: HTMLDialogElement;
  dialogClosed: HTMLDialogElement;
  /** The address is about to change. A step that answers `false` keeps the page. */
  departing: { readonly from: string; readonly to: string };
  /** A new page stands; a step that answers `true` has taken the reader to their place on it. */
  placing: Arrival;
  /** A staff page is drawn: a step answers it inside its frame. */
  staffPage: { readonly section: string; readonly body: Markup };
  /** Someone must sign in, sign up or get their password back. */
  signIn: 'signin' | 'signup' | 'forgot';
  /** Before signing out: a step answers how many things on this device were never sent. */
  unsent: undefined;
  /** The member of this id has signed out: what the device keeps for them goes. */
  signedOut: string;
  /** Live counts came in, from a poll or with the answer to a write. */
  status: Record<string, unknown>;
  /** A write was answered. */
  answered: { readonly route: string; readonly answer: Record<string, unknown> };
}

export type Step = {
  [At in keyof Moments]: { at: At; place?: Place; name: string; run(about: Moments[At]): unknown };
}[keyof Moments];

/**
 * Asked before every page but those that a route serves to `everyone`, `guests` or the `signed-in`:
 * markup takes the page's place, nothing lets it pass. The gate to the community itself stands here too.
 */
export interface Gate {
  place?: Place;
  /** The name the page goes by while the gate stands, when it is not its own: "entry", "measurements". */
  page?: string;
  ask(visit: Visit): Promise<Markup | undefined> | Markup | undefined;
  failed(failure: unknown, visit: Visit): Markup;
}

/** A style sheet that is switched on by the first page that needs it. */
export interface Sheet {
  /** Address beginnings, as in the table of rooms; without them, wherever its room is open. */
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
  /** Forms whose typing is asked about before the page is left. */
  guarded?: readonly string[];
  /** How the pages of Crew HQ are called and coloured. */
  pageStyle?: PageStyle;
  /** A further table of rooms, which counts from the moment this room opens. */
  rooms?: readonly LateRoom[];
}

/** What the member page hands to every room and its screens. */
export interface ScreenHelpers {
  readonly state: State;
  readonly api: Api;
  /** Draws the page of the current address. */
  render(options?: RenderOptions): Promise<boolean | undefined>;
  /** Loads the session again, and the catalogue with it. */
  refresh(options?: { session?: Session; initialRoute?: string }): Promise<void>;
  /** Loads the catalogue when the first page did without it. */
  loadCatalog(): Promise<void>;
  /** Asks for the shows list; while the catalogue is not held, it takes the member's saves and follows from the answer. */
  discoveryRequest<Answer>(route: string): Promise<Answer>;
  /** Signs out on the server and forgets the member here at once; `false` when they chose to stay. */
  signOut(): Promise<void>;
  /** One line for six seconds. */
  toast(message: string, options?: { success?: boolean; approval?: boolean }): void;
  /** Fills and opens the one dialog. */
  modal(markup: Markup, preview?: boolean): void;
  readonly dialog: HTMLDialogElement;
  /** Asks a visitor to sign in or sign up. */
  auth(mode: 'signin' | 'signup' | 'forgot'): void;
  /** A screen of any room, loaded on first use. */
  screen<Name extends keyof Screens>(name: Name): DeferredScreen<Screens[Name]>;
  /** Goes to an address, or draws it again when it is already there. */
  go(hash: string): void;
  /** Gives the page that stands another address: a filter was chosen, a page number corrected. `push` makes it a step that Back undoes. */
  readdress(hash: string, push?: boolean): void;
  admitted(): boolean;
  /** The signed-in member's id, empty when signed out. */
  userId(): string;
  /** Applies live counts that a screen learned of. */
  updateLiveStatus(result: Record<string, unknown>): void;
  /** Wraps a page in the Admin Desk frame. */
  staffFrame(section: string, body: Markup): Promise<Markup>;
}

export type OpenRoom = (shell: ScreenHelpers) => Room;

/**
 * A row of the table of rooms: what opens a room, which then stays open. Addresses are given by their beginnings,
 * with spaces between them: `me work/staff/vendors`; `:` is any one segment and `*` every page.
 */
export interface LateRoom {
  /** Where it draws, gates or composes. The page waits for it. */
  paths?: string;
  /** Other rooms' pages that it adds to. It opens after the page is drawn, and is given that `drawn` moment. */
  addsTo?: string;
  /** The same for any page or dialog that holds something this selector names, and for an event inside such a thing. */
  hooks?: string;
  /** Its `data-action` names that may stand on any page, with spaces between them. It opens on the press. */
  actions?: string;
  /** Its screens that other rooms ask for. */
  screens?: readonly (keyof Screens)[];
  /** Moments that wait for it. `signedOut` is for whatever keeps things on the device, and brings `unsent` too. */
  moments?: readonly ('signedOut' | 'staffPage' | 'missing')[];
  load(): Promise<{ openRoom: OpenRoom }>;
}
