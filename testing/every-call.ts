/** Every route of the preview server, each with ids of records that exist. */
import { createApp } from '../preview/server/app.ts';
import { openTown, type Town } from '../preview/server/town.ts';
import { visit } from './visits.ts';

export interface KnownCall {
  /** In the form in which the server lists it: "POST /workspace/tasks/:id/action". */
  route: string;
  method: string;
  path: string;
}

const parameter = /:(\w+)(?:\{(?:[^{}]|\{[^}]*\})*\})?\??/;
const asked = 'which-record';

/** Values for parameters that are not the id of a record. */
const words: Record<string, string> = {
  kind: 'artist',
  type: 'shift',
  tab: 'overview',
  section: 'shows',
  username: 'marisol',
};

/** For routes that do not look the record up by its key: the id that belongs after a certain part of the address. */
const following = (town: Town, address: string): string | undefined => {
  const first = (store: Map<string, unknown>) => [...store.keys()][0];
  const table: [RegExp, string | undefined][] = [
    [/\/(?:organiz[^/]*|directory-\w+)\/\w+\/$/, 'the-saturday-committee'],
    [/\/(?:shows?|lead|phase-reports|apply)\/$/, 'rust-carnival'],
    [/\/(?:bands|artist|advance)\/$/, 'velvet-hinge'],
    [/\/(?:assignment|response|shift-reconfirm|open-role)\/$/, 'rust-carnival-door'],
    [/\/(?:person|members)\/$/, 'person-marisol'],
    [/\/rehearsals\/$/, first(town.rehearsals)],
    [/\/video\/(?:\w+\/)?$/, first(town.videoProjects)],
    [/\/photography\/$/, first(town.photoBriefs)],
    [/\/vending\/application\/$/, first(town.vendorApplications)],
    [/\/report\/$/, first(town.safetyReports)],
    [/\/files\/$/, first(town.privateFiles)],
    [/\/reviews\/(?:item\/)?$/, first(town.reviewFiles)],
    [/\/moderation-cases\/$/, first(town.moderation)],
    [/\/page-invitations\/$/, first(town.pageInvitations)],
  ];
  return table.find(([end]) => end.test(address))?.[1];
};

/**
 * Finds out which store a parameter belongs to by watching where the route looks it up. Records that mention `stranger`
 * are left out. The ids exist in the town that is returned.
 */
export const everyCall = async (stranger: string): Promise<{ town: Town; calls: KnownCall[] }> => {
  const town = openTown();
  const app = createApp(town);
  let found: string | undefined;
  const stores = Object.values(town).filter((store): store is Map<string, unknown> => store instanceof Map);
  for (const store of stores)
    store.get = (key) => {
      const [before = '', after] = String(key).split(asked);
      if (after !== undefined)
        found ??= [...store]
          .filter(([one]) => one.startsWith(before) && one.endsWith(after))
          .find((entry) => !JSON.stringify(entry).includes(stranger))?.[0]
          .slice(before.length, -after.length || undefined);
      return Map.prototype.get.call(store, key);
    };
  const sol = await visit(app, 'sol');

  const routes = app.routes
    .filter(({ method, path }) => method !== 'ALL' && path.startsWith('/api/community/'))
    .map(({ method, path }) => `${method} ${path.replace('/api/community', '')}`);
  const calls: KnownCall[] = [];
  for (const route of new Set(routes)) {
    let [method = '', path = ''] = route.split(' ');
    for (let next = parameter.exec(path); next; next = parameter.exec(path)) {
      const [whole, name = ''] = next;
      found = /\{\W*([\w-]+)/.exec(whole)?.[1] ?? words[name];
      if (name === 'kind' && /organiz|directory/.test(path)) found = 'promoter';
      found ??= following(town, path.slice(0, next.index));
      const probe = path.replace(whole, asked).replace(new RegExp(parameter, 'g'), 'none');
      if (!found) await sol.send(method, probe, method === 'GET' ? undefined : '{}');
      path = path.replace(whole, encodeURIComponent(found ?? 'none'));
    }
    calls.push({ route: route.replace(/\{.*\}/, ''), method, path });
  }
  for (const store of stores) Reflect.deleteProperty(store, 'get');
  return { town, calls };
};
