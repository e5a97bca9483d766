/** The ambassador workspace: loads its pages, stores their drafts, polls an open offer and sends every form. */
import { messageOf, path } from '../../kit/answers.ts';
import { sayIfOutOfSight } from '../../kit/forms/after-write.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { downloadFile } from '../../kit/forms/files.ts';
import { pathForm } from '../../kit/forms/path-form.ts';
import { rememberedTyping } from '../../kit/forms/remembered-typing.ts';
import { fill, type Markup, nothing } from '../../kit/markup.ts';
import { note } from '../../kit/parts.ts';
import { pathOf, queryOf } from '../../kit/return-links.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { livePage } from '../../kit/sync/live-page.ts';
import { poll } from '../../kit/sync/poller.ts';
import type {
  AmbassadorFile,
  AmbassadorList,
  AmbassadorOffer,
  AmbassadorOptions,
} from '../../records/ambassador-records.ts';
import { actionRules, base } from './actions.ts';
import { bindCreator, creatorPage } from './creator.ts';
import { type Framed, failedPage, frame, listAddress } from './frame.ts';
import { listPage } from './list-page.ts';
import { offerPage } from './offer-page.ts';

/**
 * A page leaves out `success`, because `framed` adds it. `offer` is what `framed` stores for
 * polling.
 */
type Page = Omit<Framed, 'success'> & { offer?: AmbassadorOffer };

/**
 * The state lives in this closure and is shared by drawing, polling and sending. A route draws
 * through `framed`, which records the opened offer. `mount` then reads that record and starts to
 * poll, so it has to run after the drawing.
 */
export const createAmbassadorUI = (shell: ScreenHelpers) => {
  const { api } = shell;
  const typing = rememberedTyping(shell);
  // Drawing and polling use the same read, so what the poll loads has the same shape as what is
  // shown.
  const readOffer = (id: string) => api<AmbassadorOffer>(base + path`/offer/${id}`);
  /** The offer on the page. Without `offer`, it could not be loaded. */
  let opened: { id: string; offer?: AmbassadorOffer } | undefined;
  // Set by `creator` and read by the listeners of `bindCreator`. It is undefined until the creator
  // page has loaded once.
  let options: AmbassadorOptions | undefined;
  /**
   * The message after the last action. It is shown until the next action or another offer, or until staff change the
   * application.
   */
  let success: { words: string; id?: string; revision?: number | undefined } | undefined;
  // The running poll. There is at most one, because `mount` stops the old one before it starts
  // another.
  let following: { stop(): void } | undefined;
  const stop = (): void => following?.stop();
  // `framed` reads the "saved" mark back from the visit: if such a drawing fails, the page already
  // on screen stays.
  const drawAgain = () => shell.render({ again: 'saved' });
  // Bound here and not in `creator`, where each visit would add another set of listeners to the
  // document. The function hands over the current options, not those of this moment.
  bindCreator(() => options);

  /** `id` is the id of the page's offer. */
  const framed = async (visit: Visit, read: () => Promise<Page>, id?: string): Promise<Markup> => {
    try {
      const page = await read();
      // The list and the creator page pass no id. This clears the record for them, so `mount`
      // starts no poll there.
      opened = id && page.offer ? { id, offer: page.offer } : undefined;
      if (success && id) {
        const revision = page.offer?.application?.revision;
        // `tell` stores only the words. The first offer drawn afterwards ties them to its id and
        // its application's revision. If that was revision 4, the message stays through redraws at
        // 4 and goes when the application reaches 5 or another offer opens.
        if (!success.id) Object.assign(success, { id, revision });
        else if (success.id !== id || success.revision !== revision) success = undefined;
      }
      return frame({ ...page, success: success?.words });
    } catch (failure) {
      // An outdated drawing leaves the current page, and so does a failed one after a write or a poll.
      if (
        !(failure instanceof Error) ||
        (visit.options.again === 'saved' && document.querySelector('[data-ambassador]'))
      )
        throw failure;
      // The id alone is kept, so that `follow` can go on asking for an offer that failed to load.
      opened = id ? { id } : undefined;
      return failedPage(failure);
    }
  };

  const follow = (section: HTMLElement, { id, offer }: NonNullable<typeof opened>) => {
    const asking = { every: 1000, load: () => readOffer(id), ends: () => false };
    // With no offer on the page there is nothing to compare. `drawAgain` ignores what the poll
    // loaded and draws the page from a new read.
    if (!offer) return poll({ ...asking, apply: drawAgain });
    return livePage(section, {
      ...asking,
      shown: offer,
      draw: drawAgain,
      news: 'drawn',
      texts: {
        newer: 'This offer changed. Your typing is retained. ',
        take: 'Review latest version',
        down: (message) => `Updates unavailable. Your typing stays here. ${message}`,
      },
    });
  };

  const actions = pathForm(shell, {
    pathOf: (form) => form.dataset.ambAction,
    rules: [...actionRules, { drawn: () => sayIfOutOfSight(shell, '[data-amb-success]') }],
    onConflict: 'kept',
    tell: (words) => {
      success = { words };
    },
  });

  return {
    list: (visit: Visit): Promise<Markup> =>
      framed(visit, async () => {
        const { hash, fresh } = visit;
        // Keeps what follows the path in the hash, so "#/work/ambassador?view=access" asks the
        // server for "?view=access".
        const list = await fresh(api<AmbassadorList>(base + hash.slice(pathOf(hash).length)));
        return { body: listPage(list, hash), manages: list.canManage, view: list.view };
      }),
    creator: (visit: Visit): Promise<Markup> =>
      framed(visit, async () => {
        // Stored as well as drawn, because `followShow` later needs the same shows and rewards.
        options = await visit.fresh(api<AmbassadorOptions>(`${base}/options`));
        return { body: creatorPage(options, visit), manages: options.canManage || options.manage };
      }),
    offer(visit: Visit<{ offer: string }>): Promise<Markup> {
      const id = visit.params.offer;
      const read = async () => {
        const offer = await visit.fresh(readOffer(id));
        return { body: offerPage(offer, visit.hash), manages: offer.manage, offer };
      };
      return framed(visit, read, id);
    },
    mount(root: HTMLElement): void {
      const section = root.querySelector<HTMLElement>('[data-ambassador]');
      // Comes before the check for the section, so that polling also ends when the new page is not
      // part of this workspace.
      stop();
      if (!section) return;
      typing.follow(section);
      following = opened && follow(section, opened);
    },
    stop,
    search(form: HTMLFormElement, data: FormData): void {
      // Starts from the current address, so its other parameters survive the search. From
      // "?view=offers&page=3", the text " jazz " leads to view "offers" with q "jazz" and no page.
      const query = queryOf(location.hash);
      query.set('view', form.dataset.ambFilter ?? '');
      shell.go(listAddress(query, String(data.get('q')).trim()));
    },
    download: (button: HTMLButtonElement): Promise<void> =>
      whileDisabled([button], async () => {
        // Each file row has its own place for an error, so a failure shows beside the file it
        // concerns.
        const line = button.closest('[data-amb-file-row]')?.querySelector('[data-amb-file-error]') as HTMLElement;
        try {
          const file = await api<AmbassadorFile>(button.dataset.ambFile ?? '');
          downloadFile({ ...file, filename: file.name });
          // An earlier error is cleared only once a download has worked.
          fill(line, nothing);
        } catch (failure) {
          fill(line, note('error', messageOf(failure)));
        }
      }),
    form: {
      ...actions,
      // The revision that `actionForm` wrote into the form when it was drawn.
      beside: (form: HTMLFormElement) => form.dataset.ambRevision,
      /** All forms of a page send the same revision, so only one is sent at a time. */
      send(form: HTMLFormElement, data: FormData, requestId: string) {
        // The message goes from the state and from the page. Clearing only the state would leave
        // the old note visible until the next drawing.
        success = undefined;
        document.querySelector('[data-amb-success]')?.remove();
        const buttons = [...document.querySelectorAll<HTMLButtonElement>('[data-amb-action] [type=submit]')];
        // The `async` wrapper turns even an immediate throw into a rejected promise, so
        // `whileDisabled` gets a promise in each case.
        return whileDisabled(buttons, async () => actions.send(form, data, requestId));
      },
    },
  };
};

export type AmbassadorUI = ReturnType<typeof createAmbassadorUI>;
