/** The screens of scene resources and opportunities: which page an address asks for, and the lists that were shown last. */
import { path } from '../../kit/answers.ts';
import { deferredPage } from '../../kit/deferred.ts';
import { html, type Markup } from '../../kit/markup.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type { SceneListingKind } from '../../records/scene-listing-records.ts';
import type { ScenePlace } from './words.ts';
import '../shared/scene-pages.css';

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
  /** By the address of each list. */
  const lastShown = new Map<string, string>();

  /** Reads the record; what comes back draws it. */
  const read = async (place: ScenePlace, { query, fresh }: Visit): Promise<() => Markup> => {
    const { kind, mode, target } = place;
    const record = path`/scene-${kind}/${target}`;
    if (mode === 'edit') return (await fresh(editor.ready())).page(`${record}/edit`, place, fresh);
    const [route, code] = !target
      ? [`/scene-${kind}${mode === 'manage' ? '/manage' : ''}?${query}`, pages.list]
      : [
          `${record}${kind === 'opportunities' && mode === 'respond' ? '/respond' : ''}`,
          pages[mode === 'detail' ? kind : 'reply'],
        ];
    const [draw, view] = await Promise.all([code(), shell.api<never>(route)]);
    return () => draw(view, place);
  };

  return {
    async page(
      kind: SceneListingKind,
      id: string | undefined,
      part: string | undefined,
      visit: Visit,
    ): Promise<Markup> {
      const staff = visit.page === 'admin';
      const isManaging = id === 'edit' || id === 'manage';
      const mode = isManaging ? id : !id ? 'list' : replies.includes(part ?? '') ? (part as string) : 'detail';
      const target = (id === 'edit' ? (part ?? 'new') : !isManaging && id) || '';
      const list = staff ? `#/admin/${kind}` : `#/${kind}${isManaging ? '/manage' : ''}`;
      if (!target) lastShown.set(list, visit.hash);
      const back = lastShown.get(list) ?? list;
      const place = { kind, mode, target, staff, framed: staff, userId: visit.actor, back };
      const body = await visit.fresh(read(place, visit));
      const page = () =>
        html`<section class="scene-page stack loose" data-scene-tools data-kind="${kind}" data-mode="${mode}" ${!staff && html`data-visual-room="${kind === 'resources' ? 'crew' : 'live'}"`}>${body()}</section>`;
      if (!staff) return page();
      const bare = page();
      const framed = await shell.staffFrame('content', bare);
      if (framed !== bare) return framed;
      place.framed = false;
      return page();
    },
    saveForm: async () => (await editor.ready()).form,
    mount: editor.mount,
    stop: editor.stop,
  };
};
