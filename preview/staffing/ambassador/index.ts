/** Ambassador offers. */
import * as applications from './applications.ts';
import * as offers from './offers.ts';
import * as routes from './routes.ts';
import * as samples from './sample-ambassadors.ts';

/**
 * Whole module namespaces, so exports such as `stores` and `due` stay reachable by name.
 */
export const ambassadors = [offers, applications, routes, samples] as const;
