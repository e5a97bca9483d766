/** Collects the rows of all open rooms, each kind in its order. */
import { type DeferredScreen, deferredPage } from '../kit/deferred.ts';
import type { Action, FormRow, Gate, Listener, Moments, Place, Room, Route, Screens, Step } from '../kit/room.ts';

type StepAt<At extends keyof Moments> = Extract<Step, { at: At }>;

interface Rows {
  readonly routes: readonly Route[];
  readonly gates: readonly Gate[];
  readonly forms: readonly FormRow[];
  readonly listeners: readonly Listener[];
  readonly guarded: readonly string[];
  readonly steps: readonly Step[];
}

export interface RoomRegistry {
  /** The rows of all open rooms. */
  readonly rows: Rows;
  readonly actions: ReadonlyMap<string, Action>;
  screen<Name extends keyof Screens>(name: Name): DeferredScreen<Screens[Name]>;
  screens(): IterableIterator<DeferredScreen<unknown>>;
  steps<At extends keyof Moments>(at: At): readonly StepAt<At>[];
  /** Runs the steps of a moment in all open rooms, in order, and returns their results. */
  runSteps<At extends keyof Moments>(at: At, about: Moments[At]): unknown[];
  /** Runs the steps of a moment without waiting for them, in all open rooms or only in `rooms`. Errors are reported. */
  runStepsInBackground<At extends keyof Moments>(at: At, about: Moments[At], rooms?: readonly Room[]): void;
  /**
   * Adds a room that has opened. When rows of two rooms have the same place, the `rank` decides, not which room opened
   * first.
   */
  join(room: Room, rank?: number): void;
  /** Calls `joined` whenever a room was added. */
  watch(joined: () => void): void;
}

interface RegistryOptions {
  /** Opens the room that has a screen. */
  openScreen?(name: keyof Screens): Promise<unknown>;
  failed?(failure: unknown): void;
}

const namedPlaces = { first: 0, last: 1000 };
const numberOf = (place: Place = 50): number => (typeof place === 'number' ? place : namedPlaces[place]);

export const inPlace = <Row extends { place?: Place }>(rows: Row[]): Row[] =>
  rows.sort((a, b) => numberOf(a.place) - numberOf(b.place));

export const rowsOf = (rooms: readonly Room[]): Rows => {
  const all = <Key extends keyof Room>(key: Key) =>
    rooms.flatMap((room) => (room[key] ?? []) as Extract<Room[Key], readonly unknown[]>[number][]);
  return {
    routes: all('routes'),
    gates: inPlace(all('gates')),
    forms: all('forms'),
    listeners: inPlace(all('listeners')),
    guarded: all('guarded'),
    steps: inPlace(all('steps')),
  };
};

const act = (steps: readonly Step[], at: keyof Moments, about: unknown): unknown[] =>
  steps.filter((step) => step.at === at).map((step) => (step.run as (about: unknown) => unknown)(about));

export const createRoomRegistry = (
  first: readonly Room[],
  { openScreen, failed = reportError }: RegistryOptions = {},
): RoomRegistry => {
  const open: { room: Room; rank: number }[] = [];
  let rows = rowsOf([]);
  const watchers: (() => void)[] = [];
  const actions = new Map<string, Action>();
  const loaders = new Map<string, () => Promise<unknown>>();
  const screens = new Map<string, DeferredScreen<unknown>>();
  const once = <Row>(known: Map<string, Row>, name: string, row: Row) => {
    if (known.has(name)) throw new Error(`Two rooms bring “${name}”.`);
    known.set(name, row);
  };

  const loadScreen = async (name: keyof Screens): Promise<unknown> => {
    if (!loaders.has(name)) await openScreen?.(name);
    const load = loaders.get(name);
    if (!load) throw new Error(`No open room brings “${name}”, and the table of rooms does not name it.`);
    return load();
  };

  const registry: RoomRegistry = {
    get rows() {
      return rows;
    },
    actions,
    screen(name) {
      const screen = screens.get(name) ?? deferredPage(() => loadScreen(name));
      screens.set(name, screen);
      return screen as DeferredScreen<Screens[typeof name]>;
    },
    screens: () => screens.values(),
    steps: (at) => rows.steps.filter((step) => step.at === at) as never,
    runSteps: (at, about) => act(rows.steps, at, about),
    runStepsInBackground(at, about, rooms) {
      for (const answer of act((rooms ? rowsOf(rooms) : rows).steps, at, about)) Promise.resolve(answer).catch(failed);
    },
    join(room, rank = -1) {
      for (const [verb, action] of Object.entries(room.actions ?? {})) once(actions, verb, action);
      for (const [name, load] of Object.entries(room.screens ?? {})) {
        once(loaders, name, load);
        // Screens are mounted in the order of their rows.
        registry.screen(name as keyof Screens);
      }
      open.push({ room, rank });
      rows = rowsOf(open.sort((a, b) => a.rank - b.rank).map((one) => one.room));
      for (const joined of watchers) joined();
    },
    watch: (joined) => void watchers.push(joined),
  };
  for (const room of first) registry.join(room);
  return registry;
};
