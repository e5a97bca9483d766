/** A show's security page: polling, drafts and writes. */
import { path } from '../../kit/answers.ts';
import { drawAfterWrite, sayIfOutOfSight } from '../../kit/forms/after-write.ts';
import { sending } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { rememberedTyping } from '../../kit/forms/remembered-typing.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { type LivePage, livePage } from '../../kit/sync/live-page.ts';
import type { SafetyShowView } from '../../records/safety-records.ts';
import { chosenDocument, downloadPrivate } from '../shared/private-documents.ts';
import { checkDay, followTime, readNearNow } from './report-day.ts';
import { showPage } from './show-page.ts';

export const createSafetyUI = (shell: ScreenHelpers) => {
  const { api } = shell;
  const typing = rememberedTyping(shell, { asks: 'anywhere' });
  let view: SafetyShowView;
  /** The id of the show on the last drawn page, as in its address. */
  let show = '';
  let address = '';
  let live: LivePage<SafetyShowView> | undefined;
  /**
   * The message after the last write. It is shown on the page of the same show and member, until the next write or
   * another page.
   */
  let done: { on: string; words: string } | undefined;
  const pageKey = () => `${shell.userId()} ${show}`;

  /** The path below the show's own, and the request body. */
  const writeOf = async ({ dataset }: HTMLFormElement, data: FormData): Promise<[string, object]> => {
    const { safetyAction: action = '', report: id = '', detail } = dataset;
    const revision = view.reports.find((report) => report.id === id)?.revision ?? 0;
    const report = id ? path`/report/${id}` : '/report';
    if (action === 'brief')
      return ['/brief', { key: detail, ...textsOf(data, 'value', 'source'), revision: view.revision }];
    if (action === 'ack') return ['/ack', { confirm: data.has('confirm'), basis: view.basis, revision: 0 }];
    if (action === 'attachment')
      return [
        `${report}/attachment`,
        { ...(await chosenDocument(data.get('evidence'))), necessary: data.has('necessary'), revision },
      ];
    const { draft, ...fields } = Object.fromEntries(data);
    if (action === 'save') return [report, { ...fields, submit: !draft, help: 'help' in dataset, revision }];
    return [`${report}/${action}`, { ...fields, revision }];
  };

  const action = sending({
    onConflict: 'kept',
    // The form is disabled while it is sent: a new report's form is emptied afterwards, and text typed meanwhile would
    // lose its report.
    inert: true,
    async send(form, data, requestId) {
      const to = path`/workspace/safety/show/${show}`;
      const on = pageKey();
      // A draft may have empty fields, but a field with an invalid value would be lost.
      for (const { validity, validationMessage } of form.elements as unknown as HTMLInputElement[])
        if (validity?.customError || validity?.badInput) throw new Error(validationMessage);
      checkDay(form, data, view.event);
      const [tail, body] = await writeOf(form, data);
      done = undefined;
      document.querySelector('[data-safety-success]')?.replaceChildren();
      const answer = await api<{ status?: string }>(to + tail, 'POST', { ...body, requestId });
      const isSent = answer.status === 'submitted';
      const words = isSent
        ? 'Saved privately · sent to the named reviewer; acknowledgement pending.'
        : 'Saved privately.';
      return { on, words };
    },
    fieldOf: (message) => (message.includes('still to come') ? 'day' : undefined),
    // A new report is the same request, even if other parts of the page have changed.
    beside: ({ dataset }) =>
      dataset.safetyAction === 'save' && !dataset.report
        ? show
        : [show, view.basis, view.revision, view.reports.find(({ id }) => id === dataset.report)?.revision],
    async saved(said, form) {
      if (!document.querySelector('[data-safety-live]') || said.on !== pageKey()) return shell.toast(said.words);
      done = said;
      if (!form.dataset.report) form.closest('details')?.removeAttribute('open');
      if (await drawAfterWrite(shell)) return sayIfOutOfSight(shell, '[data-safety-success]');
      // If the page cannot be refreshed, a saved report must not look unsent, or it would be sent again.
      if (form.dataset.safetyAction === 'save' && !form.dataset.report) form.textContent = said.words;
    },
  });

  return {
    async page(visit: Visit<{ show: string }>) {
      const asked = `${path`/workspace/safety/show/${visit.params.show}`}?${visit.query}`;
      view = await visit.fresh(api<SafetyShowView>(asked));
      show = visit.params.show;
      address = asked;
      return showPage(view, visit, done?.on === pageKey() ? done.words : '');
    },

    mount(root: HTMLElement): void {
      const section = root.querySelector('[data-safety-live]')?.closest<HTMLElement>('[data-safety]');
      if (!section || done?.on !== pageKey()) done = undefined;
      if (!section) return;
      typing.follow(section);
      const polled = address;
      live = livePage(section, {
        every: 1000,
        shown: view,
        load: () => api<SafetyShowView>(polled),
        draw: () => shell.render({ again: 'read' }),
        news: 'drawn',
        // Neither an expired session nor lost access removes a half-written report.
        ends: () => false,
        texts: {
          newer:
            'New brief or handoff updates are available. Your typing is retained; review the current receipt before retrying a changed record.',
          take: 'Review latest updates · keep typing',
          down: (message) => `Live updates unavailable. Your draft remains here. ${message}`,
        },
      });
    },
    stop: () => live?.stop(),
    readNearNow: (field: HTMLElement) => readNearNow(field, view.event),
    followTime: (field: HTMLElement) => followTime(field as HTMLInputElement, view.event),
    download: (pressed: HTMLElement) => downloadPrivate(api, pressed, pressed.dataset.safetyFile),
    action,
  };
};

export type SafetyUI = ReturnType<typeof createSafetyUI>;
