/** Screens and forms whose code loads on first use. */
import type { FormHandlers, Sending } from './forms/form-sender.ts';
import type { FormRow } from './room.ts';

// biome-ignore lint/suspicious/noExplicitAny: each operation of a screen has its own parameters
type Operation = (...args: any[]) => unknown;
type Operations<Screen> = { [Name in keyof Screen as Screen[Name] extends Operation ? Name : never]: Screen[Name] };

export interface DeferredScreen<Screen> {
  /** Loads the screen once for all callers. After a failure, the next call tries again. */
  ready(): Promise<Screen>;
  call<Name extends keyof Operations<Screen>>(
    name: Name,
    ...args: Parameters<Extract<Screen[Name], Operation>>
  ): Promise<Awaited<ReturnType<Extract<Screen[Name], Operation>>>>;
  /** The screen, if it is already loaded. */
  current(): Screen | undefined;
  /** Binds the screen to a newly drawn page. Does nothing if the screen was never loaded. */
  mount(root: HTMLElement): void;
  /** Ends the polling and the listeners of the screen's current page. */
  stop(): void;
}

interface Mountable {
  mount?(root: HTMLElement): unknown;
  stop?(): unknown;
}

export const deferredPage = <Screen>(load: () => Promise<Screen>): DeferredScreen<Screen> => {
  let loaded: Screen | undefined;
  let loading: Promise<Screen> | undefined;
  const ready = (): Promise<Screen> => {
    loading ??= load().then(
      (screen) => {
        loaded = screen;
        return screen;
      },
      (failure) => {
        loading = undefined;
        throw failure;
      },
    );
    return loading;
  };
  return {
    ready,
    call: async (name, ...args) => {
      const screen = (await ready()) as Record<PropertyKey, Operation>;
      return screen[name as PropertyKey]?.(...args) as never;
    },
    current: () => loaded,
    mount: (root) => void (loaded as Mountable | undefined)?.mount?.(root),
    stop: () => void (loaded as Mountable | undefined)?.stop?.(),
  };
};

/** A form whose code loads when it is first sent. */
export const deferredForm = (form: string, load: () => Promise<Sending<unknown>>): FormRow => {
  let row: Sending<unknown> | undefined;
  const ready = async () => {
    row ??= await load();
    return row;
  };
  const late: FormHandlers<unknown> & { form: string } = {
    form,
    ready,
    send: async (...sent) => (await ready()).send(...sent),
  };
  // All other properties come from the row, once it is loaded.
  return new Proxy(late as FormRow, { get: (own, name) => Reflect.get(own, name) ?? Reflect.get(row ?? own, name) });
};
