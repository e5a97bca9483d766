/** The question about measurements, which comes before Crew HQ. */
import { isCrewHQ } from '../../crew/shared/crew-routes.ts';
import { messageOf } from '../../kit/answers.ts';
import { html } from '../../kit/markup.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { MeasurementPreferences } from '../../records/measurement-records.ts';
import { passableOffline } from '../shared/passed-gate.ts';

export const openRoom: OpenRoom = ({ api, screen }) => ({
  name: 'measurement acknowledgement',
  gates: [
    passableOffline({
      place: 30,
      page: 'measurements',
      async ask({ page, title }) {
        // Returns before the request, so pages outside Crew HQ neither wait for the preferences
        // nor fail with them.
        if (!isCrewHQ(page)) return undefined;
        const preferences = await api<MeasurementPreferences>('/measurements/preferences');
        // The question screen receives the preferences just read and the title of the page that
        // was asked for. With nothing left to acknowledge, undefined means there is no question to
        // show.
        return preferences.needsAcknowledgement
          ? screen('measurement').call('question', preferences, title)
          : undefined;
      },
      // Takes the place of the question when asking fails: the failure's message is announced as
      // an alert, with a retry button and a link to the shows.
      failed: (
        failure,
      ) => html`<section class="kx-route-notice empty"><h1>Measurement acknowledgement unavailable</h1><p role="alert">${messageOf(failure)}</p>
          <div class="actions"><button type="button" class="pill" data-action="page-retry" data-measure-retry>Retry</button><a class="pill" href="#/shows">Back to Community</a></div></section>`,
    }),
  ],
});
