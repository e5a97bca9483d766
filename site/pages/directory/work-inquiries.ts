/** Work inquiries. Each form carries its listing or thread, so a write reaches the one on screen. */
import { path } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { goOn, type Sending, sending } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { hasTyping } from '../../kit/forms/typing.ts';
import type { Markup } from '../../kit/markup.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type { InquiryComposer, InquiryInbox, WorkInquiry } from '../../records/directory-records.ts';
import type { Made } from '../../records/plain-answers.ts';
import { say } from './directory-parts.ts';
import { inboxPage, threadPage } from './inquiry-pages.ts';
import { requestPage } from './inquiry-request.ts';

/**
 * Holds the forms, pages and field helpers of inquiries. The shows map is the state they share:
 * request fills it when a composer is drawn, and useShow reads it when a show is chosen.
 */
export const createWorkInquiries = (shell: ScreenHelpers) => {
  const { api, go } = shell;
  /** The shows that request pages have offered, by id. */
  const shows = new Map<string, InquiryComposer['events'][number]>();

  // Posts one change to the thread named on the form. The revision the form was drawn with goes
  // along, turned from dataset text into a number, so the change is tied to the state the member
  // saw.
  const act = (form: HTMLFormElement, change: { action: string; message: string; requestId: string }) => {
    const { id = '', revision } = form.dataset;
    say(form, 'Saving…');
    return api(path`/work-inquiries/${id}`, 'POST', { revision: Number(revision), ...change });
  };

  /** The message was sent; text typed during the sending stays. */
  const sent = (form: HTMLFormElement, words: string): void => {
    say(form, words);
    const field = form.elements.namedItem('message') as HTMLTextAreaElement;
    // Emptying defaultValue together with value keeps the two equal, so a later reset of the form
    // does not bring the sent text back.
    if (!hasTyping(form)) Object.assign(field, { defaultValue: '', value: '' });
  };

  // The keys match the data-dir-form names under which the room registers these senders. Response
  // and report are handed a request id as third argument, while request reads its own from the
  // form.
  const forms: Record<'request' | 'response' | 'report', Sending<unknown>> = {
    request: sending({
      inert: true,
      // The request id was drawn into the form, so sending the same form again repeats the same
      // id. It is spread last so that no field can replace it, and a field name that occurs twice
      // keeps its last value.
      send(form, data) {
        const { kind = '', id = '', request: requestId } = form.dataset;
        say(form, 'Saving…');
        return api<Made>(path`/directory-contact/${kind}/${id}`, 'POST', { ...Object.fromEntries(data), requestId });
      },
      saved({ id }: Made, form) {
        goOn(form, path`#/inquiries/${id}`, go);
        shell.toast('Private inquiry sent.');
      },
      listedIn: ['Your work inquiries', '#/inquiries'],
      // An earlier version was stored under this request id, so the composer must be drawn again to get a new one.
      onConflict: 'drawn',
    }),
    response: {
      send: (form, data, requestId) => act(form, { ...textsOf(data, 'action', 'message'), requestId }),
      // The status line is cleared first, then the whole page is drawn again, since an answer
      // changes the thread.
      saved(_, form) {
        sent(form, '');
        return drawAfterWrite(shell, { message: 'Inquiry updated.', session: true });
      },
      onConflict: 'drawn',
    },
    report: {
      onConflict: 'drawn',
      send: (form, data, requestId) => act(form, { action: 'report', ...textsOf(data, 'message'), requestId }),
      // A report leaves the page as it is and only puts a notice on the form, so nothing is drawn
      // again here.
      saved: (_, form) => sent(form, 'Sent privately to K.X admins.'),
    },
  };

  return {
    forms,

    // Remembers the offered shows before drawing, so that useShow can find them. The map is not
    // emptied between visits; a show with a known id is replaced by its latest facts.
    async request({ params: { kind, owner }, hash }: Visit<{ kind: string; owner: string }>): Promise<Markup> {
      const composer = await api<InquiryComposer>(path`/directory-contact/${kind}/${owner}`);
      for (const show of composer.events) shows.set(show.id, show);
      return requestPage(composer, hash, shell.userId());
    },

    // One screen serves both views: an inquiry id in the address opens that thread, and without
    // one the address's query is passed on to list the inbox.
    async inbox({ params: { inquiry }, query, hash }: Visit<{ inquiry?: string }>): Promise<Markup> {
      return inquiry
        ? threadPage(await api<WorkInquiry>(path`/work-inquiries/${inquiry}`))
        : inboxPage(await api<InquiryInbox>(`/work-inquiries?${query}`), hash, shell.userId());
    },

    // The filter is kept in the address and not in this screen, so a filtered inbox can be
    // reloaded or linked. A field 'state' set to 'open' leads to #/inquiries?state=open.
    filter: (form: HTMLFormElement): void =>
      go(`#/inquiries?${new URLSearchParams([...new FormData(form)] as string[][])}`),

    /** Fills in the known facts of the chosen show. */
    useShow({ form, value }: HTMLSelectElement): void {
      const show = shows.get(value);
      // A value that is no remembered show, such as an empty choice, leaves the fields as they
      // are.
      if (!form || !show) return;
      // The city is included only when the show has one, so a city already typed is not
      // overwritten with nothing.
      const known = {
        eventTitle: show.title,
        dateState: 'known',
        date: show.date,
        ...(show.city && { city: show.city }),
      };
      // The form must have a field for each of these names, as the lookup result is used without a
      // check.
      for (const [name, said] of Object.entries(known)) {
        const field = form.elements.namedItem(name) as HTMLInputElement;
        field.value = said;
        // Setting a value from code fires no event, so an input event is sent by hand; it bubbles
        // to reach listeners on the form or above.
        field.dispatchEvent(new Event('input', { bubbles: true }));
      }
    },

    /** A thread that is shown counts as read. */
    mount(root: HTMLElement): void {
      // Only a thread marked unread matches. On other pages the empty object leaves id undefined
      // and nothing is posted.
      const { dirInquiry: id, revision } =
        root.querySelector<HTMLElement>('[data-dir-inquiry][data-unread]')?.dataset ?? {};
      if (!id) return;
      const seen = { action: 'seen', revision: Number(revision) };
      // A successful answer goes straight to the live status. The empty second handler keeps a
      // failed request from becoming an unhandled rejection, and the page stays as it is.
      api<Record<string, unknown>>(path`/work-inquiries/${id}`, 'POST', seen).then(shell.updateLiveStatus, () => {});
    },
  };
};

export type WorkInquiries = ReturnType<typeof createWorkInquiries>;
