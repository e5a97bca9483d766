/**
 * Decides which modules are built into the same file. By itself, the bundler makes a file of every module that two
 * screens share, and a first visit with a phone's connection then waits for dozens of them. Here, the modules that a
 * page starts with go into a few files, and small modules that are mostly used together share one.
 */

interface Modules {
  getModuleInfo(id: string): { importers: readonly string[]; dynamicImporters: readonly string[] } | null;
}

const entries = { home: '/site/home/app.ts', community: '/site/community/main.ts' };

/**
 * A module and all modules that import it, directly or through others. With `waiting`, imports that only load when they
 * are needed count too.
 */
const leadingTo = (id: string, modules: Modules, { waiting = false } = {}): string[] => {
  const seen = new Set([id]);
  for (const at of seen) {
    const { importers = [], dynamicImporters = [] } = modules.getModuleInfo(at) ?? {};
    for (const importer of waiting ? [...importers, ...dynamicImporters] : importers) seen.add(importer);
  }
  return [...seen];
};

/**
 * The modules of each group, by their paths under `site/`. A module brings its style sheet; a path with a slash at its
 * end is a whole folder. A group may only import from the groups above it.
 */
const groups: Record<string, string> = {
  disabling: 'kit/forms/disabling',
  widgets: `kit/widgets/community-display kit/widgets/community-identity kit/widgets/photo-address kit/widgets/photo-credits
    kit/widgets/rich-text kit/widgets/follow-button posts/shared/photo-cache posts/shared/photo-actions posts/shared/music-hosts
    posts/shared/one-player`,
  parts: `kit/parts kit/parts/behaviour kit/parts/bars kit/parts/buttons kit/parts/chosen-files kit/parts/dialog-frame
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
  // The entry stays separate, as it must run last, when the addresses of the style sheets are known.
  if (Object.values(entries).some((entry) => id.endsWith(entry))) return null;
  // Helper functions of the bundler.
  if (id.startsWith('\0')) return 'ground';
  const [page, other] = pagesOf(id, modules);
  if (!page) {
    const group = groupOf(id);
    // A group whose modules both pages may load must not be mixed with modules of the member page, as those would load
    // that page's entry.
    return group && pagesOf(id, modules, { waiting: true }).length > 1 ? `${group}-anywhere` : group;
  }
  if (!/\.ts$|\?url$/.test(id)) return null;
  if (other) return 'ground';
  // Modules that the other page may load later are in a separate file, so that they do not bring this page's entry with
  // them.
  if (pagesOf(id, modules, { waiting: true }).length === 1) return page;
  return id.includes('/site/kit/') ? `${page}-kit` : (groupOf(id) ?? `${page}-shared`);
};
