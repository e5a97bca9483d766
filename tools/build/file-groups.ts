/**
 * Which modules share a file. Left to itself the bundler makes a file of every module that two screens share, and on
 * a phone's line a first page then waits for dozens of them. So what a page opens with comes in few
 * files, and small modules that are mostly used together share one.
 */

interface Modules {
  getModuleInfo(id: string): { importers: readonly string[]; dynamicImporters: readonly string[] } | null;
}

const entries = { home: '/site/home/app.ts', community: '/site/community/main.ts' };

/** A module and all from which imports lead to it: plain ones alone, or also those that wait until they are needed. */
const leadingTo = (id: string, modules: Modules, { waiting = false } = {}): string[] => {
  const seen = new Set([id]);
  for (const at of seen) {
    const { importers = [], dynamicImporters = [] } = modules.getModuleInfo(at) ?? {};
    for (const importer of waiting ? [...importers, ...dynamicImporters] : importers) seen.add(importer);
  }
  return [...seen];
};

/** By their paths under `site/`, each with its style sheet, or whole folders. A group imports only from the groups above it. */
const groups: Record<string, string> = {
  disabling: 'kit/forms/disabling',
  widgets: `kit/widgets/community-display kit/widgets/community-identity kit/widgets/photo-address kit/widgets/photo-credits
    kit/widgets/rich-text kit/widgets/follow-button posts/shared/photo-cache posts/shared/photo-actions posts/shared/music-hosts
    posts/shared/one-player`,
  parts: `kit/parts kit/parts/behaviour kit/parts/bars kit/parts/buttons kit/parts/dialog-frame
    kit/parts/extras kit/parts/form-grid kit/parts/layout kit/parts/notes kit/parts/rows
    kit/parts/table kit/parts/tabs kit/parts/tones`,
  sending: 'kit/forms/form-sender kit/forms/after-write kit/sync/request-ids kit/page/from-here',
  gates: 'account/shared/passed-gate account/boroughs/borough-room account/measurement/acknowledgement-room',
  controls: 'kit/forms/form-controls kit/forms/searchable-pickers kit/forms/narrow kit/words',
  'show-facts': `shows/shared/event-admission shows/shared/public-show-status shows/shared/show-age
    shows/shared/show-hours shows/shared/show-price`,
  'show-rows': 'shows/shared/show-rows shows/shared/save-button',
  desks: 'crew/shared/desk-markup crew/shared/coming-week crew/shared/priorities',
  phases:
    'booking/shared/genre-picker booking/shared/picker-parts production/shared/phase-rows production/shared/phase-rules',
  'guide-fields': `production/shared/request-fields production/shared/field-history-panel
    production/shared/feature-removals`,
  agency: 'operations/shared/desk-parts operations/shared/desk-form',
  'crew-names': 'staffing/shared/crew-roles operations/shared/audiences',
  'sticker-art': 'book/shared/sticker-art book/shared/sticker-shapes',
  'post-cards': 'posts/shared/community-posts-ui posts/shared/post-vocabulary',
  players:
    'posts/shared/music-context posts/shared/player-parts posts/shared/community-music posts/shared/community-video',
  looks: 'kit/widgets/scene-colors account/shared/worn-looks account/shared/profile-vocabulary',
  canvas:
    'account/shared/look-sheets account/shared/look-attributes account/shared/profile-canvas account/shared/profile-presentation account/looks/packs/',
};

const groupOf = (id: string): string | null => {
  const isIt = (name: string) => id.includes(`/site/${name}${name.endsWith('/') ? '' : '.'}`);
  return Object.entries(groups).find(([, names]) => names.split(/\s+/).some(isIt))?.[0] ?? null;
};

const pagesOf = (id: string, modules: Modules, how?: { waiting: boolean }): string[] => {
  const above = leadingTo(id, modules, how);
  return Object.entries(entries).flatMap(([page, entry]) => (above.some((at) => at.endsWith(entry)) ? page : []));
};

export const fileGroup = (id: string, modules: Modules): string | null => {
  // The entry itself stays outside: it must run last, when the addresses of the style sheets are known.
  if (Object.values(entries).some((entry) => id.endsWith(entry))) return null;
  // The bundler's own helpers.
  if (id.startsWith('\0')) return 'ground';
  const [page, other] = pagesOf(id, modules);
  if (!page) {
    const group = groupOf(id);
    // The rest of the group may need the member page's own files, and with them its entry.
    return group && pagesOf(id, modules, { waiting: true }).length > 1 ? `${group}-anywhere` : group;
  }
  if (!/\.ts$|\?url$/.test(id)) return null;
  if (other) return 'ground';
  // What the other page may need later stands apart, so that it never brings this page's entry with it.
  if (pagesOf(id, modules, { waiting: true }).length === 1) return page;
  return id.includes('/site/kit/') ? `${page}-kit` : (groupOf(id) ?? `${page}-shared`);
};
