/** The scene directory, work listings and work inquiries. */
import { deferredForm } from '../../kit/deferred.ts';
import { route } from '../../kit/places.ts';
import type { OpenRoom, Visit } from '../../kit/room.ts';
import { sceneSearchMode } from '../../posts/shared/scene-search.ts';
import type { Directory } from './directory-page.ts';
import type { WorkInquiries } from './work-inquiries.ts';
import type { WorkPanel } from './work-panel.ts';
import type { WorkSettings } from './work-settings.ts';

/**
 * Adds this room's screens to the shared interface by declaration merging, so that
 * screen('directory') and the others are typed by name. The imports are type-only and do not load
 * the screens' code.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    directory: Directory;
    workSettings: WorkSettings;
    workInquiries: WorkInquiries;
    workPanel: WorkPanel;
  }
}

/**
 * Builds a selector list: 'search' and 'filters' give
 * [data-dir-form="search"],[data-dir-form="filters"]. Text added after the result belongs to the
 * last name alone, so the hooks below that add a field selector pass a single name.
 */
const marked = (...names: string[]): string => names.map((name) => `[data-dir-form="${name}"]`).join();

/**
 * Describes the room to the shell. The screens' modules are imported dynamically, and the routes,
 * forms and listeners reach them by name through screen().
 */
export const openRoom: OpenRoom = (shell) => {
  const { screen } = shell;
  const listing = {
    catalogue: 'none',
    screen: 'directory',
    // The search and people routes share this entry. Both draw the same page, and only the people
    // address asks for the people tab.
    draw: (visit: Visit) => screen('directory').call('page', visit, visit.page === 'people' ? { tab: 'people' } : {}),
  } as const;
  // Shared by the two inbox addresses below, which differ only in their path.
  const inbox = {
    catalogue: 'none',
    screen: 'workInquiries',
    draw: (visit: Visit<{ inquiry?: string }>) => screen('workInquiries').call('inbox', visit),
  } as const;
  // closest() starts at the element itself, so this works for a submitted form as well as for a
  // field inside one. The cast relies on the hooks matching nothing outside a form.
  const asForm = (element: HTMLElement) => element.closest('form') as HTMLFormElement;

  return {
    name: 'directory',
    screens: {
      directory: async () => (await import('./directory-page.ts')).createDirectory(shell),
      workSettings: async () => (await import('./work-settings.ts')).createWorkSettings(shell),
      workInquiries: async () => (await import('./work-inquiries.ts')).createWorkInquiries(shell),
      workPanel: async () => (await import('./work-panel.ts')).createWorkPanel(shell),
    },
    routes: [
      { path: 'search', when: ({ hash }) => sceneSearchMode(hash) === 'directory', ...listing },
      { path: 'people', ...listing },
      route({
        path: 'directory/edit/:kind/:owner',
        catalogue: 'none',
        screen: 'workSettings',
        draw: (visit) => screen('workSettings').call('edit', visit),
      }),
      route({
        path: 'directory/request/:kind/:owner',
        catalogue: 'none',
        screen: 'workInquiries',
        draw: (visit) => screen('workInquiries').call('request', visit),
      }),
      route({ ...inbox, path: 'inquiries/:inquiry?' }),
      route({ ...inbox, path: 'work-inquiries/:inquiry?' }),
    ],
    forms: [
      deferredForm(marked('settings'), async () => (await screen('workSettings').ready()).form),
      ...(['request', 'response', 'report'] as const).map((name) =>
        deferredForm(marked(name), async () => (await screen('workInquiries').ready()).forms[name]),
      ),
    ],
    guarded: [marked('settings', 'request', 'response', 'report')],
    listeners: [
      {
        on: 'submit',
        hook: marked('search', 'filters'),
        stops: true,
        // The submit is stopped because the screen applies the form itself; the browser must not
        // send it.
        run: (form) => screen('directory').call('apply', asForm(form)),
      },
      {
        on: 'submit',
        hook: marked('inbox-filter'),
        stops: true,
        run: (form) => screen('workInquiries').call('filter', asForm(form)),
      },
      { on: 'click', hook: '[data-dir-filters]', run: () => screen('directory').call('openFilters') },
      {
        on: 'change',
        hook: `${marked('filters')} select`,
        run: (field) => screen('directory').call('count', field as HTMLSelectElement),
      },
      {
        on: 'change',
        hook: `${marked('settings')} :is([name=roles], [name=workEnabled], [name=adultConfirmed])`,
        // Goes through current() and not call(), so without a current settings screen the change
        // is passed over.
        run: (field) => screen('workSettings').current()?.changed(asForm(field)),
      },
      {
        on: 'change',
        hook: `${marked('request')} [name=eventId]`,
        run: (field) => screen('workInquiries').call('useShow', field as HTMLSelectElement),
      },
      // If the question of a button is declined, the press is ignored.
      {
        on: 'click',
        hook: '[data-dir-question]',
        // confirm() returns true for OK, so the negation makes this listener take the press only
        // when the question is declined. After OK it stands aside and the button does its usual
        // work.
        takes: ({ dataset }) => !confirm(dataset.dirQuestion),
        stops: true,
        run() {},
      },
      // On a phone, taking the focus would close the keyboard and move the button away from the finger.
      {
        on: 'mousedown',
        hook: '[data-dir-form] [type=submit]',
        // Takes the press only while a text area or an input other than a checkbox has the focus.
        // Stopping a mousedown prevents the move of focus but not the click that follows, so the
        // form is still submitted.
        takes: () => Boolean(document.activeElement?.matches('textarea, input:not([type=checkbox])')),
        stops: true,
        run() {},
      },
    ],
    steps: [
      {
        at: 'drawn',
        name: 'work panel',
        // Runs after the page is drawn because the panel is added to that page's root. Other
        // pages, and visitors who are not admitted, skip it without loading the panel's module.
        run: (drawn) =>
          ['me', 'profile', 'organization'].includes(drawn.visit.page) &&
          shell.admitted() &&
          screen('workPanel').call('add', drawn),
      },
    ],
  };
};
