/** Lays the rooms' rows together, each list in its stated order. */
import { type DeferredScreen, deferredPage } from '../kit/deferred.ts';
import type { Action, FormRow, Gate, Listener, Moments, Room, Route, Screens, Sheet, Step } from '../kit/room.ts';

type StepAt<At extends keyof Moments> = Extract<Step, { at: At }>;

export interface House {
  readonly routes: readonly Route[];
  readonly gates: readonly Gate[];
  readonly actions: ReadonlyMap<string, Action>;
  readonly forms: readonly FormRow[];
  readonly listeners: readonly Listener[];
  readonly sheets: readonly Sheet[];
  readonly guarded: readonly string[];
  screen<Name extends keyof Screens>(name: Name): DeferredScreen<Screens[Name]>;
  readonly screens: readonly DeferredScreen<unknown>[];
  steps<At extends keyof Moments>(at: At): readonly StepAt<At>[];
  /** Lets every room act at a moment, in order; gives what each answered. */
  moment<At extends keyof Moments>(at: At, about: Moments[At]): unknown[];
}

const inPlace = <Row extends { place: number }>(rows: Row[]): Row[] => rows.sort((a, b) => a.place - b.place);

export const layHouse = (rooms: readonly Room[]): House => {
  const all = <Key extends keyof Room>(key: Key) =>
    rooms.flatMap((room) => (room[key] ?? []) as Extract<Room[Key], readonly unknown[]>[number][]);

  const actions = new Map<string, Action>();
  const screens = new Map<string, DeferredScreen<unknown>>();
  const once = <Row>(rows: Map<string, Row>, name: string, row: Row) => {
    if (rows.has(name)) throw new Error(`Two rooms bring “${name}”.`);
    rows.set(name, row);
  };
  for (const room of rooms) {
    for (const [verb, action] of Object.entries(room.actions ?? {})) once(actions, verb, action);
    for (const [name, load] of Object.entries(room.screens ?? {}))
      once(screens, name, deferredPage(load as () => Promise<unknown>));
  }
  const steps = Map.groupBy(inPlace(all('steps')), ({ at }) => at);

  const house: House = {
    routes: all('routes'),
    gates: inPlace(all('gates')),
    actions,
    forms: all('forms'),
    listeners: inPlace(all('listeners')),
    sheets: all('sheets'),
    guarded: all('guarded'),
    screen: (name) => {
      const screen = screens.get(name);
      if (!screen) throw new Error(`No room brings “${name}”.`);
      return screen as DeferredScreen<Screens[typeof name]>;
    },
    screens: [...screens.values()],
    steps: (at) => (steps.get(at) ?? []) as never,
    moment: (at, about) => house.steps(at).map((step) => (step.run as (about: unknown) => unknown)(about)),
  };
  return house;
};
