/** Opens rooms when they are needed, and gives them the moments that they have missed. */
import { type DeferredScreen, deferredPage } from '../kit/deferred.ts';
import type { Drawn, LateRoom, Moments, Room, ScreenHelpers, Screens, Step } from '../kit/room.ts';
import { beginsWith } from './addresses.ts';
import { loadCommunityStyles, offerSheets } from './community-route-assets.ts';
import { styleCrewPages } from './kx-page-style.ts';
import type { RoomRegistry } from './room-registry.ts';

export type LateRooms = ReturnType<typeof createLateRooms>;

export const createLateRooms = (table: readonly LateRoom[], registry: RoomRegistry, shell: ScreenHelpers) => {
  let session: Moments['session'] | undefined;

  const doors: { row: LateRoom; room: DeferredScreen<Room> }[] = [];
  const addDoor = (row: LateRoom): void => {
    const rank = doors.length;
    const room = deferredPage(async () => {
      const room = (await row.load()).openRoom(shell);
      registry.join(room, rank);
      room.rooms?.forEach(addDoor);
      offerSheets(room.sheets ?? []);
      if (room.pageStyle) styleCrewPages(room.pageStyle);
      registry.runStepsInBackground('start', undefined, [room]);
      if (session) registry.runStepsInBackground('session', { ...session, newActor: true }, [room]);
      return room;
    });
    doors.push({ row, room });
  };
  table.forEach(addDoor);
  const closed = (needed: (row: LateRoom) => unknown) =>
    doors.filter(({ row, room }) => !room.current() && needed(row));

  /** Opens rooms, and returns those that were closed before. */
  const open = async (needed: (row: LateRoom) => unknown): Promise<Room[]> => {
    const opened = await Promise.all(closed(needed).map(({ room }) => room.ready()));
    return opened.some(({ rooms }) => rooms) ? [...opened, ...(await open(needed))] : opened;
  };

  /** Opens rooms while their page is already on the screen, and loads their style sheets. */
  const openHere = async (needed: (row: LateRoom) => unknown): Promise<Room[]> => {
    const opened = await open(needed);
    if (opened.some(({ sheets }) => sheets)) await loadCommunityStyles(location.hash);
    return opened;
  };

  const newest: { drawn?: unknown; dialog?: unknown } = {};
  /**
   * Opens the rooms that add something to the current page or dialog. Each gets the moment as soon as it has loaded.
   */
  const catchUp = async <At extends 'drawn' | 'dialog'>(
    at: At,
    about: Moments[At],
    root: Element,
    hash?: string,
  ): Promise<void> => {
    const turn = Symbol(at);
    newest[at] = turn;
    const holdsHook = ({ hooks }: LateRoom) => hooks && root.querySelector(hooks);
    const adding = closed((row) => holdsHook(row) || (hash !== undefined && beginsWith(hash, row.addsTo)));
    await Promise.all(
      adding.map(async ({ row, room }) => {
        const opened = await room.ready().catch((failure) => {
          // A room that adds something to every page can be missing on this one; the next page tries again.
          if (row.addsTo !== '*' || holdsHook(row)) throw failure;
        });
        if (opened?.sheets) await loadCommunityStyles(location.hash);
        if (opened && newest[at] === turn) registry.runStepsInBackground(at, about, [opened]);
      }),
    );
  };

  const steps: Step[] = [
    {
      at: 'session',
      place: 'first',
      name: 'late rooms',
      run(about) {
        session = about;
      },
    },
    {
      at: 'drawn',
      name: 'late rooms',
      run: (drawn: Drawn) => catchUp('drawn', drawn, drawn.root, drawn.visit.hash),
    },
    { at: 'dialog', name: 'late rooms', run: (dialog) => catchUp('dialog', dialog, dialog) },
    { at: 'leaving', name: 'late rooms', run: () => delete newest.drawn },
    { at: 'dialogClosed', name: 'late rooms', run: (dialog) => dialog.open || delete newest.dialog },
  ];
  registry.join({ name: 'late rooms', steps });

  return {
    /** Opens the rooms that a page needs in order to be drawn. */
    forPage: (hash: string) => open(({ paths }) => beginsWith(hash, paths)),
    forVerb: (verb: string) => openHere(({ actions }) => actions?.split(' ').includes(verb)),
    forScreen: (name: keyof Screens) => openHere(({ screens }) => screens?.includes(name)),
    forMoment: (at: keyof Moments) => openHere(({ moments }) => moments?.some((moment) => moment === at)),
    /** Opens the rooms whose hooks match around an element. Returns `undefined` when all of them are open. */
    forElement(element: Element): Promise<Room[]> | undefined {
      const around = ({ hooks }: LateRoom) => hooks && element.closest(hooks);
      return closed(around).length ? openHere(around) : undefined;
    },
  };
};
