/** Lays the rooms' rows together, each list in its stated order. */
import { type DeferredScreen, deferredPage } from '../kit/deferred.ts';
import type { Action, FormRow, Gate, Listener, Moments, Room, Route, Screens, Sheet, Step } from '../kit/room.ts';

type StepAt<At extends keyof Moments> = Extract<Step, { at: At }>;

interface Rows {
  readonly routes: readonly Route[];
  readonly gates: readonly Gate[];
  readonly forms: readonly FormRow[];
  readonly listeners: readonly Listener[];
  readonly sheets: readonly Sheet[];
  readonly guarded: readonly string[];
  readonly steps: readonly Step[];
}

export interface House {
  /** All rows of the rooms that are open. */
  readonly rows: Rows;
  readonly actions: ReadonlyMap<string, Action>;
  screen<Name extends keyof Screens>(name: Name): DeferredScreen<Screens[Name]>;
  screens(): IterableIterator<DeferredScreen<unknown>>;
  steps<At extends keyof Moments>(at: At): readonly StepAt<At>[];
  /** Lets every room act at a moment, in order; gives what each answered. */
  moment<At extends keyof Moments>(at: At, about: Moments[At]): unknown[];
  /** More rooms open; their rows fall into place among the others. */
  join(rooms: readonly Room[]): void;
}

/**
 * Sorts the given array itself, which is fine for the fresh arrays from `lay`. Rows with the same
 * place keep the order in which their rooms opened.
 */
const inPlace = <Row extends { place: number }>(rows: Row[]): Row[] => rows.sort((a, b) => a.place - b.place);

const lay = (rooms: readonly Room[]): Rows => {
  // Collects one kind of row from all rooms, in room order. A room without such a list adds
  // nothing.
  const all = <Key extends keyof Room>(key: Key) =>
    rooms.flatMap((room) => (room[key] ?? []) as Extract<Room[Key], readonly unknown[]>[number][]);
  return {
    routes: all('routes'),
    gates: inPlace(all('gates')),
    forms: all('forms'),
    listeners: inPlace(all('listeners')),
    sheets: all('sheets'),
    guarded: all('guarded'),
    steps: inPlace(all('steps')),
  };
};

export const layHouse = (first: readonly Room[]): House => {
  const open: Room[] = [];
  // Replaced as a whole at each `join`. Read it through `house.rows` each time, as a kept copy
  // misses the rooms that open later.
  let rows = lay(open);
  const actions = new Map<string, Action>();
  const screens = new Map<string, DeferredScreen<unknown>>();
  // A second room with the same name throws, as it would otherwise silently replace the first
  // one's action or screen.
  const once = <Row>(known: Map<string, Row>, name: string, row: Row) => {
    if (known.has(name)) throw new Error(`Two rooms bring “${name}”.`);
    known.set(name, row);
  };

  const house: House = {
    get rows() {
      return rows;
    },
    actions,
    screen: (name) => {
      const screen = screens.get(name);
      if (!screen) throw new Error(`No room brings “${name}”.`);
      return screen as DeferredScreen<Screens[typeof name]>;
    },
    screens: () => screens.values(),
    steps: (at) => rows.steps.filter((step) => step.at === at) as never,
    // The list of steps is fixed before the first one runs, so a room that joins meanwhile is not
    // asked. Nothing is awaited: an asynchronous step answers with its promise.
    moment: (at, about) => house.steps(at).map((step) => (step.run as (about: unknown) => unknown)(about)),
    join(rooms) {
      for (const room of rooms) {
        // All names are claimed before any row is laid, so rows never appear for rooms whose names
        // clash.
        for (const [verb, action] of Object.entries(room.actions ?? {})) once(actions, verb, action);
        for (const [name, load] of Object.entries(room.screens ?? {}))
          once(screens, name, deferredPage(load as () => Promise<unknown>));
      }
      open.push(...rooms);
      // Laid anew from all open rooms, not appended: a late step of place 5 has to come before an
      // earlier room's step of place 10.
      rows = lay(open);
    },
  };
  house.join(first);
  return house;
};
