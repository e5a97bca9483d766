/** A desk form draws the page again once it is saved. Where it stands in a dialog, the dialog says how it is drawn. */
import type { ScreenHelpers } from '../../kit/room.ts';

type Render = ScreenHelpers['render'];

const hosts = new WeakMap<Element, Render>();

/** From now on the desk forms inside `host` call `render`, which answers `true` once it has drawn. */
export const hostAgencyForms = (host: Element, render: Render): void => void hosts.set(host, render);

export const renderAround = (element: Element | null): Render | undefined =>
  element ? (hosts.get(element) ?? renderAround(element.parentElement)) : undefined;
