/** A saved desk form redraws the page. For a form in a dialog, the dialog registers its own way to redraw. */
import type { ScreenHelpers } from '../../kit/room.ts';

type Render = ScreenHelpers['render'];

const hosts = new WeakMap<Element, Render>();

/** Makes the desk forms inside `host` call `render`, which returns `true` once it has drawn. */
export const hostAgencyForms = (host: Element, render: Render): void => void hosts.set(host, render);

export const renderAround = (element: Element | null): Render | undefined =>
  element ? (hosts.get(element) ?? renderAround(element.parentElement)) : undefined;
