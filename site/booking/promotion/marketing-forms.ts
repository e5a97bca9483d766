/** The writes of promotion. Important ones are previewed first. */

import { apiError, path } from '../../kit/answers.ts';
import { goOn, type ListedIn, sending } from '../../kit/forms/form-sender.ts';
import { isStillThere } from '../../kit/forms/form-values.ts';
import { hasTyping } from '../../kit/forms/typing.ts';
import { html, spaced, type Value } from '../../kit/markup.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { reviewPage } from '../../kit/sync/review-page.ts';
import { deviceLabel } from '../../kit/time/labels.ts';
import type { PromoPreview, PromoShowView } from '../../records/promotion-records.ts';
import { captionText } from './marketing-markup.ts';

/** The page to which the forms belong. */
export interface FormsDesk {
  /**
   * The server path without a query. It is asked for at each submit, so a write goes to the page
   * that is mounted then.
   */
  route(): string;
  view(): Partial<PromoShowView>;
  /** Keeps the message for the next pages. With `draw`, this page is redrawn. */
  said(message: string, draw: boolean): unknown;
}

/**
 * One submitted form as a request. `action` is what the form says of itself, which can differ from
 * the action that is sent; see `intentOf`.
 */
interface Write {
  action: string;
  to: string;
  body: Record<string, unknown>;
  form: HTMLFormElement;
}

/**
 * Fields that can hold several values. `Object.fromEntries` keeps just the last value of a
 * repeated name, so `writeOf` reads these again with `getAll`.
 */
const lists = ['channels', 'artists', 'eventIds', 'sceneEntries'];
/**
 * `FormData` leaves out an unticked box, so `writeOf` sends true or false for each of these names,
 * also when the form has no such box.
 */
const ticks = ['confirm', 'creditConsent', 'audienceConsent'];

/**
 * An `intent` field wins over the form's action: a 'decision' form with the intent 'published' is
 * sent, and titled in the review, as 'published'.
 */
const intentOf = ({ action, body }: Write): string => String(body.intent ?? action);

/** By action, the handoff details that it does not record. An action that is missing here records none of them. */
const unrecorded: Record<string, string> = {
  scheduled_external: '[name=proof], [name=evidence]',
  published: '[name=scheduleDate], [data-clock-input=scheduleTime]',
};

/** Whether handoff details were typed that the chosen action leaves out. */
const leavesOutHandoff = (write: Write): boolean => {
  if (write.action !== 'decision') return false;
  // For 'published' only the schedule fields count as left out. For an intent without an entry,
  // every input and textarea inside the form's `details` does.
  const leftOut = unrecorded[intentOf(write)] ?? 'input, textarea';
  const fields = write.form.querySelectorAll<HTMLInputElement>(`details :is(${leftOut})`);
  // Compares with the value the field was drawn with, so prefilled details raise no warning until
  // they are changed.
  return [...fields].some(({ value, defaultValue }) => value !== defaultValue);
};

/**
 * Serves the previews of all reviewed actions, so each part may be absent. An absent part gives a
 * falsy line, which is not drawn. A list in `audience` gets one line per group with its number of
 * recipients.
 */
const previewBody = (preview: PromoPreview, zone: string | undefined): Value => {
  const { effect, warning, copy, destination, audience, scheduledAt, assets, curator, criteria } = preview;
  const lines = [
    destination && [`Destination: ${destination}`, audience].filter(Boolean).join(' / '),
    scheduledAt && deviceLabel(scheduledAt, zone),
    ...(Array.isArray(audience) ? audience : []).map(
      ({ name, recipients }) => `${name} / ${recipients.length} current authorized recipients`,
    ),
    ...(assets ?? []).map(
      ({ format, credit, usage }) =>
        `${format} / ${credit || 'Credit not recorded'} / ${usage || 'Permission not recorded'}`,
    ),
    criteria && [curator && `Curator: ${curator}`, `criteria: ${criteria}`].filter(Boolean).join(' / '),
  ];
  return html`<p>${effect ?? warning}</p>${copy && captionText(copy)}${lines.map((line) => line && html`<p class="as-typed">${line}</p>`)}`;
};

/**
 * Offers two ways to send a form: `review` asks for a preview and posts after confirmation,
 * `write` posts at once. Both build the request with `writeOf` and end in `finish`.
 */
export const marketingForms = (shell: ScreenHelpers, desk: FormsDesk) => {
  const writeOf = (form: HTMLFormElement, data: FormData): Write => {
    const action = form.dataset.marketingAction ?? '';
    const body: Write['body'] = Object.fromEntries(data);
    // Only names the form really has are set. With nothing chosen the server then gets an empty
    // list instead of no field at all.
    for (const name of lists) if (form.elements.namedItem(name)) body[name] = data.getAll(name);
    for (const name of ticks) body[name] = data.has(name);
    // Sends the revision of the pack as the page last loaded it, not the newest one on the server.
    if (action === 'share') body.revision = desk.view().packs?.find(({ id }) => id === body.packId)?.revision;
    // 'changes' is tested first, so it wins over a pack. Otherwise a `packId` of 7 adds `/pack/7`,
    // and a form with neither posts to the page's own path.
    const tail = action === 'changes' ? '/changes' : body.packId ? path`/pack/${String(body.packId)}` : '';
    return { action, body, form, to: desk.route() + tail };
  };

  /** After creating a record, opens its own address. */
  const finish = (message: string, { to, form }: Pick<Write, 'to' | 'form'>, id = '') => {
    // Only a path that ends in `/new` creates a record. Any other write stays on its page, which
    // is redrawn with the message.
    if (!to.endsWith('/new')) return desk.said(message, true);
    if (isStillThere(form)) desk.said(message, false);
    else shell.toast(message);
    // With the id b7, `/workspace/marketing/show/a/item/new` becomes
    // `#/work/marketing/show/a/item/b7`. Encoding keeps an id with a slash within one part of the
    // address.
    return goOn(form, to.replace('/workspace', '#/work').replace(/new$/, encodeURIComponent(id)), shell.go);
  };

  const listedIn = (): ListedIn | undefined => {
    // For `#/work/marketing/show/a/item/new?x=1` the list is `#/work/marketing/show/a`: the query
    // and the optional `/item` fall away. An address that is not a `/new` page gives undefined.
    const [, list] = /^([^?]+?)(?:\/item)?\/new(?:\?|$)/.exec(location.hash) ?? [];
    return list ? ['the promotion desk', list] : undefined;
  };

  const review = reviewPage<Write, PromoPreview, { id?: string }>(shell, {
    input(form, data) {
      const caption = document.querySelector('[data-marketing-action="save"]');
      // `writeOf` reads only the submitted form, so text typed in the separate caption form would
      // be missing from what is reviewed. The throw stops the review before any request.
      if (caption && hasTyping(caption))
        throw apiError('Save your caption changes before reviewing or recording a handoff.');
      return writeOf(form, data);
    },
    preview(write) {
      const { action, to, body } = write;
      // These keys are spread last and so replace an `action` in the body. An editorial write
      // keeps its real intent and is marked `previewOnly`; the others ask for 'share_preview' or
      // 'preview'.
      const asks =
        action === 'editorial'
          ? { action: intentOf(write), previewOnly: true }
          : { action: action === 'share' ? 'share_preview' : 'preview' };
      return shell.api(to, 'POST', { ...body, ...asks });
    },
    // Repeats the reviewed body together with the signature of its preview. `confirm: true` comes
    // after the body, so it replaces the value that `writeOf` took from the tick box. 'changes' is
    // sent as 'prepare'.
    apply(write, { signature }, requestId) {
      const action = write.action === 'changes' ? 'prepare' : intentOf(write);
      return shell.api(write.to, 'POST', { ...write.body, action, preview: signature, confirm: true, requestId });
    },
    panel: (preview, write) => ({
      title: `Review exact ${spaced(intentOf(write))}`,
      body: previewBody(preview, desk.view().event?.timeZone),
      warnings: leavesOutHandoff(write)
        ? ['Some of the handoff details u typed are not part of this. Choose the action that records them.']
        : [],
      tick: 'I reviewed this exact action, its audience and the stated effect.',
      unticked: { name: 'exactConfirm', message: 'Confirm the exact reviewed action.' },
      confirm: `Confirm ${spaced(intentOf(write))}`,
    }),
    texts: { refused: '', failed: '' },
    listedIn,
    hooks: { panel: html`data-marketing-preview` },
    done: ({ id }, write) => finish('Recorded. No external post or message was sent.', write, id),
  });

  return {
    review,
    write: sending({
      async send(form, data, requestId) {
        const write = writeOf(form, data);
        const { id } = await shell.api<{ id: string }>(write.to, 'POST', {
          ...write.body,
          action: intentOf(write),
          requestId,
        });
        // `saved` is not given the write, so the path travels with the id; `finish` needs both to
        // open a new record.
        return { id, to: write.to };
      },
      onConflict: 'kept',
      listedIn,
      saved: ({ id, to }, form) =>
        finish('Saved. External publication remains a separate manual step.', { to, form }, id),
    }),
  };
};
