/** Open work, availability and verified qualifications. */
import { deferredForm } from '../../kit/deferred.ts';
import { ignoredDoublePress } from '../../kit/forms/double-press.ts';
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { Availability } from './availability.ts';
import type { OpportunityEditor } from './editor.ts';
import { failedPage } from './frame.ts';
import type { CrewOpportunitiesUI } from './open-work.ts';
import type { Qualifications } from './qualifications.ts';

/**
 * Gives the screen names their types, so that `screen('openWork')` knows its methods. The screen
 * types are imported as types alone, which leaves their modules to be loaded on demand.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    openWork: CrewOpportunitiesUI;
    opportunityEditor: OpportunityEditor;
    availability: Availability;
    qualifications: Qualifications;
  }
}

/**
 * Ties addresses, forms and events to the four screens. Everything goes through `screen`, because
 * a screen keeps what it has drawn in its own closure: the form of an opportunity must be sent by
 * the same instance that drew it.
 */
export const openRoom: OpenRoom = (shell) => {
  const { screen } = shell;
  // Spread into the routes below. `failedPage` comes from a module loaded with this one, so it is
  // at hand even when a screen's module could not be loaded.
  const page = { catalogue: 'none', failed: failedPage } as const;
  const openWork = { ...page, screen: 'openWork' } as const;
  const editor = { ...page, screen: 'opportunityEditor' } as const;
  return {
    name: 'open work',
    screens: {
      // The import runs when this function is called, not when the room opens. The same holds for
      // the three screens below.
      openWork: async () => (await import('./open-work.ts')).createCrewOpportunitiesUI(shell),
      opportunityEditor: async () => (await import('./editor.ts')).createOpportunityEditor(shell),
      availability: async () => (await import('./availability.ts')).createAvailability(shell),
      qualifications: async () => (await import('./qualifications.ts')).createQualifications(shell),
    },
    routes: [
      { ...openWork, path: 'work/opportunities', draw: (visit) => screen('openWork').call('list', visit) },
      route({
        ...openWork,
        path: 'work/opportunities/:opportunity',
        draw: (visit) => screen('openWork').call('opportunity', visit),
      }),
      {
        ...editor,
        path: 'work/opportunities/new',
        // The editor's page gets no id here and is to start a new opportunity; the edit route
        // below passes one.
        draw: (visit) => screen('opportunityEditor').call('page', visit),
      },
      route({
        ...editor,
        path: 'work/opportunities/:opportunity/edit',
        draw: (visit) => screen('opportunityEditor').call('page', visit, visit.params.opportunity),
      }),
      {
        ...page,
        path: 'work/availability',
        screen: 'availability',
        draw: (visit) => screen('availability').call('page', visit),
      },
      {
        ...page,
        path: 'work/qualifications',
        screen: 'qualifications',
        draw: (visit) => screen('qualifications').call('page', visit),
      },
    ],
    forms: [
      {
        form: '[data-crew-filters]',
        staysUnsaved: true,
        // Sends nothing to the server but puts the filters into the address, from which `list`
        // builds its request. Empty fields are left out: a role of "door" with an empty date gives
        // `?role=door`. A name that occurs twice stays twice.
        send: (_, data) =>
          shell.go(
            `#/work/opportunities?${new URLSearchParams(([...data] as string[][]).filter(([, value]) => value))}`,
          ),
      },
      deferredForm('[data-crew-action]', async () => (await screen('openWork').ready()).action),
      deferredForm('[data-crew-editor]', async () => (await screen('opportunityEditor').ready()).save),
      deferredForm('[data-availability-form]', async () => (await screen('availability').ready()).save),
      deferredForm('[data-rule-form]', async () => (await screen('availability').ready()).rule),
      deferredForm('[data-qualification-form]', async () => (await screen('qualifications').ready()).save),
    ],
    listeners: [
      // After applying, the button to withdraw is in the same place.
      ignoredDoublePress('[data-crew-action] [data-sends=withdraw]'),
      {
        on: 'input',
        hook: '[data-crew-editor] [data-show-search]',
        run: (field) => screen('opportunityEditor').call('searchShows', field),
      },
      {
        on: 'input',
        hook: '[data-crew-editor]',
        run: (form) => screen('opportunityEditor').call('follow', form),
      },
      {
        on: 'click',
        hook: '[data-crew-editor] [data-pick-show]',
        run: (pressed) => screen('opportunityEditor').call('pickShow', pressed),
      },
      {
        on: 'input',
        hook: '[data-availability-form], [data-rule-form]',
        run: () => screen('availability').call('sync'),
      },
      {
        on: 'change',
        hook: '[data-rule-form] [name=until]',
        // The field is in the rule form too, so its `input` event has already reached `sync` by
        // the listener above.
        run: () => screen('availability').call('followLastDay'),
      },
      {
        on: 'click',
        hook: '[data-availability-form] [data-rule]',
        run: (pressed) => screen('availability').call('press', pressed),
      },
      {
        on: 'click',
        hook: '[data-availability-day]',
        run: (pressed) => screen('availability').call('chooseDay', pressed),
      },
      {
        on: 'input',
        hook: '[data-qualification-form] [data-people-search]',
        // The hook goes by nesting in the page. It matches although the field's `form` attribute
        // keeps it out of the form's data.
        run: (field) => screen('qualifications').call('searchPeople', field),
      },
      {
        on: 'click',
        hook: '[data-qualification-form] [data-view-member]',
        run: (pressed) => screen('qualifications').call('viewMember', pressed),
      },
      {
        on: 'click',
        hook: '[data-edit-credential]',
        // Not limited to the form, since these buttons are on the record cards outside it.
        run: (pressed) => screen('qualifications').call('update', pressed),
      },
    ],
    steps: [
      {
        at: 'drawn',
        name: 'what open work lacks',
        // Values that are already in the markup, such as a role taken from the address, raise no
        // `input` event. This step therefore calls `follow` once after drawing; on pages without
        // the editor it does nothing.
        run({ root }) {
          const form = root.querySelector<HTMLFormElement>('[data-crew-editor]');
          if (form) void screen('opportunityEditor').call('follow', form);
        },
      },
    ],
    guarded: ['[data-crew-guarded]'],
  };
};
