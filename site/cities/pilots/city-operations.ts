/**
 * The screen of `#/work/cities`. It loads and draws a page, and keeps the record that its forms are based on. After a
 * conflict, the record can be read again while everything typed stays.
 */
import { isRefusal, messageOf, path } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { goOn, sending } from '../../kit/forms/form-sender.ts';
import { errorLine, presentForm, textsOf } from '../../kit/forms/form-values.ts';
import { built, fill, html, type Markup, type Value } from '../../kit/markup.ts';
import { saveFile } from '../../kit/page/save-file.ts';
import { actions, errorLine as alertLine, button, deskHead, linkButton, note, workSpace } from '../../kit/parts.ts';
import { pathOf } from '../../kit/return-links.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { reviewPage } from '../../kit/sync/review-page.ts';
import type { WriteRefused } from '../../kit/sync/writes.ts';
import type { StartedProduction } from '../../records/calendar-records.ts';
import type {
  CityChange,
  CityChangePreview,
  CityIndex,
  CityPilot,
  CityReport,
  IncomingHandoff,
  InvitationReply,
  OrganizerIntake,
  OwnInvitation,
  PersonaPreview,
  TeamCity,
} from '../../records/city-records.ts';
import { reviewOf } from './change-review.ts';
import { cityHref, indexHref } from './city-parts.ts';
import { type CityWrite, type Held, twoStepsOf, writeOf } from './city-writes.ts';
import { incomingPage, indexPage, invitationPage, reviewAboutMe } from './own-pages.ts';
import { followReferences } from './references.ts';
import { bindSteps, isStep, stepPage } from './setup-steps.ts';
import { cityHeader, organizerView, overview } from './workspace.ts';
import './cities.css';

export type CityOperations = ReturnType<typeof createCityOperations>;

/**
 * Starts with a space because it is appended to another message, as the `tail` of both direct
 * senders and as the `refused` text of the review.
 */
const retained = ' Your entries are retained.';

const setupLoaded =
  'Current setup loaded. Your text is retained. The next preview lists current versus proposed changes; review every difference before confirming.';

/** After these actions the member has other rights or scenes, so the session is read again. */
const changesSession = ['activate', 'confirm_handoff'];

/**
 * The part of the screen helpers used here, so a caller needs to supply only these five.
 */
type Shell = Pick<ScreenHelpers, 'api' | 'render' | 'refresh' | 'toast' | 'go'>;

/**
 * Holds the state of one screen in its closure. The page methods draw through `framed`, which
 * stores the record, and the form senders later read it from `held`. A form is therefore sent
 * against the record it was drawn from.
 */
export const createCityOperations = (shell: Shell) => {
  const { api, go } = shell;
  // Replaced on each draw, and its `city` is also swapped in place by `loadCurrent`. Read it when
  // an event happens; a copy taken earlier can carry an old version number.
  let held: Held = { id: '', tab: '' };

  const readCity = (id: string) => api<CityPilot>(path`/city-operations/${id}`);

  /** The tabs of a city. Each loads its code and its data in parallel. */
  const tabOf = async (city: TeamCity, tab: string, { query, actor }: Visit): Promise<Value> => {
    const base = path`/city-operations/${city.id}`;
    switch (tab) {
      case 'onboarding': {
        const [{ intakePage }, intake] = await Promise.all([
          import('./intake.ts'),
          api<OrganizerIntake>(`${base}/onboarding?${query}`),
        ]);
        return intakePage(city, intake);
      }
      case 'preview': {
        // `||` rather than `??`, so that an empty `as=` in the address also falls back to
        // `local_fan`.
        const route = base + path`/perspective?as=${query.get('as') || 'local_fan'}`;
        const [{ perspectivePage }, preview] = await Promise.all([
          import('./perspectives.ts'),
          api<PersonaPreview>(route),
        ]);
        return perspectivePage(city, preview);
      }
      case 'report': {
        const [{ reportPage }, report] = await Promise.all([
          import('./report.ts'),
          api<CityReport>(`${base}/report?${query}`),
        ]);
        return reportPage(report);
      }
      case 'handoff':
        return (await import('./handoff.ts')).handoffPage(city, actor);
      default:
        // An unknown tab name, like the empty one of the bare city address, shows the overview
        // instead of failing.
        return isStep(tab) ? stepPage(city, tab, actor) : overview(city);
    }
  };

  const framed = (body: Value, page: Held): Markup => {
    // Must come before the next line, which reads `held.city`. The index and the member's own
    // pages pass no city, so they get no scene attribute and their forms send no city version by
    // default.
    held = page;
    const scene = held.city && html`data-measure-scene="${held.city.id}"`;
    return workSpace(
      html`<section class="stack loose" data-city-operations ${scene}>${alertLine('', { attributes: html`data-city-alert` })}${body}</section>`,
    );
  };

  /** Pages for members who may have no part in the city yet. */
  const ownPage = async <Answer>(
    route: string,
    { query, fresh }: Visit,
    draw: (answer: Answer) => Value,
  ): Promise<Markup> => framed(draw(await fresh(api<Answer>(`${route}?${query}`))), { id: '', tab: '' });

  const review = reviewPage<CityWrite, CityChangePreview, CityChange>(shell, {
    ...twoStepsOf(api),
    // Reads `held` at the time of sending. Example: an `approve` form with `data-version` 3 on a
    // city at version 12 sends `version` 12 and `inviteVersion` 3 to the city's `/onboarding`
    // path.
    input: (form, data) => writeOf(form, data, held),
    place: () => document.querySelector('[data-city-review]'),
    // The list of people is passed on only when the full city record is held. On the index, on own
    // pages and for organizer-only records the list is empty.
    panel: (preview) => reviewOf(preview, held.city?.organizerOnly === false ? held.city.people : []),
    texts: { refused: retained, failed: ' Your entries remain here. Review current setup if it changed.' },
    // Runs after a confirmed change and branches on its intent. `export` only saves the answer as
    // a file, with no redraw. `create` opens the new city if the member is still on the index, but
    // only shows a toast if they have gone elsewhere, so it doesn't pull them away. The other
    // intents redraw, and `activate` and `confirm_handoff` also read the session again.
    async done({ id, data, filename = '' }, { body: { intent } }) {
      if (intent === 'export') {
        saveFile(new Blob([JSON.stringify(data, null, 2)], { type: 'application/json' }), filename, { keptFor: 1000 });
        shell.toast('Your reviewed continuity file is ready.');
      } else if (intent !== 'create') await drawAfterWrite(shell, { session: changesSession.includes(intent) });
      else if (pathOf(location.hash) === indexHref) go(cityHref(id));
      else shell.toast('Private pilot created.');
    },
  });

  // Reads the city again after a conflict and brings the form up to date. The reference tabs are
  // changed in place and other tabs are redrawn. In both cases the message and the focus go to the
  // form that is on the page afterwards.
  const loadCurrent = async (page: Element, form: HTMLFormElement): Promise<void> => {
    // Keeps the record that belongs to this form, since `held` may be replaced by another draw
    // during the request.
    const opened = held;
    try {
      const city = await readCity(opened.id);
      // The member may have left the page while the request ran; then nothing may be drawn or
      // focused.
      if (!page.isConnected) return;
      // The member now gets only the organizer's view, which has no setup form to update, so the
      // page is simply drawn again.
      if (city.organizerOnly) return void (await shell.render());
      // An open preview was made from the older record, so it has to go before the new one takes
      // over.
      review.drop();
      const { tab } = opened;
      if ((tab === 'sources' || tab === 'resources') && opened.city?.organizerOnly === false) {
        // A redraw would lose the added rows, so update them in place.
        followReferences(form, opened.city.entry[tab], city.entry[tab]);
        // Comes after `followReferences`, which needs the old entry to compare with the new one.
        // Changing the object that `held` also points to makes the next preview send the new
        // version; without this it would send the old one again.
        opened.city = city;
      } else if (!(await shell.render({ again: 'read' }))) return;
      // If the row has changed its state, its form is gone, so show the message on the page.
      const present = presentForm(form);
      const line = present.isConnected ? errorLine(present) : document.querySelector('[data-city-alert]');
      present.querySelector('[data-city-latest]')?.remove();
      if (line) fill(line, html`<span class="city-loaded">${setupLoaded}</span>`);
      present.querySelector<HTMLElement>('[name=intent]')?.focus();
    } catch (failure) {
      // A failure that is not a refusal leaves the form and its text alone and adds a message. A
      // refusal means the city can't be read by this member any more, so the whole page gives way
      // to a notice and a link back.
      if (!isRefusal(failure)) errorLine(form).textContent = `${messageOf(failure)} Your text is retained.`;
      else
        fill(
          page,
          html`${deskHead({ title: 'City access changed' })}${note('error', messageOf(failure))}${actions(linkButton(indexHref, 'Back to your city work'))}`,
        );
    }
  };

  /** Replaces the usual redraw after a conflict, which would lose added reference rows. */
  const offerCurrent = (page: Element, event: WriteRefused): void => {
    const form = event.target;
    // Only a conflict (409) on a page with a city is handled here. Other refusals, and those on
    // the index or on own pages, keep the usual treatment because the event is not cancelled.
    if (event.detail !== 409 || !held.city || !(form instanceof HTMLFormElement)) return;
    event.preventDefault();
    // Repeated conflicts would otherwise pile up one button after another.
    page.querySelector('[data-city-latest]')?.remove();
    const offer = built(button('Load current setup', { attributes: html`data-city-latest` }))
      .firstElementChild as HTMLButtonElement;
    // The button stays disabled while loading, so a second click can't start a parallel read.
    offer.addEventListener('click', () => whileDisabled([offer], () => loadCurrent(page, form)));
    errorLine(form).after(offer);
  };

  return {
    async index({ query, fresh }: Visit): Promise<Markup> {
      const index = await fresh(api<CityIndex>(`/city-operations?${query}`));
      // The id for a new pilot is made here, once per draw, and `create` writes to the path with
      // that id. Previewing and confirming on the same draw therefore concern the same pilot.
      return framed(indexPage(index), { id: `scene-${crypto.randomUUID()}`, tab: '' });
    },

    ownInvitation(visit: Visit<{ invitation: string }>): Promise<Markup> {
      const { invitation } = visit.params;
      // The answer is drawn together with the id from the address, which the reply form needs for
      // its own path.
      return ownPage<OwnInvitation>(path`/city-operations/invitation/${invitation}`, visit, (answer) =>
        invitationPage(answer, invitation),
      );
    },

    ownReview: (visit: Visit<{ review: string }>): Promise<Markup> =>
      ownPage(path`/city-operations/review/${visit.params.review}`, visit, reviewAboutMe),

    ownHandoff(visit: Visit<{ city: string }>): Promise<Markup> {
      const { city } = visit.params;
      return ownPage<IncomingHandoff>(path`/city-operations/incoming/${city}`, visit, (answer) =>
        incomingPage(answer, city),
      );
    },

    async city(visit: Visit<{ city: string; tab?: string }>): Promise<Markup> {
      const { city: id, tab = '' } = visit.params;
      const city = await visit.fresh(readCity(id));
      // The organizer's view is drawn from the city record alone, so the tab in the address is
      // ignored and its data is not requested.
      const body = city.organizerOnly ? organizerView(city) : await visit.fresh(tabOf(city, tab, visit));
      return framed([cityHeader(city, tab, visit.actor), body], { id, tab, city });
    },

    mount(root: HTMLElement): void {
      const page = root.querySelector<HTMLElement>('[data-city-operations]');
      if (!page) return;
      // The event starts at the form and is caught here on the section around it, so one listener
      // serves all forms of the page, including rows added later.
      page.addEventListener('kx-write-refused', (event) => offerCurrent(page, event));
      bindSteps(page);
    },

    stop: review.stop,

    reviewed: review.form,

    newShow: sending({
      onConflict: 'kept',
      listedIn: ['the drafts under Shows', '#/work/shows?kind=draft'],
      send(_, data, requestId) {
        // Date and venue are optional: a blank one becomes an empty list, not a list with an empty
        // string. The scene is the city held by the page.
        const { title, date, venueId } = textsOf(data, 'title', 'date', 'venueId');
        return api<StartedProduction>('/workspace/drafts', 'POST', {
          title,
          sceneId: held.id,
          requestMode: 'phase-one',
          requestId,
          preferredDates: date ? [date] : [],
          requestedVenueIds: venueId ? [venueId] : [],
        });
      },
      saved: ({ eventId }, form) => goOn(form, path`#/production/${eventId}/proposal`, go),
      elsewhere: 'Show draft created.',
      inert: true,
      tail: retained,
    }),

    invitation: sending({
      onConflict: 'kept',
      send({ dataset: { id = '', version } }, data, requestId) {
        const { intent } = textsOf(data, 'intent');
        // Only accepting needs the ticked box. The error is thrown before any request is made, and
        // declining passes without it. `confirm` is then sent as true for both answers.
        if (intent === 'accept' && !data.has('confirm'))
          throw new Error('Confirm that u want this city-scoped request.');
        return api(path`/city-operations/invitation/${id}`, 'POST', {
          intent,
          version: Number(version),
          confirm: true,
          requestId,
        } satisfies InvitationReply);
      },
      saved: () => drawAfterWrite(shell),
      elsewhere: 'Invitation saved.',
      inert: true,
      tail: retained,
    }),
  };
};
