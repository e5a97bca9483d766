/** The screens of scene resources and opportunities: finds the page for an address, and remembers the last lists. */
import { path } from '../../kit/answers.ts';
import { deferredPage } from '../../kit/deferred.ts';
import { html, type Markup } from '../../kit/markup.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type { SceneListingKind } from '../../records/scene-listing-records.ts';
import type { ScenePlace } from './words.ts';
import '../shared/scene-pages.css';

/**
 * Turns an address into a drawn page for resources and opportunities, in the scene and at the
 * Admin Desk alike. The methods at the end reduce an address to a kind, a mode and a target; draw
 * makes a place of these, has read load the data and the page code, and wraps the result. Edit
 * pages go to the scene editor instead, which also supplies the save form, mount and stop. The
 * addresses of the last lists outlive a single visit, so that a record can lead back to its list
 * with the filters kept.
 */
export type SceneResources = ReturnType<typeof createSceneResources>;

const replies = ['correction', 'report', 'respond'];

const pages = {
  list: async () => (await import('./list-page.ts')).listPage,
  resources: async () => (await import('./resource-page.ts')).resourcePage,
  opportunities: async () => (await import('./opportunity-page.ts')).opportunityPage,
  reply: async () => (await import('./reply-page.ts')).replyPage,
};

export const createSceneResources = (shell: ScreenHelpers) => {
  const editor = deferredPage(async () => (await import('./scene-editor.ts')).createSceneEditor(shell));
  /** The last address of each list, with its filters. */
  const lastShown = new Map<string, string>();

  /** Loads the record, and returns a function that draws it. */
  const read = async (place: ScenePlace, { query, fresh }: Visit): Promise<() => Markup> => {
    const { kind, mode, target } = place;
    const record = path`/scene-${kind}/${target}`;
    if (mode === 'edit') return (await fresh(editor.ready())).page(`${record}/edit`, place, fresh);
    // Without a target this is a list, and the query carries its filters to the server. With one,
    // just the response to an opportunity has an API route of its own: mode respond and target o5
    // read /scene-opportunities/o5/respond, while a report or correction reads the plain record.
    const [route, code] = !target
      ? [`/scene-${kind}${mode === 'manage' ? '/manage' : ''}?${query}`, pages.list]
      : [
          `${record}${kind === 'opportunities' && mode === 'respond' ? '/respond' : ''}`,
          pages[mode === 'detail' ? kind : 'reply'],
        ];
    // The type never lets one call fit all the page functions. The compiler therefore can't check
    // that the data suits the page; the pairs of route and code above have to.
    const [draw, view] = await Promise.all([code(), shell.api<never>(route)]);
    return () => draw(view, place);
  };

  const draw = async (kind: SceneListingKind, mode: string, target: string, visit: Visit): Promise<Markup> => {
    const staff = visit.page === 'admin';
    const isManaging = mode === 'edit' || mode === 'manage';
    // Keeps three lists per kind apart, for example #/admin/opportunities, #/opportunities/manage
    // and #/opportunities, so the filters of one don't turn up in another's back link.
    const list = staff ? `#/admin/${kind}` : `#/${kind}${isManaging ? '/manage' : ''}`;
    // Has to run before back is read, so that a list finds its own current address. A record
    // opened before its list was visited gets the plain list address.
    if (!target) lastShown.set(list, visit.hash);
    const back = lastShown.get(list) ?? list;
    const place = { kind, mode, target, staff, framed: staff, userId: visit.actor, back };
    const body = await visit.fresh(read(place, visit));
    const page = () =>
      html`<section class="scene-page stack loose" data-scene-tools data-kind="${kind}" data-mode="${mode}">${body()}</section>`;
    if (!staff) return page();
    const bare = page();
    const framed = await shell.staffFrame('content', bare);
    // Getting the same markup back means that no frame was put around it. The page was drawn with
    // a heading meant for a frame, so framed is turned off and the page is drawn again with its
    // full heading. This works because body reads the place at each call.
    if (framed !== bare) return framed;
    place.framed = false;
    return page();
  };

  return {
    /** The list, one of its records, or a reply form for one. */
    page(kind: SceneListingKind, at: { record?: string; part?: string }, visit: Visit): Promise<Markup> {
      const { record, part = '' } = at;
      if (!record) return draw(kind, 'list', '', visit);
      // An unknown part shows the record itself: 'report' becomes the mode, while 'xyz' gives
      // 'detail'.
      return draw(kind, replies.includes(part) ? part : 'detail', record, visit);
    },
    manage: (kind: SceneListingKind, visit: Visit): Promise<Markup> => draw(kind, 'manage', '', visit),
    // The default 'new' is also the target by which the editor knows not to poll.
    edit: (kind: SceneListingKind, record = 'new', visit: Visit): Promise<Markup> => draw(kind, 'edit', record, visit),
    saveForm: async () => (await editor.ready()).form,
    mount: editor.mount,
    stop: editor.stop,
  };
};
