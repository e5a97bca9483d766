/**
 * Promotion: planned items, exports, kits for the bands and the scene's stories. The site itself posts nothing
 * elsewhere.
 */
import { deferredForm } from '../../kit/deferred.ts';
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { MarketingUI } from './marketing.ts';

/**
 * Declaration merging: this adds `marketing` to the screens that the room kit knows, which gives
 * `shell.screen('marketing')` its type. It must agree with the key under `screens` below.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    marketing: MarketingUI;
  }
}

/**
 * Describes the room without loading its screen. `MarketingUI` is imported as a type, and the code
 * of `marketing.ts` arrives through the dynamic import under `screens`.
 */
export const openRoom: OpenRoom = (shell) => {
  const marketing = () => shell.screen('marketing');
  const page = { catalogue: 'none', screen: 'marketing' } as const;
  // Waits until the screen is ready before it picks the form handler by name. `keyof` makes a
  // misspelt name a type error.
  const form = (hook: string, name: keyof MarketingUI['forms']) =>
    deferredForm(hook, async () => (await marketing().ready()).forms[name]);
  const does = (action: string) => `[data-marketing-action="${action}"]`;
  // The form hooks go from special to general: the last one also matches what the two before it
  // match. An editorial form falls under 'write' while its 'save' option is selected; with
  // 'publish' or 'withdraw' selected, just the general hook 'reviewed' fits it.
  return {
    name: 'promotion',
    screens: { marketing: async () => (await import('./marketing.ts')).createMarketingUI(shell) },
    routes: [
      { ...page, path: 'work/marketing', draw: (visit) => marketing().call('overview', visit) },
      route({ ...page, path: 'work/marketing/show/:show', draw: (visit) => marketing().call('show', visit) }),
      route({
        ...page,
        path: 'work/marketing/show/:show/item/:item?',
        draw: (visit) => marketing().call('item', visit),
      }),
      route({
        ...page,
        path: 'work/marketing/show/:show/attribution',
        draw: (visit) => marketing().call('attribution', visit),
      }),
      route({ ...page, path: 'work/marketing/artist/:band', draw: (visit) => marketing().call('band', visit) }),
      route({
        ...page,
        path: 'work/marketing/artist/:band/pack/:pack',
        draw: (visit) => marketing().call('pack', visit),
      }),
      { ...page, path: 'work/marketing/editorial', draw: (visit) => marketing().call('stories', visit) },
      route({ ...page, path: 'work/marketing/editorial/:story', draw: (visit) => marketing().call('story', visit) }),
    ],
    forms: [
      form(does('filters'), 'filters'),
      form(`${does('save')}, ${does('withdraw')}, ${does('editorial')}:has([value="save"]:checked)`, 'write'),
      form('[data-marketing-action]', 'reviewed'),
    ],
    listeners: [
      { on: 'click', hook: '[data-marketing-regenerate]', run: (pressed) => marketing().call('regenerate', pressed) },
      { on: 'click', hook: '[data-marketing-copy]', run: (pressed) => marketing().call('copyCaption', pressed) },
      { on: 'click', hook: '[data-marketing-copy-pack]', run: (pressed) => marketing().call('copyPackage', pressed) },
      { on: 'click', hook: '[data-marketing-asset]', run: (pressed) => marketing().call('download', pressed) },
    ],
  };
};
