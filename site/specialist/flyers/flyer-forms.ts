/** The two kinds of writes on the flyer pages, and their search. */
import { path } from '../../kit/answers.ts';
import type { ListedIn, Sending } from '../../kit/forms/form-sender.ts';
import { isStillThere, textsOf } from '../../kit/forms/form-values.ts';
import { forgetTyping } from '../../kit/forms/typing.ts';
import { pathOf, queryOf, withReturn } from '../../kit/return-links.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { instantOf } from '../../kit/time/local-date-time.ts';
import type { liveDesk } from '../../operations/shared/live-desk.ts';
import type { ClaimAnswer, FlyerCommission, FlyerSaved } from '../../records/flyer-records.ts';
import { type artworkFiles, sayOfUpload } from './artwork-files.ts';
import type { ClaimView } from './board-pages.ts';
import { commissionPath } from './flyer-rules.ts';
import { backToList, base, boardPath, when } from './flyer-words.ts';

/**
 * Keyed by the action names of both kinds of forms. An action without an entry gets the general
 * sentence of its sender, so a new action works without being added here.
 */
const successes: Record<string, string> = {
  upload: 'Artwork version saved. Submit that exact version when it is ready.',
  create: 'Commission offered. Artist acceptance is still required.',
  prior_payment: 'Prior-claim payment evidence recorded. No transfer was performed.',
  set_window: 'Claim window revised. Review the new availability.',
  close: 'Unclaimed commission closed. Prior work and obligations remain.',
};

/**
 * The actions that send full terms. They start from noTerms, and the typed values are laid over
 * it, so a form without one of those fields still sends it.
 */
const writesTerms = ['create', 'create_open', 'amend'];
/** Values for terms that have no field in the form. */
const noTerms = { confirmations: {}, draftDue: '', fixedDue: '' };

/** Texts as typed, checkboxes as true or false, and times as instants. */
const bodyOf = (form: HTMLFormElement, data: FormData): Record<string, unknown> => {
  // Checkboxes are read from the form and not from its data, because an unticked box is missing
  // from FormData and could not be sent as false.
  const fields = (selector: string) => [...form.querySelectorAll<HTMLInputElement>(selector)];
  const ticks = fields('[type=checkbox]').map(({ name }) => [name, data.has(name)] as const);
  // A box named fact_venue becomes the key venue, as the prefix is 5 characters long. These go
  // into confirmations together, while other boxes stay on the top level.
  const facts = ticks.flatMap(([name, ticked]) => (name.startsWith('fact_') ? [[name.slice(5), ticked]] : []));
  // The order of the spreads matters. Raw texts come first, then checkboxes and times replace
  // their raw values under the same names. Files are dropped here, since they are not strings; an
  // upload sends its image separately.
  return {
    ...(facts.length > 0 && { confirmations: Object.fromEntries(facts) }),
    ...Object.fromEntries([...data].filter(([, value]) => typeof value === 'string')),
    ...Object.fromEntries(ticks.filter(([name]) => !name.startsWith('fact_'))),
    ...Object.fromEntries(fields('[type=datetime-local]').map(({ name }) => [name, instantOf(data, name)])),
  };
};

/**
 * Only the two creating actions add something to a list. The others give undefined, as they change
 * a commission that exists already.
 */
const listOf = (form: HTMLFormElement): ListedIn | undefined => {
  const { flyerAction } = form.dataset;
  const { eventId } = textsOf(new FormData(form), 'eventId');
  if (flyerAction === 'create') return ['the show’s commissions', path`#/work/flyers?scope=manage&show=${eventId}`];
  return flyerAction === 'create_open' ? ['Open flyer commissions', `${boardPath}?scope=manage`] : undefined;
};

interface Desks extends Record<'desk' | 'board', ReturnType<typeof liveDesk>> {
  files: ReturnType<typeof artworkFiles>;
}

export const flyerForms = (shell: ScreenHelpers, { desk, board, files }: Desks) => {
  const { api } = shell;

  /** Leave members where they are if they have opened another page in the meantime, and show a toast. */
  const goOn = (form: HTMLFormElement, hash: string, message: string): void =>
    isStillThere(form) ? shell.go(hash) : shell.toast(message);

  // A function and not a stored value, so that id and revision come from the view on screen at the
  // moment of sending.
  const shown = () => desk.view<FlyerCommission>();

  const action: Sending<FlyerSaved> = {
    onConflict: 'kept',
    // Creating actions return before the view is read, because there is no commission yet and so
    // no id or revision to send.
    async send(form, data, requestId) {
      const action = form.dataset.flyerAction ?? '';
      // The action and request id come after the form's values, so a field of the same name cannot
      // replace them.
      const body = { ...(writesTerms.includes(action) && noTerms), ...bodyOf(form, data), action, requestId };
      if (action.startsWith('create'))
        return api<FlyerSaved>(action === 'create' ? base : `${base}/board`, 'POST', body);
      const { id, revision } = shown();
      const image = action === 'upload' ? await files.image(form, data.get('url')) : undefined;
      // An upload with an image goes to /files, one without an image goes to /delivery, and any
      // other action goes to the commission itself.
      const tail = image ? '/files' : action === 'upload' ? '/delivery' : '';
      // The revision says which state the member was looking at when they sent the form. It comes
      // last, so nothing typed can override it.
      return api<FlyerSaved>(base + path`/${id}` + tail, 'POST', { ...body, ...image, revision });
    },
    failed: (_, form) => sayOfUpload(form, ''),
    listedIn: listOf,
    saved({ id }, form) {
      const action = form.dataset.flyerAction ?? '';
      const message =
        successes[action] ?? 'Saved. Current version, next actor and separate handoff/payment states are shown.';
      sayOfUpload(form, '');
      // Actions on an existing commission stay on their page. Only the creating ones move on: a
      // direct offer to its new commission, with a link back to the list, and an open one to the
      // managed board.
      if (!action.startsWith('create')) return desk.saved(message);
      const isDirect = action === 'create';
      desk.say(message, isDirect ? commissionPath(id) : '');
      const made = withReturn(commissionPath(id), backToList(location.hash).href);
      return goOn(form, isDirect ? made : `${boardPath}?scope=manage`, message);
    },
  };

  const boardAction: Sending<{ message: string; to?: string }> = {
    onConflict: 'kept',
    async send(form, data, requestId) {
      const action = form.dataset.openAction ?? '';
      const post = (id: string, more: object) =>
        api<ClaimAnswer>(base + path`/board/${id}/${action}`, 'POST', { ...bodyOf(form, data), ...more, requestId });
      // Extending, pausing and the other deadline actions come from the commission page, so they
      // read the desk's view. Claiming comes from the claim page, whose card and quote are in the
      // board's view.
      if (action !== 'claim') {
        await post(shown().id, { revision: shown().revision });
        return { message: successes[action] ?? 'Deadline action saved. The artist and reviewer were notified.' };
      }
      const { card, quote } = board.view<ClaimView>();
      // Only a quote with the outcome confirm counts as an offer. For any other outcome the quote
      // id and terms version are left undefined.
      const offered = quote?.outcome === 'confirm' ? quote : undefined;
      const answer = await post(card.id, {
        quoteId: offered?.quoteId,
        termsVersion: offered?.terms.version,
        revision: null,
      });
      // A claim the member already holds is treated like a new one, so sending twice still leads
      // to the commission. Any other outcome goes back to the board with the answer's message, or
      // a fixed one if it has none.
      if (answer.outcome !== 'claimed' && answer.outcome !== 'already_yours')
        return { message: answer.message || 'This commission is no longer available.', to: boardPath };
      // The deadline in the answer wins over the quoted one, as time may have passed between the
      // quote and the claim.
      const deadline = when(answer.deadline ?? offered?.deadline ?? '', card.timeZone);
      return { message: `Yours until ${deadline} to submit the first draft`, to: commissionPath(card.id) };
    },
    saved({ message, to }, form) {
      // Without a target the page stays as it is. Otherwise the message is given to the desk that
      // draws the target, board for the board's address and desk for a commission, so that it
      // appears where the member arrives.
      if (!to) return desk.saved(message);
      (to === boardPath ? board : desk).say(message, to);
      return goOn(form, to, message);
    },
  };

  const filter: Sending<void> = {
    staysUnsaved: true,
    // Starts from the current address, so values the form does not have are kept. The page number
    // is dropped, since it belonged to the former results. From show=7&page=3, a search for " jazz
    // " in the scope manage gives show=7&scope=manage&q=jazz.
    send(form, data) {
      const query = queryOf(location.hash);
      query.set('scope', form.dataset.scope ?? '');
      query.delete('page');
      for (const [name, value] of data) query.set(name, String(value).trim());
      // A blank search is taken out after trimming, so the address does not carry an empty q.
      if (!query.get('q')) query.delete('q');
      forgetTyping(form);
      shell.go(`${pathOf(location.hash)}?${query}`);
    },
  };

  return { action, boardAction, filter };
};
