/** The participation pages: finds the page for an address, and sends its forms. */
import { path } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { goOn, sending } from '../../kit/forms/form-sender.ts';
import { formSaved } from '../../kit/forms/typing.ts';
import type { Markup } from '../../kit/markup.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type {
  ParticipationCorrection,
  ParticipationList,
  ParticipationOptions,
  ParticipationRecord,
  ParticipationSeen,
  ProviderImport,
} from '../../records/participation-records.ts';
import type { Made } from '../../records/plain-answers.ts';
import { entryPage, reportPage } from './adding-pages.ts';
import { listPage } from './list-page.ts';
import { below, placeOf } from './page-parts.ts';
import { correctionPage, recordPage } from './record-pages.ts';

type Values = Record<string, string>;

/**
 * When a name occurs twice, the last value wins. A box that is not ticked is missing here
 * altogether, which is why the sender below reads it separately.
 */
const valuesOf = (data: FormData): Values => Object.fromEntries(data) as Values;

/**
 * Gathers the pages, the work done after a page is drawn, and the forms around one shell. The
 * pages fetch their data and hand it to the markup; the forms send their values and then lead to
 * the resulting record.
 */
export const createParticipationUI = (shell: ScreenHelpers) => {
  const { api, toast, go, render } = shell;
  // Passing a show asks for the options that go with it; without one, eventId is sent empty.
  const staffOptions = (show = '') => api<ParticipationOptions>(path`/participation/options?staff=1&eventId=${show}`);

  // Tells the rest of the page how many records are still unread, without knowing who listens.
  const viewed = ({ unread }: ParticipationSeen): void =>
    void document.dispatchEvent(new CustomEvent('participation-viewed', { detail: unread }));

  // The order of the parts matters, as later ones win. The revision "3" from the form becomes the
  // number 3, more replaces fields of the same name, and the requestId of this sending replaces a
  // form field called requestId, which the review form uses for its address.
  const post = <Answer>(route: string, requestId: string, values: Values, more = {}) =>
    api<Answer>(route, 'POST', {
      ...values,
      ...(values.revision && { revision: Number(values.revision) }),
      ...more,
      requestId,
    });

  /** A form that creates or decides something, and then opens that record. */
  const leading = (route: (values: Values) => string, message: string, ...section: string[]) =>
    sending({
      inert: true,
      onConflict: 'drawn',
      listedIn: () => ['the participation list', placeOf(location.hash).home],
      send(form, data, requestId) {
        const values = valuesOf(data);
        // A form without such a box adds nothing. With one, an unticked box is sent as false
        // instead of being left out.
        const box = form.elements.namedItem('confirmed') && { confirmed: data.has('confirmed') };
        return post<Made>(route(values), requestId, values, { ...box });
      },
      saved({ id }, form) {
        toast(message);
        // The section goes between the place and the id: a proposal leads to its page under
        // review, the other forms straight to the record.
        goOn(form, below(placeOf(location.hash), ...section, id), go);
      },
    });

  /** After a conflict, the form is drawn from the newest record and keeps what was typed. */
  const onConflict = async (form: HTMLFormElement): Promise<void> => {
    // Read before the redraw, which may replace the form, so that the old and the new revision can
    // be compared.
    const revision = new FormData(form).get('revision');
    await render({ again: 'saved' });
    // The key finds the same form on the redrawn page, where the old element may no longer be in
    // use.
    const newest = document.querySelector<HTMLInputElement>(`[data-key="${form.dataset.key}"] [name=revision]`);
    // The redraw can leave the surrounding section folded, which would hide the text that was
    // kept.
    newest?.closest('details')?.setAttribute('open', '');
    // An unchanged revision would meet the same conflict again, so this counts as a failure. If
    // the form is gone from the new page, nothing is thrown.
    if (newest?.value === revision) throw new Error('The record is as it was.');
  };

  // Runs when the page is drawn, and is also handed out to be called when a choice changes.
  const showMemory = (form: HTMLFormElement): void => {
    const { eventId, projectId } = valuesOf(new FormData(form));
    const isLinked = Boolean(eventId || projectId);
    form.querySelector('[data-participation-memory]')?.toggleAttribute('hidden', isLinked);
    // The rule has to be lifted together with the hiding, because the browser will not submit a
    // form with an empty required field, and cannot point to one that is hidden.
    form.querySelector('[name=showTitle]')?.toggleAttribute('required', !isLinked);
  };

  return {
    // The query of the address goes to the server as it is. The filter form writes that query, so
    // a filtered list can be reloaded or bookmarked.
    async list(visit: Visit): Promise<Markup> {
      const place = placeOf(visit.hash);
      const route = place.staff ? '/participation/staff' : '/participation';
      return listPage(place, await api<ParticipationList>(`${route}?${visit.query}`), visit);
    },

    report: async ({ hash }: Visit): Promise<Markup> =>
      reportPage(placeOf(hash), await api<ParticipationOptions>('/participation/options')),

    // The show from the address is used twice: to fetch the fitting options and to choose it in
    // the form.
    async entry({ hash, query }: Visit): Promise<Markup> {
      const show = query.get('eventId') ?? '';
      return entryPage(placeOf(hash), await staffOptions(show), show);
    },

    async ticketReport({ hash }: Visit): Promise<Markup> {
      // The page's code loads only when it is visited, and at the same time as its data, so
      // neither waits for the other.
      const [{ importPage }, options] = await Promise.all([
        import('./import-page.ts'),
        api<ParticipationOptions>('/participation/options?staff=1'),
      ]);
      return importPage(placeOf(hash), options);
    },

    async provider({ params, hash }: Visit<{ report: string }>): Promise<Markup> {
      const [{ providerPage }, held] = await Promise.all([
        import('./provider-page.ts'),
        api<ProviderImport>(path`/participation/provider/${params.report}`),
      ]);
      return providerPage(placeOf(hash), held);
    },

    review: async ({ params, hash }: Visit<{ correction: string }>): Promise<Markup> =>
      correctionPage(
        placeOf(hash),
        await api<ParticipationCorrection>(path`/participation/review/${params.correction}`),
      ),

    async record({ params, hash }: Visit<{ record: string }>): Promise<Markup> {
      const record = await api<ParticipationRecord>(path`/participation/${params.record}`);
      // These requests cannot run side by side, since the record tells both whether people are
      // needed and for which show. Without the right to assign, the list stays empty.
      return recordPage(placeOf(hash), record, record.canAssign ? (await staffOptions(record.eventId)).people : []);
    },

    // Expects the page to be drawn already, as it looks for the forms inside the root.
    mount(root: HTMLElement): void {
      const form = (kind: string) => root.querySelector<HTMLFormElement>(`[data-participation-form="${kind}"]`);
      const report = form('report');
      const seen = form('seen');
      if (report) showMemory(report);
      if (!seen) return;
      const { id = '', revision } = valuesOf(new FormData(seen));
      // Opening the record marks it as seen without a press. A failure is ignored, since the form
      // for it stays on the page and can still be sent by hand.
      api<ParticipationSeen>(path`/participation/${id}/seen`, 'POST', { revision: Number(revision) }).then(
        viewed,
        () => {},
      );
    },

    showMemory,

    forms: {
      filter: sending({
        staysUnsaved: true,
        // Nothing goes to the server here. The values become a query, and going to that address
        // makes the list page fetch the result.
        send: (_, data) => new URLSearchParams(valuesOf(data)),
        saved(query, form) {
          formSaved(form);
          go(`${placeOf(location.hash).home}?${query}`);
        },
      }),
      report: leading(() => '/participation/report', 'Private participation saved. No verified credit was inferred.'),
      entry: leading(() => '/participation/entry', 'Participation updated.'),
      propose: {
        ...leading(({ id = '' }) => path`/participation/${id}/propose`, 'Correction submitted for review.', 'review'),
        onConflict,
      },
      review: {
        ...leading(({ requestId = '' }) => path`/participation/review/${requestId}`, 'Participation updated.'),
        onConflict,
      },
      seen: sending({
        onConflict: 'drawn',
        send: (_, data, requestId) =>
          post<ParticipationSeen>(path`/participation/${String(data.get('id'))}/seen`, requestId, valuesOf(data)),
        // The unread count is announced before the redraw, from the answer itself, so it does not
        // depend on the redraw succeeding.
        saved(answer) {
          viewed(answer);
          return drawAfterWrite(shell, { message: 'Participation updated.' });
        },
      }),
    },
  };
};

export type ParticipationUI = ReturnType<typeof createParticipationUI>;
